import { events } from '../../engine/core/events';
import { namespace } from '../../engine/core/namespace';
import { rpc } from '../../engine/core/rpc';
import type { Procedures } from './define';

type ModeName = 'dissect' | 'annotations' | 'highlight' | 'xray' | 'isolate';
interface Mode {
  enabled: boolean;
  setEnabled(enabled: boolean): void;
}

/** The modes belong to a part of the engine that pages may bring along. Without it, calls fail. */
const modes = () => (namespace as unknown as { view: Record<ModeName, Mode> }).view;

const PICKING_MODES = new Map<unknown, { off: ModeName[]; on?: ModeName }>([
  ['dissect', { off: ['annotations'], on: 'dissect' }],
  ['annotate', { off: ['dissect'], on: 'annotations' }],
  ['highlight', { off: ['dissect', 'annotations'], on: 'highlight' }],
  ['none', { off: ['dissect', 'annotations', 'highlight', 'xray'] }],
]);

export const publicModeProcedures: Procedures = {
  'scene.pickingMode'(name) {
    const mode = PICKING_MODES.get(name);
    if (mode) switchOffSilently(...mode.off);
    if (mode?.on) modes()[mode.on].setEnabled(true);
    this.setResult(true);
  },
  'scene.selectionMode'(name) {
    if (name === 'isolate') {
      switchOffSilently('highlight');
      modes().isolate.setEnabled(true);
    } else if (name === 'highlight' || name === 'none') {
      switchOffSilently('isolate');
      modes().highlight.setEnabled(name === 'highlight');
    }
    this.setResult(true);
  },
};

export const modeProcedures: Procedures = {
  'highlight.setEnabled': ({ enable }) => setExclusive('highlight', enable, ['isolate', 'xray']),
  'xray.setEnabled': ({ enable }) => setExclusive('xray', enable, ['highlight', 'isolate']),
  'isolate.setEnabled': ({ enable }) => setExclusive('isolate', enable, ['highlight', 'xray']),
  queryModes() {
    const entries = Object.entries(modes()).filter(([, mode]) => 'enabled' in mode);
    this.setResult(Object.fromEntries(entries.map(([name, { enabled }]) => [name, enabled])));
  },
};

/** Tells of a mode only when it has changed since it was last told. */
function defineModeEvent(name: string, types: string[], member: string, read: () => unknown): void {
  let lastTold: unknown;
  rpc.defineEvent(name, {
    events: types,
    map() {
      const mode = read();
      if (mode === lastTold) return null;
      lastTold = mode;
      return mode === undefined ? {} : { [member]: mode };
    },
  });
}

export function defineModeEvents(): void {
  const { toggled, isOn } = {
    toggled: (names: ModeName[]) => names.map((name) => `${name}.toggled`),
    isOn: (name: ModeName) => modes()[name].enabled,
  };
  defineModeEvent(
    'scene.pickingModeUpdated',
    toggled(['highlight', 'dissect', 'annotations']),
    'pickingMode',
    () => {
      if (isOn('dissect')) return 'dissect';
      if (isOn('annotations')) return 'annotate';
      return isOn('highlight') ? 'highlight' : undefined;
    },
  );
  defineModeEvent(
    'scene.selectionModeUpdated',
    toggled(['highlight', 'isolate']),
    'selectionMode',
    () => {
      if (isOn('isolate')) return 'isolate';
      return isOn('highlight') ? 'highlight' : 'none';
    },
  );
}

function switchOffSilently(...names: ModeName[]): void {
  const present = modes();
  events.blockEvents(() => names.forEach((name) => present[name].setEnabled(false)));
}

function setExclusive(name: ModeName, enable: boolean | null | undefined, others: ModeName[]) {
  const mode = modes()[name];
  mode.setEnabled(enable ?? !mode.enabled);
  if (mode.enabled) others.forEach((other) => modes()[other].setEnabled(false));
}
