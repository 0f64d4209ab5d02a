/*
 * Estimates from the depth of the picture how much each place is hemmed in, smooths that, and
 * darkens the colours by it. Four stages run in order: occlusion from depth, a blur along x, a
 * blur along y, and the blend with the picture. The setters and both update methods write into
 * uniforms of stage constants at module level, so values may be set before or after the stages are
 * in a pipeline. `init` has to come before `addStage`, which needs the scene.
 */
import { Plexora } from '../../../render/plexora';
import type { PostProcessStageConfig, Scene } from '../../../render/types';
import { math } from '../../core/math';
import { canvas } from '../canvas';
import type { PipelineBuilder, PostprocessEntry } from '../postprocess';
import { setUniform } from './stage';

const MAIN = '__MAIN';
/** Holds the occlusion in red and the depth in green and blue. */
const OCCLUSION = '__QVS_SAO';

/**
 * View space looks down negative z: with `uDepthParams` as set below, depth 0 gives -near and
 * depth 1 gives -far. The sample radius shrinks with distance: at a height of 600 and a fov of 60,
 * 0.9 units are about 23 pixels at a distance of 20, and fall below 4 pixels beyond about 117,
 * where nothing is sampled. The samples lie on a spiral of two turns, and count if they are near
 * and in front of the surface. Depth is split over two channels: 100 of 10000 gives 2.56, so green
 * holds 2 / 256 and blue 0.56.
 */
const OCCLUSION_SOURCE = `#extension GL_OES_standard_derivatives : enable
precision highp float;
#define SAMPLES 16
#define LARGEST_RADIUS 32.0
#define SMALLEST_RADIUS 4.0
#define TWO_TURNS 12.56637
uniform sampler2D uDepthBuffer;
uniform float uSampleRadius;
uniform float uIntensity;
uniform float uBias;
uniform vec2 uTexelOffset;
uniform vec3 uXYParams;
uniform vec3 uDepthParams;
varying vec2 vUV;

vec3 viewPosition(vec2 uv) {
  float depth = texture2D(uDepthBuffer, uv).r;
  float z = uDepthParams.x / (depth * uDepthParams.y + uDepthParams.z);
  return vec3((2.0 * uv - 1.0) * z * vec2(uXYParams.x, 1.0) * uXYParams.y, z);
}

void main(void) {
  vec3 position = viewPosition(vUV);
  vec3 normal = normalize(cross(dFdx(position), dFdy(position)));
  float radius = min(uXYParams.z * uSampleRadius / (position.z + 0.0001), LARGEST_RADIUS);
  bool isEmpty = texture2D(uDepthBuffer, vUV).r == 1.0;

  // Whatever is skipped is clear: the last picture's occlusion would stay.
  float sum = 0.0;
  for (int i = 0; i < SAMPLES; i++) {
    if (isEmpty || radius < SMALLEST_RADIUS) break;
    float share = (float(i) + 0.5) / float(SAMPLES);
    float angle = share * TWO_TURNS;
    vec2 offset = radius * share * vec2(cos(angle), sin(angle));
    vec3 way = viewPosition(vUV + offset * uTexelOffset) - position;
    float squared = dot(way, way);
    float nearness = max(0.0, uSampleRadius * uSampleRadius - squared);
    sum += nearness * nearness * nearness * max(0.0, dot(way, normal) - uBias) / (squared + 0.0001);
  }
  float occlusion = max(0.0, sum * 2.0 * uIntensity / float(SAMPLES));

  // Evens out each block of two by two pixels.
  vec2 odd = mod(floor(gl_FragCoord.xy), 2.0);
  if (abs(dFdx(position.z)) < 0.02) occlusion -= dFdx(occlusion) * (odd.x - 0.5);
  if (abs(dFdy(position.z)) < 0.02) occlusion -= dFdy(occlusion) * (odd.y - 0.5);

  float depth = 256.0 * position.z / -uDepthParams.z;
  gl_FragColor = vec4(occlusion, floor(depth) / 256.0, fract(depth), 1.0);
}`;

/**
 * Steps of two pixels reach 8 pixels to each side. A sample's weight falls to 0 once its depth
 * differs by a tenth of the far distance, so occlusion doesn't spread between things far apart.
 * Dividing by the summed weights makes up for those left out. Green and blue pass through
 * unchanged because the second blur compares depths again.
 */
const BLUR_SOURCE = `
precision highp float;
uniform sampler2D uColorBuffer;
uniform vec2 uTexelOffset;
varying vec2 vUV;

// Counts only what lies about as deep.
void add(vec2 uv, float depth, float weight, inout vec2 sum) {
  vec3 texel = texture2D(uColorBuffer, uv).rgb;
  weight *= max(0.0, 1.0 - 10.0 * abs(texel.g + texel.b / 256.0 - depth));
  sum += weight * vec2(texel.r, 1.0);
}

void main(void) {
  vec3 center = texture2D(uColorBuffer, vUV).rgb;
  float depth = center.g + center.b / 256.0;
  vec2 sum = 0.153170 * vec2(center.r, 1.0);
  for (int side = -1; side <= 1; side += 2) {
    vec2 texel = float(side) * uTexelOffset;
    add(vUV + 2.0 * texel, depth, 0.144893, sum);
    add(vUV + 4.0 * texel, depth, 0.122649, sum);
    add(vUV + 6.0 * texel, depth, 0.092902, sum);
    add(vUV + 8.0 * texel, depth, 0.062970, sum);
  }
  gl_FragColor = vec4(sum.x / (sum.y + 0.0001), center.gb, 1.0);
}`;

/**
 * With a cutoff of 0.3 and a scale of 0.9, an occlusion of 0.65 is halfway, so the colour is
 * multiplied by 1 - 0.5 * 0.9 = 0.55. The cutoff has to stay below 1, as `smoothstep` is undefined
 * for equal edges.
 */
const BLEND_SOURCE = `
precision highp float;
uniform sampler2D uColorBuffer;
uniform sampler2D uOcclusionBuffer;
uniform float uOcclusionScale;
uniform float uOcclusionCutoff;
varying vec2 vUV;
void main(void) {
  vec4 color = texture2D(uColorBuffer, vUV);
  float occlusion = texture2D(uOcclusionBuffer, vUV).r;
  float ambient = 1.0 - smoothstep(uOcclusionCutoff, 1.0, occlusion) * uOcclusionScale;
  gl_FragColor = vec4(color.rgb * ambient, color.a);
}`;

const texel = new Float32Array(2);
/**
 * One component of each stays 0, which makes the same shader blur along x in one stage and along y
 * in the other.
 */
const texelX = new Float32Array(2);
const texelY = new Float32Array(2);
const xyParams = new Float32Array(3);
const depthParams = new Float32Array(3);

const occlusionStage: PostProcessStageConfig = {
  type: 'sao',
  id: 'sao',
  uniforms: {
    uSampleRadius: 0.9,
    uIntensity: 50,
    uBias: 0.1,
    uTexelOffset: texel,
    uXYParams: xyParams,
    uDepthParams: depthParams,
  },
  textures: { uDepthBuffer: { framebuffer: MAIN, target: 'depth' } },
  framebuffer: OCCLUSION,
};
const horizontal: PostProcessStageConfig = {
  type: 'saoblur',
  id: 'saohblur',
  uniforms: { uTexelOffset: texelX },
  textures: { uColorBuffer: { framebuffer: OCCLUSION, target: 'color' } },
};
const vertical: PostProcessStageConfig = {
  type: 'saoblur',
  id: 'saovblur',
  uniforms: { uTexelOffset: texelY },
  framebuffer: OCCLUSION,
};
const blendStage: PostProcessStageConfig = {
  type: 'saoblend',
  id: 'saoblend',
  uniforms: { uOcclusionScale: 0.9, uOcclusionCutoff: 0.3 },
};

/** Darkens the creases between opaque things. */
export const sao = {
  scene: null as Scene | null,
  supported: false,
  sampleRadius: 0.9,
  intensity: 50,
  bias: 0.1,
  scale: 0.9,
  cutoff: 0.3,

  init(scene: Scene): void {
    sao.scene = scene;
    sao.supported = !!Plexora.WEBGL_INFO.depthTexturesSupported;
    // `addStage` asks for the same flag, so no stage is added whose type was not created.
    if (!sao.supported) return;
    scene.createPostProcessType('sao', OCCLUSION_SOURCE);
    scene.createPostProcessType('saoblur', BLUR_SOURCE);
    scene.createPostProcessType('saoblend', BLEND_SOURCE);
  },

  // A field that is left out goes back to its default, so nothing of an earlier entry stays.
  configure(entry: PostprocessEntry): void {
    const { sampleRadius = 0.9, intensity = 50, bias = 0.1, scale = 0.9, cutoff = 0.3 } = entry;
    sao.setSampleRadius(sampleRadius);
    sao.setIntensity(intensity);
    sao.setBias(bias);
    sao.setOcclusionScale(scale);
    sao.setOcclusionCutoff(cutoff);
  },

  /** In units of the world. */
  setSampleRadius(radius: number): void {
    sao.sampleRadius = radius;
    setUniform(occlusionStage, 'uSampleRadius', radius);
  },
  setIntensity(intensity: number): void {
    sao.intensity = intensity;
    setUniform(occlusionStage, 'uIntensity', intensity);
  },
  setBias(bias: number): void {
    sao.bias = bias;
    setUniform(occlusionStage, 'uBias', bias);
  },
  /** How much full occlusion darkens. */
  setOcclusionScale(scale: number): void {
    sao.scale = scale;
    setUniform(blendStage, 'uOcclusionScale', scale);
  },
  /** Less occlusion doesn't darken. */
  setOcclusionCutoff(cutoff: number): void {
    sao.cutoff = cutoff;
    setUniform(blendStage, 'uOcclusionCutoff', cutoff);
  },

  addStage(builder: PipelineBuilder): void {
    if (!sao.supported || globalThis.localContentOnly) return;
    sao.scene!.createFramebuffer(OCCLUSION, { depthAttachment: false });
    sao.updateCanvas();
    sao.updateProjection();
    const { read, write } = builder.getIOFramebuffers('opaque');
    const colorOf = (framebuffer: string) => ({ framebuffer, target: 'color' as const });
    // `write` first serves as scratch space between the two blurs, and gets the finished picture
    // only in the last stage. The blend reads the untouched colours from `read`. The copies are
    // shallow: their `uniforms` are still the objects of the constants above.
    builder.opaquePipeline.push(
      { ...occlusionStage },
      { ...horizontal, framebuffer: write },
      { ...vertical, textures: { uColorBuffer: colorOf(write) } },
      {
        ...blendStage,
        textures: { uColorBuffer: colorOf(read), uOcclusionBuffer: colorOf(OCCLUSION) },
        framebuffer: write,
      },
    );
  },

  updateProjection(): void {
    if (!sao.scene) return;
    const { fov = 60, aspect = 1, near = 0.1, far = 10000 } = sao.scene.getProjection();
    const slope = Math.tan((fov * math.TO_RADIANS) / 2);
    // The last value turns a size at a distance into pixels. It is negative like z in the shader,
    // so their quotient, the radius, is positive.
    xyParams.set([aspect, -slope, -canvas.height / (2 * slope)]);
    depthParams.set([-near * far, near - far, far]);
    setUniform(occlusionStage, 'uXYParams', xyParams);
    setUniform(occlusionStage, 'uDepthParams', depthParams);
  },

  updateCanvas(): void {
    texel.set([1 / canvas.width, 1 / canvas.height]);
    texelX[0] = texel[0];
    texelY[1] = texel[1];
    setUniform(occlusionStage, 'uTexelOffset', texel);
    setUniform(horizontal, 'uTexelOffset', texelX);
    setUniform(vertical, 'uTexelOffset', texelY);
    // The pixel radius depends on the height of the canvas, so a new size changes these values
    // too.
    sao.updateProjection();
  },
};
