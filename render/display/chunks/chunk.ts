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
 * What each chunk class has found in a program, by the program's uniforms. Those are new whenever the program is built, so
 * that nothing old outlives a lost context.
 */
const handlesByProgram = new WeakMap<object, Map<unknown, any>>();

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
    this.handles = {};
  }

  /** Hot. Most is drawn in one mode, and a name that stands in the code is found much faster. */
  protected getHandles(mode: RenderMode): Handles | null {
    const handles = mode === 'draw' ? this.handles.draw : this.handles[mode];
    return handles === undefined ? this.takeHandles(mode) : handles;
  }

  /** Only what is drawn in a mode needs its program. */
  private takeHandles(mode: RenderMode): Handles | null {
    const program = this.program[mode];
    let shared = handlesByProgram.get(program.uniforms);
    if (!shared) handlesByProgram.set(program.uniforms, (shared = new Map()));
    if (!shared.has(this.constructor)) {
      shared.set(this.constructor, this.findHandles(program, mode));
    }
    return (this.handles[mode] = shared.get(this.constructor));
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
