/*
 * Starts the back end inside the test process and questions it over HTTP and WebSocket, checking
 * status codes, translations, compression, sessions, ordered failures and the asset socket. The
 * tests share one instance, whose behaviour is reset before each of them, so a failure ordered in
 * one does not reach the next. Only the test of another folder starts an instance of its own and
 * closes it again.
 */
import { once } from 'node:events';
import { get } from 'node:http';
import { buffer } from 'node:stream/consumers';
import { brotliDecompressSync } from 'node:zlib';
import { WebSocket } from 'ws';
import { GREETING } from '../backend/asset-socket';
import { startBackend, type Backend } from '../backend/server';

let backend: Backend;

beforeAll(async () => void (backend = await startBackend()));
beforeEach(() => backend.behaviour.set({}));
afterAll(() => backend.close());

/** Sends the path as it is written: browsers would tidy it. */
async function getStatus(path: string): Promise<number | undefined> {
  const { hostname, port } = new URL(backend.address);
  const [reply] = await once(get({ hostname, port, path }), 'response');
  // Throws the body away unread, which frees the connection.
  reply.resume();
  return reply.statusCode;
}

// %2e is a dot and %2f a slash, so some rows lead out of the folder only after decoding, and they
// must end in 404. A lone % cannot be decoded and gets 400.
it.each([
  ['/content/modules/production/maleAdult/heart', 200],
  ['/search/bookmarks/data?be=heart', 200],
  ['/search/bookmarks/data?be=nothing', 404],
  ['/search/bookmarks/tr/de/heart', 200],
  ['/tr/de/production/maleAdult/heart.json', 200],
  ['/tr/fr/production/maleAdult/heart.json', 404],
  ['/search/descriptions?name=Linke%20Herzkammer&plan=wiki&ol=de', 200],
  ['/search/descriptions?name=Nothing&plan=wiki&ol=en', 404],
  [
    '/thumbs/modules/production/maleAdult/heart/small/chapters/production/maleAdult/heart_5.jpg',
    200,
  ],
  ['/thumbs/bookmarks/heart/large/chapters/heart_0.jpg', 200],
  ['/thumbs/modules/production/maleAdult/maleAdult_standard/large/index.jpg', 200],
  ['/thumbs/modules/../small/index.jpg', 404],
  ['/sdk/error?errorType=content', 200],
  ['/orvex.js', 200],
  ['/nothing', 404],
  ['/../../package.json', 404],
  ['/%2e%2e/%2e%2e/package.json', 404],
  ['/..%2f..%2fpackage.json', 404],
  ['/sdk/..%2f..%2fpackage.json', 404],
  ['/%', 400],
])('answers %s with %d', async (path, status) => {
  expect(await getStatus(path)).toBe(status);
});

it.each([
  ['Left%20ventricle', 'Ventriculus sinister'],
  ['Linea%20alba', undefined],
])('tells the Latin name of %s unless it is the same', async (name, latin) => {
  const reply = await fetch(`${backend.address}/search/descriptions?name=${name}&plan=wiki&ol=en`);
  expect((await reply.json()).results.latin_term).toBe(latin);
});

it.each(['production/maleAdult/heart.json', 'production/maleAdult/maleAdult_standard.json'])(
  'tells every sentence of %s in German',
  async (story) => {
    const readLines = async (folder: string) => {
      const { chapters } = await (await fetch(`${backend.address}${folder}/${story}`)).json();
      const lines: string[] = [];
      // Uses stringify only to walk the tree: the replacer sees each nested value and must return
      // it, or the walk would not go deeper.
      JSON.stringify(chapters, (_, value) => {
        if (typeof value === 'string') lines.push(...value.split('\n'));
        return value;
      });
      return lines;
    };
    const [english, german] = [await readLines('/content/modules'), await readLines('/tr/de')];
    const isSentence = (line: string) => line.includes(' '); // some names are the same
    // Without this, a translation with no sentences at all would pass the next check.
    expect(german.filter(isSentence).length).toBeGreaterThan(0);
    expect(german.filter((line) => isSentence(line) && english.includes(line))).toEqual([]);
  },
);

it('sends scripts and assets compressed to browsers that take them so', async () => {
  const ask = async (encoding: string) => {
    const headers = { 'Accept-Encoding': encoding };
    // Node's plain get leaves the body compressed, whereas fetch would unpack it before the
    // comparison.
    const [reply] = await once(get(`${backend.address}/orvex.js`, { headers }), 'response');
    return { encoding: reply.headers['content-encoding'], body: await buffer(reply) };
  };
  const plain = await ask('identity');
  const compact = await ask('gzip, br');
  expect([plain.encoding, compact.encoding]).toEqual([undefined, 'br']);
  expect(brotliDecompressSync(compact.body)).toEqual(plain.body);

  const socket = new WebSocket(`${backend.address.replace('http', 'ws')}/assets/ws3`);
  await once(socket, 'open');
  // The client offers this extension by itself; it is listed here only if the server has agreed.
  expect(socket.extensions).toBe('permessage-deflate');
  socket.close();
});

it('lies also in the folder that the viewer was built for', async () => {
  const { address, close } = await startBackend(0, '/anatomy/');
  const page = await fetch(`${address}/anatomy/`);
  // fetch follows redirects, so page.url is the address where it ended up.
  expect([page.status, new URL(page.url).pathname]).toEqual([200, '/anatomy/sdk/']);
  const socket = new WebSocket(`${address.replace('http', 'ws')}/anatomy/assets/ws3`);
  await once(socket, 'open');
  socket.close();
  close();
});

it('knows each browser by itself', async () => {
  // Without an entry nothing is spread in and the request stays a GET; with one it becomes a POST.
  const ask = (path: string, cookie: string, entry?: object) =>
    fetch(`${backend.address}/ws/user/${path}`, {
      headers: { cookie },
      ...(entry && { method: 'POST', body: JSON.stringify(entry) }),
    });
  const signIn = async () => {
    const entry = { email: 'ada@harbour.example', password: 'heart-and-lung' };
    const [cookie] = (await ask('sign/in', '', entry)).headers.getSetCookie();
    expect(cookie).toMatch(/; HttpOnly; SameSite=Strict$/);
    // Only the name and value go back in a Cookie header; the attributes after the semicolon are
    // meant for the browser.
    return cookie.split(';')[0];
  };
  // Two sessions of the same account and one browser without any. Signing the first out must leave
  // the second alone.
  const browsers = [await signIn(), await signIn(), ''];
  const read = () =>
    Promise.all(browsers.map(async (cookie) => (await ask('profile', cookie)).status));
  expect(await read()).toEqual([200, 200, 401]);
  await ask('sign/out', browsers[0]);
  expect(await read()).toEqual([401, 200, 401]);
});

it('fails where it is told to', async () => {
  backend.behaviour.set({ fails: 'orvex' });
  // The word occurs in /orvex.js but not in /page.js, so only the first path fails.
  expect([await getStatus('/orvex.js'), await getStatus('/page.js')]).toEqual([500, 200]);
});

it('answers for each asset on its socket, until it is told to drop it', async () => {
  const socket = new WebSocket(`${backend.address.replace('http', 'ws')}/assets/ws3`);
  await once(socket, 'open');
  const ask = (...assets: string[]) => socket.send(JSON.stringify({ assets }));
  const hear = async () => String((await once(socket, 'message'))[0]);
  // Gets no answer of its own, or the first message heard below would not be about an asset.
  socket.send(GREETING);

  // Each answer is awaited before the next question, as hear takes a single message and would miss
  // one that came in between.
  for (const id of ['nothing', '../../package.json']) {
    ask(id);
    expect(JSON.parse(await hear())).toEqual({ id, error: true });
  }
  backend.behaviour.set({ dropsSocket: true });
  ask('anything');
  await once(socket, 'close');
});
