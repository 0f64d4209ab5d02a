import { unpackAssets } from '../assets/local-content';
import { server } from '../assets/server';
import { events } from '../core/events';
import { log } from '../core/log';
import { utils } from '../core/utils';
import { renderer } from '../renderer/renderer';
import type { SceneItem } from '../scene/placed-object';
import type { ChapterInitParams } from '../timeline/branch-timeline';
import { baseAnatomy, FEMALE_STATE_ID, MALE_STATE_ID } from './base-anatomy';
import { Module } from './module';
import type { ModuleRecord } from './module-record';

type Done = () => void;
type Fail = (error: unknown) => void;

interface ModuleChoice {
  moduleId?: string;
  moduleIds?: string[];
}

const LONGEST_HISTORY = 5;
const LOCAL_POLL_PERIOD = 2;

/** The content that is loaded, module by module. */
export const modules = {
  ...baseAnatomy,
  MALE_STATE_ID,
  FEMALE_STATE_ID,
  Module,

  modules: Object.create(null) as Record<string, Module>,
  /** The records as they were fetched, or put here by whoever creates the module. */
  moduleData: Object.create(null) as Record<string, ModuleRecord>,
  moduleLibs: {} as Record<string, unknown>,
  activeModules: Object.create(null) as Record<string, Module>,
  numActiveModules: 0,
  /** The modules created last, the latest first. */
  history: [] as string[],

  fetch(moduleId: string, done?: Done, fail?: Fail): void {
    events.fire('modules.fetch.start', { moduleId });
    server.getModuleDefinition(
      moduleId,
      (record: ModuleRecord) => {
        record.moduleId = moduleId;
        modules.moduleData[moduleId] = record;
        events.fire('modules.fetch.finish', { moduleId, moduleData: record });
        done?.();
      },
      (error) => {
        const message = `Failed to activate module: '${moduleId}' - ${error}`;
        log.info('Orvex.modules.activateModules', message);
        fail?.(error);
      },
    );
  },

  /** Works on a copy of the record. Nothing is drawn until someone enables rendering again. */
  create(moduleId: string, record: ModuleRecord, done?: Done): void {
    renderer.disableRender();
    const moduleData = utils.deepClone(record);
    moduleData.moduleId ??= moduleId;
    events.fire('modules.create.start', { moduleId, moduleData });
    const earlier = modules.modules[moduleId];
    delete modules.modules[moduleId];
    const module = new Module(moduleData);
    // Nobody else could give them back.
    if (earlier) module.loadedLibs = earlier.loadedLibs;
    modules.history = [moduleId, ...modules.history].slice(0, LONGEST_HISTORY);
    module.create(() => {
      modules.modules[moduleId] = module;
      events.fire('modules.created', moduleData);
      events.fire('modules.create.finish', { moduleId, module });
      done?.();
    });
  },

  activate(
    moduleId: string,
    time: number | false,
    config: ChapterInitParams = {},
    done?: Done,
  ): void {
    const module = find(moduleId, 'activate');
    if (!module) return done?.();
    events.fire('modules.activate.start', { moduleId, config });
    events.fire('modules.activating', { moduleId });
    module.activate(time, config, () => {
      modules.activeModules[moduleId] = module;
      modules.numActiveModules++;
      events.fire('modules.activated', { moduleId });
      events.fire('modules.activate.finish', { moduleId });
      done?.();
    });
  },

  /** Brings the objects their assets, and the module its libraries. Types are named in the singular. */
  load(moduleId: string, graphNodes: SceneItem[], assetTypes: string[], done?: Done): void {
    const module = find(moduleId, 'load');
    if (!module) return done?.();
    const payload = { moduleId, graphNodes, assetTypes };
    events.fire('modules.load.start', payload);
    const start = () =>
      module.load(graphNodes, assetTypes, () => {
        renderer.prepareFrame();
        events.fire('modules.load.finish', payload);
        done?.();
      });
    if (assetTypes.includes('geometry')) waitForLocalContent(start);
    else start();
  },

  /** Types are named in the plural. */
  unload(moduleId: string, graphNodes: SceneItem[], assetTypes: string[], done?: Done): void {
    const module = find(moduleId, 'unload');
    if (!module) return done?.();
    const payload = { moduleId, graphNodes, assetTypes };
    events.fire('modules.unload.start', payload);
    module.unload(graphNodes, assetTypes);
    events.fire('modules.unload.finish', payload);
    done?.();
  },

  deactivate(moduleId: string, config?: unknown, done?: Done): void {
    const module = find(moduleId, 'deactivate');
    if (!module) return done?.();
    events.fire('modules.deactivate.start', { moduleId, config });
    module.deactivate(config, () => {
      delete modules.activeModules[moduleId];
      modules.numActiveModules--;
      events.fire('modules.deactivated', { moduleId });
      events.fire('modules.deactivate.finish', { moduleId });
      done?.();
    });
  },

  destroy(moduleId: string, done?: Done): void {
    events.fire('modules.destory.start', { moduleId });
    const module = modules.modules[moduleId];
    if (!module) {
      const message = `Module does not exist, cannot be destoryed: + ${moduleId}`;
      return log.warn('Orvex.modules.destroyModule', message);
    }
    module.destroy();
    delete modules.moduleData[moduleId];
    delete modules.modules[moduleId];
    events.fire('modules.destroy.finish', { moduleId });
    done?.();
  },

  /** What embedding pages are told of the loaded modules. */
  query() {
    return Object.values(modules.modules).map(({ moduleId, displayName, description, active }) => ({
      moduleId,
      displayName,
      description,
      active,
    }));
  },

  /** Fetches and creates what isn't there yet. */
  activateModules(choice: ModuleChoice, done?: Done): void {
    const [moduleId, ...others] = readChoice(choice);
    if (!moduleId) return done?.();
    const next = () => modules.activateModules({ moduleIds: others }, done);
    const activate = () => modules.activate(moduleId, 0, {}, next);
    if (modules.modules[moduleId]) return activate();
    modules.fetch(moduleId, () =>
      modules.create(moduleId, modules.moduleData[moduleId], () => {
        renderer.enableRender();
        activate();
      }),
    );
  },

  deactivateModules(choice: ModuleChoice): void {
    for (const moduleId of readChoice(choice)) modules.deactivate(moduleId);
  },
};

function find(moduleId: string, operation: string): Module | undefined {
  const module = modules.modules[moduleId];
  if (!module) log.warn(`Orvex.modules.${operation}`, `Module does not exist: ${moduleId}`);
  return module;
}

function readChoice({ moduleId, moduleIds }: ModuleChoice): string[] {
  return moduleIds ?? (moduleId ? [moduleId] : []);
}

function waitForLocalContent(start: Done): void {
  const isBusy = unpackAssets.loading || unpackAssets.blocksWaiting > 0;
  if (isBusy) setTimeout(() => waitForLocalContent(start), LOCAL_POLL_PERIOD);
  else start();
}
