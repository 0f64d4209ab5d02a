import type { TweenLibrary } from '../assets/tweens';
import type { ParticleSystemConfig } from '../particles/particle-types';
import type { LightRecord } from '../renderer/lights';
import type { ColorRecipeRecord } from '../scene/color-recipes';
import type { NodeRecord } from '../scene/node-record';
import type { ChapterRecord } from '../timeline/chapter-record';
import type { CameraRecord } from '../types';

type ObjectMap<T> = Record<string, T>;

/** The libraries that a module needs, by their ids. */
export interface AssetLibraries {
  tweens?: string[];
  reflections?: string[];
  lights?: string[];
}

/** A piece of content, as it is stored. What the engine doesn't know passes through it. */
export interface ModuleRecord {
  moduleId?: string;
  displayName?: string;
  description?: string;
  translations?: Record<string, unknown>;
  tags?: string[];
  ui?: object;
  animation?: object;
  camera?: CameraRecord;
  jumpTo?: CameraRecord;
  flyTo?: CameraRecord;
  modelIds?: string | string[];
  stateId?: string | string[];
  /** For the chapters without lists of their own. */
  showObjects?: ObjectMap<boolean>;
  selectObjects?: ObjectMap<boolean>;
  pickThroughObjects?: ObjectMap<boolean>;
  labelOccludingObjects?: ObjectMap<boolean>;
  opacityObjects?: ObjectMap<number>;
  xray?: unknown;
  /** Settings of the engine. */
  properties?: Record<string, unknown>;
  background?: unknown;
  customData?: {
    particleSystems?: ParticleSystemConfig[];
    tweens?: TweenLibrary;
    tweenId?: string;
    /** Those of stories that were imported, by their library's id. */
    importedTweens?: Record<string, TweenLibrary>;
    [member: string]: unknown;
  };
  chapters?: ChapterRecord[];
  sceneGraph?: NodeRecord[];
  assetLibraries?: AssetLibraries;
  lights?: Record<string, LightRecord> | LightRecord[];
  reflections?: object;
  layers?: object;
  objects?: object;
  clips?: object;
  modes?: object;
  colorRecipes?: Record<string, ColorRecipeRecord>;
  /** For each chapter, the particle systems that the tweens mean. */
  tweenParticleLookup?: Record<string, Record<string, string>>;
  [member: string]: unknown;
}
