/*
 * Checks where transform nodes place small quads by the pixels shown, and the matrices and error
 * reports by their values. `scaleAndMove` lists a matrix column by column, with the translation in
 * elements 12 to 14.
 */
import { Plexora_error } from '../core/errors';
import { createTestScene, expectPixel, quad } from '../display/test-scene';
import type { XForm } from './xform';

const scaleAndMove = (scale: number, x: number, y: number) => [
  ...[scale, 0, 0, 0, 0, scale, 0, 0, 0, 0, scale, 0],
  ...[x, y, 0, 1],
];

const small = () => quad({ left: -0.2, right: 0.2, bottom: -0.2, top: 0.2 });

describe('transform node', () => {
  it('places objects by the innermost node alone, and moves them without a compile', () => {
    const scene = createTestScene();
    const outer = scene.addNode({
      type: 'xform',
      elements: scaleAndMove(1, 0.5, 0),
      nodes: [{ type: 'xform', elements: scaleAndMove(1, 0, 0.5), nodes: [small()] }, small()],
    }) as XForm;
    expectPixel(scene, 0, 0.5, [255, 255, 255, 255]);
    expectPixel(scene, 0.5, 0, [255, 255, 255, 255]);
    // Combined, the two translations would have put the inner quad here.
    expectPixel(scene, 0.5, 0.5, [0, 0, 0, 0]);
    // Doubled and moved, the inner quad stays and the other spans -0.9 to -0.1 on both axes. At
    // its former size it would end at -0.3 and miss the pixel at -0.2.
    outer.setElements(scaleAndMove(2, -0.5, -0.5));
    expect(outer.branchDirty).toBe(false);
    expectPixel(scene, -0.2, -0.2, [255, 255, 255, 255]);
    expectPixel(scene, 0.5, 0, [0, 0, 0, 0]);
  });

  it('keeps the normals of a matrix that flattens everything', () => {
    const node = createTestScene().addNode({
      type: 'xform',
      elements: scaleAndMove(2, 7, 8),
    }) as XForm;
    // These are the diagonal elements; a scale of 2 has the inverse 0.5.
    const getScale = () => [0, 5, 10].map((index) => node.core.normalMatrix[index]);
    expect(getScale()).toEqual([0.5, 0.5, 0.5]);
    node.setElements(scaleAndMove(0, 0, 0));
    expect(getScale()).toEqual([0.5, 0.5, 0.5]);
  });

  it('reports a list of the wrong length, and takes what is there', () => {
    const fatalError = vi.spyOn(Plexora_error, 'fatalError').mockImplementation(() => {});
    const node = createTestScene().addNode({ type: 'xform' }) as XForm;
    // Fetched before the change, because `setElements` writes into this same array.
    const matrix = node.getMatrix();
    node.setElements(scaleAndMove(3, 0, 0).slice(0, 15));
    expect(fatalError).toHaveBeenCalledWith(5, 'Plexora.XForm elements should number 16');
    // Element 15 was missing from the list and keeps the 1 of the identity.
    expect([matrix[10], matrix[15]]).toEqual([3, 1]);
  });
});
