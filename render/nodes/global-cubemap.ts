import type { Texture2D } from '../gl/texture-2d';
import { loadCubeFaces, type CubeOwner } from './cube-faces';
import type { Scene } from './scene';

export interface GlobalCubemapConfig {
  src?: string[];
  intensity?: number | null;
  space?: string;
}

/** An environment of the whole scene: its reflection or its light. */
export class GlobalCubemap implements CubeOwner {
  readonly intensity: number;
  readonly space: string;
  readonly hash: string;
  texture?: Texture2D;
  mipLevels?: number;
  private destroyed = false;

  constructor(
    readonly scene: Scene,
    readonly id: string,
    private readonly config: GlobalCubemapConfig,
  ) {
    const { intensity, space = 'world' } = config;
    this.intensity = intensity ?? 1;
    const isSpace = space === 'world' || space === 'view';
    if (!isSpace) {
      const problem = `cubemap 'space' value is unsupported: '${space}'`;
      console.error(`${problem} - should be 'view' or 'world' - defaulting to 'world'`);
    }
    this.space = isSpace ? space : 'world';
    this.hash = this.space;
    this.load();
  }

  webglRestored(): void {
    this.texture = undefined;
    this.load();
  }

  destroy(): void {
    this.destroyed = true;
    this.texture?.destroy();
    this.texture = undefined;
  }

  private load(): void {
    const { canvas, display } = this.scene.engine;
    loadCubeFaces(
      () => canvas.gl!,
      this.config.src,
      this,
      () => !this.destroyed,
      () => (display.imageDirty = true),
    );
  }
}
