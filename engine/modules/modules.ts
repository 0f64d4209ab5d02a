import { unpackAssets } from '../assets/local-content';
import { server } from '../assets/server';
import { finishOnce } from '../core/answer';
import { events } from '../core/events';
import { log } from '../core/log';
import { utils } from '../core/utils';
import { renderer } from '../renderer/renderer';
import type { SceneItem } from '../scene/placed-object';
import type { ChapterInitParams } from '../timeline/branch-timeline';
import { timeline } from '../timeline/timeline';
import { baseAnatomy, FEMALE_STATE_ID, MALE_STATE_ID } from './base-anatomy';
import { Module } from './module';
import type { ModuleRecord } from './module-record';
import { moduleShape } from './module-shape';

type Done = () => void;
type Fail = (error: unknown) => void;

/** A module that waits for the pictures of its particles. */
interface Creation {
  module?: Module;
  end(error?: Error): void;
}

/** Nothing is wrong with the module: it isn't wanted any more. */
class Cancellation extends Error {}

interface ModuleChoice {
  moduleId?: string;
  moduleIds?: string[];
}

const LONGEST_HISTORY = 5;
const LOCAL_POLL_PERIOD = 2;
const ALL_ASSETS = [
  'tweens',
  'reflections',
  'lights',
  'geometry',
  'material',
  'transform',
  'morph',
];

/** The content that is loaded, module by module. */
export const modules = {
  ...baseAnatomy,
  MALE_STATE_ID,
  FEMALE_STATE_ID,
  Module,

  modules: Object.create(null) as Record<string, Module>,
  /** Those that aren't complete yet. They can be destroyed. */
  creations: Object.create(null) as Record<string, Creation>,
  /** The records as they were fetched, or put here by whoever creates the module. */
  moduleData: Object.create(null) as Record<string, ModuleRecord>,
  moduleLibs: {} as Record<string, unknown>,
  activeModules: Object.create(null) as Record<string, Module>,
  get numActiveModules(): number {
    return Object.keys(modules.activeModules).length;
  },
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

  /** One wrong value costs a module no more than that. Changes the record. */
  leaveOutDamage(moduleId: string, record: ModuleRecord): void {
    moduleShape(record, moduleId);
  },

  /**
   * Works on a copy of the record. Nothing is drawn until someone enables rendering again. A module that can't be opened,
   * or is destroyed before it is complete, leaves nothing behind.
   */
  create(moduleId: string, record: ModuleRecord, done?: Done, fail?: Fail): void {
    modules.creations[moduleId]?.end(new Cancellation('created anew'));
    const wasDrawing = renderer.canIRender();
    renderer.disableRender();
    const moduleData = utils.deepClone(record);
    modules.leaveOutDamage(moduleId, moduleData);
    const earlier = modules.modules[moduleId];
    const creation = {} as Creation;
    const forget = () => {
      if (modules.creations[moduleId] === creation) delete modules.creations[moduleId];
    };
    attempt(
      'create',
      moduleId,
      (end) => {
        creation.end = end;
        modules.creations[moduleId] = creation;
        moduleData.moduleId ??= moduleId;
        events.fire('modules.create.start', { moduleId, moduleData });
        delete modules.modules[moduleId];
        earlier?.dropLightsAndParticles(getOthers());
        const module = new Module(moduleData);
        creation.module = module;
        // Nobody else could give them back.
        if (earlier) module.loadedLibs = earlier.loadedLibs;
        modules.history = [moduleId, ...modules.history].slice(0, LONGEST_HISTORY);
        module.create(end);
      },
      () => {
        forget();
        modules.modules[moduleId] = creation.module!;
        events.fire('modules.created', moduleData);
        events.fire('modules.create.finish', { moduleId, module: creation.module });
        done?.();
      },
      (error) => {
        forget();
        for (const begun of [creation.module, earlier]) begun?.destroy(getOthers(begun));
        if (wasDrawing) renderer.enableRender();
        fail?.(error);
      },
    );
  },

  activate(
    moduleId: string,
    time: number | false,
    config: ChapterInitParams = {},
    done?: Done,
    fail?: Fail,
  ): void {
    const module = find(moduleId, 'activate');
    if (!module) return done?.();
    events.fire('modules.activate.start', { moduleId, config });
    events.fire('modules.activating', { moduleId });
    attempt(
      'activate',
      moduleId,
      (end) => module.activate(time, config, end),
      () => {
        modules.activeModules[moduleId] = module;
        events.fire('modules.activated', { moduleId });
        events.fire('modules.activate.finish', { moduleId });
        done?.();
      },
      (error) => {
        module.deactivate({});
        fail?.(error);
      },
    );
  },

  /**
   * Brings the objects their assets, and the module its libraries. Types are named in the singular. Fails when the
   * connection broke down before anything came.
   */
  load(
    moduleId: string,
    graphNodes: SceneItem[],
    assetTypes: string[],
    done?: Done,
    fail?: Fail,
  ): void {
    const module = find(moduleId, 'load');
    if (!module) return done?.();
    const payload = { moduleId, graphNodes, assetTypes };
    events.fire('modules.load.start', payload);
    const start = () =>
      attempt(
        'load',
        moduleId,
        (end) => module.load(graphNodes, assetTypes, end),
        () => {
          renderer.prepareFrame();
          events.fire('modules.load.finish', payload);
          done?.();
        },
        fail,
      );
    if (assetTypes.includes('geometry')) waitForLocalContent(start);
    else start();
  },

  /** Types are named in the plural. */
  unload(moduleId: string, graphNodes: SceneItem[], assetTypes: string[], done?: Done): void {
    const module = find(moduleId, 'unload');
    if (!module) return done?.();
    const payload = { moduleId, graphNodes, assetTypes };
    events.fire('modules.unload.start', payload);
    module.unload(graphNodes, assetTypes, getOthers(module));
    events.fire('modules.unload.finish', payload);
    done?.();
  },

  deactivate(moduleId: string, config?: unknown, done?: Done): void {
    const module = find(moduleId, 'deactivate');
    if (!module) return done?.();
    events.fire('modules.deactivate.start', { moduleId, config });
    module.deactivate(config, () => {
      delete modules.activeModules[moduleId];
      handTimelineBack();
      events.fire('modules.deactivated', { moduleId });
      events.fire('modules.deactivate.finish', { moduleId });
      done?.();
    });
  },

  destroy(moduleId: string, done?: Done): void {
    events.fire('modules.destory.start', { moduleId });
    const module = modules.modules[moduleId];
    const creation = modules.creations[moduleId];
    if (!module && !creation) {
      const message = `Module does not exist, cannot be destoryed: + ${moduleId}`;
      return log.warn('Orvex.modules.destroyModule', message);
    }
    creation?.end(new Cancellation('destroyed'));
    module?.destroy(getOthers(module));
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

  /** Fetches and creates what isn't there yet, and calls back when it can be seen. */
  activateModules(choice: ModuleChoice, done?: Done, fail?: Fail): void {
    const [moduleId, ...others] = readChoice(choice);
    if (!moduleId) return done?.();
    const next = () => modules.activateModules({ moduleIds: others }, done, fail);
    const activate = () =>
      modules.activate(
        moduleId,
        0,
        {},
        () => {
          const { rootObjects } = modules.modules[moduleId];
          modules.load(moduleId, rootObjects, ALL_ASSETS, next, fail);
        },
        fail,
      );
    if (modules.modules[moduleId]) return activate();
    const create = () =>
      modules.create(
        moduleId,
        modules.moduleData[moduleId],
        () => {
          renderer.enableRender();
          activate();
        },
        fail,
      );
    modules.fetch(moduleId, create, fail);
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

/** Goes on with the module that was shown before, if it is still active. */
function handTimelineBack(): void {
  if (timeline.activeRoot) return;
  const earlier = Object.values(modules.activeModules)
    .filter(({ active, rootTimeline }) => active && !rootTimeline._firstUpdate)
    .sort((one, other) => one.timeActivated - other.timeActivated)
    .at(-1);
  earlier?.resume();
}

/** A step of a module's life ends once: well, or with an error that whoever wanted the step is told of. */
function attempt(
  name: string,
  moduleId: string,
  step: (end: (error?: Error) => void) => void,
  done: Done,
  fail?: (error: Error) => void,
): void {
  finishOnce<Error | undefined>(
    step,
    (error) => error,
    (error) => {
      if (!error) return done();
      const isMeant = error instanceof Cancellation;
      log[isMeant ? 'info' : 'error'](`Orvex.modules.${name}`, `${moduleId}: ${error.message}`);
      fail?.(error);
    },
  );
}

function getOthers(module?: Module): Module[] {
  const created = Object.values(modules.modules);
  const begun = Object.values(modules.creations).flatMap((creation) => creation.module ?? []);
  return [...created, ...begun].filter((other) => other !== module);
}

function readChoice({ moduleId, moduleIds }: ModuleChoice): string[] {
  return moduleIds ?? (moduleId ? [moduleId] : []);
}

function waitForLocalContent(start: Done): void {
  const isBusy = unpackAssets.loading || unpackAssets.blocksWaiting > 0;
  if (isBusy) setTimeout(() => waitForLocalContent(start), LOCAL_POLL_PERIOD);
  else start();
}
