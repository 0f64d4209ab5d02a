/*
 * Adds the lights of a content library to the scene and takes them out again when the library is
 * unloaded. Parsing records the ids it gave to the renderer, and unloading relies on that record
 * to remove just those lights. Problems are logged, and done is still called after them.
 */
import { log } from '../core/log';
import { lights as sceneLights, type LightRecord } from '../renderer/lights';

/** Lights that come with content. */
export const lights = {
  /** The ids of a library's lights, as the renderer knows them. */
  lightIds: Object.create(null) as Record<string, string[]>,

  /** Switches all other lights off. */
  parseLibrary(
    libraryId: string,
    library: { lights?: LightRecord[] },
    _config: unknown,
    done: () => void,
  ): void {
    const tag = 'Orvex.assets.lights.parseLibrary';
    if (lights.lightIds[libraryId]) log.warn(tag, 'library already loaded');
    else if (!Array.isArray(library.lights))
      log.error(tag, "'lights' section expected in lights library");
    else addLights(libraryId, library.lights);
    done();
  },

  unloadLibrary(libraryId: string): void {
    const ids = lights.lightIds[libraryId];
    if (!ids) return log.warn('Orvex.assets.lights.unloadLibrary', 'library not loaded');
    for (const lightId of ids) sceneLights.removeLight(lightId);
    delete lights.lightIds[libraryId];
  },
};

function addLights(libraryId: string, records: LightRecord[]): void {
  const ids: string[] = [];
  lights.lightIds[libraryId] = ids;
  // Reached only once the library is known to have a list, so a malformed one leaves the scene
  // lit. An empty list does switch the others off.
  sceneLights.clearEnabled();
  for (const light of records) {
    if (!light?.lightId) {
      log.error('Orvex.assets.lights.load', "'lightId' missing on light");
      continue;
    }
    // The prefix keeps equal light ids of different libraries apart: lamp in m/studio becomes
    // m/studio.lamp.
    const lightId = `${libraryId}.${light.lightId}`;
    sceneLights.addLight({ ...light, lightId, enabled: true });
    ids.push(lightId);
  }
}
