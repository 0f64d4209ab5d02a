/*
 * Sends shader uniforms to WebGL and keeps a copy of what was last sent, so that an unchanged
 * value costs no GL call. A table turns the type number into the call to use, the numbers in one
 * element and the kind of cache. `setValue` writes the new value into the cache and, only if that
 * changed something, sends the whole cache.
 */
import type { GL } from '../types';

type Value = any;
type VectorCall = 'uniform1fv' | 'uniform2fv' | 'uniform3fv' | 'uniform4fv';
type IntegerCall = 'uniform1iv' | 'uniform2iv' | 'uniform3iv' | 'uniform4iv';
type MatrixCall = 'uniformMatrix2fv' | 'uniformMatrix3fv' | 'uniformMatrix4fv';

interface UniformType {
  call: VectorCall | IntegerCall | MatrixCall;
  /** Numbers in each element. */
  components: number;
  /**
   * Chooses the store behind `value`: a `Float32Array`, an `Int32Array` or a plain array that
   * starts empty.
   */
  cache: 'floats' | 'integers' | 'list';
}

const floats = (call: UniformType['call'], components: number): UniformType => ({
  call,
  components,
  cache: 'floats',
});
const integers = (call: IntegerCall, components: number): UniformType => ({
  call,
  components,
  cache: 'integers',
});
/**
 * The plain list holds nothing at first, so even a first `false` differs from `undefined` and is
 * sent.
 */
const booleans = (call: UniformType['call'], components: number): UniformType => ({
  call,
  components,
  cache: 'list',
});

/** By GL type number, which is the same on every context. */
const TYPES: Record<number, UniformType> = {
  0x8b56: booleans('uniform1fv', 1),
  0x8b57: booleans('uniform2iv', 2),
  0x8b58: booleans('uniform3iv', 3),
  0x8b59: booleans('uniform4iv', 4),
  0x1404: integers('uniform1iv', 1),
  0x8b53: integers('uniform2iv', 2),
  0x8b54: integers('uniform3iv', 3),
  0x8b55: integers('uniform4iv', 4),
  0x1406: floats('uniform1fv', 1),
  0x8b50: floats('uniform2fv', 2),
  0x8b51: floats('uniform3fv', 3),
  0x8b52: floats('uniform4fv', 4),
  0x8b5a: floats('uniformMatrix2fv', 4),
  0x8b5b: floats('uniformMatrix3fv', 9),
  0x8b5c: floats('uniformMatrix4fv', 16),
};

/** A uniform that is sent only when its value changes. */
export class Uniform {
  /** What the program holds. */
  readonly value: Float32Array | Int32Array | number[];
  /**
   * Numbers in the whole uniform: an array of 4 elements with 3 components each has 12.
   */
  readonly length: number;
  private readonly call: UniformType['call'];

  constructor(
    private readonly gl: GL,
    type: number,
    size: number,
    private readonly location: WebGLUniformLocation | null,
  ) {
    const known = TYPES[type];
    if (!known) throw new Error(`Unsupported shader uniform type: ${type}`);
    this.length = known.components * size;
    // Typed arrays start as zeros, as do the uniforms of a newly linked program, so a first zero
    // need not be sent.
    if (known.cache === 'floats') this.value = new Float32Array(this.length);
    else if (known.cache === 'integers') this.value = new Int32Array(this.length);
    else this.value = [];
    this.call = known.call;
  }

  /** Takes a number for a uniform of one component, else an array. Hot: called for every object drawn. */
  setValue(value: Value): void {
    // The plus turns `true` into 1. `null` counts as an object here, so callers must not pass it.
    if (typeof value === 'object' ? this.copy(value) : this.copyNumber(+value)) this.send();
  }

  /** Whether that changed anything, once rounded to what the program can hold. */
  private copyNumber(value: number): boolean {
    const cache = this.value;
    const old = cache[0];
    cache[0] = value;
    // Compares what was stored, not what was passed: in an integer cache 2.7 becomes 2, and a
    // following 2.2 changes nothing.
    return cache[0] !== old;
  }

  /**
   * Finds the first difference and writes only from there on: [1, 5, 3] over [1, 2, 3] stops at
   * index 1. Numbers beyond `length` are ignored, and a shorter array leaves the rest of the cache
   * as it was.
   */
  private copy(values: ArrayLike<number>): boolean {
    const cache = this.value;
    const count = Math.min(values.length, this.length);
    let index = 0;
    while (index < count && cache[index] === values[index]) index++;
    if (index === count) return false;
    for (; index < count; index++) cache[index] = values[index];
    return true;
  }

  /** Browsers take a call much faster when its name stands in the code. */
  private send(): void {
    const { gl, location } = this;
    const value = this.value as Float32Array;
    switch (this.call) {
      case 'uniform1fv':
        return gl.uniform1fv(location, value);
      case 'uniform2fv':
        return gl.uniform2fv(location, value);
      case 'uniform3fv':
        return gl.uniform3fv(location, value);
      case 'uniform4fv':
        return gl.uniform4fv(location, value);
      case 'uniformMatrix2fv':
        // WebGL 1 accepts only `false` for transposing, so matrices have to come column by column.
        return gl.uniformMatrix2fv(location, false, value);
      case 'uniformMatrix3fv':
        return gl.uniformMatrix3fv(location, false, value);
      case 'uniformMatrix4fv':
        return gl.uniformMatrix4fv(location, false, value);
      default:
        return gl[this.call](location, value as unknown as Int32Array);
    }
  }

  getLocation(): WebGLUniformLocation | null {
    return this.location;
  }
}
