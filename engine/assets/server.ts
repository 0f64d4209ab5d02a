import { retryAfterBreak } from '../../render/plexora';
import { answerAll } from '../core/answer';
import { getContentRoot } from '../core/content-root';
import { events } from '../core/events';
import { log } from '../core/log';
import { mobile } from '../core/mobile';
import { namespace } from '../core/namespace';
import { properties } from '../core/properties';
import { request } from '../core/request';
import { stats } from '../core/stats';
import { utils } from '../core/utils';
import { isContentId } from './content-id';

export type AssetCallback = (asset: any) => void;
interface OpenRequest {
  callbacks: AssetCallback[];
  /** When it was first made. */
  since: number;
  /** Where it was last sent. */
  socket?: WebSocket;
}
type Success<T = any> = (result: T) => void;
type Failure = (error: unknown) => void;

/** The server takes no requests before it has heard this. */
const GREETING = '{"hello":"viewer"}';
const KEEP_ALIVE = '🍺';
const BATCH_PERIOD = 100;
/** After so long without a word, a socket may be dead that the browser takes for open. */
const FIRST_DOUBT = 15_000;
const LONGEST_SILENCE = 120_000;
/** However alive the server: an asset that hasn't come after so long won't come. */
const LONGEST_WAIT = 600_000;
const SHORTEST_PAUSE = 1000;
/** What others wait for isn't asked for any longer: these make a minute. */
const MOST_BUSY_ANSWERS = 6;
/** A page that hasn't looked after its requests for so long was asleep. */
const SHORTEST_SLEEP = 10_000;

/** First word of a plain asset file; in any other, the place of the id is written down. */
const PLAIN_FILE = 17;
const PLAIN_ID_OFFSET = 44;

const moduleTexts = new Map<string, string>();
const stateTexts = new Map<string, string>();

/** Fetches assets over one socket, in batches, and everything else by HTTP. */
export const server = {
  /** What callbacks get when the server has fallen silent. */
  TIMEOUT: 1,

  /** The server's host; none, and there is no socket. */
  assetDomain: '',
  socket: undefined as WebSocket | undefined,
  /** Tried beside a silent socket, which may only be slow. Whichever speaks first is kept. */
  rival: undefined as WebSocket | undefined,
  waiting: new Map<string, OpenRequest>(),
  /** What has come before anybody asked for it. */
  ahead: new Map<string, unknown>(),
  /** When the server last spoke or was last spoken to. */
  lastActivity: 0,
  /** Since when it has owed a word. */
  silentSince: 0,
  /** How long a silence lasts before a rival is tried, or the next one. */
  patience: FIRST_DOUBT,
  /** How many connections in a row haven't opened. */
  failures: 0,
  lastRetry: -Infinity,
  lastCheck: 0,
  /** How many replies didn't tell which request they answer. */
  unreadableReplies: 0,
  initialized: false,

  load(): void {
    properties.subscribe({
      propId: 'assetDomain',
      value: location.host,
      callback: (domain: string) => (server.assetDomain = domain),
    });
  },

  init(): void {
    if (server.initialized || !server.assetDomain) return;
    server.initialized = true;
    // Apps show pages of their own, but take the assets from afar.
    const isFromHere = server.assetDomain.split('/')[0] === location.host;
    const isInApp = mobile.android || mobile.iOS;
    const isSecure = location.protocol === 'https:' || (isInApp && !isFromHere);
    const version = request.getSearchParam('__qvo_engine_draco') === 'true' ? 4 : 3;
    use(connect(`${isSecure ? 'wss' : 'ws'}://${server.assetDomain}/assets/ws${version}`));
    setInterval(onBatchTime, BATCH_PERIOD);
  },

  /** The callback gets the asset's JSON or bytes, null when there is none, or `TIMEOUT`. */
  getAsset(type: string, assetId: string, callback: AssetCallback): void {
    if (!server.initialized || !isContentId(assetId)) return callback(null);
    const id = getRequestId(type, assetId);
    const asset = server.ahead.get(id);
    // Each in its own time, like those that the server sends now: the page shall not stand still over all of them.
    if (server.ahead.delete(id)) setTimeout(() => callback(asset));
    else ask(id, [callback]);
  },

  /** Has assets sent that will soon be asked for. What nobody has fetched since the last time is forgotten. */
  readAhead(assetIds: Partial<Record<string, string[]>>): void {
    server.ahead.clear();
    if (!server.initialized) return;
    for (const [type, ids = []] of Object.entries(assetIds)) {
      for (const id of ids) if (isContentId(id)) ask(getRequestId(type, id), []);
    }
  },

  /** Every caller gets a module record of its own. */
  getModuleDefinition(moduleId: string, onSuccess?: Success, onFailure?: Failure): void {
    const known = moduleTexts.get(moduleId);
    if (known !== undefined) return onSuccess?.(JSON.parse(known));
    if (!isContentId(moduleId)) {
      return failModule(moduleId, new Error(`Module not found: ${moduleId}`), onFailure);
    }
    const { loadSequence, loadTimes } = stats;
    loadSequence.moduleRequest = namespace.timer.now();
    loadTimes.preModule = loadSequence.moduleRequest - loadSequence.startTime;
    getParsed(
      `${getContentRoot()}modules/${moduleId}`,
      moduleId,
      (definition, text) => {
        moduleTexts.set(moduleId, text);
        loadSequence.moduleLoaded = namespace.timer.now();
        loadTimes.moduleDownload = loadSequence.moduleLoaded - loadSequence.moduleRequest;
        onSuccess?.(definition);
      },
      (error) => failModule(moduleId, error, onFailure),
    );
  },

  cacheModuleDefinition(moduleId: string, data?: unknown): void {
    if (moduleTexts.has(moduleId)) return;
    if (data) moduleTexts.set(moduleId, JSON.stringify(data));
    else server.getModuleDefinition(moduleId);
  },

  getStateIndex(state: string, onSuccess?: Success, onFailure?: Failure): void {
    const known = stateTexts.get(state);
    if (known !== undefined) return onSuccess?.(JSON.parse(known));
    fetchStateIndex(state, (index) => onSuccess?.(index), onFailure);
  },

  cacheStateIndex(state: string, data?: unknown): void {
    if (stateTexts.has(state)) return;
    if (data) stateTexts.set(state, JSON.stringify(data));
    else fetchStateIndex(state, (_index, text) => stateTexts.set(state, text));
  },

  getAnimationManifest(animationId: string, onSuccess?: Success, onFailure?: Failure): void {
    const [model, name] = animationId.split('/');
    const url = `${getContentRoot()}states/${model}/animations/${name}/manifest`;
    if (isContentId(animationId))
      getParsed(url, animationId, (data) => onSuccess?.(data), onFailure);
    else onFailure?.(new Error(`Animation not found: ${animationId}`));
  },

  /** The callback gets null when there is no such library, or `TIMEOUT` when the server can't be reached. */
  getAssetLibrary(
    folder: string,
    libraryId: string,
    fileName: string,
    callback: (data: any) => void,
  ): void {
    const onFailure = ({ status }: { status?: number }) => {
      log.error('Orvex.assets.server.getAssetLibrary', `Asset library not found: ${libraryId}`);
      callback(status === 0 ? server.TIMEOUT : null);
    };
    if (!isContentId(libraryId)) return onFailure({});
    const [model, name] = libraryId.split('/');
    const suffix = globalThis.requiresFileExtensions === undefined ? '' : '.json';
    const url = `${getContentRoot()}states/${model}/${folder}/${name}/${fileName}${suffix}`;
    retryAfterBreak(
      url,
      (fail) => utils.getJSON(url, (data) => (data ? callback(data) : onFailure({})), fail),
      onFailure,
      MOST_BUSY_ANSWERS,
    );
  },
};

function getRequestId(type: string, assetId: string): string {
  const [model, name, ...subName] = assetId.split('/');
  const folder = type === 'geometry' ? type : `${type}s`;
  return [model, folder, name, ...subName].join('/');
}

function ask(id: string, callbacks: AssetCallback[]): void {
  const open = server.waiting.get(id);
  if (open) return void open.callbacks.push(...callbacks);
  const now = namespace.timer.now();
  if (!server.waiting.size) waitAnew(now);
  server.lastActivity = now;
  server.waiting.set(id, { callbacks, since: now });
}

function connect(url: string): WebSocket {
  if (server.failures++) void checkReach(url);
  const socket = new WebSocket(url);
  socket.binaryType = 'arraybuffer';
  socket.onopen = () => {
    server.failures = 0;
    socket.send(GREETING);
    if (socket === server.socket) sendRequests();
    else sendOldest(socket);
  };
  socket.onmessage = ({ data }) => {
    receive(data);
    if (server.rival) keep(socket);
  };
  socket.onclose = ({ code, reason }) => {
    log.info('Orvex.assets.server', `Socket closed ${code} ${reason}`);
  };
  socket.onerror = () => log.error('Orvex.assets.server', 'Socket error');
  return socket;
}

/** A server that nobody can reach isn't silent. One that answers, but opens no socket, won't do so later. */
async function checkReach(url: string): Promise<void> {
  const signal = AbortSignal.timeout(FIRST_DOUBT);
  try {
    await fetch(url.replace('ws', 'http'), { method: 'HEAD', mode: 'no-cors', signal });
  } catch {
    waitAnew(namespace.timer.now());
  }
}

/** What an earlier socket was asked for won't come any more. */
function use(socket: WebSocket): void {
  server.socket = socket;
  server.unreadableReplies = 0;
}

function keep(socket: WebSocket): void {
  const isRival = socket === server.rival;
  (isRival ? server.socket : server.rival)!.close();
  server.rival = undefined;
  if (!isRival) return;
  use(socket);
  server.patience = FIRST_DOUBT;
}

function sendRequests(): void {
  const assets: string[] = [];
  for (const [id, open] of server.waiting) {
    if (open.socket === server.socket) continue;
    open.socket = server.socket;
    assets.push(id);
  }
  if (assets.length) server.socket!.send(JSON.stringify({ assets }));
}

/** On a slow line the other socket may be half through with this asset: then it wins, and has more time from now on. */
function sendOldest(rival: WebSocket): void {
  server.patience *= 2;
  server.lastActivity = namespace.timer.now();
  rival.send(JSON.stringify({ assets: [...server.waiting.keys()].slice(0, 1) }));
}

function onBatchTime(): void {
  const now = namespace.timer.now();
  const hasSlept = now - server.lastCheck > SHORTEST_SLEEP;
  server.lastCheck = now;
  if (!server.waiting.size) return;
  // No asset could come.
  if (hasSlept || !navigator.onLine) {
    waitAnew(now);
    server.failures = 0;
  }
  const { readyState, url } = server.socket!;
  if (readyState === WebSocket.OPEN) sendRequests();
  else if (readyState !== WebSocket.CONNECTING && now - server.lastRetry > getPause()) {
    server.lastRetry = now;
    use(connect(url));
  }
  if (now - Math.max(server.silentSince, server.lastRetry) > server.patience) {
    server.lastRetry = now;
    server.rival?.close();
    server.rival = connect(url);
  }
  const isSilent = now - server.lastActivity > LONGEST_SILENCE;
  if (isSilent) server.socket!.close();
  for (const [id, { since }] of [...server.waiting]) {
    if (isSilent || now - since > LONGEST_WAIT) giveUp(id);
  }
}

function getPause(): number {
  return Math.min(SHORTEST_PAUSE * 2 ** server.failures, FIRST_DOUBT);
}

function waitAnew(now: number): void {
  server.lastActivity = now;
  server.silentSince = now;
  server.patience = FIRST_DOUBT;
  for (const open of server.waiting.values()) open.since = now;
}

function giveUp(id: string): void {
  log.error('Orvex.assets.server', `Server timeout on asset: ${id}`);
  // One that couldn't be read may have been for this request.
  server.unreadableReplies = Math.max(0, server.unreadableReplies - 1);
  answer(id, server.TIMEOUT);
}

function receive(message: string | ArrayBuffer): void {
  server.lastActivity = server.silentSince = namespace.timer.now();
  if (message === KEEP_ALIVE) return;
  try {
    if (message instanceof ArrayBuffer) receiveFile(message);
    else receiveJSON(message);
  } catch (error) {
    log.error('Orvex.assets.server', `Unreadable reply: ${(error as Error).message}`);
    server.unreadableReplies++;
  }
  if (server.unreadableReplies) settleUnreadable();
}

function receiveFile(file: ArrayBuffer): void {
  const id = readId(file);
  countBytes('geometry', id, utils.binaryGzipSize, file);
  answer(id, file);
}

function receiveJSON(text: string): void {
  const { id, asset, error } = JSON.parse(text);
  countBytes('json', id, utils.textGzipSize, text);
  if (error) log.error('Orvex.assets.server', `Asset not found: ${id}`);
  else if (!asset) log.error('Orvex.assets.server', `Null asset: ${id}`);
  answer(id, error ? null : (asset ?? null));
}

/** Once no more requests are open than there were unreadable replies, these are the ones they answered. */
function settleUnreadable(): void {
  const sent = [...server.waiting].filter(([, open]) => open.socket === server.socket);
  if (sent.length > server.unreadableReplies) return;
  server.unreadableReplies = 0;
  for (const [id] of sent) answer(id, null);
}

function readId(file: ArrayBuffer): string {
  const words = new DataView(file);
  const isPlain = words.getUint32(0, true) === PLAIN_FILE;
  const offset = isPlain ? PLAIN_ID_OFFSET : words.getUint32(12, true);
  return utils.atos(file, offset, words.getUint32(4, true)).trim();
}

/** Forgets the request first: a callback may ask for the same asset again. */
function answer(id: string, asset: unknown): void {
  const request = server.waiting.get(id);
  if (!request) return;
  server.waiting.delete(id);
  if (!request.callbacks.length && asset !== server.TIMEOUT) server.ahead.set(id, asset);
  answerAll(request.callbacks, asset);
}

function fetchStateIndex(
  state: string,
  onSuccess: (index: unknown, text: string) => void,
  onFailure?: Failure,
): void {
  if (!isContentId(state)) return onFailure?.(new Error(`State not found: ${state}`));
  const version = `?v=${namespace.VERSION}&locale=${namespace.locale}`;
  getParsed(
    `${getContentRoot()}states/${state}/index${version}`,
    `${state}/index`,
    onSuccess,
    onFailure,
  );
}

/** Gets JSON together with its text, which can be kept and parsed again. */
function getParsed(
  url: string,
  name: string,
  onSuccess: (data: any, text: string) => void,
  onFailure?: Failure,
): void {
  const onText = (text: string) => {
    countBytes('json', name, utils.textGzipSize, text);
    let data: unknown;
    try {
      data = JSON.parse(text);
      if (!data) throw new Error(`Nothing there: ${name}`);
    } catch (error) {
      return onFailure?.(error);
    }
    onSuccess(data, text);
  };
  retryAfterBreak(
    url,
    (fail) => utils.getText(url, onText, fail),
    (error) => onFailure?.(error),
    MOST_BUSY_ANSWERS,
  );
}

function failModule(moduleId: string, error: unknown, onFailure?: Failure): void {
  const { status, statusText } = error as { status?: number; statusText?: string };
  events.fire('net.error', { id: moduleId, type: 'modules', status, statusText });
  onFailure?.(error);
}

function countBytes<T>(
  kind: 'json' | 'geometry',
  id: string,
  measure: (data: T) => number,
  data: T,
) {
  if (!stats.trackingDownloadSize) return;
  const size = measure(data);
  stats[`${kind}DownloadSizes`][id] = size;
  stats[`${kind}DownloadTotal`] += size;
}
