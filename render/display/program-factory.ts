import type { Plexora_Canvas } from '../core/canvas';
import { Program, type ShaderSources } from '../gl/program';
import type { RenderStats } from '../types';

/** How many that nobody uses are kept. One look of an object takes six. */
const KEPT_PROGRAMS = 96;

/** Shares programs by name. */
export class Plexora_ProgramFactory {
  readonly programs = new Map<string, Program>();
  /** Those that were used last come last. What is marked, faded or cut now often is again with the next click. */
  private readonly unused = new Set<Program>();
  /** Those that can wait until a picture is there. */
  private readonly later = new Set<Program>();
  private building: Program | null = null;

  constructor(
    private readonly stats: RenderStats,
    private readonly canvas: Plexora_Canvas,
  ) {}

  getProgram(name: string, writeSources: () => ShaderSources): Program {
    let program = this.programs.get(name);
    if (!program) {
      program = new Program(this.stats, this.canvas.gl!, name, writeSources);
      this.programs.set(name, program);
      this.stats.state.programs++;
    } else if (this.unused.delete(program)) {
      this.stats.state.programs++;
    }
    program.useCount++;
    return program;
  }

  putProgram(program: Program): void {
    if (--program.useCount > 0) return;
    this.stats.state.programs--;
    this.later.delete(program);
    this.unused.add(program);
    if (this.unused.size > KEPT_PROGRAMS) this.drop(this.unused.values().next().value!);
    const isSceneEmpty = this.unused.size === this.programs.size;
    if (isSceneEmpty) this.unused.forEach((unused) => this.drop(unused));
  }

  private drop(program: Program): void {
    program.destroy();
    this.unused.delete(program);
    this.programs.delete(program.hash);
  }

  buildLater(program: Program): void {
    this.later.add(program);
  }

  /**
   * Has the driver build one more. Nobody asks it for what came of that before it is used: the answer would wait until all
   * frames are drawn that were handed over before. Hot: called after each frame.
   */
  buildNext(): void {
    if (!this.later.size || this.building?.isBuilding()) return;
    [this.building] = this.later;
    this.later.delete(this.building);
    this.building.startBuilding();
  }

  webglRestored(): void {
    // What the lost context had is gone without being destroyed.
    for (const { hash } of this.unused) this.programs.delete(hash);
    this.unused.clear();
    this.building = null;
    for (const program of this.programs.values()) program.build(this.canvas.gl!);
  }

  destroy(): void {}
}
