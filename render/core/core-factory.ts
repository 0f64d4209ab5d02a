/*
 * Two tables hold the same cores: one by type and core id, where a request finds a core to share,
 * and one by state id, which is unique across types. getCore either counts another use or builds a
 * core and enters it in both; putCore takes a use back and clears both with the last one. Each
 * getCore therefore needs one putCore.
 */
import { Plexora_GeometryCore } from '../nodes/geometry-core';
import { Plexora_PropertiesCore } from '../nodes/properties-core';
import type { Id, StateCore } from '../types';
import { Plexora_Map } from './id-map';
import { library } from './library';

export class Plexora_Core implements StateCore {
  coreId: Id | null = null;
  stateId = 0;
  useCount = 0;

  constructor(readonly type: string) {}
}

type CoreClass = new (type: string) => StateCore;

/** Makes the state cores of one scene, shares them by id and counts their uses. */
export class Plexora_CoreFactory {
  readonly coreConstructors: Record<string, CoreClass> = Object.assign(Object.create(null), {
    geometry: Plexora_GeometryCore,
    properties: Plexora_PropertiesCore,
    default: Plexora_Core,
  });
  readonly _stateMap = new Plexora_Map<StateCore>(undefined, library._baseStateId);
  readonly _cores: Record<string, Record<Id, StateCore>> = Object.create(null);

  getCore(type: string, coreId?: Id | null): StateCore {
    const shared = this.hasCore(type, coreId);
    if (shared) {
      shared.useCount++;
      return shared;
    }
    // A type without a class of its own gets the default one. The table has no prototype, so a
    // type such as 'constructor' finds nothing inherited.
    const core = new (this.coreConstructors[type] ?? this.coreConstructors['default'])(type);
    core.useCount = 1;
    core.stateId = this._stateMap.addItem(core);
    core.coreId = coreId ?? core.stateId;
    (this._cores[type] ??= Object.create(null) as Record<Id, StateCore>)[core.coreId] = core;
    return core;
  }

  hasCore(type: string, coreId?: Id | null): StateCore | undefined {
    return coreId ? this._cores[type]?.[coreId] : undefined;
  }

  putCore(core: StateCore): void {
    // A put beyond the last use does nothing, so the count can't fall below 0 here.
    if (core.useCount === 0 || --core.useCount > 0) return;
    const cores = this._cores[core.type];
    // Another core may have taken the id.
    if (cores[core.coreId!] === core) delete cores[core.coreId!];
    this._stateMap.removeItem(core.stateId);
  }

  /** Goes by state id, under which each core stands alone. */
  webglRestored(): void {
    for (const core of Object.values(this._stateMap.items)) core.webglRestored?.();
  }
}
