import { namespace } from '../../engine/core/namespace';

/** What pages may add to the engine, by its path in `Orvex`. Without it, the calls that need it fail. */
export function getAddition(path: string): any {
  const addition = path.split('.').reduce((part, name) => part?.[name], namespace as any);
  if (!addition) throw new Error(`The viewer lacks Orvex.${path}`);
  return addition;
}
