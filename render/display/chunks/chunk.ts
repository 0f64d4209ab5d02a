import type { Program } from '../../gl/program';
import type { GL, RenderMode } from '../../types';
import type { FrameContext } from '../frame-context';

export const RENDER_MODES = [
  'draw',
  'xray',
  'pick',
  'pickTriangle',
  'depth',
  'drawTexture',
] as const satisfies readonly RenderMode[];

/** The programs of one display object, by render mode. */
export interface ProgramRecord extends Record<RenderMode, Program> {
  /** A new one for each build, so that no two objects share it. */
  id: number;
  gl: GL;
}

/** Null where a chunk has nothing to set. */
type HandlesByMode<Handles> = Partial<Record<RenderMode, Handles | null>>;

/**
 * What each chunk class has found in the programs of a hash, by the uniforms of the one that draws. Those are new whenever
 * it is built, so that nothing old outlives a lost context.
 */
const handlesByProgram = new WeakMap<object, Map<unknown, HandlesByMode<any>>>();

type EmptyAsNull<Cores> = { [Index in keyof Cores]: Cores[Index] | null };

/**
 * Sets one part of the GL state for an object. A chunk is drawn only when it isn't the last one drawn in its place,
 * unless it is `unique`.
 */
export abstract class Chunk<Handles = unknown, Cores extends unknown[] = unknown[]> {
  readonly unique: boolean = false;
  useCount = 0;
  handles: HandlesByMode<Handles> = {};
  /** States that are marked empty are none. */
  readonly cores: EmptyAsNull<Cores>;

  constructor(
    readonly id: string,
    readonly numericId: number,
    readonly program: ProgramRecord,
    cores: Cores,
  ) {
    this.cores = cores.map((core: any) => (core?.empty ? null : core)) as EmptyAsNull<Cores>;
  }

  /** Called when the chunk is made, and again on a restored context. */
  build(): void {
    const { uniforms } = this.program.draw;
    let shared = handlesByProgram.get(uniforms);
    if (!shared) handlesByProgram.set(uniforms, (shared = new Map()));
    let handles = shared.get(this.constructor);
    if (!handles) shared.set(this.constructor, (handles = {}));
    this.handles = handles;
  }

  /**
   * Only what is drawn in a mode needs its program. Hot: most is drawn in one mode, and a name that stands in the code is
   * found much faster.
   */
  protected getHandles(mode: RenderMode): Handles | null {
    const handles = mode === 'draw' ? this.handles.draw : this.handles[mode];
    return handles === undefined ? this.takeHandles(mode) : handles;
  }

  private takeHandles(mode: RenderMode): Handles | null {
    return (this.handles[mode] = this.findHandles(this.program[mode], mode));
  }

  /**
   * The uniforms and attributes that the chunk sets in this program; none when it has nothing to set there.
   * The result serves all objects with the same program hash.
   */
  protected abstract findHandles(program: Program, mode: RenderMode): Handles | null;

  /** Hot: called for every object drawn. */
  abstract draw(mode: RenderMode, frameCtx: FrameContext): void;

  /** Frees the GL objects that the chunk has made. */
  recycle?(): void;
}
