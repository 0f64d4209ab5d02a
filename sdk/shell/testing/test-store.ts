import {
  EnvironmentProviders,
  inject,
  Injectable,
  makeEnvironmentProviders,
  provideEnvironmentInitializer,
  Type,
} from '@angular/core';
import { provideStore, State, Store } from '@ngxs/store';

/** The only places of the state that may be changed in place: the engine reads and writes them too. */
const SHARED_WITH_ENGINE = [
  /^engine\.(viewGraph|hoveredNode|labelEditNode|contextmenu)$/,
  /^story\.story$/,
  /^storyChapters\.chapters\.\d+\.(media|hotspots)$/,
];

/**
 * A store that freezes what it holds, so that a change in place fails the test.
 * `slices` are those the test only reads, by name: they have a state and no handlers.
 */
export function provideTestStore(
  states: Type<unknown>[],
  slices: Record<string, object> = {},
): EnvironmentProviders {
  const readOnly = Object.entries(slices).map(([name, defaults]) => createSlice(name, defaults));
  return makeEnvironmentProviders([
    provideStore([...states, ...readOnly], { developmentMode: false }),
    provideEnvironmentInitializer(() => {
      inject(Store).subscribe((state) => freeze(state));
    }),
  ]);
}

function createSlice(name: string, defaults: object): Type<unknown> {
  @State({ name, defaults })
  @Injectable()
  class Slice {}
  return Slice;
}

function freeze(value: unknown, path = ''): void {
  const isRecord = typeof value === 'object' && value !== null && !ArrayBuffer.isView(value);
  if (!isRecord || Object.isFrozen(value)) return;
  if (SHARED_WITH_ENGINE.some((place) => place.test(path))) return;
  Object.freeze(value);
  for (const [key, member] of Object.entries(value)) freeze(member, path ? `${path}.${key}` : key);
}
