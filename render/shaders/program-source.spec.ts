/*
 * Compiles and links the programs of many feature sets in a test context and expects no complaint.
 * Starting from PLAIN, combine applies the chosen entries of FEATURES in order, and findProblem
 * builds the sources for the render modes and returns the first error as text. One test takes
 * features singly and on a richer base; the other draws combinations from a fixed sequence, so a
 * failure can be repeated. Pixels are not checked here.
 */
import { COLOR_MOD_FLAGS, CUBEMAP_FLAGS, TEXTURE_FLAGS } from '../core/flags';
import { RENDER_MODES } from '../display/chunks/chunk';
import { createTestContext } from '../gl/test-context';
import type { GL } from '../types';
import type { LayerFeature, ProgramFeatureSet } from './feature-set';
import { buildSources } from './program-source';

/**
 * Phong shading without normals, lights or textures. combine spreads it into new objects, so one
 * test doesn't change it for the next.
 */
const PLAIN: ProgramFeatureSet = {
  phong: true,
  metallic: false,
  gammaInputPhong: false,
  texturing: false,
  cubeMapReflection: false,
  cubeMapLight: false,
  pbrReflectionMap: false,
  pbrLightMap: false,
  normals: false,
  clipping: false,
  solid: false,
  skybox: false,
  billboard: false,
  normalMap: false,
  swizzledNormals: false,
  derivatives: true,
  derivativeTangents: false,
  morph: false,
  regionMap: false,
  regionMapShading: false,
  points: false,
  perspectivePoints: false,
  pointScaleRotation: false,
  pointUVTranslate: false,
  roundPoints: false,
  compressedPositions: false,
  compressedNormals: false,
  compressedUVs: false,
  fogEnabled: false,
  colorModRange: false,
  colorModScalarFresnel: false,
  colorModColorFresnel: false,
  opacityModRange: false,
  opacityModScalarFresnel: false,
  partiallyOpaqueSplit: false,
  stochasticAlpha: false,
  fogMode: 0,
  colorModifiers: [],
  opacityModifiers: [],
  fragmentShaderHeader: null,
  fragmentShaderFooter: null,
  fresnels: {},
  layers: [],
  drawLayer: undefined,
  cubeMapLayers: [],
  lights: [],
  clips: { planes: [], discards: false, fades: false },
  numUVs: 0,
  vertexColors: false,
  morphPositions: false,
  morphNormals: false,
  regionMapMode: 'info',
  lightMapSpace: 'world',
  fragmentPrecision: 'highp',
  textureLOD: true,
};

/**
 * A bare layer on the first UV set; entries that need a matrix, compression or another set
 * override these fields.
 */
const layer = (flags: number): LayerFeature => ({
  flags,
  uvLayerIdx: 0,
  hasMatrix: false,
  compressed: false,
});
const { SATURATION, BRIGHTNESS, CONTRAST, TINT } = COLOR_MOD_FLAGS;
const plain = { valueKind: 'plain', hasRange: false } as const;
/**
 * Needs normals, as the generated code passes viewNormalVec to fresnel. The entry that uses it
 * therefore checks for them.
 */
const scalar = { valueKind: 'scalarFresnel', hasRange: true } as const;
/**
 * Diffuse and specular are both on, so lightPhong writes code for both sums.
 */
const light = (mode: string, space: string) => ({ mode, space, diffuse: true, specular: true });

/** What an object or its scene can have, and what comes with it. Later ones build on earlier ones. */
const FEATURES: ((f: ProgramFeatureSet) => Partial<ProgramFeatureSet>)[] = [
  () => ({ phong: false, metallic: true }),
  () => ({ gammaInputPhong: true }),
  () => ({ normals: true }),
  () => ({
    lights: ['dir', 'point', 'spot'].flatMap((mode) => [light(mode, 'world'), light(mode, 'view')]),
  }),
  ({ normals }) => ({ cubeMapReflection: normals, cubeMapLayers: [CUBEMAP_FLAGS.reflect] }),
  ({ normals }) => ({ cubeMapLight: normals, cubeMapLayers: [CUBEMAP_FLAGS.light] }),
  ({ metallic, normals }) => ({ pbrReflectionMap: metallic && normals }),
  ({ metallic, normals }) => ({ pbrLightMap: metallic && normals, lightMapSpace: 'view' }),
  () => ({
    clipping: true,
    clips: { planes: [{ fade: false }, { fade: true }], discards: true, fades: true },
  }),
  ({ clipping }) => ({ solid: clipping }),
  () => ({ skybox: true }),
  () => ({ billboard: true }),
  () => ({ points: true, roundPoints: true }),
  ({ points }) => ({ pointScaleRotation: points, perspectivePoints: points }),
  ({ points }) => ({ pointUVTranslate: points }),
  () => ({ numUVs: 2 }),
  ({ numUVs, points }) => ({
    texturing: numUVs > 0 || points,
    layers: [
      ...Object.values(TEXTURE_FLAGS).map((flag) => layer(flag & ~TEXTURE_FLAGS.normals)),
      { ...layer(TEXTURE_FLAGS.baseColor | TEXTURE_FLAGS.add), hasMatrix: true, compressed: true },
      { ...layer(TEXTURE_FLAGS.alpha | TEXTURE_FLAGS.multiply), uvLayerIdx: 1 },
    ],
    drawLayer: layer(TEXTURE_FLAGS.baseColor),
  }),
  ({ texturing, normals, layers }) => ({
    normalMap: texturing && normals,
    layers: [...layers, layer(texturing && normals ? TEXTURE_FLAGS.normals : 0)],
  }),
  ({ normalMap }) => ({ derivativeTangents: normalMap }),
  ({ normalMap, layers }) => ({
    swizzledNormals: normalMap,
    layers: [
      ...layers,
      layer(normalMap ? TEXTURE_FLAGS.normals | TEXTURE_FLAGS.swizzledNormals : 0),
    ],
  }),
  ({ numUVs }) => ({ regionMap: numUVs > 0, regionMapShading: numUVs > 0, regionMapMode: 'hide' }),
  ({ normals }) => ({ morph: true, morphPositions: true, morphNormals: normals }),
  () => ({ compressedPositions: true, compressedNormals: true, compressedUVs: true }),
  () => ({ vertexColors: true }),
  () => ({ fogEnabled: true, fogMode: 1 }),
  () => ({
    colorModifiers: [SATURATION, BRIGHTNESS, CONTRAST, TINT].map((kind) => ({ kind, ...plain })),
    opacityModifiers: [plain],
  }),
  ({ normals }) =>
    normals
      ? {
          colorModifiers: [
            { kind: SATURATION, ...scalar },
            { kind: TINT, valueKind: 'colorFresnel', hasRange: true },
          ],
          colorModRange: true,
          colorModScalarFresnel: true,
          colorModColorFresnel: true,
          opacityModifiers: [scalar],
          opacityModRange: true,
          opacityModScalarFresnel: true,
        }
      : {},
  ({ normals }) =>
    normals
      ? {
          fresnels: {
            ...{ diffuse: TEXTURE_FLAGS.multiply, specular: TEXTURE_FLAGS.add, fragment: 0 },
            ...{ alpha: TEXTURE_FLAGS.multiply, transparency: TEXTURE_FLAGS.add },
            ...{ reflect: TEXTURE_FLAGS.multiply, emit: TEXTURE_FLAGS.add },
          },
        }
      : {},
  () => ({ partiallyOpaqueSplit: true }),
  () => ({ stochasticAlpha: true }),
  () => ({ textureLOD: false, fragmentPrecision: 'mediump' }),
];

/**
 * Hands each chosen entry the set built so far. Entry 6 alone finds metallic and normals false and
 * leaves pbrReflectionMap off; with entries 0 and 2 chosen too, it turns it on. Reordering the
 * list changes such results.
 */
const combine = (chosen: (index: number) => boolean): ProgramFeatureSet =>
  FEATURES.reduce((f, add, index) => (chosen(index) ? { ...f, ...add(f) } : f), PLAIN);

/** The first thing that the GL has against the programs of an object. */
function findProblem(gl: GL, f: ProgramFeatureSet): string | null {
  const sources = buildSources(f);
  for (const mode of RENDER_MODES) {
    const { vertex, fragment } = sources[mode]();
    const program = gl.createProgram();
    for (const [type, source] of [
      [gl.VERTEX_SHADER, vertex],
      [gl.FRAGMENT_SHADER, fragment],
    ] as const) {
      const shader = gl.createShader(type)!;
      gl.shaderSource(shader, source);
      gl.compileShader(shader);
      gl.attachShader(program, shader);
      const log = gl.getShaderInfoLog(shader);
      // The source goes into the message, since the log points into this generated text.
      if (!gl.getShaderParameter(shader, gl.COMPILE_STATUS)) return `${mode}: ${log}\n${source}`;
      // An attached shader is just marked here and goes away with its program.
      gl.deleteShader(shader);
    }
    // Linking finds what compiling misses, such as a varying that the fragment shader reads but
    // the vertex shader doesn't declare.
    gl.linkProgram(program);
    if (!gl.getProgramParameter(program, gl.LINK_STATUS)) {
      return `${mode}: ${gl.getProgramInfoLog(program)}`;
    }
    gl.deleteProgram(program);
  }
  return null;
}

describe('shaders', () => {
  let gl: GL;
  // void keeps the context from being returned to beforeAll.
  beforeAll(() => void (gl = createTestContext()));

  it('compile for every feature, by itself and on a surface with normals and textures', () => {
    // Positions in FEATURES: normals, lights, UV sets and texture layers. Adding an entry ahead of
    // them means changing these numbers.
    const basis = [2, 3, 15, 16];
    FEATURES.forEach((_, index) => {
      expect(
        findProblem(
          gl,
          combine((other) => other === index),
        ),
      ).toBeNull();
      // Entries that depend on normals or textures do little by themselves, so this second run is
      // what reaches their code.
      const isChosen = (other: number) => other === index || basis.includes(other);
      expect(findProblem(gl, combine(isChosen))).toBeNull();
    });
  });

  it('compile for features in any combination', () => {
    // A fixed row of numbers that look drawn by chance.
    let state = 7;
    // The modulus is a prime, so state never becomes 0, and the products stay below 2^53, where
    // numbers are exact. The first toss gives 337897 / 2147483647, about 0.0002, so entry 0 is
    // chosen; the second gives about 0.6 and leaves entry 1 out.
    const toss = () => (state = (state * 48271) % 2147483647) / 2147483647 < 0.5;
    // state runs on from round to round, so each one draws new numbers.
    for (let round = 0; round < 40; round++) {
      const choice = FEATURES.map(toss);
      // The joined choices come along as the message and tell which combination failed.
      expect(
        findProblem(
          gl,
          combine((index) => choice[index]),
        ),
        choice.join(),
      ).toBeNull();
    }
  });
});
