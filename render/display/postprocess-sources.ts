/**
 * GLSL for passes that cover the whole screen: one vertex shader, which turns the corners of a
 * quad into clip positions and texture coordinates, and three fragment shaders to pair with it.
 * Two of those sample their input at vUV, so that varying has to keep its name and type in both
 * halves. Positions run from -1 to 1: the corner (-1, 1) gets vUV (0, 1), the centre (0, 0) gets
 * (0.5, 0.5).
 */
export const FULL_SCREEN_SOURCE = `
attribute vec2 aPosition;
varying vec2 vUV;

void main() {
  vUV = aPosition * 0.5 + 0.5;
  gl_Position = vec4(aPosition, 0.0, 1.0);
}`;

/**
 * Alpha is copied along with the colour, and neither is scaled by the other.
 */
export const BLIT_SOURCE = `
precision mediump float;
uniform sampler2D uTexture;
varying vec2 vUV;

void main() {
  gl_FragColor = texture2D(uTexture, vUV);
}`;

/**
 * Needs no precision statement, as it declares no float and reads no varying.
 */
export const OPAQUE_FILL_SOURCE = `
void main() {
  gl_FragColor = vec4(1.0);
}`;

/**
 * Turns the weighted sums of transparent colours into one colour. Every pixel holds brightness and one of two chroma
 * values, in a checkerboard; the other comes from those neighbours that are about as bright.
 */
export const OIT_RESOLVE_SOURCE = `
#ifdef GL_FRAGMENT_PRECISION_HIGH
precision highp float;
#else
precision mediump float;
#endif
uniform sampler2D uAccumulate;
uniform vec2 uTexelOffset;
varying vec2 vUV;

const float THRESH = 0.1176;

vec4 readAverage(vec2 uv) {
  vec4 texel = texture2D(uAccumulate, uv);
  texel.rg /= max(texel.b, 0.001);
  return texel;
}

void main() {
  vec4 center = readAverage(vUV);
  vec2 right = readAverage(vUV + vec2(uTexelOffset.x, 0.0)).rg;
  vec2 left = readAverage(vUV - vec2(uTexelOffset.x, 0.0)).rg;
  vec2 up = readAverage(vUV + vec2(0.0, uTexelOffset.y)).rg;
  vec2 down = readAverage(vUV - vec2(0.0, uTexelOffset.y)).rg;

  vec4 luma = vec4(right.x, left.x, up.x, down.x);
  vec4 chroma = vec4(right.y, left.y, up.y, down.y);
  vec4 weights = 1.0 - step(THRESH, abs(luma - center.r));
  float total = dot(weights, vec4(1.0));
  if (total == 0.0) {
    weights.x = 1.0;
    total = 1.0;
  }
  float otherChroma = dot(weights, chroma) / total;

  vec2 parity = mod(floor(gl_FragCoord.xy), 2.0);
  bool holdsCo = parity.x == parity.y;
  float co = holdsCo ? center.g : otherChroma;
  float cg = holdsCo ? otherChroma : center.g;
  vec3 color = vec3(center.r + co - cg, center.r + cg, center.r - co - cg);
  float alpha = 1.0 - center.a;
  gl_FragColor = vec4(alpha * color, alpha);
}`;
