/*
 * Builds the vertex shader of one render mode from a feature set. Booleans worked out first decide
 * both what is declared and what main writes, so the two lists must be kept in step. In the shader
 * a position is decoded, morphed, taken to the world, then to the view and projected; normals and
 * tangents follow as far as the mode needs them. The exported predicates tell which varyings draw
 * mode passes on, and a fragment shader that reads one must be built on the same conditions.
 */
import type { RenderMode } from '../types';
import type { ProgramFeatureSet } from './feature-set';
import { glsl } from './glsl';
import { ATTRIBUTES as A, UNIFORMS as U, VARYINGS as V } from './names';

/**
 * Replaces the turning and scaling part of a matrix with the identity and keeps its fourth column,
 * so the object stays in place but faces the viewer.
 */
const BILLBOARD = `
void billboard(inout mat4 m) {
  m[0].xyz = vec3(1.0, 0.0, 0.0);
  m[1].xyz = vec3(0.0, 1.0, 0.0);
  m[2].xyz = vec3(0.0, 0.0, 1.0);
}`;

/**
 * Unfolds a point of the square from -1 to 1 into a unit vector. (0, 0) gives (0, 0, 1); (1, 1)
 * makes z -1, folds xy to 0 and gives (0, 0, -1). The comparisons count 0 as positive, where
 * sign() would return 0 and lose the component.
 */
const OCT_DECODE = `
vec3 octDecode(vec2 oct) {
  vec3 v = vec3(oct, 1.0 - abs(oct.x) - abs(oct.y));
  if (v.z < 0.0) {
    v.xy = (1.0 - abs(oct.yx)) * vec2(oct.x >= 0.0 ? 1.0 : -1.0, oct.y >= 0.0 ? 1.0 : -1.0);
  }
  return normalize(v);
}`;

/** The vertex stage of one render mode. Only drawing needs more than positions. */
export function buildVertexSource(
  f: ProgramFeatureSet,
  mode: RenderMode,
  maxPointSize: string,
): string {
  const isDraw = mode === 'draw';
  const isShaded = isDraw || mode === 'xray';
  const isPick = mode === 'pick' || mode === 'pickTriangle';

  const normals = f.normals && isShaded;
  const morphNormals = normals && f.morph && f.morphNormals;
  const morphPositions = f.morph && f.morphPositions;
  // Goes with the condition under which declareTextureLayers declares the tangent varying. If the
  // fragment shader reads a varying that this stage lacks, the program does not link.
  const tangents = isDraw && f.normals && f.normalMap && !f.derivativeTangents;
  // Drawing into a texture ignores billboards, sky boxes and points alike.
  const billboard = f.billboard && mode !== 'drawTexture';
  // The view matrix loses its translation, so the box stays centred on the eye. Depth becomes
  // 0.99999 after the division by w, just inside the far limit of 1.
  const skybox = f.skybox && mode !== 'drawTexture';
  // With perspectivePoints, a size of 4 at distance 40 becomes 4 * 20 / 40 = 2. The cap,
  // maxPointSize, is pasted into min() and must read as a GLSL float; it applies before the
  // resolution and point scales.
  const points = f.points && mode !== 'drawTexture';
  const stochastic = f.stochasticAlpha && isShaded;
  // Both pick modes follow regionMap, draw follows regionMapShading, and the remaining modes go
  // without.
  const regionMap = isPick ? f.regionMap : isDraw && f.regionMapShading;
  const worldNormal = isDraw && f.normals && needsWorldNormal(f);
  // X-ray needs the world position for clipping alone, as its fragment shader declares it under
  // that condition. The modes without shading pass it on regardless of features.
  const worldVertex = isShaded ? (isDraw ? needsWorldVertex(f) : f.clipping) : true;
  const uvs = getUVs(f, mode);
  // The third component of 1 lets the matrix's last column act as an offset.
  const decodeUV = (matrix: string, name: string) =>
    f.compressedUVs ? `(${matrix} * vec3(${name}, 1.0)).xy` : name;

  // Both stages must agree on the uniforms that they share.
  const precision = isShaded && f.fragmentPrecision !== 'highp' ? 'mediump ' : '';
  const decodeNormal = (name: string) => (f.compressedNormals ? `octDecode(${name}.xy)` : name);
  const decode = (matrix: string, name: string) =>
    f.compressedPositions ? `${matrix} * ${name}` : name;

  // Decoding comes before the morph, so that both positions are mixed in the same space. The
  // matrices are copied into locals because GLSL forbids writing to uniforms, and the sky box and
  // billboard steps change them. For a billboard, modelViewMatrix is multiplied before the other
  // two are flattened; afterwards the product would have lost the true place of the object in the
  // view.
  return glsl(
    `uniform ${isDraw ? precision : ''}mat4 ${U.modelMatrix};`,
    `uniform ${precision}mat4 ${U.viewMatrix};`,
    `uniform mat4 ${U.projectionMatrix};`,
    isShaded && `uniform ${precision}vec3 ${U.worldEye};`,
    `attribute vec4 ${A.vertex};`,
    f.compressedPositions && `uniform mat4 ${U.decodePositionMatrix};`,
    f.morph && `uniform float ${U.morphFactor};`,
    morphPositions && `attribute vec4 ${A.morphVertex};`,
    f.morph && f.compressedPositions && `uniform mat4 ${U.decodeMorphPosMatrix};`,
    normals && [
      `attribute vec3 ${A.normal};`,
      `uniform mat4 ${U.modelNormalMatrix};`,
      `varying vec3 ${V.viewNormal};`,
    ],
    morphNormals && `attribute vec3 ${A.morphNormal};`,
    worldNormal && `varying vec3 ${V.worldNormal};`,
    tangents && [`attribute vec3 ${A.tangent};`, `varying vec3 ${V.tangent};`],
    tangents && f.morph && `attribute vec3 ${A.morphTangent};`,
    worldVertex && `varying vec4 ${V.worldVertex};`,
    isShaded && `varying vec4 ${V.viewVertex};`,
    isDraw && `varying vec3 ${V.viewEyeVec};`,
    stochastic && `varying vec4 ${V.modelVertex};`,
    uvs.map((n) => [
      `attribute vec2 ${A.uvCoord(n)};`,
      `varying vec2 ${V.uvCoord(n)};`,
      f.compressedUVs && `uniform mat3 ${U.decodeUVMatrix(n)};`,
    ]),
    isDraw && f.vertexColors && [`attribute vec4 ${A.vertexColor};`, `varying vec4 ${V.color};`],
    regionMap && [
      `attribute vec2 ${A.regionMapUV};`,
      `varying vec2 ${V.regionMapUV};`,
      f.compressedUVs && `uniform mat3 ${U.decodeRegionMapUVMatrix};`,
    ],
    mode === 'pickTriangle' && [`attribute vec4 ${A.triColor};`, `varying vec4 ${V.triColor};`],
    points && [
      `uniform float ${U.pointSize};`,
      `uniform float ${U.resolutionScaling};`,
      f.perspectivePoints && `uniform float ${U.pointScale};`,
      f.pointScaleRotation && `attribute vec2 ${A.pointScaleRotation};`,
      isDraw && f.pointScaleRotation && `varying float ${V.pointRotation};`,
      isDraw &&
        f.pointUVTranslate && [
          `attribute vec2 ${A.pointUVTranslate};`,
          `varying vec2 ${V.pointUVTranslate};`,
        ],
    ],
    billboard && BILLBOARD,
    normals && f.compressedNormals && OCT_DECODE,

    'void main(void) {',
    `  vec4 modelVertex = ${decode(U.decodePositionMatrix, A.vertex)};`,
    normals && `  vec3 modelNormal = ${decodeNormal(A.normal)};`,
    tangents && `  vec3 tangent = ${A.tangent};`,
    morphPositions &&
      `  modelVertex = mix(modelVertex, ${decode(U.decodeMorphPosMatrix, A.morphVertex)}, ${U.morphFactor});`,
    morphNormals &&
      `  modelNormal = mix(modelNormal, ${decodeNormal(A.morphNormal)}, ${U.morphFactor});`,
    tangents && f.morph && `  tangent = mix(tangent, ${A.morphTangent}, ${U.morphFactor});`,
    stochastic && `  ${V.modelVertex} = modelVertex;`,
    `  mat4 modelMatrix = ${U.modelMatrix};`,
    `  mat4 viewMatrix = ${U.viewMatrix};`,
    normals && `  mat4 normalMatrix = ${U.modelNormalMatrix};`,
    skybox && '  viewMatrix[3].xyz = vec3(0.0);',
    billboard
      ? [
          '  mat4 modelViewMatrix = viewMatrix * modelMatrix;',
          '  billboard(modelMatrix);',
          '  billboard(viewMatrix);',
          '  billboard(modelViewMatrix);',
          normals && '  billboard(normalMatrix);',
          '  vec4 worldVertex = modelMatrix * modelVertex;',
          '  vec4 viewVertex = modelViewMatrix * modelVertex;',
        ]
      : [
          '  vec4 worldVertex = modelMatrix * modelVertex;',
          '  vec4 viewVertex = viewMatrix * worldVertex;',
        ],
    normals && [
      '  vec3 worldNormal = (normalMatrix * vec4(modelNormal, 0.0)).xyz;',
      `  ${V.viewNormal} = (viewMatrix * vec4(worldNormal, 0.0)).xyz;`,
    ],
    worldNormal && `  ${V.worldNormal} = worldNormal;`,
    worldVertex && `  ${V.worldVertex} = worldVertex;`,
    isShaded && `  ${V.viewVertex} = viewVertex;`,
    `  gl_Position = ${U.projectionMatrix} * viewVertex;`,
    // Behind everything, however small it is.
    skybox && '  gl_Position.z = 0.99999 * gl_Position.w;',
    tangents && `  ${V.tangent} = tangent;`,
    isDraw && `  ${V.viewEyeVec} = (viewMatrix * vec4(${U.worldEye}, 1.0)).xyz - viewVertex.xyz;`,
    uvs.map((n) => `  ${V.uvCoord(n)} = ${decodeUV(U.decodeUVMatrix(n), A.uvCoord(n))};`),
    isDraw && f.vertexColors && `  ${V.color} = ${A.vertexColor};`,
    regionMap && `  ${V.regionMapUV} = ${decodeUV(U.decodeRegionMapUVMatrix, A.regionMapUV)};`,
    mode === 'pickTriangle' && `  ${V.triColor} = ${A.triColor};`,
    points && [
      `  float size = ${U.pointSize};`,
      f.perspectivePoints && '  size *= 20.0 / length(viewVertex.xyz);',
      f.pointScaleRotation && `  size *= ${A.pointScaleRotation}.x;`,
      isDraw && f.pointScaleRotation && `  ${V.pointRotation} = ${A.pointScaleRotation}.y;`,
      isDraw && f.pointUVTranslate && `  ${V.pointUVTranslate} = ${A.pointUVTranslate};`,
      `  size = ${U.resolutionScaling} * min(size, ${maxPointSize});`,
      f.perspectivePoints && `  size *= ${U.pointScale};`,
      '  gl_PointSize = size;',
    ],
    '}',
  );
}

/**
 * A new feature that reads the world position while drawing has to be added here, or its varying
 * will be missing.
 */
export function needsWorldVertex(f: ProgramFeatureSet): boolean {
  return f.clipping || f.normals || f.colorModRange || f.opacityModRange;
}

/**
 * True is not enough by itself: buildVertexSource also asks for normals, from which the value is
 * computed.
 */
export function needsWorldNormal(f: ProgramFeatureSet): boolean {
  return f.cubeMapReflection || f.cubeMapLight || f.pbrReflectionMap || f.pbrLightMap;
}

/** The sets of texture coordinates that the mode passes on. */
function getUVs(f: ProgramFeatureSet, mode: RenderMode): number[] {
  if (!f.texturing) return [];
  if (mode === 'draw') return Array.from({ length: f.numUVs }, (_, n) => n);
  // Painting into a texture passes on one set at most; the modes for x-ray, picking and depth pass
  // none.
  const drawn = getDrawUV(f);
  return mode === 'drawTexture' && drawn !== null ? [drawn] : [];
}

/** The texture coordinates of the layer that the painting tool draws into. */
export function getDrawUV(f: ProgramFeatureSet): number | null {
  // Without a draw layer, set 0 is taken. An index of 1 with one set gives null, and getUVs then
  // returns an empty list.
  const index = f.drawLayer?.uvLayerIdx ?? 0;
  return f.texturing && index < f.numUVs ? index : null;
}
