import type { EventType } from './event-types';
import { events } from './events';
import { log } from './log';
import { utils } from './utils';

/** What a procedure answers through: once, often, or never. */
export interface RpcCallContext {
  procName: string;
  /** Null when no answer is wanted. */
  callId: string | number | null;
  setResult(value?: unknown): void;
  info(message: unknown): void;
  warn(message: unknown): void;
  error(message: unknown): void;
}

export type Procedure = (this: RpcCallContext, params: any) => void;

/** An engine event's name, or events with what becomes of their payloads. */
export type RpcEventSpec =
  | EventType
  | {
      events: EventType[];
      /** Null holds the event back. */
      map?: (payload: any) => unknown;
      init?: () => void;
      /** Pages hear of it after all else that happens at the same moment. */
      isLate?: boolean;
    };

export interface ProcedureOptions {
  /** It can be called, but isn't listed. */
  hidden?: boolean;
  /** Its calls are carried out at once, also while others are held. */
  neverWaits?: boolean;
  /** Its calls wait only where another one, carried out or held before them, keeps the open story. */
  isAboutNextStory?: boolean;
  keepsStory?: boolean;
}

type ResultListener = (callId: RpcCallContext['callId'], value: unknown) => void;

const procedures = new Map<string, ProcedureOptions & { procedure: Procedure }>();
const hiddenNames = new Set<string>();
/** What has been called since calls are held. */
let heldCalls: { carryOut(): void; callId: RpcCallContext['callId']; name: string }[] | null = null;
/** What they wait for. */
let awaited: Promise<unknown> | null = null;
/** Whether one of them keeps the open story, or what they wait for does. */
let isStoryKept = false;
const resultListeners: ResultListener[] = [];
let isHiding = false;

/** The procedures and events that embedding pages reach by name. */
export const rpc = {
  _eventMap: new Map<string, RpcEventSpec>(),
  /** Whether calls from other windows are carried out. */
  windowClientEnabled: true,

  define(name: string, procedure: Procedure, options: ProcedureOptions = {}): void {
    if (procedures.has(name)) log.warn('Orvex.rpc.define', `Redefining procedure: ${name}`);
    if (options.hidden || isHiding) hiddenNames.add(name);
    procedures.set(name, { ...options, procedure });
  },

  defineEvent(name: string, spec: RpcEventSpec = name as EventType): void {
    if (rpc._eventMap.has(name)) log.warn('Orvex.rpc.defineEvent', `Redefining event: ${name}`);
    rpc._eventMap.set(name, spec);
  },

  /** Answers a call with every occurrence of an event, or with the first. */
  enableEvent(context: RpcCallContext, name: string, once = false): void {
    const spec = rpc._eventMap.get(name);
    if (!spec) return log.warn('Orvex.rpc.enableEvent', `Event: ${name} not defined.`);
    const subscribe = once ? events.once : events.on;
    if (typeof spec === 'string') {
      return subscribe(spec, (payload: unknown) => context.setResult(payload));
    }
    spec.init?.();
    let hasRun = false;
    const handler = (payload: unknown) => {
      if (once && hasRun) return;
      hasRun = true;
      const tell = () => {
        const value = spec.map ? spec.map(payload) : payload;
        if (value !== null) context.setResult(value || {});
      };
      if (spec.isLate) queueMicrotask(tell);
      else tell();
    };
    for (const type of spec.events) subscribe(type, handler);
  },

  call(callId: RpcCallContext['callId'], name: string, params?: unknown): void {
    const entry = procedures.get(name);
    if (!entry) return log.warn('Orvex.rpc.call', `Target procedure not found: ${name}`);
    const { procedure, neverWaits, isAboutNextStory, keepsStory } = entry;
    const carryOut = () => {
      const isPrompt = neverWaits || (isAboutNextStory && !isStoryKept);
      if (heldCalls && !isPrompt) heldCalls.push({ carryOut, callId, name });
      else procedure.call(createContext(name, callId), params || {});
      // Whoever has answered at once needs it no more.
      isStoryKept ||= !!keepsStory && !!heldCalls;
    };
    carryOut();
  },

  /** What is called from now on is about what there will be then. It waits also for what others hold calls for. */
  holdCalls(until: Promise<unknown>): void {
    heldCalls ??= [];
    const all = Promise.allSettled([awaited, until]);
    awaited = all;
    void all.then(() => {
      if (awaited === all) rpc.releaseCalls();
    });
  },

  /** Carries out what is held. One of these calls may hold those behind it again. */
  releaseCalls(): void {
    const calls = heldCalls ?? [];
    heldCalls = awaited = null;
    isStoryKept = false;
    for (const { carryOut, callId, name } of calls) {
      try {
        carryOut();
      } catch (error) {
        log.error('Orvex.rpc.call', describeFailure(callId, name, error));
      }
    }
  },

  onResult(listener: ResultListener): void {
    resultListeners.push(listener);
  },

  /** Hides all that `fn` defines. */
  hideDefinitions(fn: () => void): void {
    isHiding = true;
    try {
      fn();
    } finally {
      isHiding = false;
    }
  },

  getProcedures(): string[] {
    return [...procedures.keys()].filter((name) => !hiddenNames.has(name));
  },

  getEvents(): string[] {
    return ['orvex.ready', ...rpc._eventMap.keys()];
  },

  /** A copy without what can't be sent to another window. */
  filterUnsafeProperties(value: any): any {
    if (!utils.isObject(value)) return value;
    return Object.fromEntries(Object.entries(value).filter(([, member]) => !isUnsafe(member)));
  },
};

export function describeFailure(
  callId: RpcCallContext['callId'],
  procName: string,
  error: unknown,
): string {
  return `Error executing RPC call [callId: ${callId}, procedure: ${procName}]: ${error}`;
}

function createContext(procName: string, callId: RpcCallContext['callId']): RpcCallContext {
  return {
    procName,
    callId,
    setResult: (value) => resultListeners.forEach((listener) => listener(callId, value)),
    info: (message) => log.info(procName, message),
    warn: (message) => log.warn(procName, message),
    error: (message) => log.error(procName, message),
  };
}

function isUnsafe(value: any): boolean {
  if (!value || typeof value !== 'object') return false;
  if (value === window) return true;
  const has = (...names: string[]) => names.every((name) => typeof value[name] === 'function');
  const isNode =
    typeof value.nodeName === 'string' && has('querySelectorAll', 'getElementsByTagName');
  return isNode || has('preventDefault', 'stopPropagation');
}
