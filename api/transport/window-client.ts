import type { EngineErrorRecord } from '../../engine/core/errors';
import { events } from '../../engine/core/events';
import { log } from '../../engine/core/log';
import { describeFailure, rpc } from '../../engine/core/rpc';
import { readMessage, type ViewerMessage } from '../protocol';
import { clients } from './clients';

const TAG = 'Orvex.clients.windowClient';

/** The page around the viewer's frame. The first one to ask stays the only one. */
export const windowClient = {
  peer: null as { window: Window; origin: string } | null,
  /** What there was to say before anybody listened. */
  queue: [] as string[],

  load(): void {
    events.on('started', () => send({ message: 'status', status: 'ready' }));
    if (typeof window.postMessage !== 'function') {
      return log.error(TAG, 'Browser does not support cross-window messaging');
    }
    events.on('error', (error: EngineErrorRecord) => send({ error }));
    rpc.onResult((callId, value) => {
      // Nobody could tell whose answer it is.
      if (callId == null) return;
      send({ results: { [callId]: rpc.filterUnsafeProperties(value) } });
    });
    clients.addClient(({ connected }) => {
      window.addEventListener('message', (event) => onMessage(event, connected));
    });
  },
};

function onMessage(event: MessageEvent, onConnected: () => void): void {
  const message = readMessage(event.data);
  if (!message) return;
  if (message['action'] === 'connect') {
    if (!windowClient.peer) connect(event, onConnected);
  } else if (message['call'] && isFromPeer(event) && rpc.windowClientEnabled) {
    call(message);
  }
}

function connect(event: MessageEvent, onConnected: () => void): void {
  log.info(TAG, 'Client connected');
  onConnected();
  windowClient.peer = { window: event.source as Window, origin: event.origin };
  send({ message: 'connected' });
  for (const text of windowClient.queue.splice(0)) post(text);
}

function isFromPeer({ source, origin }: MessageEvent): boolean {
  const { peer } = windowClient;
  return !!peer && source === peer.window && origin === peer.origin;
}

function call({ id, call: procedure, params }: Record<string, any>): void {
  try {
    rpc.call(id, procedure, params);
  } catch (error) {
    log.error(TAG, describeFailure(id, procedure, error));
  }
}

let isReportingFailure = false;

function send(message: ViewerMessage): void {
  try {
    const text = JSON.stringify(message);
    if (windowClient.peer) post(text);
    else windowClient.queue.push(text);
  } catch (error) {
    reportFailure(error);
  }
}

/** Pages from a local file or a sandboxed frame have no origin that could be addressed. */
function post(text: string): void {
  const { window, origin } = windowClient.peer!;
  window.postMessage(text, /^(null|file:.*)$/.test(origin) ? '*' : origin);
}

/** The peer may listen to the log: what can't be sent to it must not be told to it for ever. */
function reportFailure(error: unknown): void {
  if (isReportingFailure) return console.error(error);
  isReportingFailure = true;
  try {
    log.error(TAG, error);
  } finally {
    isReportingFailure = false;
  }
}
