import type { Server } from 'node:http';
import { WebSocketServer, type WebSocket } from 'ws';
import type { Behaviour } from './behaviour';
import { readContent } from './content-folder';
import { contentPaths } from './content-paths';

/** What a client says first on every new socket. */
export const GREETING = '{"hello":"viewer"}';
const KEEP_ALIVE = '🍺';
const KEEP_ALIVE_PERIOD = 30_000;
/** Version 4 is for clients that read Draco. */
const PATH = /^\/assets\/ws([34])$/;

/**
 * The asset server. A client greets, then asks for lists of asset ids; each asset comes as a message of its own, as
 * bytes that carry the id inside or as JSON text.
 */
export function serveAssetSocket(
  server: Server,
  contentFolder: string,
  behaviour: Behaviour,
): void {
  const sockets = new WebSocketServer({ noServer: true, perMessageDeflate: true });

  server.on('upgrade', (request, socket, head) => {
    const version = PATH.exec(request.url ?? '')?.[1];
    if (!version) socket.destroy();
    else sockets.handleUpgrade(request, socket, head, (client) => serve(client, version === '4'));
  });

  function serve(client: WebSocket, readsDraco: boolean): void {
    const keepAlive = setInterval(() => client.send(KEEP_ALIVE), KEEP_ALIVE_PERIOD);
    client.on('close', () => clearInterval(keepAlive));
    // The socket closes by itself. Unheard, the error would end the whole server.
    client.on('error', ({ message }) => console.error(`Asset socket: ${message}`));
    client.once('message', (greeting) => {
      if (String(greeting) !== GREETING) return client.close(1008, 'Greeting expected');
      client.on('message', (message) => {
        for (const id of parseRequest(String(message))) void answer(client, id, readsDraco);
      });
    });
  }

  async function readAsset(id: string, readsDraco: boolean): Promise<Buffer | undefined> {
    const compact = readsDraco
      ? await readContent(contentFolder, contentPaths.dracoAsset(id))
      : undefined;
    return compact ?? readContent(contentFolder, contentPaths.asset(id));
  }

  async function answer(client: WebSocket, id: string, readsDraco: boolean): Promise<void> {
    if (behaviour.dropsSocket) return client.terminate();
    if (behaviour.isSilent) return;
    await behaviour.wait();
    const file = behaviour.failsOn(id) ? undefined : await readAsset(id, readsDraco);
    if (client.readyState !== client.OPEN) return;
    if (!file) client.send(JSON.stringify({ id, error: true }));
    else if (isBinary(id)) client.send(file);
    else client.send(`{"id":${JSON.stringify(id)},"asset":${file}}`);
  }
}

function parseRequest(message: string): string[] {
  try {
    const { assets } = JSON.parse(message);
    return Array.isArray(assets) ? assets.filter((id) => typeof id === 'string') : [];
  } catch {
    return [];
  }
}

function isBinary(id: string): boolean {
  return /^[^/]+\/(geometry|morphs)\//.test(id);
}
