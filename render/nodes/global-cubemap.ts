/*
 * Keeps one cubemap loaded for a whole scene. The constructor settles intensity and space, then
 * starts a load through loadCubeFaces; the same load runs again when the WebGL context of its own
 * scene is restored. destroy() ends this: it removes the listener, frees the texture, and sets the
 * flag that makes the callback given to the loader answer false.
 */
import { Plexora_events } from '../core/library-events';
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
  private readonly listener: string;

  constructor(
    readonly scene: Scene,
    readonly id: string,
    { src, intensity, space = 'world' }: GlobalCubemapConfig,
  ) {
    this.intensity = intensity ?? 1;
    const isSpace = space === 'world' || space === 'view';
    if (!isSpace) {
      const problem = `cubemap 'space' value is unsupported: '${space}'`;
      console.error(`${problem} - should be 'view' or 'world' - defaulting to 'world'`);
    }
    this.space = isSpace ? space : 'world';
    this.hash = this.space;
    const load = () => loadCubeFaces(scene.engine, src, this, () => !this.destroyed);
    this.listener = Plexora_events.addListener(Plexora_events.WEBGL_CONTEXT_RESTORED, (event) => {
      if (event.scene !== scene) return;
      // The old texture went with the lost context, so it is dropped without a destroy().
      this.texture = undefined;
      load();
    });
    load();
  }

  destroy(): void {
    this.destroyed = true;
    Plexora_events.removeListener(this.listener);
    this.texture?.destroy();
    this.texture = undefined;
  }
}
