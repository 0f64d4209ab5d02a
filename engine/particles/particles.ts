/*
 * Turns content descriptions into running particle systems, keeps them by id and passes calls on
 * to them. Parsing copies the configs, builds the components, loads the pictures, and only then
 * creates a system and registers it. The components come before the system because they switch on
 * flags in the shared params, from which the system decides which arrays to allocate. A build that
 * is waiting for pictures is tracked by its id, so that destroying or parsing that id again makes
 * the earlier build void.
 */
import { isContentPicture } from '../assets/content-id';
import { textures } from '../assets/textures';
import { finishOnce } from '../core/answer';
import { addBoundary, clearBoundary, createBoundary } from '../core/boundary';
import { getContentRoot } from '../core/content-root';
import { countdown } from '../core/countdown';
import { log } from '../core/log';
import { utils } from '../core/utils';
import { camera } from '../renderer/camera';
import { timeline } from '../timeline/timeline';
import type { Boundary } from '../types';
import { constraints } from './constraints';
import { creators } from './creators';
import { ParticleSystem } from './particle-system';
import type {
  AttributeFlag,
  ComponentEntry,
  Constraint,
  Creator,
  ParticleSystemConfig,
  ParticleSystemParams,
  Updater,
} from './particle-types';
import { Path } from './path';
import { shapes, type Shape } from './shapes';
import { updaters } from './updaters';

/** The numbers that a type of component keeps for each particle. */
const NEEDS: Record<string, AttributeFlag[]> = {
  Lifetime: ['lifetimes'],
  SolidColor: ['colors'],
  RandomScale: ['scaleRotations'],
  RandomRotation: ['scaleRotations'],
  RandomRotationSpeed: ['scaleRotations', 'rotationSpeeds'],
  SpriteAnimationDuration: [
    'uvTranslates',
    'spriteFrameDuration',
    'spriteFrameCounter',
    'spriteCurrentTime',
  ],
  AgeColorBlend: ['colors', 'lifetimes'],
  Path: ['paths'],
  SpriteAnimation: ['uvTranslates'],
};

const PREFIXES = { creators: '__CR', updaters: '__UP', constraints: '__CN' };

/**
 * Shared by all calls of getBoundary, so a caller that wants to keep the values has to copy them
 * before the next call.
 */
const boundary = createBoundary();
/**
 * Only goes up, so the id of a destroyed system isn't handed out a second time.
 */
let defaultIdCount = 0;
/** The systems whose pictures are on their way, by their ids. One that is destroyed or built anew isn't wanted. */
const builds = new Map<string, ParticleSystemConfig>();

/** The particle systems of the loaded content. */
export const particles = {
  creators,
  updaters,
  constraints,
  shapes,
  systems: Object.create(null) as Record<string, ParticleSystem>,

  makeId(): string {
    return `ps${defaultIdCount++}`;
  },

  /** Builds systems, which begin switched off. Calls back when the pictures of all are there. */
  parse(configs: ParticleSystemConfig[], done: () => void = () => {}): void {
    // Building filters the texture lists and rewrites their paths in place, which must not reach
    // the caller's configs.
    const copies = utils.deepClone(configs);
    const onSystem = countdown(copies.length, done);
    for (const config of copies) {
      finishOnce<void>((end) => buildSystem(config, end), reportBroken, onSystem);
    }
  },

  /** The box around all systems: always the same record. */
  getBoundary(): Boundary {
    // Systems that are switched off are included too, with the box of their last update.
    clearBoundary(boundary);
    for (const id in particles.systems) addBoundary(boundary, particles.systems[id].boundary);
    return boundary;
  },

  /** Takes the time of the free clock, in seconds. */
  update(id: string, time: number): void {
    const system = particles.systems[id];
    if (!system) return;
    system.update(time);
    // The particles may have changed the extent of the scene, so the camera's near and far planes
    // are marked as out of date.
    camera.nearFarDirty = true;
  },
  updateAll(time: number): void {
    for (const id in particles.systems) particles.update(id, time);
  },

  enable(id: string): void {
    particles.systems[id]?.enable();
  },
  disable(id: string): void {
    particles.systems[id]?.disable();
  },
  reset(id: string): void {
    particles.systems[id]?.reset();
  },
  destroy(id: string): void {
    // Comes first for a system that isn't there yet: without its entry, pictures that arrive
    // afterwards no longer create it.
    builds.delete(id);
    particles.systems[id]?.destroy();
    delete particles.systems[id];
  },

  enableAll(): void {
    for (const id in particles.systems) particles.enable(id);
  },
  disableAll(): void {
    for (const id in particles.systems) particles.disable(id);
  },
  resetAll(): void {
    for (const id in particles.systems) particles.reset(id);
  },
  destroyAll(): void {
    // Also drops builds that have no system yet, which the loop below wouldn't find.
    builds.clear();
    for (const id of Object.keys(particles.systems)) particles.destroy(id);
  },
};

function buildSystem(config: ParticleSystemConfig, done: () => void): void {
  const id = config.id ?? particles.makeId();
  const params = readParams(config);
  // Has to run before the system is created, as it sets the attribute flags in params.
  const components = buildComponents(config, params);
  const { textures: layers = [] } = params;
  // Works on the array itself because params.textures is the same one, and the system later makes
  // a node for each layer left in it.
  utils.filterInPlace(layers, ({ src }) => isContentPicture(src ?? ''));
  const folder = `${getContentRoot()}states/`;
  // Leading slashes go, so "/a.png" becomes "states/a.png" under the content root.
  for (const layer of layers) layer.src = folder + (layer.src ?? '').replace(/^\/+/, '');
  // Replaces the entry of an earlier build with this id, which is thereby given up.
  builds.set(id, config);
  const onPictures = (isLate?: boolean) => {
    try {
      // Compares the config object and not just the id: if the same id was parsed twice, only the
      // later config matches. An error is caught here so that the step below is still taken.
      if (builds.get(id) === config) addSystem(id, config, params, components);
    } catch (error) {
      reportBroken(error as Error);
    }
    // In the late case done isn't called; the timeline's current branch, if there is one, gets to
    // set up its particles now that the system may exist.
    if (isLate) timeline.activeRoot?._nowBranch?.initParticles();
    else done();
  };
  textures.load(layers, onPictures, done);
}

function addSystem(
  id: string,
  config: ParticleSystemConfig,
  params: ParticleSystemParams,
  components: ReturnType<typeof buildComponents>,
): void {
  // A missing, negative or unreadable number gives 0 slots, and 12.7 gives 12.
  const capacity = Math.max(Math.floor(config.numParticles) || 0, 0);
  const system = new ParticleSystem(capacity, params);
  // Replaces the system's empty lists and its record of components with the built ones.
  Object.assign(system, components);
  system.emissionAverage = config.emissionAverage ?? 0;
  system.emissionVariance = config.emissionVariance ?? 0;
  system.maxSpeed = config.maxSpeed ?? 0;
  if (config.pointSize !== undefined) system.pointSize(config.pointSize);
  // The old system goes only after the new one has been created, so a constructor that throws
  // leaves the old one in place.
  particles.destroy(id);
  particles.systems[id] = system;
}

/** The others are built all the same. */
function reportBroken({ message }: Error): void {
  log.error('Orvex.particles.parse', `System can't be built: ${message}`);
}

function readParams(config: ParticleSystemConfig): ParticleSystemParams {
  const { spriteRows = 0, spriteCols = 0, spriteStartFrame = 0, spriteEndFrame = 0 } = config;
  const { properties = {}, material, textures: layers } = config;
  // An end frame of 0 counts as not given and becomes the last cell: 2 rows of 4 columns end at
  // frame 7. Without a sheet it stays 0.
  return {
    properties,
    material,
    textures: layers,
    spriteRows,
    spriteCols,
    spriteStartFrame,
    spriteEndFrame: spriteEndFrame || Math.max(spriteRows * spriteCols - 1, 0),
  };
}

/** Fills the system's lists. An entry that can't be built is left out. */
function buildComponents(config: ParticleSystemConfig, params: ParticleSystemParams) {
  const built = {
    creators: [] as Creator[],
    updaters: [] as Updater[],
    constraints: [] as Constraint[],
    components: Object.create(null) as ParticleSystem['components'],
  };
  // Shared by the three families: an unnamed creator gets __CR1, and an unnamed updater after it
  // __UP2.
  let unnamedCount = 0;
  let trapCount = 0;
  // Set while the updaters are built and read by the constraints, so the updaters must be added
  // first. With several paths, the last one counts.
  let path: Path | null = null;

  const add = <T extends Creator | Updater | Constraint>(
    family: keyof typeof PREFIXES,
    build: (entry: ComponentEntry) => T | null,
  ) => {
    for (const entry of config[family] ?? []) {
      const id = entry.id ?? `${PREFIXES[family]}${++unnamedCount}`;
      // The first entry with an id wins, across all three families.
      if (built.components[id]) {
        log.error(`Component ${id} already exists. Skipping.`);
        continue;
      }
      // A constructor that throws costs only this entry, not the system.
      const component = attempt(() => build(entry));
      if (!component) {
        log.error(`Component ${id} can't be built: ${entry.type}. Skipping.`);
        continue;
      }
      // Only reached by components that were built, so a skipped entry doesn't make the system
      // allocate arrays.
      for (const flag of NEEDS[entry.type] ?? []) params[flag] = true;
      (built[family] as unknown[]).push(component);
      built.components[id] = component;
    }
  };

  add('creators', (entry) => {
    const Type = find(creators, entry.type);
    return Type ? new Type(entry, params) : null;
  });
  add('updaters', (entry) => {
    const Type = find(updaters, entry.type);
    const shape = buildShape(entry);
    // An entry without a shape is fine, but one whose shape has an unknown type is refused; it
    // would otherwise act without the limits it asks for.
    if (!Type || (entry.shape && !shape)) return null;
    const updater = new Type(entry, params);
    if (shape) Object.assign(updater, { shape, shapeDirection: entry.shape!.direction ?? 'in' });
    if (updater instanceof Path) {
      for (const node of entry.nodes ?? []) updater.addNode(node);
      path = updater;
    }
    return updater;
  });
  add('constraints', (entry) => {
    // Traps are numbered from 0 in the order in which they are built, and -1 stands for none. The
    // count goes up only after success, so a failed entry leaves no gap.
    const constraint = buildConstraint(entry, path, entry.trap ? trapCount : -1);
    if (constraint && entry.trap) {
      trapCount++;
      params.traps = true;
    }
    return constraint;
  });
  return built;
}

/** Null when the entry lacks what its type needs. */
function attempt<T>(build: () => T | null): T | null {
  try {
    return build();
  } catch {
    return null;
  }
}

function buildShape({ shape }: ComponentEntry): Shape | null {
  const Type = shape && find(shapes, shape.type);
  return Type ? new Type(shape) : null;
}

function find<T>(types: Record<string, T>, type: string): T | undefined {
  // Looks at own members only, so a type such as "toString" in the content doesn't find an
  // inherited function.
  return Object.hasOwn(types, type) ? types[type] : undefined;
}

function buildConstraint(
  entry: ComponentEntry,
  path: Path | null,
  trapIndex: number,
): Constraint | null {
  const { type } = entry;
  if (type === 'LifetimeKill' || type === 'LifetimeStop') return new constraints[type]();
  if (type === 'PathKill' || type === 'PathStop' || type === 'PathRadius') {
    // Without a path this gives null, and the entry is logged and skipped.
    return path && new constraints[type](path);
  }
  if (type === 'ShapeBounce' || type === 'ShapeStop' || type === 'ShapeKill') {
    const shape = buildShape(entry);
    return shape && new constraints[type](shape, entry.shape!.direction ?? 'in', trapIndex);
  }
  return null;
}
