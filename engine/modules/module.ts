import { assets } from '../assets/assets';
import { isContentId } from '../assets/content-id';
import { tweens, type TweenLibrary } from '../assets/tweens';
import { countdown } from '../core/countdown';
import { log } from '../core/log';
import { properties } from '../core/properties';
import type { ParticleSystemConfig } from '../particles/particle-types';
import { particles } from '../particles/particles';
import { lights } from '../renderer/lights';
import { colorRecipes } from '../scene/color-recipes';
import { sceneGraph } from '../scene/graph';
import type { SceneItem } from '../scene/placed-object';
import { scene } from '../scene/scene';
import type { SceneObject } from '../scene/scene-object';
import {
  BranchTimeline,
  PLACEHOLDER_LEAF,
  type ChapterInitParams,
} from '../timeline/branch-timeline';
import type { ChapterRecord } from '../timeline/chapter-record';
import { RootTimeline } from '../timeline/root-timeline';
import { timeline } from '../timeline/timeline';
import type { CameraRecord } from '../types';
import type { AssetLibraries, ModuleRecord } from './module-record';
import { destroyUnused, isNamed, listObjectIds } from './shared-objects';
import { synchronize } from './synchronization';

type Done = () => void;

/** What a module holds of a library, or will hold once that has come. */
interface LibraryUse {
  type: string;
  hasCome: boolean;
}

/** The kinds of libraries that a module loads, and how they are asked for. */
const LIBRARIES = [
  { type: 'tweens', kind: 'animation', folder: 'animations', fileName: 'manifest' },
  { type: 'reflections', kind: 'reflection', folder: 'reflections', fileName: 'outline' },
  { type: 'lights', kind: 'light', folder: 'lights', fileName: 'outline' },
] as const;

/** The light library that every scene has. */
const DEFAULT_LIGHTS = 'default';

/** A loaded piece of content: its objects, its chapters, and what both need. */
export class Module {
  moduleId: string;
  displayName: string;
  description: string;
  translations: Record<string, unknown>;
  tags: string[];
  ui: object;
  animation: object;
  camera?: CameraRecord;
  jumpTo?: CameraRecord;
  flyTo?: CameraRecord;
  modelIds: string[];
  showObjects?: ModuleRecord['showObjects'];
  selectObjects?: ModuleRecord['selectObjects'];
  pickThroughObjects?: ModuleRecord['pickThroughObjects'];
  labelOccludingObjects?: ModuleRecord['labelOccludingObjects'];
  opacityObjects?: ModuleRecord['opacityObjects'];
  xray: unknown;
  properties?: Record<string, unknown>;
  background: unknown;
  customData: NonNullable<ModuleRecord['customData']>;
  chapters: ChapterRecord[];
  sceneGraph: NonNullable<ModuleRecord['sceneGraph']>;
  assetLibraries: AssetLibraries;
  lights?: ModuleRecord['lights'];
  reflections: object;
  layers: object;
  objectState: object;
  clips: object;
  modes: object;
  colorRecipes: NonNullable<ModuleRecord['colorRecipes']>;

  active = false;
  /** In milliseconds of the clock; -1 while it isn't active. */
  timeActivated = -1;
  rootObjects: SceneItem[] = [];
  rootTimeline!: RootTimeline;
  /** The libraries that it has asked for and not given back, by their id. */
  loadedLibs: Record<string, LibraryUse[]> = Object.create(null);
  hasAssetLights: boolean;
  particleSystems: ParticleSystemConfig[];
  isDestroyed = false;
  /** Those of its lights that nobody else had brought. */
  private ownLights: string[] = [];
  /** Callers may take chapters out of the root timeline. They end with the module all the same. */
  private readonly ownChapters: BranchTimeline[] = [];

  /** Keeps the record's members and changes them. */
  constructor(private readonly record: ModuleRecord) {
    const modelIds = record.modelIds ?? record.stateId ?? [];
    this.moduleId = record.moduleId!;
    this.displayName = record.displayName ?? '';
    this.description = record.description ?? '';
    this.translations = record.translations ?? {};
    this.tags = record.tags ?? [];
    this.ui = record.ui ?? {};
    this.animation = record.animation ?? {};
    this.camera = record.camera;
    this.jumpTo = record.jumpTo;
    this.flyTo = record.flyTo;
    this.modelIds = Array.isArray(modelIds) ? modelIds : [modelIds];
    this.showObjects = record.showObjects;
    this.selectObjects = record.selectObjects;
    this.pickThroughObjects = record.pickThroughObjects;
    this.labelOccludingObjects = record.labelOccludingObjects;
    this.opacityObjects = record.opacityObjects;
    this.xray = record.xray;
    this.properties = record.properties;
    this.background = record.background ?? null;
    this.customData = record.customData ?? {};
    this.chapters = record.chapters ?? [];
    this.sceneGraph = record.sceneGraph ?? [];
    this.assetLibraries = record.assetLibraries ?? {};
    this.lights = record.lights;
    this.reflections = record.reflections ?? {};
    this.layers = record.layers ?? {};
    this.objectState = record.objects ?? {};
    this.clips = record.clips ?? {};
    this.modes = record.modes ?? {};
    this.colorRecipes = record.colorRecipes ?? {};
    this.hasAssetLights = !!this.assetLibraries.lights?.length;
    this.particleSystems = this.customData.particleSystems ?? [];
  }

  /** Builds objects, chapters and particles. */
  create(done?: Done): void {
    sceneGraph.buildGraph(this.sceneGraph);
    this.rootObjects = this.sceneGraph
      .map(({ objectId }) => scene.objects[objectId ?? ''])
      .filter(Boolean);
    this.bringLights();
    this.rootTimeline = new RootTimeline(this.moduleId);
    this.chapters.forEach((chapter, index) => {
      chapter.lights = this.chooseLights(chapter);
      chapter.synchronization = synchronize(chapter, this.record);
      if (!('id' in chapter)) chapter.id = `${this.moduleId}_${index}`;
      const branch = new BranchTimeline(chapter);
      this.ownChapters.push(branch);
      this.rootTimeline.addChapter(branch, { rebuild: false });
    });
    this.rootTimeline.build();
    this.readAhead();
    for (const system of this.particleSystems) system.id ??= particles.makeId();
    particles.parse(this.particleSystems, done);
  }

  /** Returns whether some were missing. */
  private bringLights(): boolean {
    const earlier = new Set(Object.keys(lights.lights));
    const missing = Object.values(this.lights ?? {}).filter(({ lightId }) => !earlier.has(lightId));
    lights.addLights(missing);
    const added = Object.keys(lights.lights).filter((id) => !earlier.has(id));
    this.ownLights.push(...added);
    return added.length > 0;
  }

  /** Takes its lights and particles away. Other modules may have some of the same names: theirs come in. */
  dropLightsAndParticles(others: Module[]): void {
    for (const lightId of this.ownLights) lights.removeLight(lightId);
    this.ownLights = [];
    const isLit = others.filter((other) => other.bringLights()).length > 0;
    if (isLit) timeline.activeRoot?._nowBranch?.initSurroundings();

    const ids = this.particleSystems.map(({ id }) => id);
    for (const id of ids) if (id) particles.destroy(id);
    const missing = others
      .flatMap((other) => other.particleSystems)
      .filter(({ id }) => ids.includes(id));
    const show = () => timeline.activeRoot?._nowBranch?.initParticles();
    if (missing.length) particles.parse(missing, show);
  }

  /** What the first chapter shows comes in while particles and libraries do: it takes the longest. */
  private readAhead(): void {
    const { synchronization = {} } = this.chapters[0] ?? {};
    const shown = Object.keys(synchronization).filter((id) => synchronization[id]['shown']);
    const leaves = getLeaves(shown.map((id) => scene.objects[id]));
    const wanted = Object.entries(sceneGraph.gatherAssetIdsFromObject(leaves));
    assets.readAhead(Object.fromEntries(wanted.map(([type, ids]) => [type, Object.keys(ids)])));
  }

  /** Of the libraries that the chapter names, those that the module has. */
  private chooseLights({ lights: own }: ChapterRecord): NonNullable<ChapterRecord['lights']> {
    const available = this.hasAssetLights ? this.assetLibraries.lights! : [DEFAULT_LIGHTS];
    if (!own) return { libraries: [...available], lights: [] };
    const libraries = (own.libraries ?? []).filter((id) => available.includes(id));
    return { ...own, libraries: libraries.length ? libraries : [DEFAULT_LIGHTS] };
  }

  /** Without a time, the chapters stay as they are. */
  activate(time: number | false, params: ChapterInitParams, done?: Done): void {
    this.timeActivated = Date.now();
    this.active = true;
    if (this.properties) properties.set(this.properties);
    colorRecipes.clearRecipes();
    for (const [name, recipe] of Object.entries(this.colorRecipes)) {
      try {
        colorRecipes.registerRecipe(name, recipe);
      } catch (error) {
        log.error('Orvex.modules.activate', `The recipe can't be read: ${name} - ${error}`);
      }
    }
    if (time === false) done?.();
    else this.rootTimeline.activate(time, params, done);
  }

  /** Shows the chapter again that another module has taken the place of. */
  resume(): void {
    const { _nowBranch: chapter } = this.rootTimeline;
    this.activate((chapter && this.rootTimeline.mapBranchTime(chapter, 'start')) ?? 0, {});
  }

  deactivate(params: unknown, done?: Done): void {
    this.timeActivated = -1;
    this.active = false;
    this.rootTimeline.deactivate(params, done);
  }

  /** Fails when the connection broke down before anything of the module came. */
  load(objects: SceneItem[], types: string[], done: (error?: Error) => void): void {
    if (this.isDestroyed) return done();
    const end = (error?: Error) => {
      if (this.isDestroyed) destroyIdleLeaves();
      done(error);
    };
    for (const [id, library] of this.ownTweens) tweens.parseLibrary(id, library);
    const missing = LIBRARIES.filter(({ type }) => types.includes(type)).flatMap((library) => {
      const ids = new Set(this.assetLibraries[library.type]);
      const isMissing = (id: string) =>
        !this.loadedLibs[id]?.some(({ type }) => type === library.type);
      return [...ids].filter(isMissing).map((id) => ({ ...library, id, hasCome: false }));
    });
    const onLibrary = countdown(missing.length, () => {
      // Lights that come switch off all others, whichever module is shown.
      if (missing.length) timeline.activeRoot?._nowBranch?.initSurroundings();
      if (this.isDestroyed) return end();
      sceneGraph.attachAssetSetsToSubtree(objects, [types], () => {
        end(this.isCutOff(objects, types) ? new Error('No asset came') : undefined);
      });
    });
    for (const use of missing) (this.loadedLibs[use.id] ??= []).push(use);
    for (const use of missing) {
      const { id, kind, folder, fileName } = use;
      assets.getAssetLibrary(kind, folder, id, fileName, {}, () => {
        use.hasCome = true;
        const isGivenBackMeanwhile = !this.loadedLibs[id]?.includes(use);
        if (isGivenBackMeanwhile) assets.putAssetLibrary(id);
        onLibrary();
      });
    }
  }

  /** Whether the stage is empty although the server has more than it sent. */
  private isCutOff(objects: SceneItem[], types: string[]): boolean {
    if (this.isDestroyed) return false;
    const wanted = sceneGraph.gatherAssetIdsFromObject(getLeaves(objects), types);
    const ids = Object.values(wanted).flatMap((targets) => Object.keys(targets));
    const isUnanswered = ids.some((id) => isContentId(id) && !assets.nullAssets[id]);
    return isUnanswered && !getLeaves(this.rootObjects).some(hasAssets);
  }

  /** What other modules use stays. */
  unload(objects: SceneItem[], types: string[], others: Module[]): void {
    this.releaseLibraries(types);
    const usedIds = findUsedIds(others);
    const own = getLeaves(objects).filter((leaf) => !isNamed(leaf, usedIds));
    sceneGraph.unloadSubtree(own, types);
  }

  /** What other modules use stays. */
  destroy(others: Module[]): void {
    this.timeActivated = -1;
    this.active = false;
    this.isDestroyed = true;
    this.dropLightsAndParticles(others);
    // The app may have added some.
    if (!others.length) particles.destroyAll();
    this.releaseLibraries(LIBRARIES.map(({ type }) => type));
    const usedTweens = new Map(others.flatMap((other) => other.ownTweens));
    for (const [id] of this.ownTweens) if (!usedTweens.has(id)) tweens.unloadLibrary(id);
    this.rootTimeline?.destroy();
    for (const chapter of this.ownChapters) chapter.destroy();
    const usedIds = findUsedIds(others);
    for (const objectId of listObjectIds(this.sceneGraph)) {
      const object = scene.objects[objectId];
      if (object) destroyUnused(object, usedIds);
    }
    destroyIdleLeaves();
  }

  /** The libraries of tweens that its record holds, by their ids. */
  private get ownTweens(): [id: string, library: TweenLibrary][] {
    const { importedTweens = {}, tweenId, tweens: library } = this.customData;
    const isNamed = typeof tweenId === 'string' && tweenId;
    return [
      ...(isNamed && library ? [[tweenId, library] as [string, TweenLibrary]] : []),
      ...Object.entries(importedTweens),
    ];
  }

  private releaseLibraries(types: string[]): void {
    for (const [id, uses] of Object.entries(this.loadedLibs)) {
      const kept = uses.filter(({ type }) => !types.includes(type));
      if (kept.length) this.loadedLibs[id] = kept;
      else delete this.loadedLibs[id];
      // The others are given back when they come.
      const returned = uses.filter((use) => use.hasCome && !kept.includes(use));
      for (const _ of returned) assets.putAssetLibrary(id);
    }
  }
}

function findUsedIds(modules: Module[]): Set<string> {
  return new Set(modules.flatMap((module) => listObjectIds(module.sceneGraph)));
}

/** What loaded for chapters that have gone may have brought timelines of its own. */
function destroyIdleLeaves(): void {
  for (const leaf of Object.values(timeline.leafTimelines)) {
    const isIdle = !leaf.isMapped() && !Object.keys(leaf.animations).length;
    if (isIdle && leaf.id !== PLACEHOLDER_LEAF) leaf.destroy();
  }
}

function getLeaves(objects: SceneItem[]): SceneObject[] {
  return objects.flatMap((object) => object?.getLeafObjects() ?? []);
}

function hasAssets({ renderables }: SceneObject): boolean {
  return renderables.some(
    ({ geometryAttached, materialAttached, morphAttached }) =>
      geometryAttached || materialAttached || morphAttached,
  );
}
