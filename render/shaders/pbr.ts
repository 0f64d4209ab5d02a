/*
 * Writes the GLSL that lights surfaces of the metallic workflow: environment maps first, then the
 * lights, summed into diffuseLight and specularLight and combined into fragColor. declarePBR puts
 * the helper functions and samplers ahead of main, and lightMetallic writes the body that calls
 * them. The lights come from findLight, as in Phong shading. The shader around it has to supply
 * color, metallic, roughness, viewNormalVec and sRGBToLinear.
 */
import type { ProgramFeatureSet } from './feature-set';
import { applyFresnel, applyTransparencyFresnels } from './fresnels';
import type { Lines } from './glsl';
import { declareLightVariables, findLight } from './lighting';
import { UNIFORMS as U, VARYINGS as V } from './names';

/**
 * The small minimum in mirrorLight keeps the division finite where light and view both graze the
 * surface and nl and nv are zero.
 */
const FUNCTIONS = `
#define PI 3.14159265359
#define saturate(x) clamp(x, 0.0, 1.0)

/** How much of its environment a surface of that roughness mirrors. */
vec3 environmentFactor(vec3 specularColor, float roughness, float facing) {
  vec4 r = roughness * vec4(-1.0, -0.0275, -0.572, 0.022) + vec4(1.0, 0.0425, 1.04, -0.04);
  float a = min(r.x * r.x, exp2(-9.28 * facing)) * r.x + r.y;
  vec2 scaleAndBias = vec2(-1.04, 1.04) * a + r.zw;
  return specularColor * scaleAndBias.x + scaleAndBias.y;
}

/** The light that microscopic facets mirror towards the viewer. */
vec3 mirrorLight(vec3 lightDir, vec3 viewDir, vec3 normal, vec3 specularColor, float roughness) {
  vec3 halfway = normalize(lightDir + viewDir);
  float nl = saturate(dot(normal, lightDir));
  float nv = saturate(dot(normal, viewDir));
  float nh = saturate(dot(normal, halfway));
  float lh = saturate(dot(lightDir, halfway));
  float a2 = pow(roughness, 4.0);
  vec3 fresnelTerm = (1.0 - specularColor) * exp2((-5.55473 * lh - 6.98316) * lh) + specularColor;
  float visibility = 0.5 / max(
    nl * sqrt(a2 + (1.0 - a2) * nv * nv) + nv * sqrt(a2 + (1.0 - a2) * nl * nl), 0.000001);
  float spread = nh * nh * (a2 - 1.0) + 1.0;
  return fresnelTerm * visibility * a2 / (PI * spread * spread);
}`;

export function declarePBR(f: ProgramFeatureSet): Lines {
  return [
    f.metallic && FUNCTIONS,
    f.pbrReflectionMap && [
      `uniform samplerCube ${U.pbrReflectionMapSampler};`,
      `uniform float ${U.pbrReflectionMapIntensity};`,
      `uniform float ${U.pbrReflectionMapMipLevels};`,
    ],
    f.pbrLightMap && [
      `uniform samplerCube ${U.pbrLightMapSampler};`,
      `uniform float ${U.pbrLightMapIntensity};`,
      `uniform float ${U.pbrLightMapMipLevels};`,
    ],
  ];
}

export function lightMetallic(f: ProgramFeatureSet): Lines {
  // A specularF0 of 0.5 gives f0 = 0.04. The square root here and the fourth power in mirrorLight
  // make a2 the square of roughness: 0.25 becomes 0.5, then 0.0625. The lower limit of 0.04 keeps
  // a2 above zero, where the highlight would vanish or divide by zero. The irradiance carries a
  // factor PI that the diffuse line divides out again and mirrorLight divides out itself.
  return [
    '  float f0 = 0.16 * specularF0 * specularF0;',
    '  vec3 diffuseColor = color * (1.0 - f0) * (1.0 - metallic);',
    '  float surfaceRoughness = clamp(sqrt(roughness), 0.04, 1.0);',
    '  vec3 mirrorColor = mix(vec3(f0), color, metallic);',
    `  vec3 viewDir = normalize(-${V.viewVertex}.xyz);`,
    '  vec3 diffuseLight = vec3(0.0);',
    '  vec3 specularLight = vec3(0.0);',
    f.pbrReflectionMap && reflectEnvironment(f),
    f.pbrLightMap && lightByEnvironment(f),
    declareLightVariables(f),
    f.lights.length > 0 && '  vec3 irradiance;',
    f.lights.map((light, n) => [
      findLight(light, n),
      light.mode !== 'dir' && '  lightVec = normalize(lightVec);',
      `  irradiance = saturate(dot(viewNormalVec, lightVec)) * ${U.lightColor(n)} * attenuation * PI;`,
      '  diffuseLight += irradiance * diffuseColor / PI;',
      '  specularLight += irradiance',
      '    * mirrorLight(lightVec, viewDir, viewNormalVec, mirrorColor, surfaceRoughness);',
    ]),
    applyFresnel(f, 'diffuse', 'diffuseLight', 'rgb'),
    applyFresnel(f, 'specular', 'specularLight', 'rgb'),
    applyTransparencyFresnels(f),
    applyFresnel(f, 'emit', 'emitColor', 'rgb'),
    '  vec4 fragColor = vec4(',
    '    occlusion * (diffuseLight + specularLight) + emit * emitColor, alpha);',
  ];
}

function reflectEnvironment(f: ProgramFeatureSet): Lines {
  const levels = U.pbrReflectionMapMipLevels;
  const sample = f.textureLOD ? 'textureCubeLodEXT' : 'textureCube';
  const transposed = [0, 1, 2].map((row) => {
    // Indexing a GLSL matrix picks a column, so these products multiply by the transpose. For a
    // rotation that is the inverse, which turns the vector from view space back into world space.
    return `dot(${U.viewMatrix}[${row}].xyz, mirrored)`;
  });
  // Rougher surfaces get a higher, blurrier level. With 10 levels, a surfaceRoughness of 1 gives
  // about 10 - 0.79 = 9.21, while 0.04 falls below zero and is clamped to 0.
  return [
    '  vec3 mirrored = reflect(-viewDir, viewNormalVec);',
    `  mirrored = normalize(vec3(${transposed.join(', ')}));`,
    '  float blinn = 2.0 / pow(surfaceRoughness + 0.0001, 2.0) - 2.0;',
    `  float level = ${levels} - 0.79248 - 0.5 * log2(blinn * blinn + 1.0);`,
    `  level = clamp(level, 0.0, ${levels});`,
    `  specularLight += sRGBToLinear(${sample}(${U.pbrReflectionMapSampler}, mirrored, level)).rgb`,
    '    * environmentFactor(mirrorColor, surfaceRoughness, saturate(dot(viewNormalVec, viewDir)))',
    `    * ${U.pbrReflectionMapIntensity};`,
  ];
}

function lightByEnvironment(f: ProgramFeatureSet): Lines {
  // In world space the light map stays fixed to the scene; otherwise it turns with the camera.
  const normal = f.lightMapSpace === 'world' ? `normalize(${V.worldNormal})` : 'viewNormalVec';
  return [
    `  diffuseLight += sRGBToLinear(textureCube(${U.pbrLightMapSampler}, ${normal})).rgb`,
    `    * diffuseColor * ${U.pbrLightMapIntensity};`,
  ];
}
