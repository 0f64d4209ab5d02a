import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import { extname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { Account } from './account-answers';
import { serveAssetSocket } from './asset-socket';
import { Behaviour } from './behaviour';
import { readPicture } from './chapter-pictures';
import { encode } from './compression';
import { readContent } from './content-folder';
import { Library } from './library-answers';
import { answerStory } from './story-answers';

const ROOT = fileURLToPath(new URL('..', import.meta.url));
const CONTENT = join(ROOT, '.cache', 'anatomy');
const VIEWER = join(ROOT, 'dist', 'viewer');
/** Where a page finds what it asks for, in this order. */
const FOLDERS = [
  CONTENT,
  ...['dist/scripts', 'dist/account', 'dist/library', 'dist/kit', 'backend/page'].map((folder) =>
    join(ROOT, folder),
  ),
];
/** The viewer with the sample's first story, as seen from `/`. */
const START = 'sdk/?id=production/maleAdult/heart';
/** Where people find what others have published or shared. */
const PUBLISHED = ['/viewer/', '/tiny-viewer/', '/view'];
const LOOPBACK = '127.0.0.1';
const LARGEST_BODY = 1_000_000;

const TYPES: Record<string, string> = {
  '.css': 'text/css; charset=utf-8',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.wav': 'audio/wav',
  '.woff2': 'font/woff2',
};

/** What the content service answers to the viewer's questions. */
const ANSWERS: Record<string, unknown> = {
  '/ws/product/account/settings': {
    results: { settings: [{ anatomy_description_fallback: 'ncit' }] },
  },
};

/** Answers what it knows of, from what it keeps until the stand-in ends. */
interface Service {
  answer(
    method: string,
    path: string,
    query: URLSearchParams,
    body: Body,
    cookies: string,
  ): Promise<{ status: number; body: object | Buffer; cookie?: string } | undefined>;
}

export interface Backend {
  address: string;
  behaviour: Behaviour;
  /** The error reports that pages have sent. */
  reports: string[];
  close(): void;
}

/**
 * Stands in for the content service and the asset server. It can be reached from this machine only. Everything lies
 * below `root`, too, for a viewer that was built for a folder of its host.
 */
export function startBackend(port = 0, root = '/'): Promise<Backend> {
  const behaviour = new Behaviour();
  const services: Service[] = [new Account(), new Library()];
  const reports: string[] = [];
  const server = createServer((request, response) => {
    void answer(request, response, behaviour, services, reports).catch((error: Error) =>
      end(response, 500, error.message),
    );
  });
  serveAssetSocket(server, CONTENT, behaviour);
  for (const event of ['request', 'upgrade']) {
    server.prependListener(event, (request: IncomingMessage) => {
      if (request.url?.startsWith(root)) request.url = request.url.slice(root.length - 1);
    });
  }
  return new Promise((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, LOOPBACK, () => resolve(describe(server, behaviour, reports)));
  });
}

function describe(server: Server, behaviour: Behaviour, reports: string[]): Backend {
  const { port } = server.address() as { port: number };
  return {
    address: `http://localhost:${port}`,
    behaviour,
    reports,
    close() {
      server.close();
      server.closeAllConnections();
    },
  };
}

async function answer(
  request: IncomingMessage,
  response: ServerResponse,
  behaviour: Behaviour,
  services: Service[],
  reports: string[],
): Promise<void> {
  if (request.url === '/') return void response.writeHead(302, { Location: START }).end();
  const { path, query } = readAddress(request.url ?? '/') ?? {};
  if (path === undefined) return end(response, 400);
  if (PUBLISHED.includes(path)) {
    return void response.writeHead(302, { Location: `/sdk/?${query}` }).end();
  }
  const body = await readBody(request);
  if (request.method === 'POST' && path === '/behaviour') {
    behaviour.set(await body.json());
    return end(response, 204);
  }
  await behaviour.wait();
  if (behaviour.failsOn(path)) return end(response, 500, 'Told to fail');
  if (request.method === 'POST' && path === '/ws/orvex-error') {
    reports.push(await body.text());
    return end(response, 200, '{}', '.json');
  }
  if (path in ANSWERS) return end(response, 200, JSON.stringify(ANSWERS[path]), '.json');
  const { cookie: cookies = '' } = request.headers;
  for (const service of services) {
    const reply = await service.answer(request.method!, path, query!, body, cookies);
    if (!reply) continue;
    if (reply.cookie) response.setHeader('Set-Cookie', reply.cookie);
    if (Buffer.isBuffer(reply.body)) return end(response, reply.status, reply.body, '.jpg');
    return end(response, reply.status, JSON.stringify(reply.body), '.json');
  }
  if (request.method !== 'GET' && request.method !== 'HEAD') return end(response, 405);

  const story = await answerStory(CONTENT, path, query!);
  if (story) return end(response, 200, JSON.stringify(story), '.json');
  const picture = await readPicture(path);
  if (picture) return end(response, 200, picture, '.jpg');
  const file = path.endsWith('/') ? `${path}index.html` : path;
  for (const folder of FOLDERS) {
    const bytes = await readContent(folder, file);
    if (bytes) return end(response, 200, bytes, extname(file));
  }
  if (path.startsWith('/sdk/')) {
    const bytes = await readContent(VIEWER, file.slice('/sdk/'.length));
    if (bytes) return end(response, 200, bytes, extname(file));
    // Its routes all begin at its page.
    const page = !extname(file) && (await readContent(VIEWER, 'index.html'));
    if (page) return end(response, 200, page, '.html');
  }
  end(response, 404, 'Not found');
}

function readAddress(url: string): { path: string; query: URLSearchParams } | undefined {
  try {
    const { pathname, searchParams } = new URL(url, 'http://localhost');
    return { path: decodeURIComponent(pathname), query: searchParams };
  } catch {
    return undefined;
  }
}

/** As a response's, it can be taken as text, JSON or a form. */
async function readBody(request: IncomingMessage): Promise<Body> {
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of request) {
    size += chunk.length;
    if (size > LARGEST_BODY) throw new Error('The body is too long');
    chunks.push(chunk);
  }
  const headers = { 'Content-Type': request.headers['content-type'] ?? '' };
  return new Response(Buffer.concat(chunks), { headers });
}

async function end(
  response: ServerResponse,
  status: number,
  content: string | Buffer = '',
  type = '',
): Promise<void> {
  if (response.headersSent) return void response.end();
  const { body, encoding } = await encode(content, type, response.req.headers['accept-encoding']);
  const headers = {
    'Content-Type': TYPES[type] ?? 'application/octet-stream',
    ...(encoding && { 'Content-Encoding': encoding }),
    Vary: 'Accept-Encoding',
    // Back and forth, browsers show what they may keep: after signing out, that would be somebody's account.
    'Cache-Control': response.req.url!.startsWith('/ws/') ? 'no-store' : 'no-cache',
    // To a viewer in a sandboxed frame, its own files are foreign.
    'Access-Control-Allow-Origin': '*',
  };
  response.writeHead(status, headers).end(body);
}
