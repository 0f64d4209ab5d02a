import type { Plexora_Canvas } from '../core/canvas';
import { Program } from '../gl/program';
import type { RenderStats } from '../types';

/** Shares programs by name. */
export class Plexora_ProgramFactory {
  readonly programs = new Map<string, Program>();
  /** Those that can wait until a picture is there. */
  private readonly later = new Set<Program>();
  private building: Program | null = null;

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
    this.later.delete(program);
    this.programs.delete(program.hash);
    this.stats.state.programs--;
  }

  buildLater(program: Program): void {
    this.later.add(program);
  }

  /** Takes a small step towards having them. Hot: called after each frame. */
  buildNext(): void {
    if (this.building) {
      this.building.finishBuilding();
      this.building = null;
    } else if (this.later.size) {
      [this.building] = this.later;
      this.later.delete(this.building);
      this.building.startBuilding();
    }
  }

  webglRestored(): void {
    for (const program of this.programs.values()) program.build(this.canvas.gl!);
  }

  destroy(): void {}
}
