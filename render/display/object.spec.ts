/*
 * Checks the geometry queries of a display object without a GL: corners of triangles, places and
 * normals on the surface, texture coordinates, depth, and whether it counts as transparent. Each
 * object is put together from plain values, with just the states a test needs. Many of the queries
 * write into arrays that the caller passes in, so the three shared outputs are overwritten from
 * test to test and have to be read before the next call that uses them.
 */
import { Plexora_GeometryCore } from '../nodes/geometry-core';
import { decodeMatrix } from '../nodes/test-meshes';
import { Plexora_Object } from './object';

const [out0, out1, out2] = [new Float32Array(3), new Float32Array(3), new Float32Array(3)];
/**
 * Results pass through 32-bit floats, so fractions such as 4 / 3 are compared to four digits only.
 */
const near = (...values: number[]) => values.map((value) => expect.closeTo(value, 4));

/** Only what a test is about; nothing else is transparent or morphs. */
function createObject({ geometry = {}, ...states }: Record<string, object> = {}): Plexora_Object {
  // A state that is given replaces the whole default and isn't merged with it, so properties have
  // to bring their own opacityModifiers. Geometry is the exception: it is laid over a real core.
  return Object.assign(new Plexora_Object(1), {
    geometry: Object.assign(new Plexora_GeometryCore(), geometry),
    morphGeometry: {},
    properties: { opacityModifiers: [] },
    texture: {},
    fresnel: {},
    material: {},
    regionMap: {},
    ...states,
  }) as Plexora_Object;
}

// A right triangle, and one with the same corners in another order.
const positions = new Float32Array([0, 0, 0, 4, 0, 0, 0, 4, 0]);
const indices = new Uint8Array([0, 1, 2, 2, 0, 1]);

describe('display object', () => {
  it('knows its triangles with and without indices', () => {
    const indexed = createObject({ geometry: { arrays: { positions, indices } } });
    const vertices = [0, 0, 0];
    // The first argument is a place in the list of indices, not the number of a triangle: 3 is
    // where the second triangle starts. Without indices, the places themselves are the vertices,
    // hence 3, 4, 5 below.
    indexed.getTriangleIndices(3, vertices);
    expect(vertices).toEqual([2, 0, 1]);
    indexed.getTrianglePositionOnSurface(3, out0, out1, out2);
    expect([out0, out1, out2].map((corner) => [...corner])).toEqual([
      [0, 4, 0],
      [0, 0, 0],
      [4, 0, 0],
    ]);
    const plain = createObject({ geometry: { arrays: { positions } } });
    plain.getTriangleIndices(3, vertices);
    expect(vertices).toEqual([3, 4, 5]);

    const weights = new Float32Array(3);
    plain.cartesianToBarycentric(0, [1, 2, 0], weights);
    // Along the legs of length 4 the point lies at 1 / 4 and 2 / 4, which are the weights of the
    // second and third corner; the first gets what is left to 1.
    expect([...weights]).toEqual([0.25, 0.25, 0.5]);
    plain.barycentricToCartesian(0, weights, out0);
    expect([...out0]).toEqual([1, 2, 0]);
    // Null stands for equal weights, which is the middle of the triangle, at 4 / 3 on both axes.
    plain.barycentricToCartesian(0, null, out0);
    expect([...out0]).toEqual(near(4 / 3, 4 / 3, 0));
  });

  it('blends the surface between quantized targets, each with its own matrix', () => {
    const quantized = new Uint16Array([0, 0, 0, 2000, 0, 0, 0, 2000, 0]);
    const up = new Int8Array(6); // Very nearly along z.
    const side = new Int8Array([127, 0, 127, 0, 127, 0]);
    const targets = [
      { positions: quantized, positionDecodeMat: decodeMatrix(0.002), normals: up },
      { positions: quantized, positionDecodeMat: decodeMatrix(0.001, -10, 0, 5), normals: side },
    ];
    const morphGeometry = { targets, key1: 0, key2: 1, factor: 0 };
    const object = createObject({ geometry: { arrays: { positions, indices } }, morphGeometry });
    const getSecondCorner = (factor: number) => {
      morphGeometry.factor = factor;
      object.getTrianglePositionOnSurface(0, out0, out1, out2);
      return [...out1];
    };
    expect(getSecondCorner(0)).toEqual([4, 0, 0]);
    // The second matrix turns 2000 into 2000 × 0.001 − 10 = −8 and moves z to 5, while the first
    // gives 2000 × 0.002 = 4. Halfway between them are −2 and 2.5, so each target has to be
    // decoded before they are blended.
    expect(getSecondCorner(1)).toEqual(near(-8, 0, 5));
    expect(getSecondCorner(0.5)).toEqual(near(-2, 0, 2.5));
    // The factor is still 0.5 from the last call, so the normal is halfway between z and x, and it
    // isn't brought back to length 1.
    expect(object.normalFromBarycentric(0, null, out0)).toBe(true);
    expect([out0[0], out0[2]].map((value) => value.toFixed(1))).toEqual(['0.5', '0.5']);
    expect(object.getFrameEndPositionDecodeMat()).toBe(targets[1].positionDecodeMat);
  });

  it("stays on the geometry's own surface when only its normals morph", () => {
    const normals = new Float32Array([0, 0, 1, 0, 0, 1, 0, 0, 1]);
    // These targets have no positions, so the corners and the box of the tree have to come from
    // the geometry itself.
    const morphGeometry = { targets: [{ normals }, { normals }], key1: 0, key2: 1, factor: 0.5 };
    const object = createObject({ geometry: { arrays: { positions } }, morphGeometry });
    object.getTrianglePositionOnSurface(0, out0, out1, out2);
    expect([...out1]).toEqual([4, 0, 0]);
    expect(object.normalFromCartesian(0, out0, out1, out2)).toBe(true);
    expect([...out2]).toEqual([0, 0, 1]);
    expect([...object.getKdTree()!.bb.max]).toEqual([4, 4, 0]);
  });

  it('blends normals without stretching them, if there are any', () => {
    const normals = new Float32Array([0, 0, 1, 0, 0, -1, 1, 0, 0]);
    const object = createObject({ geometry: { arrays: { positions, normals } } });
    expect(object.normalFromBarycentric(0, [0.5, 0.5, 0], out0)).toBe(true);
    // Opposite normals cancel out to zero, and the call still returns true, so a caller that needs
    // a direction has to expect a length of 0.
    expect([...out0]).toEqual([0, 0, 0]);
    const bare = createObject({ geometry: { arrays: { positions } } });
    // The sevens show that a call without normals to read leaves its output untouched.
    out0.fill(7);
    expect(bare.normalFromBarycentric(0, null, out0)).toBe(false);
    expect([...out0]).toEqual([7, 7, 7]);
    expect(bare.normalFromCartesian(0, out0, out1, out2)).toBe(false);
    expect([...out0]).toEqual([0, 0, 0]);
  });

  it('finds a place in each set of texture coordinates', () => {
    const uvs = [new Uint16Array([0, 0, 100, 0, 0, 100]), new Uint16Array([0, 0, 0, 0, 100, 100])];
    const uvDecodeMats = [
      [0.01, 0, 0, 0, 0.01, 0, 0, 0, 1],
      [0.02, 0, 0, 0, 0.01, 0, 5, 0, 1],
    ];
    const object = createObject({ geometry: { arrays: { positions, uvs }, uvDecodeMats } });
    const list: Float32Array[] = [];
    object.uvFromBarycentric(0, [0, 0.5, 0.5], list);
    // Halfway between the last two corners the first set has 50, 50, which decodes to 0.5, 0.5.
    // The second also has 50, 50, but its matrix doubles the first scale and adds 5: 50 × 0.02 + 5
    // = 6.
    expect(list.map((uv) => [...uv])).toEqual([near(0.5, 0.5), near(6, 0.5)]);
    createObject({ geometry: { arrays: { positions } } }).uvFromBarycentric(0, [1, 0, 0], list);
    // Without texture coordinates the list is left alone, so it still has the two entries from
    // before.
    expect(list).toHaveLength(2);
  });

  it('measures its depth from the middle of its box', () => {
    const viewMatrix = new Float32Array([1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, -3, 1]);
    const object = (geometry: object) =>
      Object.assign(createObject({ geometry }), {
        modelTransform: { matrix: decodeMatrix(1, 0, 0, 1) },
        viewMatrix,
      });
    const deep = new Uint16Array([0, 0, 0, 1, 1, 10]);
    const positionDecodeMat = decodeMatrix(0.2);
    const quantized = object({ arrays: { positions: deep }, positionDecodeMat });
    // Decoded, z runs from 0 to 2 with its middle at 1. The model moves that to 2 and the view to
    // −1, and depth counts away from the viewer, so it is 1.
    expect(quantized.getDepth()).toBeCloseTo(1);
    // This point ends up at 9 + 1 − 3 = 7, behind the viewer, which makes the depth negative.
    // Without positions, the origin of the model is measured instead.
    expect(object({ arrays: { positions: new Float32Array([0, 0, 9]) } }).getDepth()).toBe(-7);
    expect(object({ arrays: {} }).getDepth()).toBe(2);
    quantized.getPointInWorldSpace([1, 2, 3], out0);
    // Only the model's transform is applied, 3 + 1 = 4; the point is taken as already decoded.
    expect([...out0]).toEqual([1, 2, 4]);
  });

  // One modifier is enough to make an object transparent, whatever its value, unless its alpha is
  // stochastic. A transparent texture leaves it partly opaque too. In the last row the properties'
  // own transparency decides, and what the fresnel says about opaque parts doesn't count.
  it.each<[states: Record<string, object>, isTransparent: boolean, isPartiallyOpaque: boolean]>([
    [{}, false, false],
    [{ properties: { opacityModifiers: [{}] } }, true, false],
    [{ properties: { opacityModifiers: [{}], stochasticAlpha: true } }, false, false],
    [{ geometry: { transparent: true } }, true, false],
    [{ texture: { transparent: true } }, true, true],
    [{ fresnel: { transparent: true, partiallyOpaque: true } }, true, true],
    [
      {
        properties: { opacityModifiers: [], transparent: true },
        fresnel: { partiallyOpaque: true },
      },
      true,
      false,
    ],
  ])('with %o', (states, isTransparent, isPartiallyOpaque) => {
    const object = createObject(states);
    expect([!!object.isTransparent(), !!object.isPartiallyOpaque()]).toEqual([
      isTransparent,
      isPartiallyOpaque,
    ]);
  });
});
