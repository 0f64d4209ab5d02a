/**
 * Builds a lookup from camel-case names to names of GL constants. Listed names get an underscore
 * before each capital and are then put in upper case: oneMinusSrcAlpha becomes
 * ONE_MINUS_SRC_ALPHA. Those the rule would split wrongly are written out, as linearMipMapLinear
 * would give LINEAR_MIP_MAP_LINEAR.
 */
const LOWER_CAMEL_NAMES = `
  funcAdd funcSubtract funcReverseSubtract zero one srcColor oneMinusSrcColor dstColor oneMinusDstColor srcAlpha
  oneMinusSrcAlpha dstAlpha oneMinusDstAlpha constantColor oneMinusConstantColor constantAlpha oneMinusConstantAlpha
  srcAlphaSaturate front back frontAndBack never less equal lequal greater notequal gequal always cw ccw linear nearest
  repeat clampToEdge mirroredRepeat alpha rgb rgba luminance luminanceAlpha textureBindingCubeMap compareRToTexture
  unsignedByte`;

/** Names in node configurations to names of GL constants. */
export const enumMap: Record<string, string> = {
  ...Object.fromEntries(
    LOWER_CAMEL_NAMES.trim()
      .split(/\s+/)
      .map((name) => [name, name.replace(/[A-Z]/g, '_$&').toUpperCase()]),
  ),
  linearMipMapNearest: 'LINEAR_MIPMAP_NEAREST',
  nearestMipMapNearest: 'NEAREST_MIPMAP_NEAREST',
  nearestMipMapLinear: 'NEAREST_MIPMAP_LINEAR',
  linearMipMapLinear: 'LINEAR_MIPMAP_LINEAR',
  textureBinding2D: 'TEXTURE_BINDING_2D',
};
