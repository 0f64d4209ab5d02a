import type { NodeConfig } from '../../render/types';
import type { TextureLayer } from '../assets/textures';
import type { ShapeConfig } from './shapes';

export type Direction = 'in' | 'out';

/** One entry of a system's lists. The type decides which other members it reads. */
export interface ComponentEntry {
  type: string;
  id?: string;
  shape?: ShapeConfig;
  /** Spares particles until they have been seen on the other side of the shape. */
  trap?: boolean;
  nodes?: PathNodeConfig[];
  [param: string]: any;
}

export interface PathNodeConfig {
  position: number[];
  radius: number;
  /** How strongly it pulls, per second. */
  forceAverage: number;
  forceVariance?: number;
}

/** A particle system as content describes it. */
export interface ParticleSystemConfig extends SpriteSheet {
  id?: string;
  /** The most that it holds at once. */
  numParticles: number;
  properties?: Record<string, any>;
  material?: NodeConfig;
  textures?: TextureLayer[];
  creators?: ComponentEntry[];
  updaters?: ComponentEntry[];
  constraints?: ComponentEntry[];
  /** Particles a second. */
  emissionAverage?: number;
  emissionVariance?: number;
  /** Units a second; 0 for no limit. */
  maxSpeed?: number;
  /** In pixels. */
  pointSize?: number;
}

export interface SpriteSheet {
  spriteRows?: number;
  spriteCols?: number;
  spriteStartFrame?: number;
  spriteEndFrame?: number;
}

/** Which optional numbers the components of a system need for each particle. */
export type AttributeFlag =
  | 'colors'
  | 'lifetimes'
  | 'paths'
  | 'traps'
  | 'scaleRotations'
  | 'rotationSpeeds'
  | 'uvTranslates'
  | 'spriteFrameDuration'
  | 'spriteFrameCounter'
  | 'spriteCurrentTime';

export interface ParticleSystemParams extends SpriteSheet, Partial<Record<AttributeFlag, boolean>> {
  properties?: Record<string, any>;
  material?: NodeConfig;
  textures?: TextureLayer[];
}

/** The numbers of all particles, kind by kind. Null for what no component needs. */
export interface ParticleAttributes {
  stopped: Uint8Array;
  dead: Uint8Array;
  positions: Float32Array;
  velocities: Float32Array;
  colors: Uint8Array | null;
  lifetimes: Float32Array | null;
  ages: Float32Array | null;
  /** The node of the path that a particle heads for. */
  paths: Uint8Array | null;
  traps: Uint32Array | null;
  /** Size, then rotation in radians. */
  scaleRotations: Float32Array;
  rotationSpeeds: Float32Array | null;
  uvTranslates: Float32Array | null;
  spriteFrameDuration: Float32Array | null;
  spriteFrameCounter: Uint8Array | null;
  spriteCurrentTime: Float32Array | null;
}

export interface Creator {
  create(first: number, last: number, attributes: ParticleAttributes): void;
}
export interface Updater {
  update(first: number, last: number, attributes: ParticleAttributes, dt: number): void;
}
export interface Constraint {
  constrain(first: number, last: number, attributes: ParticleAttributes): void;
}
