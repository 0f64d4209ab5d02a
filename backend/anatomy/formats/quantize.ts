export interface Mesh {
  /** Three numbers a corner. */
  positions: Float32Array;
  normals: Float32Array;
  /** Three corners a triangle. */
  indices: Uint32Array;
  /** Two numbers a corner. */
  uv?: Float32Array;
}

/** Numbers in sixteen bits, and how to read them: scaled, then moved. */
interface Squeezed {
  values: Uint16Array;
  translate: Float32Array;
  scale: Float32Array;
}

const STEPS = 65_535;

/** Spreads the steps between the least and the greatest number on each axis. */
export function squeeze(numbers: Float32Array, width: number): Squeezed {
  const translate = new Float32Array(width).fill(Infinity);
  const most = new Float32Array(width).fill(-Infinity);
  numbers.forEach((value, i) => {
    translate[i % width] = Math.min(translate[i % width], value);
    most[i % width] = Math.max(most[i % width], value);
  });
  const scale = most.map((value, axis) => (value - translate[axis]) / STEPS || 1);
  const values = Uint16Array.from(numbers, (value, i) => {
    const step = Math.round((value - translate[i % width]) / scale[i % width]);
    return Math.min(Math.max(step, 0), STEPS);
  });
  return { values, translate, scale };
}

/** Directions as places on an octahedron that is unfolded to a square. */
export function encodeNormals(normals: Float32Array): Int8Array {
  const encoded = new Int8Array((2 * normals.length) / 3);
  const toByte = (value: number) =>
    Math.min(Math.max(Math.round((value * 255 - 1) / 2), -128), 127);
  for (let i = 0; 3 * i < normals.length; i++) {
    const [x, y, z] = normals.subarray(3 * i, 3 * i + 3);
    const sum = Math.abs(x) + Math.abs(y) + Math.abs(z) || 1;
    let [u, v] = [x / sum, y / sum];
    if (z < 0) {
      [u, v] = [(1 - Math.abs(v)) * (u >= 0 ? 1 : -1), (1 - Math.abs(u)) * (v >= 0 ? 1 : -1)];
    }
    encoded.set([toByte(u), toByte(v)], 2 * i);
  }
  return encoded;
}
