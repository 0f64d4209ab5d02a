export const DISPLAY_FLAGS = { FOG_LINEAR: 1, FOG_EXP: 2, FOG_EXP2: 3 };

/** What a texture layer or fresnel applies to, how it blends, and its options. */
export const TEXTURE_FLAGS = {
  baseColor: 1,
  specular: 2,
  emit: 4,
  alpha: 8,
  normals: 16,
  shine: 32,
  metallic: 64,
  roughness: 128,
  occlusion: 256,
  add: 512,
  multiply: 1024,
  over: 2048,
  transparency: 4096,
  conditionalAlpha: 8192,
  swizzledNormals: 16384,
};

const { add, multiply, over, conditionalAlpha, swizzledNormals: _, ...targets } = TEXTURE_FLAGS;

/** What a texture layer can apply to, by the names that content uses. */
export const TEXTURE_TARGETS = new Map<unknown, number>(
  Object.entries({ ...targets, color: targets.baseColor, metallicRoughness: 0 }),
);
/** How it can mix with the layers before it. */
export const TEXTURE_BLEND_MODES = new Map<unknown, number>(
  Object.entries({ add, multiply, over, conditionalAlpha }),
);

export const CUBEMAP_FLAGS = { reflect: 1, light: 2 };

export const PROPERTY_FLAGS = {
  PICKING: 1,
  ENABLED: 2,
  REFLECTIVE: 4,
  SOLID: 8,
  SKYBOX: 16,
  XRAY: 32,
  CCW: 64,
  NO_DEPTH_MASK: 128,
  PARTIALLY_OPAQUE: 256,
  FORCE_TRANSPARENT: 512,
  ROUND_POINTS: 1024,
  PERSPECTIVE_POINTS: 2048,
  BILLBOARD: 4096,
  CLIPPING: 8192,
  STOCHASTIC_ALPHA: 16384,
};

export const COLOR_MOD_FLAGS = { SATURATION: 1, BRIGHTNESS: 2, CONTRAST: 4, TINT: 8 };

/** Reserved. */
export const XFORM_FLAGS = { MATRIX_DIRTY: 1, COMPILING: 2, DIRTY: 4 };

const ALPHA = 1;
const IMPROVED_ALPHA = 2;
const ADD_ALPHA = 4;

/** The scene's transparency modes, and masks for what some of them have in common. */
export const TRANSPARENCY_FLAGS = {
  ALPHA,
  IMPROVED_ALPHA,
  ADD_ALPHA,
  ALPHA_TO_COVERAGE: 8,
  WEIGHTED_OIT: 16,
  /** Partly opaque objects are drawn in the opaque pass as well. */
  TWO_PASS: IMPROVED_ALPHA,
  ORDER_DEPENDENT: ALPHA | IMPROVED_ALPHA,
  ALPHA_NO_DEPTH_MASK: IMPROVED_ALPHA | ADD_ALPHA,
  ALPHA_BLEND: ALPHA | IMPROVED_ALPHA | ADD_ALPHA,
};

export const DEPTH_TEST_FLAGS = { ENABLED: 1, DISABLED: 2, ALWAYS_PASS: 4 };

/** A deeper node of a triangle tree is a leaf, and so is one with a side of fewer triangles. */
export const KD_TREE_MAX_DEPTH = 10;
export const KD_TREE_MIN_TRIANGLES = 20;
