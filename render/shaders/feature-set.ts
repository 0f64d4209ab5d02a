/*
 * Boils the state of a display and an object down to plain values from which the shader builders
 * choose their code. `getFeatureSet` first works out facts that several features share, such as
 * which coordinates, normals and texture layers can be used, and then combines them with property
 * flags and what the GPU supports. The builders read only the result, so whatever alters the
 * source of a shader has to be represented here.
 */
import { CUBEMAP_FLAGS, PROPERTY_FLAGS, TEXTURE_FLAGS } from '../core/flags';
import { library } from '../core/library';
import type { Plexora_Display } from '../display/display';
import type { Plexora_Object } from '../display/object';
import { isColorFresnel, isScalarFresnel } from '../nodes/fresnel-values';
import { Material } from '../nodes/material';
import { FRESNEL_KINDS, type FresnelSlot } from './names';

/**
 * Anything that is neither kind of fresnel counts as plain. The two others make `usesFresnels`
 * true, so that the shader gets the fresnel function.
 */
export type ValueKind = 'plain' | 'scalarFresnel' | 'colorFresnel';

export interface ModifierFeature {
  valueKind: ValueKind;
  hasRange: boolean;
}

export interface ColorModifierFeature extends ModifierFeature {
  /** One of `COLOR_MOD_FLAGS`. */
  kind: number;
}

/**
 * `flags` holds bits of `TEXTURE_FLAGS`. `uvLayerIdx` is the place `getUVPlace` gives among the
 * geometry's own sets, to be compared with `numUVs`, and not the number the texture layer came
 * with.
 */
export interface LayerFeature {
  flags: number;
  uvLayerIdx: number;
  hasMatrix: boolean;
  compressed: boolean;
}

export interface LightFeature {
  mode: string;
  space: string;
  diffuse: boolean;
  specular: boolean;
}

/**
 * A plane's position in `planes` is the number in its uniforms' names, so the order matters.
 * `discards` has to be true if any plane does not fade, and `fades` if any does: they decide
 * whether `clip` declares the variables that those planes write to.
 */
export interface ClipFeature {
  planes: { fade: boolean }[];
  /** Some plane cuts, some plane fades. */
  discards: boolean;
  fades: boolean;
}

/** All that the shaders of an object depend on. */
export interface ProgramFeatureSet {
  /**
   * Exactly one of `phong` and `metallic` is true.
   */
  phong: boolean;
  metallic: boolean;
  gammaInputPhong: boolean;
  texturing: boolean;
  cubeMapReflection: boolean;
  cubeMapLight: boolean;
  pbrReflectionMap: boolean;
  pbrLightMap: boolean;
  normals: boolean;
  clipping: boolean;
  /**
   * Implies `clipping`, so the cut face can rely on the variables that `clip` declares.
   */
  solid: boolean;
  skybox: boolean;
  billboard: boolean;
  normalMap: boolean;
  swizzledNormals: boolean;
  /** Shaders can tell how a value changes across the screen. */
  derivatives: boolean;
  derivativeTangents: boolean;
  morph: boolean;
  /**
   * True in `info` mode too, where the map is there but does not affect the colours;
   * `regionMapShading` is then false.
   */
  regionMap: boolean;
  regionMapShading: boolean;
  points: boolean;
  perspectivePoints: boolean;
  pointScaleRotation: boolean;
  pointUVTranslate: boolean;
  roundPoints: boolean;
  compressedPositions: boolean;
  compressedNormals: boolean;
  compressedUVs: boolean;
  fogEnabled: boolean;
  colorModRange: boolean;
  colorModScalarFresnel: boolean;
  colorModColorFresnel: boolean;
  opacityModRange: boolean;
  opacityModScalarFresnel: boolean;
  partiallyOpaqueSplit: boolean;
  stochasticAlpha: boolean;

  fogMode: number;
  colorModifiers: ColorModifierFeature[];
  opacityModifiers: ModifierFeature[];
  fragmentShaderHeader: string | null;
  /**
   * Null where there is none, so that `output` falls back on `WRITE_COLOR` through `??`.
   */
  fragmentShaderFooter: string | null;
  /** The blend mode of each fresnel there is. */
  fresnels: Partial<Record<FresnelSlot, number>>;
  /**
   * Holds even the layers that cannot be shown, because `drawLayerIndex` counts through the full
   * list.
   */
  layers: LayerFeature[];
  drawLayer: LayerFeature | undefined;
  /** What each cube-map layer applies to. */
  cubeMapLayers: number[];
  lights: LightFeature[];
  clips: ClipFeature;
  /** How many sets of texture coordinates the geometry has. */
  numUVs: number;
  vertexColors: boolean;
  morphPositions: boolean;
  morphNormals: boolean;
  regionMapMode: string;
  lightMapSpace: string;
  /** "highp", "mediump" or "lowp". */
  fragmentPrecision: string;
  textureLOD: boolean;
}

/**
 * Takes a snapshot for one object. The lists of layers and modifiers are built afresh, while
 * `lights` and the clip planes are handed on as the display holds them and should not be changed
 * through the result.
 */
export function getFeatureSet(display: Plexora_Display, object: Plexora_Object): ProgramFeatureSet {
  const { geometry, morphGeometry, properties, material, texture, cubemap, regionMap } = object;
  const { fresnel } = object;
  const info = library.WEBGL_INFO;
  // The first morph target speaks for all: only its buffers decide which attributes are morphed.
  const target = morphGeometry.targets?.[0];
  const has = (flag: number) => properties.getFlag(flag);

  const points = geometry.primitiveName === 'points';
  const numUVs = geometry.uvBufs?.length ?? 0;
  // Points need no coordinates of their own, and a morph target may bring some that the geometry
  // lacks.
  const hasUVs = points || numUVs > 0 || !!target?.uvBuf || !!target?.uvBuf2;
  const hasNormals = !!geometry.normalBuf;
  const layers = (texture.layers ?? []).map(({ flags, uvLayerIdx, compressed }) => ({
    flags,
    uvLayerIdx: geometry.getUVPlace(uvLayerIdx),
    hasMatrix: false,
    compressed,
  }));
  const texturing = layers.length > 0 && hasUVs;
  // The shaders leave out a layer whose coordinates are missing.
  const shownLayers = layers.filter(({ uvLayerIdx }) => points || uvLayerIdx < numUVs);
  // Asks only the layers that are shown. If a geometry has one set of coordinates, a normal map at
  // place 1 fails `1 < 1`, so `normalMap` stays false and the shader keeps the smooth normal
  // instead of starting from a zero vector.
  const hasLayer = (flag: number) => shownLayers.some(({ flags }) => flags & flag);
  const cubeMapLayers = (cubemap.layers ?? []).map(({ applyTo }) => applyTo);
  const metallic = material.workflow === Material.METALLIC;
  const { activeReflection } = display.reflections;
  const { activeLightmap } = display.lightmaps;
  const { clips, clipDiscard, clipFade } = display.clips;
  // Needs both a plane in the display and the object's consent through its flag; without planes,
  // even a solid is drawn without a cut face.
  const clipping = clips.length > 0 && has(PROPERTY_FLAGS.CLIPPING);
  const normalMap = hasLayer(TEXTURE_FLAGS.normals);
  const hasRegionMap = !regionMap.empty && hasUVs;
  const colorModifiers = properties.colorModifiers.map(({ applyTo, value, range }) => ({
    kind: applyTo,
    valueKind: getValueKind(value),
    hasRange: !!range,
  }));
  const opacityModifiers = properties.opacityModifiers.map(({ value, range }) => ({
    valueKind: getValueKind(value),
    hasRange: !!range,
  }));
  const hasKind = (modifiers: ModifierFeature[], kind: ValueKind) =>
    modifiers.some(({ valueKind }) => valueKind === kind);
  const slots = Object.keys(FRESNEL_KINDS) as FresnelSlot[];

  // `normals` is also true when only the morph target has them, but the cube-map and light-map
  // features ask for normals in the geometry itself. When the target has normals,
  // `compressedNormals` follows the morph geometry, otherwise the geometry. Slots without a
  // fresnel are left out of `fresnels`, which is how `declareFresnels` tells them apart.
  return {
    phong: !metallic,
    metallic,
    gammaInputPhong: display.gammaInputPhong,
    texturing,
    cubeMapReflection:
      has(PROPERTY_FLAGS.REFLECTIVE) && hasNormals && cubeMapLayers.includes(CUBEMAP_FLAGS.reflect),
    cubeMapLight: hasNormals && cubeMapLayers.includes(CUBEMAP_FLAGS.light),
    pbrReflectionMap:
      metallic && has(PROPERTY_FLAGS.REFLECTIVE) && hasNormals && !!activeReflection,
    pbrLightMap: metallic && hasNormals && !!activeLightmap,
    normals: hasNormals || !!target?.normalBuf,
    clipping,
    solid: clipping && has(PROPERTY_FLAGS.SOLID),
    skybox: has(PROPERTY_FLAGS.SKYBOX),
    billboard: has(PROPERTY_FLAGS.BILLBOARD),
    normalMap,
    swizzledNormals: hasLayer(TEXTURE_FLAGS.swizzledNormals),
    derivatives: !!info.standardDerivativesSupported,
    derivativeTangents: normalMap && display.autoTangents && !!info.standardDerivativesSupported,
    morph: !!morphGeometry.targets,
    regionMap: hasRegionMap,
    regionMapShading: hasRegionMap && regionMap.mode !== 'info',
    points,
    perspectivePoints: has(PROPERTY_FLAGS.PERSPECTIVE_POINTS),
    pointScaleRotation: !!geometry.pointScaleRotationBuf,
    pointUVTranslate: !!geometry.pointUVTranslateBuf,
    roundPoints: has(PROPERTY_FLAGS.ROUND_POINTS),
    compressedPositions: geometry.compressedPositions || !!morphGeometry.compressedPositions,
    compressedNormals: (target?.normalBuf ? morphGeometry : geometry).compressedNormals,
    compressedUVs: geometry.compressedUVs,
    fogEnabled: display.fogEnabled,
    colorModRange: properties.colorModRange,
    colorModScalarFresnel: hasKind(colorModifiers, 'scalarFresnel'),
    colorModColorFresnel: hasKind(colorModifiers, 'colorFresnel'),
    opacityModRange: properties.opacityModRange,
    opacityModScalarFresnel: hasKind(opacityModifiers, 'scalarFresnel'),
    partiallyOpaqueSplit: object.isSplit,
    stochasticAlpha: has(PROPERTY_FLAGS.STOCHASTIC_ALPHA),

    fogMode: display.fogMode,
    colorModifiers,
    opacityModifiers,
    fragmentShaderHeader: properties.fragmentShaderHeader || null,
    fragmentShaderFooter: properties.fragmentShaderFooter || null,
    fresnels: Object.fromEntries(
      slots.filter((slot) => fresnel[slot]).map((slot) => [slot, fresnel[slot]!.blendMode]),
    ),
    layers,
    drawLayer: texture.drawLayerIndex === undefined ? undefined : layers[texture.drawLayerIndex],
    cubeMapLayers,
    lights: display.lights,
    clips: { planes: clips, discards: clipDiscard, fades: clipFade },
    numUVs,
    vertexColors: !!geometry.colorBuf,
    morphPositions: !!target?.vertexBuf,
    morphNormals: !!target?.normalBuf,
    regionMapMode: regionMap.mode,
    lightMapSpace: activeLightmap?.space ?? 'world',
    fragmentPrecision: info.FS_MAX_FLOAT_PRECISION ?? 'highp',
    textureLOD: !!info.textureLODSupported,
  };
}

function getValueKind(value: unknown): ValueKind {
  if (isScalarFresnel(value)) return 'scalarFresnel';
  return isColorFresnel(value) ? 'colorFresnel' : 'plain';
}
