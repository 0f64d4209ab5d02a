import type { Plexora_Canvas } from '../core/canvas';
import { Program } from '../gl/program';
import type { RenderStats } from '../types';

/** Shares compiled programs by name. */
export class Plexora_ProgramFactory {
  readonly programs = new Map<string, Program>();

  constructor(
    private readonly stats: RenderStats,
    private readonly canvas: Plexora_Canvas,
  ) {}

  getProgram(name: string, vertexSource: string, fragmentSource: string): Program {
    let program = this.programs.get(name);
    if (!program) {
      program = new Program(this.stats, this.canvas.gl!, name, vertexSource, fragmentSource);
      this.programs.set(name, program);
      this.stats.state.programs++;
    }
    program.useCount++;
    return program;
  }

  putProgram(program: Program): void {
    if (--program.useCount > 0) return;
    program.destroy();
    this.programs.delete(program.hash);
    this.stats.state.programs--;
  }

  webglRestored(): void {
    for (const program of this.programs.values()) program.build(this.canvas.gl!);
  }

  destroy(): void {}
}
