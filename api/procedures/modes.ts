/*
 * Switches modes that a page has added under `Orvex.view`, and tells listeners which one is on.
 * Modes are looked up at each call, which fails if one is missing. The two public procedures
 * switch rival modes off with events blocked, so that only the mode asked for fires;
 * `setExclusive` lets them all fire. The mode events read the state anew at each toggle and drop
 * what was told before.
 */
import { events } from '../../engine/core/events';
import { rpc } from '../../engine/core/rpc';
import { getAddition } from './additions';
import type { Procedures } from './define';

const MODES = ['dissect', 'annotations', 'highlight', 'xray', 'isolate'] as const;
type ModeName = (typeof MODES)[number];
interface Mode {
  enabled: boolean;
  setEnabled(enabled: boolean): void;
}

const getMode = (name: ModeName): Mode => getAddition(`view.${name}`);
const isOn = (name: ModeName) => getMode(name).enabled;

/**
 * The modes in `off` go off silently before the one in `on` is switched on: 'annotate' ends
 * dissect, then starts annotations. An entry without `on` only switches off.
 */
const PICKING_MODES = new Map<unknown, { off: ModeName[]; on?: ModeName }>([
  ['dissect', { off: ['annotations'], on: 'dissect' }],
  ['annotate', { off: ['dissect'], on: 'annotations' }],
  ['highlight', { off: ['dissect', 'annotations'], on: 'highlight' }],
  ['none', { off: ['dissect', 'annotations', 'highlight', 'xray'] }],
]);

export const publicModeProcedures: Procedures = {
  'scene.pickingMode'(name) {
    // A name that isn't in the map changes no mode and is still answered with true.
    const { off = [], on } = PICKING_MODES.get(name) ?? {};
    // Looked up before anything is switched off, so that a missing mode fails the call with the
    // others untouched.
    const mode = on && getMode(on);
    switchOffSilently(...off);
    mode?.setEnabled(true);
    this.setResult(true);
  },
  'scene.selectionMode'(name) {
    if (name === 'isolate') {
      const mode = getMode('isolate');
      switchOffSilently('highlight');
      mode.setEnabled(true);
    } else if (name === 'highlight' || name === 'none') {
      const mode = getMode('highlight');
      switchOffSilently('isolate');
      // For 'none' highlight is switched off with its event, so listeners hear of the change even
      // though isolate went silently.
      mode.setEnabled(name === 'highlight');
    }
    this.setResult(true);
  },
};

export const modeProcedures: Procedures = {
  'highlight.setEnabled': ({ enable }) => setExclusive('highlight', enable, ['isolate', 'xray']),
  'xray.setEnabled': ({ enable }) => setExclusive('xray', enable, ['highlight', 'isolate']),
  'isolate.setEnabled': ({ enable }) => setExclusive('isolate', enable, ['highlight', 'xray']),
  queryModes() {
    this.setResult(Object.fromEntries(MODES.map((name) => [name, isOn(name)])));
  },
};

/** Tells of a mode only when it has changed since it was last told. */
function defineModeEvent(name: string, modes: ModeName[], member: string, read: () => unknown) {
  // Undefined is also what `read` gives when no picking mode is on, so a first event that finds
  // none on tells nothing.
  let lastTold: unknown;
  rpc.defineEvent(name, {
    events: modes.map((mode) => `${mode}.toggled` as const),
    map() {
      const mode = read();
      if (mode === lastTold) return null;
      lastTold = mode;
      return mode === undefined ? {} : { [member]: mode };
    },
  });
}

export function defineModeEvents(): void {
  defineModeEvent(
    'scene.pickingModeUpdated',
    ['highlight', 'dissect', 'annotations'],
    'pickingMode',
    () => {
      // The order matters: picking mode 'dissect' leaves highlight as it was, so both can be on,
      // and dissect has to win.
      if (isOn('dissect')) return 'dissect';
      if (isOn('annotations')) return 'annotate';
      return isOn('highlight') ? 'highlight' : undefined;
    },
  );
  defineModeEvent('scene.selectionModeUpdated', ['highlight', 'isolate'], 'selectionMode', () => {
    // Asked first, because `setExclusive` switches highlight on before isolate goes off. In
    // between this still gives 'isolate', which is dropped as a repeat.
    if (isOn('isolate')) return 'isolate';
    return isOn('highlight') ? 'highlight' : 'none';
  });
}

function switchOffSilently(...names: ModeName[]): void {
  // All modes are found before the first is changed, so a missing one leaves none half switched.
  const modes = names.map(getMode);
  events.blockEvents(() => modes.forEach((mode) => mode.setEnabled(false)));
}

function setExclusive(name: ModeName, enable: boolean | null | undefined, others: ModeName[]) {
  const mode = getMode(name);
  const otherModes = others.map(getMode);
  // Anything but a boolean toggles the mode.
  mode.setEnabled(typeof enable === 'boolean' ? enable : !mode.enabled);
  // Others give way only if the mode is now on; switching it off leaves them alone.
  if (mode.enabled) otherModes.forEach((other) => other.setEnabled(false));
}
