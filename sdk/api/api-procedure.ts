import { isObservable, Observable } from 'rxjs';
import { Action, describe, makesSense, Warn } from './params';

type CallContext = ThisParameterType<Parameters<typeof Orvex.rpc.define>[1]>;

/** One procedure that embedding pages can call. */
export interface ApiProcedureDescriptor {
  procName: string;
  /** Further names. */
  aliases?: string[];
  /** Undefined answers nothing, a stream answers with every value. */
  actionFn: Action;
  mapFnOut?: (result: any) => unknown;
  /** It can be called, but isn't listed. */
  hideDefinition?: boolean;
}

/** Most procedures are a name and what they do. */
export function toProcedures(
  actions: Record<string, Action>,
  options: Partial<ApiProcedureDescriptor> = {},
): ApiProcedureDescriptor[] {
  return Object.entries(actions).map(([procName, actionFn]) => ({
    procName,
    actionFn,
    ...options,
  }));
}

/** For procedures that only do something. */
export const acknowledge = <W extends Action['wanted'] & {}>(action: Action<W>): Action<W, true> =>
  extend(action, (params, warn) => {
    action(params, warn);
    return true;
  });

/** For what is about the story that comes next. It doesn't wait, unless others still need the open one. */
export const forNextStory = <A extends Action>(action: A): A =>
  Object.assign(action, { isAboutNextStory: true });

/** For what needs the open story until it has answered. */
export const keepingStory = <A extends Action>(action: A): A =>
  Object.assign(action, { keepsStory: true });

/** An action in place of another that wants the same. */
export const extend = <W extends Action['wanted'] & {}, Result>(
  { wanted }: Action<W>,
  action: (params: any, warn: Warn) => Result,
): Action<W, Result> => Object.assign(action, { wanted });

/** The client library has a member of its own among them: `connected`, for calls that don't wait for the story. */
function readParams(given: unknown): unknown {
  if (Object(given).connected !== true) return given;
  const { connected: _connected, ...params } = given as Record<string, unknown>;
  return params;
}

export function defineProcedure(procedure: ApiProcedureDescriptor): void {
  const { procName, aliases = [], actionFn, mapFnOut = (result) => result } = procedure;
  const { wanted, isAboutNextStory, keepsStory } = actionFn;
  function handler(this: CallContext, given: unknown): void {
    const params = readParams(given);
    if (wanted && !makesSense(params, wanted)) {
      this.warn(`It takes ${describe(wanted)}, not ${JSON.stringify(params)}`);
    }
    const result = actionFn(params, this.warn);
    const answer = (value: unknown) => this.setResult(mapFnOut(value));
    if (isObservable(result)) {
      (result as Observable<unknown>).subscribe({
        next: answer,
        error: (error) => this.error(error),
      });
    } else if (result !== undefined) answer(result);
  }
  for (const name of [procName, ...aliases]) {
    Orvex.rpc.define(name, handler, {
      hidden: procedure.hideDefinition,
      isAboutNextStory,
      keepsStory,
    });
  }
}
