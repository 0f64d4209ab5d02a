/*
 * Keeps a table of named lights and passes the parameters of the enabled ones to the scene.
 * Methods that change something only alter the table or a light's parameters and set a flag;
 * `onFrame` reads the flags, rebuilds the list if needed and hands it over at most once per call.
 * `init` adds the defaults and notes their ids, on which `removeCustomLights` and
 * `restoreDefaults` rely.
 */
import type { LightConfig } from '../../render/types';
import { log } from '../core/log';
import { renderer } from './renderer';

/**
 * What callers hand in. A light without `enabled` starts switched off, and one without `params`
 * gets an empty record.
 */
export interface LightRecord {
  lightId: string;
  enabled?: boolean;
  /** Kept, not copied. */
  params?: LightConfig;
}

interface LightEntry extends Required<LightRecord> {
  /** Its place among the enabled lights. */
  index: number;
}

/** The lights that the engine starts with. */
export const DEFAULT_LIGHTS: Record<string, LightConfig> = {
  light0: {
    mode: 'ambient',
    color: { r: 0.2, g: 0.2, b: 0.2, diffuse: true } as LightConfig['color'],
  },
  light1: {
    mode: 'dir',
    color: { r: 0.1, g: 0.1, b: 0.2 },
    dir: { x: 1, y: 0, z: -0.5 },
    diffuse: true,
    specular: true,
    space: 'view',
  },
  light2: {
    mode: 'dir',
    color: { r: 0.55, g: 0.5, b: 0.5 },
    dir: { x: -1, y: 0, z: 1 },
    diffuse: true,
    specular: true,
    space: 'view',
  },
  light3: {
    mode: 'dir',
    color: { r: 0.9, g: 0.9, b: 0.9 },
    dir: { x: 0.25, y: 0, z: -1 },
    diffuse: true,
    specular: false,
    space: 'view',
  },
};

const MODES: unknown[] = ['dir', 'point', 'spot', 'ambient'];

/**
 * The only keys that `setLight` copies, which keeps `lightId` and unknown keys out of the
 * parameters.
 */
const PARAMS = [
  'mode',
  'color',
  'dir',
  'pos',
  'diffuse',
  'specular',
  'innerCone',
  'outerCone',
  'constantAttenuation',
  'linearAttenuation',
  'quadraticAttenuation',
  'space',
] as const;

/**
 * Holds the same parameter objects as the entries, so a change by `setLight` shows here without a
 * rebuild.
 */
let activeParams: LightConfig[] = [];
/**
 * Set when lights come, go or are switched, which calls for a new list. For changed parameters the
 * flag below is enough, and the old list is handed over again.
 */
let isListDirty = true;
let areParamsDirty = true;

/** The scene's named lights. Changes reach the scene once a frame. */
export const lights = {
  lights: Object.create(null) as Record<string, LightEntry>,
  defaultLightIds: [] as string[],

  init(): void {
    for (const [lightId, params] of Object.entries(DEFAULT_LIGHTS)) {
      // The copy keeps `DEFAULT_LIGHTS` as it is when `setLight` later replaces parameters.
      lights.addLight({ lightId, enabled: true, params: { ...params } });
      lights.defaultLightIds.push(lightId);
    }
  },

  addLight({ lightId, enabled, params }: LightRecord): void {
    if (lights.lights[lightId]) {
      return log.warn('Orvex.renderer.lights.addLights', `The lightId already exists: ${lightId}`);
    }
    params ??= {};
    if (!hasKnownMode(lightId, params)) return;
    // This index is provisional: the next `onFrame` numbers the enabled lights anew.
    lights.lights[lightId] = { lightId, enabled: !!enabled, params, index: activeParams.length };
    markDirty();
  },

  addLights(records: Record<string, LightRecord> | LightRecord[]): void {
    for (const record of Object.values(records)) lights.addLight(record);
  },

  removeLight(lightId: string): void {
    if (!lights.lights[lightId]) return;
    delete lights.lights[lightId];
    markDirty();
  },

  removeAllLights(): void {
    // A new table, so whoever holds the old one still has its entries. The default ids stay, and
    // defaults that are added again count as defaults.
    lights.lights = Object.create(null);
    activeParams = [];
    markDirty();
  },

  /** Leaves the lights that the engine started with. */
  removeCustomLights(): void {
    for (const lightId of Object.keys(lights.lights)) {
      if (!lights.defaultLightIds.includes(lightId)) lights.removeLight(lightId);
    }
  },

  setEnabled(enabledById: Record<string, unknown>): void {
    for (const [lightId, enabled] of Object.entries(enabledById)) {
      const light = lights.lights[lightId];
      if (!light) {
        log.error('Orvex.renderer.lights.setEnabled', `Light not found: ${lightId}`);
      } else if (light.enabled !== !!enabled) {
        // Only a real change gets here, so repeating the current state costs no new list.
        light.enabled = !!enabled;
        markDirty();
      }
    }
  },

  clearEnabled(): void {
    for (const light of Object.values(lights.lights)) {
      light.enabled = false;
      markDirty();
    }
  },

  /** Changes the parameters that the record holds. */
  setLight(record: { lightId: string } & LightConfig): void {
    const light = lights.lights[record.lightId];
    if (!light) return log.error(`Light ${record.lightId} does not exist`);
    // Checked before anything is copied, so a record with an unknown mode changes nothing at all.
    if (!hasKnownMode(record.lightId, record)) return;
    for (const param of PARAMS) {
      // A key that is present but undefined overwrites the old value; a missing key leaves it.
      if (param in record) (light.params as Record<string, unknown>)[param] = record[param];
    }
    areParamsDirty = true;
  },
  setParams(record: { lightId: string } & LightConfig): void {
    lights.setLight(record);
  },

  restoreDefaults(): void {
    // Must come first, as it switches off the defaults too. Custom lights stay in the table,
    // switched off.
    lights.clearEnabled();
    lights.setEnabled(Object.fromEntries(lights.defaultLightIds.map((id) => [id, true])));
  },

  onFrame(): void {
    if (isListDirty) {
      isListDirty = false;
      areParamsDirty = true;
      const enabled = Object.values(lights.lights).filter((light) => light.enabled);
      // With `light1` off, the lights 0, 2 and 3 get the places 0, 1 and 2. Disabled lights keep
      // their old number.
      enabled.forEach((light, index) => (light.index = index));
      activeParams = enabled.map(({ params }) => params);
    }
    if (areParamsDirty) {
      areParamsDirty = false;
      renderer.getScene().setLights(activeParams);
    }
  },
};

/** To the render library, any other is a fatal error, which one wrong word must not cause. */
function hasKnownMode(lightId: string, { mode }: LightConfig): boolean {
  // A missing mode passes, so `setLight` can change other parameters alone.
  if (!mode || MODES.includes(mode)) return true;
  log.error('Orvex.renderer.lights', `Light ${lightId} has no such mode: ${mode}`);
  return false;
}

function markDirty(): void {
  isListDirty = true;
  areParamsDirty = true;
}
