/*
 * Picks in small scenes whose right answers can be worked out by hand, and compares names, points
 * and colours with them. A place p of the 64 pixels lies at p / 32 - 1 across and 1 - p / 32 up,
 * so (16, 48) is (-0.5, -0.5) in the units of the quads. A test builds its own scene, then often
 * changes it and picks again at the same place, since the display keeps its last pick and must not
 * answer from an outdated one.
 */
import { ScalarFresnel } from '../nodes/fresnel-values';
import type { Properties } from '../nodes/properties';
import type { PickOptions } from '../types';
import { createTestScene, material, quad, readPixel, type TestScene } from './test-scene';

/** By a place of the canvas, 64 by 64 pixels from its top left. */
const pickAt = (scene: TestScene, x: number, y: number, options: PickOptions = {}) =>
  scene.pick(x, y, options);

/**
 * Positions pass through matrices and 32-bit arrays, so they are compared to within 0.005.
 */
const near = (...values: number[]) => values.map((value) => expect.closeTo(value, 2));

describe('picking', () => {
  it('finds the nearest object that can be picked', () => {
    const scene = createTestScene();
    const named = (name: string, picking: boolean, node: object) => ({
      type: 'properties',
      properties: { name, picking },
      nodes: [node],
    });
    scene.addNode(named('back', true, quad({ z: -1 })));
    scene.addNode(named('glass', true, material(1, 1, 1, 0.2, quad({ right: 0 }))));
    // The veil covers the upper half in front of the others, but can't be picked: at (48, 10) the
    // pick must go through it to the back.
    scene.addNode(named('veil', false, quad({ z: 1, bottom: 0 })));
    expect(pickAt(scene, 16, 48)!.name).toBe('glass');
    expect(pickAt(scene, 48, 10)!.name).toBe('back');
    scene.setTransparencyMode(2);
    expect(pickAt(scene, 16, 48)!.name).toBe('glass');
  });

  it('finds what people look at through others that have faded', () => {
    const scene = createTestScene();
    const add = (name: string, z: number, value: unknown, highlight = false) => {
      const properties = { name, highlight, opacityModifiers: [{ value }] };
      return scene.addNode({ type: 'properties', properties, nodes: [quad({ z })] }) as Properties;
    };
    // The same fading serves two objects, so that only the highlight tells the chosen one from the
    // front.
    const outline = new ScalarFresnel(0, 1, 1, 0, 1);
    const solid = add('solid', -2, 0.9);
    const chosen = add('chosen', -1, outline, true);
    add('middle', 0, 0.4);
    add('front', 1, outline);
    // A kept pick is used again only for the same `throughFaded`, so neither of the two can borrow
    // the other's answer.
    const pickBoth = () =>
      [true, false].map((throughFaded) => pickAt(scene, 16, 16, { throughFaded })!.name);
    // Looking through the faded, the pick prefers the nearly opaque object, though it lies behind
    // all others; without it the highlighted one, and without a highlight simply the nearest.
    expect(pickBoth()).toEqual(['solid', 'front']);
    solid.setEnabled(false);
    expect(pickBoth()).toEqual(['chosen', 'front']);
    chosen.setProperties({ highlight: false });
    expect(pickBoth()).toEqual(['front', 'front']);
  });

  it('looks anew at the same place once anything has changed there', () => {
    const scene = createTestScene();
    const named = (name: string, z: number) => ({
      type: 'properties',
      properties: { name, picking: true },
      nodes: [quad({ z })],
    });
    scene.addNode(named('back', -1));
    const front = scene.addNode(named('front', 1)) as Properties;
    // The second pick may be answered from what the first has kept, so both must agree after each
    // change.
    const pickTwice = () => [pickAt(scene, 16, 16)?.name, pickAt(scene, 16, 16)?.name];
    expect(pickTwice()).toEqual(['front', 'front']);
    front.setProperties({ picking: false });
    expect(pickTwice()).toEqual(['back', 'back']);
    front.setProperties({ picking: true });
    expect(pickTwice()).toEqual(['front', 'front']);
    front.destroy();
    expect(pickTwice()).toEqual(['back', 'back']);
    // The camera moves aside until nothing lies under the place. A pick that found nothing is kept
    // as well, with null for its object, and must give undefined again.
    scene.setCamera({ eye: [20, 0, 10], look: [20, 0, 0] });
    expect(pickTwice()).toEqual([undefined, undefined]);
  });

  it('finds the exact point of the surface, at any resolution', () => {
    const scene = createTestScene({ resolutionScaling: 2 });
    // Moves the quad by 3 along z, which tells `position`, in the object's own space, from
    // `worldPos`.
    const elements = [1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 3, 1];
    const uvs = [[0, 0, 1, 0, 1, 1, 0, 1]];
    const normals = [0, 0, 1, 0, 0, 1, 0, 0, 1, 0, 0, 1];
    const shape = quad({}, { id: 7, uvs, normals });
    scene.addNode({ type: 'xform', elements, nodes: [shape] });
    const hit = pickAt(scene, 16, 8, { rayPick: true })!;
    // The point (-0.5, 0.75) lies above the diagonal from corner 0 to corner 2, so in the second
    // triangle, whose first index stands at place 3 of the list.
    expect(hit).toMatchObject({ objectId: 7, primitive: 'triangle', primitiveIndex: 3 });
    // In pixels of the drawing buffer: 16 and 8, times the scaling of 2.
    expect([...hit.canvasPos!]).toEqual([32, 16]);
    expect([...hit.indices!]).toEqual([0, 2, 3]);
    expect([...hit.position!]).toEqual(near(-0.5, 0.75, 0));
    expect([...hit.worldPos!]).toEqual(near(-0.5, 0.75, 3));
    expect([...hit.normal!]).toEqual(near(0, 0, 1));
    expect(Array.from(hit.uv!)).toEqual(near(0.25, 0.875));
    expect(pickAt(createTestScene(), 16, 8, { rayPick: true })).toBeFalsy();
  });

  it('follows a ray of the world', () => {
    const scene = createTestScene();
    scene.addNode(quad({ z: -4 }));
    const hit = scene.pick({ rayPick: true, origin: [0.5, 0.2, 0], direction: [0, 0, -1] })!;
    expect(hit.canvasPos).toBeUndefined();
    expect([...hit.worldPos!]).toEqual(near(0.5, 0.2, -4));
    expect(scene.pick({ origin: [0.5, 0.2, 0], direction: [0, 0, 1] })).toBeFalsy();
    // Lies in the plane y = -1. The ray straight down runs along the usual up vector, from which
    // no view could be built, so the pick has to take another.
    const floor = [-1, -1, -1, 1, -1, -1, 1, -1, 1, -1, -1, 1];
    scene.addNode(quad({}, { id: 'floor', positions: floor }));
    expect(scene.pick({ origin: [0, 0, 0], direction: [0, -1, 0] })!.objectId).toBe('floor');
  });

  it('finds the surface of a quantized morph as it is drawn', () => {
    const scene = createTestScene();
    // Column by column: a stored 100 becomes 0.02 * 100 + offset, so across the first target
    // reaches from -1 to 1 and the second from 0 to 2.
    const decode = (scale: number, offset: number) =>
      new Float32Array([scale, 0, 0, 0, 0, scale, 0, 0, 0, 0, scale, 0, offset, -1, 0, 1]);
    const positions = new Uint16Array([0, 0, 0, 100, 0, 0, 100, 100, 0, 0, 100, 0]);
    // Each third value is a z: 50 decodes to 0.02 * 50 = 1, so the second target lies one unit
    // higher.
    const raised = positions.map((value, index) => (index % 3 === 2 ? 50 : value));
    scene.addNode({
      type: 'morphGeometry',
      keys: [0, 1],
      targets: [
        { positions, positionDecodeMat: decode(0.02, -1) },
        { positions: raised, positionDecodeMat: decode(0.02, 0) },
      ],
      factor: 0.5,
      nodes: [quad({}, { positions, positionDecodeMat: decode(0.02, -1) })],
    });
    // Half way, it reaches from -0.5 to 1.5, half a unit high.
    expect(pickAt(scene, 8, 32)).toBeFalsy();
    const hit = pickAt(scene, 48, 16, { rayPick: true })!;
    expect([...hit.position!]).toEqual(near(0.5, 0.5, 0.5));
  });

  it('finds billboards where they are drawn', () => {
    const scene = createTestScene();
    // Turns the quad's x axis to the world's -z, so that without the billboard it would be seen
    // from its edge.
    const elements = [0, 0, -1, 0, 0, 1, 0, 0, 1, 0, 0, 0, 0, 0, 0, 1];
    const edgeOn = { type: 'xform', elements, nodes: [quad({ right: 0 })] };
    scene.addNode({ type: 'properties', properties: { billboard: true }, nodes: [edgeOn] });
    expect([readPixel(scene, -0.5, 0)[3], readPixel(scene, 0.5, 0)[3]]).toEqual([255, 0]);
    expect([!!pickAt(scene, 16, 32), !!pickAt(scene, 48, 32)]).toEqual([true, false]);
    // The object's own matrix would put this point at (0, 0, 0.5); the matrix it is drawn with
    // leaves it at x = -0.5.
    expect([...pickAt(scene, 16, 32, { rayPick: true })!.worldPos!]).toEqual(near(-0.5, 0, 0));
  });

  it('names the region under a place', () => {
    const scene = createTestScene();
    const image = document.createElement('canvas');
    image.width = image.height = 2;
    const painter = image.getContext('2d')!;
    painter.fillStyle = '#f00';
    painter.fillRect(0, 0, 1, 2);
    painter.fillStyle = '#00f';
    painter.fillRect(1, 0, 1, 2);
    const uvs = [[0, 0, 1, 0, 1, 1, 0, 1]];
    scene.addNode({
      type: 'regionMap',
      image,
      regionData: [
        { color: { r: 1, g: 0, b: 0 }, data: 'left' },
        { color: { r: 0, g: 0, b: 1, a: 0.5 }, data: 'never' },
        { color: { r: 1, g: 1, b: 1 }, data: 'not of others' },
      ],
      nodes: [quad({ top: 0 }, { uvs })],
    });
    scene.addNode(quad({ bottom: 0 }));
    const pickRegion = (x: number, y: number) => pickAt(scene, x, y, { regionPick: true })!;
    // An entry without alpha takes that of the picked colour, so red matches. Blue is picked with
    // alpha 1, and its entry asks for 0.5.
    expect(pickRegion(8, 48)).toMatchObject({
      color: { r: 1, g: 0, b: 0, a: 1 },
      regionData: 'left',
    });
    expect(pickRegion(56, 48)).toMatchObject({ color: { b: 1 }, regionData: {} });
    // The upper quad has no map and is drawn white. The white entry belongs to the lower quad's
    // map, so it must not be found here.
    const { color, regionData } = pickRegion(8, 16);
    expect([color, regionData]).toEqual([{ r: 1, g: 1, b: 1, a: 1 }, {}]);
  });

  it('reads a frame that the canvas has yet to show', () => {
    const scene = createTestScene();
    scene.addNode(material(1, 0, 0, 1, quad()));
    expect(readPixel(scene, 0, 0)).toEqual([255, 0, 0, 255]);
    // Reading draws a frame of its own but must leave the picture marked as due: the first render
    // still has work to do, the second none.
    expect([scene.render(), scene.render()]).toEqual([true, false]);
  });
});
