/*
 * Registers box, quad, sphere and plane as node types that put a geometry below themselves. From
 * its config a shape first derives an id, which names all that sets its geometry apart, and a
 * function that builds the buffers. The buffers are built only if the engine has no geometry core
 * of that id yet; otherwise the new node refers to the existing one.
 */
import type { NodeConfig } from '../types';
import type { Node } from './node';
import { Types } from './node-types';

/** For each face of a box, the signs of its corners' positions. */
const BOX_CORNERS = [
  [1, 1, 1, -1, 1, 1, -1, -1, 1, 1, -1, 1],
  [1, 1, 1, 1, -1, 1, 1, -1, -1, 1, 1, -1],
  [1, 1, 1, 1, 1, -1, -1, 1, -1, -1, 1, 1],
  [-1, 1, 1, -1, 1, -1, -1, -1, -1, -1, -1, 1],
  [-1, -1, -1, 1, -1, -1, 1, -1, 1, -1, -1, 1],
  [1, -1, -1, -1, -1, -1, -1, 1, -1, 1, 1, -1],
];
/** Texture coordinates, as shares of the box's width and height. */
const BOX_UVS = [
  [1, 1, 0, 1, 0, 0, 1, 0],
  [0, 1, 0, 0, 1, 0, 1, 1],
  [1, 0, 1, 1, 0, 1, 0, 0],
  [1, 1, 0, 1, 0, 0, 1, 0],
  [0, 0, 1, 0, 1, 1, 0, 1],
  [0, 0, 1, 0, 1, 1, 0, 1],
];
/**
 * In the same order of faces as the two tables above, since buildBox matches them by position.
 */
const BOX_NORMALS = [
  [0, 0, 1],
  [1, 0, 0],
  [0, 1, 0],
  [-1, 0, 0],
  [0, -1, 0],
  [0, 0, -1],
];

/**
 * Flat arrays: three numbers a vertex for positions and normals, two for uv, and three indices a
 * triangle.
 */
interface Shape {
  positions: number[];
  normals: number[];
  uv: number[];
  indices: number[];
}

/** Simple shapes as node types. Equal shapes share one geometry. */
export const shapes = {
  load(): void {
    addShapeType('geometry/box', (config) => {
      const { xSize, ySize, zSize, size } = config as Record<string, any>;
      // A `size` is taken as it is, while single sizes that are missing or zero become 1. They are
      // half lengths: 1 reaches from -1 to 1.
      const extents: number[] = size ?? [xSize || 1, ySize || 1, zSize || 1];
      // A `size` of [2, 1, 1] and an `xSize` of 2 both end in 'box_2_1_1_solid' and so share one
      // geometry.
      const id = `geometry/box_${extents.join('_')}${config['wire'] ? 'wire' : '_solid'}`;
      return { id, build: () => buildBox(extents) };
    });
    addShapeType('geometry/quad', (config) => {
      return { id: `geometry/quad${config['wire'] ? 'wire' : '_solid'}`, build: buildQuad };
    });
    addShapeType('geometry/sphere', (config) => {
      const radius = config['radius'] || 1;
      const latitudes = config['latitudeBands'] || 30;
      const longitudes = config['longitudeBands'] || 30;
      const kind = config['wire'] ? 'wire' : '_solid';
      // Longitudes come first in the id, but latitudes first in the call below.
      const id = `geometry/sphere_${kind}${radius}_${longitudes}_${latitudes}`;
      return { id, build: () => buildSphere(radius, latitudes, longitudes) };
    });
    addShapeType('geometry/plane', (config) => {
      const { width, height, widthSegments, heightSegments } = config as Record<string, any>;
      const sizes = [width || 1, height || 1, widthSegments || 1, heightSegments || 1] as const;
      const id = `geometry/plane_${config['wire'] ? 'wire_' : ''}${sizes.join('_')}`;
      return { id, build: () => buildPlane(...sizes) };
    });
  },
};

function addShapeType(
  type: string,
  describe: (config: NodeConfig) => { id: string; build: () => Shape },
): void {
  Types.addType(type, {
    construct(this: Node, config: NodeConfig) {
      const { id, build } = describe(config);
      const shared = { type: 'geometry', coreId: id };
      // The id tells wire from solid, so a shared core always fits the primitive wanted here.
      if (this.engine.hasCore('geometry', id)) this.addNode(shared);
      else
        this.addNode({ ...shared, primitive: config['wire'] ? 'lines' : 'triangles', ...build() });
    },
  });
}

/**
 * Every face has four vertices of its own, because its normal differs from its neighbours'. Face 1
 * gets the indices 4, 5, 6, 4, 6, 7. Texture coordinates grow with the x and y extents on all
 * faces, so a width of 2 runs from 0 to 2.
 */
function buildBox(extents: number[]): Shape {
  return {
    positions: BOX_CORNERS.flat().map((sign, index) => sign * extents[index % 3]),
    normals: BOX_NORMALS.flatMap((normal) => [normal, normal, normal, normal].flat()),
    uv: BOX_UVS.flat().map((share, index) => share * extents[index % 2]),
    indices: BOX_NORMALS.flatMap((_, f) => [0, 1, 2, 0, 2, 3].map((corner) => 4 * f + corner)),
  };
}

function buildQuad(): Shape {
  return {
    positions: [1, 1, 0, -1, 1, 0, -1, -1, 0, 1, -1, 0],
    normals: [0, 0, 1, 0, 0, 1, 0, 0, 1, 0, 0, 1],
    uv: [1, 1, 0, 1, 0, 0, 1, 0],
    indices: [0, 1, 2, 0, 2, 3],
  };
}

/**
 * The last column repeats the places of the first, so that u can reach 1 at the seam instead of
 * jumping back to 0.
 */
function buildSphere(radius: number, latitudes: number, longitudes: number): Shape {
  const shape: Shape = { positions: [], normals: [], uv: [], indices: [] };
  for (let i = 0; i <= latitudes; i++) {
    const theta = (i * Math.PI) / latitudes;
    for (let j = 0; j <= longitudes; j++) {
      const phi = (2 * j * Math.PI) / longitudes;
      // A point of the unit sphere, which serves as the normal and, times the radius, as the
      // position. Row 0 is the pole at +y.
      const normal = [
        Math.cos(phi) * Math.sin(theta),
        Math.cos(theta),
        Math.sin(phi) * Math.sin(theta),
      ];
      shape.normals.push(...normal);
      shape.positions.push(...normal.map((component) => radius * component));
      shape.uv.push(j / longitudes, i / latitudes);
      // The last row and column only close the cells before them and start none.
      if (i === latitudes || j === longitudes) continue;
      // With 4 longitudes, i = 1 and j = 2 give first = 7 and second = 12, thus the triangles 8,
      // 13, 12 and 8, 12, 7.
      const first = i * (longitudes + 1) + j;
      const second = first + longitudes + 1;
      shape.indices.push(first + 1, second + 1, second, first + 1, second, first);
    }
  }
  return shape;
}

function buildPlane(width: number, height: number, across: number, down: number): Shape {
  const shape: Shape = { positions: [], normals: [], uv: [], indices: [] };
  for (let row = 0; row <= down; row++) {
    for (let column = 0; column <= across; column++) {
      // Centred on the origin, with the rows running from the top down. v therefore falls from 1
      // to 0.
      const x = (column * width) / across - width / 2;
      const y = height / 2 - (row * height) / down;
      shape.positions.push(x, y, 0);
      shape.normals.push(0, 0, 1);
      shape.uv.push(column / across, 1 - row / down);
      if (row === down || column === across) continue;
      // A plane of one segment has a = 0 and b = 2, which gives 0, 2, 3 and 3, 1, 0, both facing
      // +z.
      const a = column + (across + 1) * row;
      const b = a + across + 1;
      shape.indices.push(a, b, b + 1, b + 1, a + 1, a);
    }
  }
  return shape;
}
