const u8 = (...values: number[]) => Uint8Array.from(values);
const u16 = (...values: number[]) => Uint16Array.from(values);
const u32 = (...values: number[]) => Uint32Array.from(values);
const f32 = (...values: number[]) => Float32Array.from(values);
const text = (content: string) => new TextEncoder().encode(content);

function join(...parts: ArrayBufferView[]): ArrayBuffer {
  const bytes = parts.flatMap(({ buffer, byteOffset, byteLength }) => [
    ...new Uint8Array(buffer, byteOffset, byteLength),
  ]);
  return Uint8Array.from(bytes).buffer;
}

/** Blanks fill up the last word. */
const ID = text('m/geometry/x');
const CORNERS = [0, 0, 0, 2, 0, 0, 0, 4, 1];
const NORMALS = [0, 0, 1, 0, 0, 1, 0, 0, 1];

/** Small files as the server sends them: triangles, and what moves them. */
export const files = {
  /** The first three of the vertices make a triangle. */
  plainGeometry(vertexCount = 3): ArrayBuffer {
    const positions = new Float32Array(3 * vertexCount);
    positions.set(CORNERS);
    const normals = f32(...NORMALS);
    const indices = u32(0, 1, 2);
    const uv = f32(0, 0, 1, 0, 0, 1);
    const sizes = [positions, normals, indices, uv].map(({ byteLength }) => byteLength);
    const header = u32(17, ID.length, 4, ...sizes, 0, 0, 0, 0);
    return join(header, ID, text('skip'), positions, normals, indices, uv);
  },

  /** Ten units a step, moved by 1, 2 and 3; with two layers of texture coordinates. */
  quantizedGeometry(indexSize = 1): ArrayBuffer {
    const header = join(
      u32(18, ID.length, 4, 48, 168, 18, 6, 3),
      u16(24),
      u8(indexSize, 2),
      ...[u32(12), u16(16), u32(12), u16(16)],
    );
    return join(
      ...[new Uint8Array(header), ID, text('skip')],
      ...[f32(1, 2, 3, 10, 10, 10), f32(0, 0, 1, 1), f32(5, 6, 7, 8)],
      ...[u16(...CORNERS), u16(0, 0, 1, 0, 0, 1), u16(0, 0, 1, 0, 0, 1)],
      ...[u8(0, 0, 0, 0, 0, 0), u8(0, 1, 2)],
    );
  },

  /** As the last, but for the mesh itself. */
  dracoGeometry(payload: number[]): ArrayBuffer {
    return join(
      ...[u32(19, ID.length, 0, 24, payload.length), u8(0, 0, 2, 0), ID],
      ...[f32(1, 2, 3, 10, 10, 10), f32(0, 0, 1, 1), f32(5, 6, 7, 8), u8(...payload)],
    );
  },

  /** Two shapes at the times 0 and 10. */
  plainMorph(keys = '[0, 10]  ', growth = 3): ArrayBuffer {
    const times = text(keys.padEnd(12));
    const header = u32(17, ID.length, times.length, 72, 72, 4, 48, 0, 0, 0, 0);
    const shapes = f32(...CORNERS, ...CORNERS.map((value) => growth * value));
    const uvs = f32(0, 0, 1, 0, 0, 1, 0, 0, 2, 0, 0, 2);
    return join(header, ID, times, shapes, f32(...NORMALS, ...NORMALS), text('skip'), uvs);
  },

  /** The second shape is the first one, ten times as large and moved by 1. */
  quantizedMorph(): ArrayBuffer {
    const settings = text('{"keys":[0,10]} ');
    return join(
      ...[u32(18, ID.length, settings.length, 36, 0, 36, 12, 0), u16(48), u8(0, 0)],
      ...[ID, settings, f32(0, 0, 0, 1, 1, 1), f32(1, 1, 1, 10, 10, 10)],
      ...[u16(...CORNERS, ...CORNERS), new Uint8Array(12)],
    );
  },

  /** Four by four texels. */
  dds(): ArrayBuffer {
    const header = new Uint32Array(32);
    header.set([0x20534444, 124, 0x21007, 4, 4, 8, 0, 1]);
    header.set([32, 4, 0x31545844], 19);
    return join(header, u8(255, 255, 0, 0, 0, 0, 0, 0));
  },
  pvr(code: number): ArrayBuffer {
    return join(u32(0x03525650, 0, code, 0, 0, 0, 4, 4, 1, 1, 1, 1, 0), new Uint8Array(8));
  },
};
