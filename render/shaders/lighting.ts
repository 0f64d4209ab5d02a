/*
 * Writes the GLSL that declares lights and cube maps and adds up diffuse and specular light for a
 * Phong surface. Light vectors are worked out in view space: findLight emits the code that sets
 * them, and pbr.ts shares it. The emitted lines work on local variables of one main function, so
 * declareLightVariables has to come before the first findLight. Both shading writers end by
 * declaring fragColor, which the modifiers change afterwards.
 */
import { CUBEMAP_FLAGS } from '../core/flags';
import type { LightFeature, ProgramFeatureSet } from './feature-set';
import { applyFresnel, applyTransparencyFresnels } from './fresnels';
import type { Lines } from './glsl';
import { UNIFORMS as U, VARYINGS as V } from './names';

export function declareLights(f: ProgramFeatureSet): Lines {
  return (
    f.normals &&
    f.lights.map(({ mode }, n) => [
      `uniform vec3 ${U.lightColor(n)};`,
      mode !== 'dir' && [
        `uniform vec3 ${U.lightAttenuation(n)};`,
        `uniform vec3 ${U.lightPos(n)};`,
      ],
      mode !== 'point' && `uniform vec3 ${U.lightDir(n)};`,
      mode === 'spot' && [`uniform float ${U.innerCone(n)};`, `uniform float ${U.outerCone(n)};`],
    ])
  );
}

export function declareCubeMaps(f: ProgramFeatureSet): Lines {
  const isUsed = f.normals && (f.cubeMapReflection || f.cubeMapLight);
  return (
    isUsed &&
    f.cubeMapLayers.map((_, n) => [
      `uniform samplerCube ${U.cubeMapSampler(n)};`,
      `uniform float ${U.cubeMapIntensity(n)};`,
      `uniform float ${U.cubeMapMipLevels(n)};`,
    ])
  );
}

/** Sets `lightVec`, from the surface towards the light, and `attenuation`. */
export function findLight({ mode, space }: LightFeature, n: number): Lines {
  const isWorld = space === 'world';
  const toView = (vector: string) => {
    // A w of 0.0 turns the vector into view space without moving it, as directions and differences
    // of two points need.
    return isWorld ? `(${U.viewMatrix} * vec4(${vector}, 0.0)).xyz` : vector;
  };
  if (mode === 'dir') {
    // The uniform points the way the light travels, hence the minus. It is normalized here, so
    // lightMetallic doesn't do it again.
    return [`  lightVec = -${toView(`normalize(${U.lightDir(n)})`)};`, '  attenuation = 1.0;'];
  }
  const surface = isWorld ? `${V.worldVertex}.xyz` : `${V.viewVertex}.xyz`;
  const falloff = U.lightAttenuation(n);
  // The distance is taken before the caller normalizes lightVec. The falloff holds a constant, a
  // linear and a quadratic part: (0, 0.1, 0) at distance 5 gives 1 - 0.5 = 0.5, and the max stops
  // far lamps from subtracting light. The cone counts in 1 - cosine, so 60 degrees off the axis is
  // 0.5; an inner cone of 0.25 and an outer one of 0.75 then halve the light. The 0.0001 avoids a
  // division by zero when both cones are equal.
  return [
    `  lightVec = ${toView(`${U.lightPos(n)} - ${surface}`)};`,
    '  lightDistance = length(lightVec);',
    `  attenuation = dot(${falloff}, vec3(1.0, lightDistance, lightDistance * lightDistance));`,
    '  attenuation = max(1.0 - attenuation, 0.0);',
    mode === 'spot' && [
      `  cone = 1.0 - max(dot(normalize(${toView(U.lightDir(n))}), normalize(-lightVec)), 0.0);`,
      `  cone = (cone - ${U.innerCone(n)}) / max(${U.outerCone(n)} - ${U.innerCone(n)}, 0.0001);`,
      '  attenuation *= 1.0 - clamp(cone, 0.0, 1.0);',
    ],
  ];
}

export function declareLightVariables(f: ProgramFeatureSet): Lines {
  const hasDistance = f.lights.some(({ mode }) => mode !== 'dir');
  const hasCone = f.lights.some(({ mode }) => mode === 'spot');
  return [
    f.lights.length > 0 && ['  vec3 lightVec;', '  float attenuation;'],
    hasDistance && '  float lightDistance;',
    hasCone && '  float cone;',
  ];
}

export function lightWithoutNormals(): Lines {
  return [
    '  alpha = 1.0 - transparency;',
    '  vec4 fragColor = vec4((color + emit * color) * (1.0 + ambientColor), alpha);',
  ];
}

export function lightPhong(f: ProgramFeatureSet): Lines {
  // The reflection comes early because it blends the surroundings into color, which the final sum
  // multiplies by the diffuse light.
  return [
    '  vec3 diffuseLight = vec3(0.0);',
    '  vec3 specularLight = vec3(0.0);',
    f.cubeMapReflection && reflect(f),
    declareLightVariables(f),
    f.lights.some(({ specular }) => specular) &&
      `  vec3 viewDir = normalize(-${V.viewVertex}.xyz);`,
    f.lights.map((light, n) => [
      findLight(light, n),
      (light.diffuse || light.specular) && '  lightVec = normalize(lightVec);',
      light.diffuse &&
        `  diffuseLight += max(dot(viewNormalVec, lightVec), 0.0) * ${U.lightColor(n)} * attenuation;`,
      light.specular && [
        `  specularLight += specularColor * ${U.lightColor(n)} * specular * attenuation`,
        '    * pow(max(dot(reflect(-lightVec, viewNormalVec), viewDir), 0.0), shine);',
      ],
    ]),
    applyFresnel(f, 'diffuse', 'color', 'rgb'),
    applyFresnel(f, 'specular', 'specularLight', 'rgb'),
    applyTransparencyFresnels(f),
    applyFresnel(f, 'emit', 'emitColor', 'rgb'),
    '  vec4 fragColor = vec4(',
    '    specularLight + color * (diffuseLight + ambientColor) + emit * emitColor, alpha);',
  ];
}

function reflect(f: ProgramFeatureSet): Lines {
  return [
    '  float reflection = 1.0;',
    applyFresnel(f, 'reflect', 'reflection', 'b'),
    '  vec3 reflected = reflect(-viewEyeVec, viewNormalVec);',
    f.cubeMapLayers.map((applyTo, n) => {
      const texel = `textureCube(${U.cubeMapSampler(n)}, reflected).rgb`;
      const amount = `reflection * specular * ${U.cubeMapIntensity(n)}`;
      // Layers for other uses are skipped but still counted, so n matches the samplers of
      // declareCubeMaps.
      return applyTo === CUBEMAP_FLAGS.reflect && `  color = mix(color, ${texel}, ${amount});`;
    }),
  ];
}
