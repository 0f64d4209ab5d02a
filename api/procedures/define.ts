import { rpc, type Procedure, type ProcedureOptions } from '../../engine/core/rpc';

/** Procedures by name. They answer through the call's context, their receiver. */
export type Procedures = Record<string, Procedure>;

export function define(procedures: Procedures, options?: ProcedureOptions): void {
  for (const [name, procedure] of Object.entries(procedures)) rpc.define(name, procedure, options);
}
