/*
 * Checks the finished body for anatomical and meshing faults: structures that fall apart, vessels
 * that are blocked or show an edge, and parts that poke into or out of others. A shape's `at` is
 * negative inside and positive outside. So the contact tests mesh one shape, walk over its surface
 * points and ask the other shape about each, while the rest inspect the triangles themselves. The
 * body is only read, so the tests can run in any order.
 */
import type { Mesh } from '../formats/quantize';
import { createMeshes } from '../mesh/create';
import { findCells, joinCells } from '../mesh/surface';
import { cross, dot, grow, normalize, slopeAt, subtract, type Shape, type Vec } from '../shapes';
import type { Structure } from '../structure';
import { body } from './body';

it('makes every bone and organ in one piece', () => {
  const organs = /^(Respiratory|Digestive|Urinary|Endocrine) system/;
  const solids = body.filter(({ material, group }) => material === 'Bone' || organs.test(group));
  // An empty selection would pass the next check, so a changed group or material name has to fail
  // here.
  expect(solids.length).toBeGreaterThan(120);
  expect(solids.filter(isBroken).map(({ name }) => name)).toEqual([]);
});

it.each(['Cerebral_Hemisphere', 'Small_Intestine', 'Brachial_Plexus'])(
  'tears no holes into the folds of %s',
  (key) => {
    const { shape, cell } = body.find((structure) => structure.key === key)!;
    // A closed mesh has 3 edges to 2 triangles, so corners less half the triangles is 2 for a ball
    // and 0 for a ring, which gives 0 and 1 holes. This counts for a single piece: a second closed
    // one lowers the result by 1.
    const { points, indices } = joinCells([findCells(shape, cell)], shape, cell);
    // By Euler's formula. Folds too narrow for the mesh make dozens.
    const holes = 1 - (points.length / 3 - indices.length / 6) / 2;
    expect(holes).toBeLessThan(10);
  },
);

it.each([
  ['Pulmonary_Veins', 'Left_Atrium', 0.5],
  ['Superior_Vena_Cava', 'Right_Atrium', 0.8],
  ['Inferior_Vena_Cava', 'Right_Atrium', 0.8],
])('lets the blood out of the %s into the %s', (from, to, depth) => {
  const [vein, atrium] = [from, to].map((name) => body.find(({ key }) => key === name)!);
  // Only the core of the stream must be free, as the walls may overlap near the rim. The superior
  // vena cava has radius 1.2 in the atrium and a lumen of 1.075, so 0.8 less leaves a core of
  // 0.275.
  const stream = grow(vein.lumen!, -depth);
  expect(hasPoint(stream, 0.1, (...point) => atrium.shape.at(...point) < 0)).toBe(false);
});

it.each([
  ['Superior_Vena_Cava', 'Brachiocephalic_Veins', 1],
  ['Inferior_Vena_Cava', 'Abdominal_Inferior_Vena_Cava', -1],
])('hides the edge of the %s in the %s', (from, to, up) => {
  const [cava, vein] = [from, to].map((name) => body.find(({ key }) => key === name)!.shape);
  // The edge is where the surface faces up, or down for -1. The sides of the vessel hardly slope
  // that way, and its other end faces the opposite way, so neither counts.
  const isBareEdge = (...point: Vec) =>
    up * slopeAt(cava, point, 0.02)[1] > 0.5 && vein.at(...point) > 0;
  expect(hasPoint(cava, 0.1, isBareEdge)).toBe(false);
});

it('ends the aponeurosis of the head at the bone', () => {
  const [aponeurosis, skull] = ['Epicranial_Aponeurosis', 'Skull'].map(
    (name) => body.find(({ key }) => key === name)!.shape,
  );
  // It may sink into the bone by up to 0.1, but no deeper.
  expect(hasPoint(aponeurosis, 0.2, (...point) => skull.at(...point) < -0.1)).toBe(false);
});

it.each([
  ['Left_Renal_Vein', 'Abdominal_Inferior_Vena_Cava'],
  ['Left_Iliac_Vein', 'Abdominal_Inferior_Vena_Cava'],
  ['Duodenum', 'Small_Intestine'],
  ['Small_Intestine', 'Large_Intestine'],
  ['Ureter', 'Kidney'],
])('leads %s into %s', (from, to) => {
  expect(reachesInto(from, to)).toBe(true);
});

it.each([
  ['Sciatic_Nerve', 'Fibula'],
  ['Leg_Veins', 'Tibia'],
  ['Right_Iliac_Vein', 'Hip_Bone'],
])('leads %s past %s', (from, to) => {
  expect(reachesInto(from, to)).toBe(false);
});

it('draws the skin last: what fades under it shows through', () => {
  const layers = body.map(({ layer = 0 }) => layer);
  // `indexOf` finds the first structure on the highest layer. Others may share that layer only if
  // they come after the skin.
  expect(layers.indexOf(Math.max(...layers))).toBe(body.findIndex(({ key }) => key === 'Skin'));
});

it('joins the veins of the heart', () => {
  expect(isBroken(body.find(({ key }) => key === 'Coronary_Veins')!)).toBe(false);
});

it('tears no edge of the walls between the rooms of the heart', () => {
  const ventricle = body.find(({ key }) => key === 'Left_Ventricle')!;
  // A copy without the clipping and the extras, so that the mesh shows the bare shape and the body
  // stays as it is.
  const walls = { ...ventricle, within: undefined, wall: undefined, fibres: undefined };
  expect(measureTorn(createMeshes([walls])[0])).toBeLessThan(0.3);
});

it('keeps the walls of the heart out of its valves', () => {
  const [valves, chambers] = ['Valves', 'Chambers'].map((name) =>
    body.filter(({ group }) => group.endsWith(`Heart/${name}`)),
  );
  // Guards the filter: without valves the last check would have nothing to fail on.
  expect(valves).toHaveLength(4);
  const isPierced = ({ shape }: Structure) =>
    hasPoint(shape, 0.1, (...point) => chambers.some((part) => part.shape.at(...point) < 0));
  expect(valves.filter(isPierced).map(({ name }) => name)).toEqual([]);
});

it('keeps muscles whole where their neighbours are thicker', () => {
  const names = ['biceps brachii', 'gastrocnemius', 'gracilis', 'extensor digitorum longus'];
  const muscles = body.filter(({ name }) => names.includes(name));
  // Names are matched exactly, and one entry stands for each muscle.
  expect(muscles).toHaveLength(names.length);
  expect(muscles.filter(isBroken).map(({ name }) => name)).toEqual([]);
});

it('ends a muscle in the middle where its other half begins', () => {
  const { shape, cell } = body.find(({ key }) => key === 'Orbicularis_Oris')!;
  // Only the half at positive x is modelled, so a point beyond the middle would overlap the other
  // half.
  expect(hasPoint(shape, cell, (x) => x < 0)).toBe(false);
});

it('ends no vessel in a thorn', () => {
  // Vessels clipped by `within` are left out.
  const vessels = body.filter(({ group, within }) => /Arteries|Veins/.test(group) && !within);
  expect(vessels.length).toBeGreaterThan(20);
  // The tip of a cone adds up to 360 times the sine of half its opening, so 90 is an opening of
  // about 29 degrees.
  const isThorny = (vessel: Structure) => findSharpest(createMeshes([vessel])[0]) < 90;
  expect(vessels.filter(isThorny).map(({ name }) => name)).toEqual([]);
});

it('keeps face muscles and veins under the skin', () => {
  const skin = body.find(({ key }) => key === 'Skin')!.shape;
  const shallow = body.filter(({ group }) => /Muscles of the head|Veins/.test(group));
  expect(shallow.length).toBeGreaterThan(20);
  // The skin's mesh may lie a little deeper than its shape.
  const pokesOut = ({ shape }: Structure) =>
    hasPoint(shape, 0.3, (...point) => skin.at(...point) > -0.04);
  expect(shallow.filter(pokesOut).map(({ name }) => name)).toEqual([]);
});

it('hides the intercostal nerves in the muscles between the ribs', () => {
  const [nerves, muscles] = ['Nerves', 'Muscles'].map(
    (kind) => body.find(({ key }) => key === `Intercostal_${kind}`)!.shape,
  );
  // Near the spine, up to x 4.5, the nerves may lie bare.
  const isBare = (...[x, y, z]: Vec) => x > 4.5 && muscles.at(x, y, z) > 0;
  expect(hasPoint(nerves, 0.1, isBare)).toBe(false);
});

it('keeps the ribs, and the muscles and nerves between them, out of the lungs and the diaphragm', () => {
  const inner = body.filter(({ key, group }) => key === 'Diaphragm' || group.endsWith('Lungs'));
  const around = body.filter(({ key }) => /_Rib$|^Intercostal/.test(key));
  // A renamed key would silently drop out of the pattern, so the count is fixed.
  expect(around).toHaveLength(14);
  const reachesIn = ({ shape }: Structure) =>
    hasPoint(shape, 0.3, (...point) => inner.some((part) => part.shape.at(...point) < 0));
  expect(around.filter(reachesIn).map(({ name }) => name)).toEqual([]);
});

/**
 * Asks whether the first shape's surface gets more than 0.1 deep into the second. The order
 * matters: if the second lies wholly within the first, the answer is false.
 */
function reachesInto(from: string, to: string): boolean {
  const [shape, other] = [from, to].map((key) => body.find((part) => part.key === key)!.shape);
  return hasPoint(shape, 0.3, (...point) => other.at(...point) < -0.1);
}

/** Whether a shape's surface, in cells of that size, has such a point. */
function hasPoint(shape: Shape, cell: number, isSuch: (...point: Vec) => boolean): boolean {
  const { points } = findCells(shape, cell);
  // Points lie flat as x, y, z, so every third value starts one. The search stops at the first
  // hit, and a shape without points has none.
  return points.some((x, i) => i % 3 === 0 && isSuch(x, points[i + 1], points[i + 2]));
}

/** The least angle that the triangles around a corner add up to, in degrees: 360 where it is flat. */
function findSharpest({ positions, indices }: Mesh): number {
  const sums = new Float32Array(positions.length / 3);
  // Takes a place in `indices`, not a corner's number.
  const at = (i: number) =>
    [...positions.subarray(3 * indices[i], 3 * indices[i] + 3)] as unknown as Vec;
  indices.forEach((corner, i) => {
    const first = i - (i % 3);
    // The other two corners of the same triangle. For i = 4 the triangle starts at 3, and the
    // steps lead to 5 and back to 3.
    const ways = [1, 2].map((step) => normalize(subtract(at(first + ((i + step) % 3)), at(i))));
    sums[corner] += (Math.acos(dot(ways[0], ways[1])) * 180) / Math.PI;
  });
  // A corner that no triangle uses would keep 0 and be the least.
  return Math.min(...sums);
}

/** The area of the triangles that face another way than the surface does at one of their corners. */
function measureTorn({ positions, normals, indices }: Mesh): number {
  let area = 0;
  for (let t = 0; t < indices.length; t += 3) {
    const corners = [...indices.subarray(t, t + 3)];
    const at = (values: Float32Array) =>
      corners.map((corner) => [...values.subarray(3 * corner, 3 * corner + 3)] as unknown as Vec);
    const [a, b, c] = at(positions);
    const facing = cross(subtract(b, a), subtract(c, a));
    // A triangle counts once, however many of its normals disagree. The cross product is twice its
    // area: legs of 1 and 1 give 0.5.
    if (at(normals).some((normal) => dot(normal, facing) < 0)) area += Math.hypot(...facing) / 2;
  }
  return area;
}

function isBroken({ shape, cell }: Structure): boolean {
  const { points, indices } = joinCells([findCells(shape, cell)], shape, cell);
  return countPieces(points.length / 3, indices) > 1;
}

/**
 * Joins corners that share a triangle and counts the groups left. Only shared corner numbers
 * connect: two corners at the same place stay apart.
 */
function countPieces(corners: number, indices: Uint32Array): number {
  const next = Array.from({ length: corners }, (_, corner) => corner);
  const findLast = (corner: number): number => {
    // Each step also points the corner at its next but one, which keeps later searches short.
    while (next[corner] !== corner) corner = next[corner] = next[next[corner]];
    return corner;
  };
  // Every corner starts as its own piece, and each real join takes one away. Triangles 0 1 2 and 2
  // 1 3 go from 4 to 1.
  let pieces = corners;
  indices.forEach((corner, i) => {
    const [a, b] = [findLast(corner), findLast(indices[i - (i % 3)])];
    if (a === b) return;
    next[a] = b;
    pieces--;
  });
  return pieces;
}
