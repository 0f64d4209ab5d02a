import { writeDDS } from './formats/dds';
import { paint, type Color } from './formats/picture';
import { writePNG } from './formats/png';
import { ramp } from './ramp';

type RGB = readonly [r: number, g: number, b: number];

interface Surface {
  color: RGB;
  /** How strongly it shines, and how sharply. */
  specular?: number;
  shine?: number;
  /** How opaque it is where it faces the viewer; its edges always show. */
  clear?: number;
  /** Wears the picture of fibres, and its colour only until that comes. */
  fibres?: boolean;
  /** One looks into what wears it, where that is cut through. */
  open?: boolean;
}

const ARTERY: Surface = { color: [0.82, 0.12, 0.1], specular: 0.4, shine: 44 };
const VEIN: Surface = { color: [0.2, 0.32, 0.68], specular: 0.4, shine: 44 };

const SURFACES: Record<string, Surface> = {
  Bone: { color: [0.93, 0.87, 0.74], specular: 0.14, shine: 24 },
  Tooth: { color: [0.97, 0.95, 0.89], specular: 0.5, shine: 60 },
  Cartilage: { color: [0.7, 0.8, 0.83], specular: 0.35, shine: 40 },
  Muscle: { color: [0.55, 0.19, 0.17], specular: 0.22, shine: 26, fibres: true },
  Flesh: { color: [0.68, 0.24, 0.2], specular: 0.26, shine: 30 },
  Heart: { color: [0.66, 0.22, 0.19], specular: 0.16, shine: 18, fibres: true },
  Atrium: { color: [0.74, 0.37, 0.32], specular: 0.2, shine: 22 },
  Sinew: { color: [0.9, 0.86, 0.77], specular: 0.3, shine: 30 },
  Valve: { color: [0.93, 0.74, 0.64], specular: 0.24, shine: 30 },
  Fat: { color: [0.93, 0.77, 0.46], specular: 0.2, shine: 24 },
  Artery: ARTERY,
  OpenArtery: { ...ARTERY, open: true },
  Vein: VEIN,
  OpenVein: { ...VEIN, open: true },
  Nerve: { color: [0.95, 0.84, 0.44], specular: 0.3, shine: 34 },
  Brain: { color: [0.92, 0.74, 0.66], specular: 0.3, shine: 34 },
  Eye: { color: [0.95, 0.94, 0.91], specular: 0.5, shine: 90 },
  Iris: { color: [0.27, 0.42, 0.5], specular: 0.6, shine: 90 },
  Pupil: { color: [0.04, 0.04, 0.05], specular: 0.8, shine: 90 },
  Lung: { color: [0.88, 0.6, 0.58], specular: 0.24, shine: 28 },
  Liver: { color: [0.54, 0.21, 0.16], specular: 0.42, shine: 44 },
  Stomach: { color: [0.87, 0.58, 0.5], specular: 0.38, shine: 38 },
  Intestine: { color: [0.91, 0.64, 0.58], specular: 0.34, shine: 34 },
  Colon: { color: [0.8, 0.53, 0.45], specular: 0.34, shine: 34 },
  Gallbladder: { color: [0.5, 0.62, 0.32], specular: 0.45, shine: 44 },
  Pancreas: { color: [0.9, 0.73, 0.5], specular: 0.28, shine: 30 },
  Spleen: { color: [0.5, 0.2, 0.28], specular: 0.38, shine: 40 },
  Kidney: { color: [0.6, 0.26, 0.22], specular: 0.4, shine: 42 },
  Bladder: { color: [0.88, 0.72, 0.56], specular: 0.36, shine: 38 },
  Thyroid: { color: [0.72, 0.28, 0.28], specular: 0.34, shine: 36 },
  Skin: { color: [0.92, 0.73, 0.62], specular: 0.22, shine: 30, clear: 0.13 },
};

/** What is inside where a plane cuts, where that isn't simply flesh. */
export const CAP_COLORS: Record<string, RGB> = {
  Flesh: [0.66, 0.22, 0.19],
  Bone: [0.86, 0.68, 0.55],
  Tooth: [0.95, 0.92, 0.84],
  Cartilage: [0.7, 0.78, 0.8],
  Heart: [0.52, 0.17, 0.15],
  Atrium: [0.66, 0.33, 0.29],
  Sinew: [0.92, 0.88, 0.8],
  Valve: [0.96, 0.8, 0.7],
  Fat: [0.94, 0.8, 0.48],
  Nerve: [0.95, 0.86, 0.56],
  Brain: [0.96, 0.86, 0.8],
  Eye: [0.8, 0.86, 0.9],
  Lung: [0.9, 0.66, 0.62],
  Skin: [0.95, 0.82, 0.6],
};

/** The engine's lights add up to more than white. */
const BRIGHTNESS = 0.86;

const toRecord = ([r, g, b]: RGB) => ({ r, g, b });

/** The material files, by their names. */
export function createMaterials(): Record<string, object> {
  return Object.fromEntries(
    Object.entries(SURFACES).map(([name, surface]) => [name, createMaterial(surface)]),
  );
}

function createMaterial({
  color,
  specular = 0.3,
  shine = 30,
  clear,
  fibres,
  open,
}: Surface): object {
  return {
    type: 'material',
    workflow: 'phong',
    baseColor: toRecord(color.map((channel) => BRIGHTNESS * channel) as unknown as RGB),
    specularColor: toRecord([specular, specular, specular]),
    shine,
    alpha: 1,
    // Edges turn darker, which rounds the shapes.
    baseFresnel: {
      biasEdge: 0,
      biasCenter: 0.75,
      power: 1,
      edge: { r: 0.52, g: 0.46, b: 0.46 },
      center: { r: 1, g: 1, b: 1 },
    },
    ...(clear !== undefined && {
      alphaFresnel: {
        biasEdge: 0,
        biasCenter: 1,
        power: 0.55,
        edge: 0.85,
        center: clear,
      },
    }),
    nodes: [
      ...(fibres ? [{ type: 'texture', layers: FIBRE_LAYERS }] : []),
      ...(open ? [{ type: 'flags', flags: { backfaces: true } }] : []),
    ],
  };
}

/** Surfaces that wear pictures of fibres. */
export const TEXTURED = Object.keys(SURFACES).filter((name) => SURFACES[name].fibres);

const FIBRE_LAYERS = [
  {
    uri: 'fibres.png',
    applyTo: 'baseColor',
    blendMode: 'over',
    blendFactor: 1,
  },
  {
    uri: 'fibres-normal.png',
    applyTo: 'normals',
    blendMode: 'over',
    blendFactor: 1,
    swizzledNormals: true,
  },
];

interface FibreLook {
  flesh: Color;
  darkFlesh: Color;
  /** The higher, the gentler the strands. */
  flatness: number;
  /** The ends of the fibres are white. */
  sinews?: boolean;
}

const FIBRE_LOOKS: Record<string, FibreLook> = {
  Muscle: { flesh: [0.53, 0.19, 0.16], darkFlesh: [0.35, 0.1, 0.09], flatness: 0.5, sinews: true },
  Heart: { flesh: [0.6, 0.21, 0.18], darkFlesh: [0.5, 0.155, 0.135], flatness: 1.3 },
};
const SINEW: Color = [0.82, 0.77, 0.69];
const DARK_SINEW: Color = [0.7, 0.63, 0.54];

/** Strands along v, which repeat across u without a seam. */
function strandHeight(u: number, v: number): number {
  const turn = 2 * Math.PI;
  const x = u + 0.012 * Math.sin(turn * (v + u)) + 0.006 * Math.sin(turn * (3 * v + 2 * u));
  const coarse = Math.sin(turn * 7 * x + 0.9 * Math.sin(turn * v));
  const fine = Math.sin(turn * 19 * x + 1.6 * Math.sin(turn * (2 * v + u)));
  const finest = Math.sin(turn * 43 * x + 2 * Math.sin(turn * (3 * v - u)));
  return 0.5 + 0.24 * coarse + 0.16 * fine + 0.1 * finest;
}

function mix(a: Color, b: Color, share: number): RGB {
  return [0, 1, 2].map((i) => a[i]! + share * (b[i]! - a[i]!)) as unknown as RGB;
}

/** The fibres of a surface: a colour and a relief, each also as GPUs take it. */
export function createFibrePictures(surface: string, size = 256): Record<string, Uint8Array> {
  const { flesh, darkFlesh, flatness, sinews } = FIBRE_LOOKS[surface];
  const color = paint(size, (u, v) => {
    const height = strandHeight(u, v);
    const fibre = mix(darkFlesh, flesh, 0.35 + 0.65 * height);
    if (!sinews) return fibre;
    // Sinew runs into the flesh in fingers.
    const end = Math.min(v, 1 - v) + 0.07 * (height - 0.5);
    return mix(mix(DARK_SINEW, SINEW, 0.4 + 0.6 * height), fibre, ramp(0.1, 0.24, end));
  });
  const slopes = (u: number, v: number): RGB => {
    const step = 1 / size;
    const across = strandHeight(u + step, v) - strandHeight(u - step, v);
    const along = strandHeight(u, v + step) - strandHeight(u, v - step);
    const length = Math.hypot(across, along, flatness);
    return [
      0.5 - (0.5 * across) / length,
      0.5 + (0.5 * along) / length,
      0.5 + (0.5 * flatness) / length,
    ];
  };
  const normals = paint(size, slopes);
  // Green and alpha are the channels that keep most.
  const swizzled = paint(size, (u, v) => {
    const [x, y] = slopes(u, v);
    return [0, y, 0, x];
  });
  return {
    'fibres.png': writePNG(color),
    'fibres-dxt1.dds': writeDDS(color, 'DXT1'),
    'fibres-normal.png': writePNG(normals),
    'fibres-normal-sw-dxt5.dds': writeDDS(swizzled, 'DXT5'),
  };
}

/** A white spot that fades to black at the border; the more tenths, the softer. */
export function createShadow(tenths: number): Uint8Array {
  const softness = 0.02 + 0.093 * tenths;
  return writePNG(
    paint(128, (u, v) => {
      const distance = 2 * Math.hypot(u - 0.5, v - 0.5);
      const light = ramp(0, 1, (0.95 - distance) / softness);
      return [light, light, light];
    }),
  );
}

/** Four by four cells in which a red blood cell turns: its colours, and where it is. */
export function createBloodPictures(): Record<string, Uint8Array> {
  const distanceAt = (u: number, v: number) => {
    const frame = Math.floor(4 * u) + 4 * Math.floor(4 * v);
    const tilt = 0.35 + 0.65 * Math.abs(Math.cos((frame / 16) * Math.PI));
    return Math.hypot(8 * (u % 0.25) - 1, (8 * (v % 0.25) - 1) / tilt) / 0.88;
  };
  const color = paint(256, (u, v) => {
    const rim = Math.exp(-(((distanceAt(u, v) - 0.68) / 0.22) ** 2));
    return [0.4 + 0.24 * rim, 0.03 + 0.09 * rim, 0.03 + 0.07 * rim];
  });
  const cover = paint(256, (u, v) => {
    const light = Math.min((1 - distanceAt(u, v)) * 9, 1);
    return [light, light, light];
  });
  return {
    'blood.png': writePNG(color),
    'blood-dxt1.dds': writeDDS(color, 'DXT1'),
    'blood-alpha.png': writePNG(cover),
    'blood-alpha-dxt1.dds': writeDDS(cover, 'DXT1'),
  };
}
