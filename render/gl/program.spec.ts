/*
 * Tests Program together with the uniforms, buffers, textures and shaders it works with, on real
 * contexts. Most tests build a small program by binding it, spy on the WebGL calls that send
 * values, and compare what was sent with what the context holds. They cover skipping values that
 * haven't changed, rebuilding, drawing, use after destroy, and what is logged when a shader fails
 * to compile. Spies are undone after each test, since some of them sit on shared objects such as
 * the log.
 */
import { log } from '../core/log';
import { ArrayBuffer } from './array-buffer';
import { Program } from './program';
import { createLoadStats, createTestContext, loseTestContext, spyOnErrors } from './test-context';
import { Texture2D } from './texture-2d';
import { Uniform } from './uniform';

const VERTEX_SOURCE = `
  attribute vec2 aPosition;
  void main() { gl_Position = vec4(aPosition, 0.0, 1.0); }`;

/**
 * Each uniform takes part in the result. A driver may drop one that doesn't, and the program would
 * then not find it.
 */
const FRAGMENT_SOURCE = `
  precision highp float;
  uniform sampler2D uTexture;
  uniform bool uBool;
  uniform bvec2 uBools;
  uniform int uInt;
  uniform ivec3 uInts;
  uniform float uFloat;
  uniform float uFloats[2];
  uniform vec3 uVector;
  uniform mat3 uMatrix;
  void main() {
    vec3 color = texture2D(uTexture, vec2(0.5)).rgb + uVector + uMatrix * vec3(uInts);
    float sum = uFloat + uFloats[0] + uFloats[1] + float(uInt);
    gl_FragColor = vec4(color, uBool || uBools.x || uBools.y ? 1.0 : sum);
  }`;

/**
 * The sources are passed as a function, which the program calls only when it starts building.
 */
const createProgram = (gl = createTestContext(), fragmentSource = FRAGMENT_SOURCE) =>
  new Program(createLoadStats(), gl, 'test', () => ({
    vertex: VERTEX_SOURCE,
    fragment: fragmentSource,
  }));

describe('program', () => {
  afterEach(() => vi.restoreAllMocks());

  it.each([
    { name: 'uBool', call: 'uniform1fv', zero: false, value: true, sendsZero: true },
    { name: 'uBools', call: 'uniform2iv', zero: [0, 0], value: [0, 1], sendsZero: true },
    { name: 'uInt', call: 'uniform1iv', zero: 0, value: 7 },
    { name: 'uInts', call: 'uniform3iv', zero: [0, 0, 0], value: [1, 2, 3] },
    { name: 'uFloat', call: 'uniform1fv', zero: 0, value: 0.5 },
    { name: 'uFloats[0]', call: 'uniform1fv', zero: [0, 0], value: [0, 2] },
    { name: 'uVector', call: 'uniform3fv', zero: [0, 0, 0], value: [1, 0, 0] },
    {
      name: 'uMatrix',
      call: 'uniformMatrix3fv',
      zero: Array(9).fill(0),
      value: [1, ...Array(8).fill(2)],
    },
  ] as const)('sends $name only when it changes', ({ name, call, zero, value, ...type }) => {
    // sendsZero marks the types whose first zero is expected to be sent. For the others it is
    // expected to be skipped: uniforms start at zero after linking, so nothing would change.
    const gl = createTestContext();
    const program = createProgram(gl);
    const send = vi.spyOn(gl, call);
    const held = () => {
      // Asks the context itself, so the test sees what arrived and not what the program remembers.
      const result = gl.getUniform(program.handle!, program.getUniformLocation(name)!);
      // Vectors and matrices come back as array-like objects, with booleans for uBools; Number
      // turns those into 0 and 1 to compare with the value sent.
      return typeof result === 'object' ? [...result].map(Number) : result;
    };
    program.bind();
    program.setUniform(name, zero);
    expect(send).toHaveBeenCalledTimes('sendsZero' in type ? 1 : 0);
    // Forgets the call that a zero may have caused, so that the counts below start from the real
    // value.
    send.mockClear();
    program.setUniform(name, value);
    // The same value again must not reach the context: one call for two settings.
    program.setUniform(name, value);
    expect(send).toHaveBeenCalledOnce();
    // The location of uFloats[0] stands for that one element, so [0, 2] reads back as 0.
    expect(held()).toEqual(name === 'uFloats[0]' ? 0 : value);

    // The program was already built, so this builds it again with new Uniform objects. What the
    // old ones remembered is gone, and the same value has to be sent a second time.
    program.build(gl);
    program.bind();
    program.setUniform(name, value);
    expect(send).toHaveBeenCalledTimes(2);
    expect(gl.getError()).toBe(gl.NO_ERROR);
  });

  it('compares no more of an array than it is given', () => {
    const gl = createTestContext();
    const program = createProgram(gl);
    program.bind();
    program.setUniform('uFloats[0]', [1, 2]);
    const send = vi.spyOn(gl, 'uniform1fv');
    // The context holds [1, 2]. The one element given equals the first, so nothing is sent.
    program.setUniform('uFloats[0]', [1]);
    expect(send).not.toHaveBeenCalled();
    // Differs in the first element and replaces just that one; the second keeps its 2.
    program.setUniform('uFloats[0]', [3]);
    const second = gl.getUniformLocation(program.handle!, 'uFloats[1]')!;
    expect(gl.getUniform(program.handle!, second)).toBe(2);
  });

  it('refuses a uniform of an unknown type', () => {
    // Wrapped in a function so that expect can catch what the constructor throws.
    const create = () => new Uniform(createTestContext(), 35678, 1, null);
    expect(create).toThrow('Unsupported shader uniform type: 35678');
  });

  it('draws with its buffers and textures', () => {
    const gl = createTestContext();
    const program = createProgram(gl);
    // One triangle with corners at (-1, -1), (3, -1) and (-1, 3) covers the whole of clip space,
    // so the pixel read below is surely drawn.
    const corners = new Float32Array([-1, -1, 3, -1, -1, 3]);
    const triangle = new ArrayBuffer(gl, gl.ARRAY_BUFFER, corners, 6, 2, gl.STATIC_DRAW);
    const texture = gl.createTexture();
    gl.bindTexture(gl.TEXTURE_2D, texture);
    const { RGBA, UNSIGNED_BYTE } = gl;
    // A single green texel gives the same color wherever it is sampled.
    const texel = new Uint8Array([0, 255, 0, 255]);
    gl.texImage2D(gl.TEXTURE_2D, 0, RGBA, 1, 1, 0, RGBA, UNSIGNED_BYTE, texel);
    const green = new Texture2D(gl, { texture, minFilter: gl.NEAREST });

    program.bind();
    // Makes the alpha 1. The vector and the matrix are still zero, so the color is that of the
    // texture alone.
    program.setUniform('uBool', true);
    program.bindArrayBuffer('aPosition', triangle);
    // The program has no such attribute, and the call is ignored without a WebGL error.
    program.bindArrayBuffer('aNormal', triangle);
    expect(program.bindTexture('uTexture', green, 3)).toBe(true);
    // A sampler that the program doesn't have gives false, and no texture is bound.
    expect(program.bindTexture('uOther', green, 3)).toBe(false);
    gl.drawArrays(gl.TRIANGLES, 0, 3);
    const pixel = new Uint8Array(4);
    // The middle of a canvas of 8 by 8.
    gl.readPixels(4, 4, 1, 1, RGBA, UNSIGNED_BYTE, pixel);
    expect([...pixel]).toEqual([0, 255, 0, 255]);
    expect(gl.getError()).toBe(gl.NO_ERROR);

    green.destroy();
    // The sampler is still there, but the texture is gone and refuses to bind.
    expect(program.bindTexture('uTexture', green, 3)).toBe(false);
    program.destroy();
    // A destroyed program ignores uniforms and isn't built again by asking for an attribute.
    program.setUniform('uBool', false);
    expect(program.getAttribute('aPosition')).toBeUndefined();
    expect(gl.getError()).toBe(gl.NO_ERROR);
  });

  it('shows the source that fails to compile, but not on a lost context', () => {
    const fatalError = spyOnErrors();
    const lines: string[] = [];
    // The log takes one message or a list of them; both end up as single entries in lines.
    vi.spyOn(log, 'error').mockImplementation((messages) => void lines.push(...[messages].flat()));
    const gl = createTestContext();
    const source = 'void main() {\n  nonsense;\n}';
    // Starting to build reports nothing. Binding waits for the result, and that is when the
    // messages come.
    createProgram(gl, source).bind();
    expect(lines[0]).toMatch(/^Shader program failed to compile: ERROR: 0:2: 'nonsense'/);
    const rest = ['Shader source:', '1: void main() {', '2:   nonsense;', '3: }'];
    expect(lines.slice(1, 5)).toEqual(rest);
    // It is linked all the same, which is only logged.
    expect(lines.slice(5)).toEqual([expect.stringMatching(/^Shader program failed to link: /)]);
    // The vertex shader compiled, so only the fragment shader is reported.
    expect(fatalError.mock.calls).toEqual([[6, 'Shader program failed to compile']]);

    // Empties the same array, because the mocked log keeps adding to it.
    lines.length = 0;
    fatalError.mockClear();
    loseTestContext(gl);
    const program = createProgram(gl, source);
    program.bind();
    // No uniforms could be read on the lost context, so there is nothing to set and nothing to
    // report.
    program.setUniform('uFloat', 1);
    expect(lines).toEqual([]);
    expect(fatalError).not.toHaveBeenCalled();
  });
});
