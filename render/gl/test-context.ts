/*
 * Helpers for tests that need a real WebGL context: they make a canvas in the page, lose and
 * restore its context, and stand in for load statistics and error reports.
 */
import { Plexora_Canvas } from '../core/canvas';
import { Plexora_error } from '../core/errors';
import { library } from '../core/library';
import type { GL, RenderStats } from '../types';

/** A canvas that isn't part of a scene, with the extensions that one has. */
export function createTestCanvas(width = 8, height = 8): Plexora_Canvas & { gl: GL } {
  const element = document.createElement('canvas');
  element.id = `test-${Math.random()}`;
  element.style.cssText = `display: block; width: ${width}px; height: ${height}px`;
  // In the document before Plexora_Canvas is made, which is given only the id.
  document.body.append(element);
  const canvas = new Plexora_Canvas('test', element.id);
  enableExtensions(canvas.gl!);
  return canvas as Plexora_Canvas & { gl: GL };
}

export const createTestContext = () => createTestCanvas().gl;

/** Returns what brings the context back. */
export function loseTestContext(gl: GL): () => Promise<void> {
  const extension = gl.getExtension('WEBGL_lose_context')!;
  const { canvas } = gl;
  // Listens before the context is lost, so the event can't be missed.
  const isLost = new Promise<void>((resolve) => {
    canvas.addEventListener('webglcontextlost', (event) => {
      // Without this the browser wouldn't allow the context to be restored.
      event.preventDefault();
      // The browser allows it once the event is over.
      setTimeout(resolve);
    });
  });
  extension.loseContext();
  return async () => {
    await isLost;
    const isRestored = new Promise((resolve) => {
      canvas.addEventListener('webglcontextrestored', resolve);
    });
    extension.restoreContext();
    await isRestored;
    // A restored context starts with no extensions enabled.
    enableExtensions(gl);
  };
}

export function createLoadStats(): RenderStats {
  // Only the load times are filled in; the cast hides that the rest is absent.
  const load = { sceneGraphCompilation: 0, shaderCompilation: 0, programCompilation: 0 };
  return { load } as RenderStats;
}

export function spyOnErrors() {
  // Replaces the report with nothing, so a test goes on and can inspect the calls.
  return vi.spyOn(Plexora_error, 'fatalError').mockImplementation(() => {});
}

function enableExtensions(gl: GL): void {
  for (const name of library.ENABLE_EXTENSIONS) library._getExtension(gl, name);
}
