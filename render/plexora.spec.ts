/*
 * Drives two scenes through the same twenty additions, one left in peace and one that loses its
 * WebGL context once for each pair of strips, and expects both to end with the same pixels.
 * `createStrip` supplies the content, `add` puts it in and draws, and `readPicture` reads a forced
 * frame back. The fatal-error handler is set before either scene exists, so it is in place for the
 * whole run.
 */
import { createTestScene, quad, type TestScene } from './display/test-scene';
import { decodeMatrix, quantizedQuad } from './nodes/test-meshes';
import { loseContext, paintURL } from './nodes/test-pictures';
import { Plexora_error } from './plexora';
import type { NodeConfig } from './types';

const LOSSES = 10;
const KINDS = 3;

/** A strip of the scene of each kind, in turn: textured, see-through, or in quantized numbers. */
function createStrip(place: number, src: string): NodeConfig {
  // Places 0 to 19 start 0.1 apart, from -1 to 0.9: place 7 starts at -0.3.
  const left = -1 + place / LOSSES;
  const mesh = quad({ left, right: left + 0.1 }, { uvs: [[0, 0, 1, 0, 1, 1, 0, 1]] });
  const kinds: NodeConfig[] = [
    { type: 'texture', src, applyTo: 'color', nodes: [mesh] },
    { type: 'material', color: { r: 0, g: 0.5, b: 1 }, alpha: 0.5, nodes: [mesh] },
    quantizedQuad({ positionDecodeMat: decodeMatrix(0.0002, left) }),
  ];
  return kinds[place % KINDS];
}

/** The colours of a new frame, a number each. */
function readPicture(scene: TestScene): Uint32Array {
  const { width, height } = scene.getCanvas()!;
  const gl = scene.getGL()!;
  // Shares its memory with `bytes`, so the four bytes of a pixel are compared as one number.
  const pixels = new Uint32Array(width * height);
  scene.render({ force: true });
  const bytes = new Uint8Array(pixels.buffer);
  gl.readPixels(0, 0, width, height, gl.RGBA, gl.UNSIGNED_BYTE, bytes);
  return pixels;
}

describe('the render library', () => {
  it('survives ten lost contexts in the middle of loading and drawing', async () => {
    const onFatalError = vi.fn();
    Plexora_error.setFatalErrorHandler(onFatalError);
    const sources = Array.from({ length: 2 * LOSSES }, (_, place) =>
      paintURL(4, 4, [`hsl(${18 * place}, 90%, 50%)`, 'white'], ['black', 'white']),
    );
    const [calm, shaken] = [createTestScene(), createTestScene()];
    const add = (scene: TestScene, place: number) => {
      scene.addNode(createStrip(place, sources[place]));
      scene.render();
    };
    for (let place = 0; place < sources.length; place += 2) {
      add(calm, place);
      add(calm, place + 1);
      add(shaken, place);
      await loseContext(shaken, () => add(shaken, place + 1));
      shaken.render();
    }

    // The pictures are loaded again after each loss.
    const colors = () => new Set(readPicture(calm)).size;
    // Two scenes that are both still blank would pass as equal, so the calm one must first show
    // more than 20 colours.
    await vi.waitFor(() => expect(colors()).toBeGreaterThan(2 * LOSSES));
    await vi.waitFor(() => expect(readPicture(shaken)).toEqual(readPicture(calm)));
    expect(onFatalError).not.toHaveBeenCalled();
  });
});
