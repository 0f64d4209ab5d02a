/*
 * Checks how the buffer class picks its element type, resizes its store, and behaves once it is
 * destroyed or never got a handle. Sizes are read back from the context through the target's
 * binding, so a buffer has to be bound before it is measured.
 */
import { ArrayBuffer, type BufferData } from './array-buffer';
import { createTestContext, loseTestContext, spyOnErrors } from './test-context';

describe('array buffer', () => {
  afterEach(() => vi.restoreAllMocks());

  it.each<[BufferData, type: string, bytes: number]>([
    [new Uint8Array(2), 'UNSIGNED_BYTE', 1],
    [new Int8Array(2), 'BYTE', 1],
    [new Uint16Array(2), 'UNSIGNED_SHORT', 2],
    [new Int16Array(2), 'SHORT', 2],
    [new Uint32Array(2), 'UNSIGNED_INT', 4],
    [new Int32Array(2), 'INT', 4],
    [new Float32Array(2), 'FLOAT', 4],
    [[0, 0], 'FLOAT', 4],
  ])('stores %o as %s', (data, type, bytes) => {
    const gl = createTestContext();
    // Two items of one component each, so the store should take twice the bytes of one element.
    const buffer = new ArrayBuffer(gl, gl.ARRAY_BUFFER, data, 2, 1, gl.STATIC_DRAW);
    buffer.bind();
    expect(gl.getBufferParameter(gl.ARRAY_BUFFER, gl.BUFFER_SIZE)).toBe(2 * bytes);
    expect([buffer.itemType, buffer.itemByteSize]).toEqual([gl[type as 'FLOAT'], bytes]);
  });

  it('grows with its data, and keeps its store for less', () => {
    const gl = createTestContext();
    const data = new Uint16Array([1, 2, 3, 4]);
    const buffer = new ArrayBuffer(gl, gl.ELEMENT_ARRAY_BUFFER, data, 4, 1, gl.STATIC_DRAW);
    const getSizes = () => {
      buffer.bind();
      const bytes = gl.getBufferParameter(gl.ELEMENT_ARRAY_BUFFER, gl.BUFFER_SIZE);
      buffer.unbind();
      return [buffer.numItems, buffer.length, bytes];
    };
    // Two elements go into a store for four: numItems falls to 2, while the store stays at 4 * 2 =
    // 8 bytes. Six elements then need a new store of 12 bytes.
    buffer.setData(new Uint16Array(2));
    expect(getSizes()).toEqual([2, 4, 8]);
    buffer.setData(new Uint16Array(6));
    expect(getSizes()).toEqual([6, 6, 12]);
    const { handle } = buffer;
    buffer.destroy();
    // After destroy, setData and bind must do nothing, so the binding stays null and no GL error
    // is raised.
    buffer.setData(new Uint16Array(9));
    buffer.bind();
    expect(gl.isBuffer(handle)).toBe(false);
    expect(gl.getParameter(gl.ELEMENT_ARRAY_BUFFER_BINDING)).toBeNull();
    expect(gl.getError()).toBe(gl.NO_ERROR);
  });

  it('reports a buffer that it does not get, but not for a lost context', () => {
    const fatalError = spyOnErrors();
    const gl = createTestContext();
    vi.spyOn(gl, 'createBuffer').mockReturnValue(null as unknown as WebGLBuffer);
    const create = () =>
      new ArrayBuffer(gl, gl.ARRAY_BUFFER, new Float32Array(3), 3, 3, gl.STATIC_DRAW);
    const buffer = create();
    buffer.setData(new Float32Array(6));
    expect(buffer.allocated).toBe(false);
    loseTestContext(gl);
    // createBuffer still gives null here, but the context is lost by now, so the list of errors
    // keeps its single entry.
    create();
    expect(fatalError.mock.calls).toEqual([[9, 'Failed to allocate WebGL ArrayBuffer']]);
  });
});
