/*
 * Turns a table of surface colours into phong materials, and paints in code the pictures for
 * fibres, shadows and blood cells. Each picture is a function of u and v that paint samples, and
 * the result is encoded as PNG, in some cases also as DDS. Materials and textures meet only
 * through file names: the URIs in the fibre layers must stay equal to keys that createTextures
 * returns. Nothing is kept between calls.
 */
import { paint, writeDDS, writePNG, type Picture } from './pictures';

type Color = [r: number, g: number, b: number];

interface Surface {
  /**
   * Channels run from 0 to 1 and are scaled by BRIGHTNESS on the way out.
   */
  color: Color;
  /** How strongly it shines, and how sharply. */
  specular?: number;
  shine?: number;
  /** How opaque it is where it faces the viewer; its edges always show. */
  clear?: number;
  /**
   * Adds the fibre pictures to the material, both the colour and the normals.
   */
  fibres?: boolean;
}

/**
 * The keys come out unchanged as the names of the materials.
 */
const SURFACES: Record<string, Surface> = {
  Bone: { color: [0.92, 0.86, 0.72], specular: 0.16, shine: 24 },
  Tooth: { color: [0.97, 0.95, 0.88], specular: 0.5, shine: 60 },
  Cartilage: { color: [0.72, 0.83, 0.86], specular: 0.35, shine: 40 },
  Muscle: { color: [0.78, 0.3, 0.25], specular: 0.22, shine: 26, fibres: true },
  Heart: { color: [0.74, 0.2, 0.18], specular: 0.42, shine: 38, fibres: true },
  Atrium: { color: [0.8, 0.38, 0.36], specular: 0.42, shine: 38 },
  Artery: { color: [0.82, 0.12, 0.1], specular: 0.4, shine: 44 },
  Vein: { color: [0.2, 0.32, 0.68], specular: 0.4, shine: 44 },
  Nerve: { color: [0.93, 0.76, 0.66], specular: 0.3, shine: 34 },
  Eye: { color: [0.86, 0.85, 0.82], specular: 0.5, shine: 90 },
  Iris: { color: [0.25, 0.42, 0.5], specular: 0.6, shine: 90 },
  Lung: { color: [0.87, 0.58, 0.56], specular: 0.24, shine: 28 },
  Liver: { color: [0.52, 0.2, 0.15], specular: 0.42, shine: 44 },
  Stomach: { color: [0.86, 0.56, 0.48], specular: 0.38, shine: 38 },
  Intestine: { color: [0.9, 0.62, 0.56], specular: 0.34, shine: 34 },
  Colon: { color: [0.78, 0.5, 0.42], specular: 0.34, shine: 34 },
  Gallbladder: { color: [0.5, 0.6, 0.3], specular: 0.45, shine: 44 },
  Pancreas: { color: [0.9, 0.72, 0.48], specular: 0.28, shine: 30 },
  Spleen: { color: [0.48, 0.18, 0.26], specular: 0.38, shine: 40 },
  Kidney: { color: [0.58, 0.24, 0.2], specular: 0.4, shine: 42 },
  Thyroid: { color: [0.7, 0.26, 0.26], specular: 0.34, shine: 36 },
  Skin: { color: [0.9, 0.71, 0.6], specular: 0.22, shine: 30, clear: 0.07 },
};

/** The engine's lights add up to more than white. */
const BRIGHTNESS = 0.86;

const toRGB = ([r, g, b]: Color) => ({ r, g, b });

/** The material files, by their names. */
export function createMaterials(): Record<string, object> {
  // FIBRE_LAYERS is declared further down, which works because it is read only when this function
  // is called, after the module has loaded.
  return Object.fromEntries(
    Object.entries(SURFACES).map(([name, { color, specular = 0.3, shine = 30, clear, fibres }]) => {
      // For Bone, red becomes 0.86 * 0.92 = 0.7912. Only a surface with clear gets alphaFresnel:
      // Skin goes from 0.07 at its centre to 0.85 at its edges, while alpha itself stays 1.
      const material = {
        type: 'material',
        workflow: 'phong',
        baseColor: toRGB(color.map((channel) => BRIGHTNESS * channel) as Color),
        specularColor: { r: specular, g: specular, b: specular },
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
          alphaFresnel: { biasEdge: 0, biasCenter: 1, power: 0.55, edge: 0.85, center: clear },
        }),
        nodes: fibres ? [{ type: 'texture', layers: FIBRE_LAYERS }] : [],
      };
      return [name, material];
    }),
  );
}

/**
 * The materials with fibres share this one array, so changing it through one of them changes the
 * others too.
 */
const FIBRE_LAYERS = [
  { uri: 'fibres.png', applyTo: 'baseColor', blendMode: 'over', blendFactor: 0.85 },
  {
    uri: 'fibres-normal.png',
    applyTo: 'normals',
    blendMode: 'over',
    blendFactor: 1,
    swizzledNormals: true,
  },
];

/** Strands along v, which repeat without a seam. */
function strandHeight(u: number, v: number): number {
  // Whole numbers multiply u and v inside each sine, so the height is the same at 0 and 1. A
  // factor like 9.5 would leave a seam.
  const turn = 2 * Math.PI;
  // Sways the strands sideways by at most 0.012 of the picture's width.
  const bend = 0.012 * Math.sin(turn * (2 * v + u));
  const x = u + bend;
  const coarse = Math.sin(turn * 9 * x + 1.4 * Math.sin(turn * v));
  const fine = Math.sin(turn * 31 * x + 2 * Math.sin(turn * (v + 3 * u)));
  const finest = Math.sin(turn * 64 * x + 3 * Math.sin(turn * 2 * v));
  // The three weights add up to 0.5, which keeps the height between 0 and 1.
  return 0.5 + 0.25 * coarse + 0.16 * fine + 0.09 * finest;
}

/** The higher, the gentler the strands. */
const FLATNESS = 1.6;

/** The pictures of the surfaces that have any, with what GPUs take as it is. */
export function createTextures(): Record<string, Buffer> {
  const size = 256;
  const color = paint(size, (u, v) => {
    const height = strandHeight(u, v);
    // Light lies between 0.9 and 1.06, so the strongest channel stays below 0.7 and none is cut
    // off.
    const light = 0.9 + 0.16 * height;
    return [0.66 * light, 0.19 * light, 0.16 * light];
  });
  // Encodes the normal from -1..1 to 0..1. Level ground gives [0.5, 0.5, 1]. As FLATNESS is above
  // zero, length is never zero.
  const slopes = (u: number, v: number) => {
    const step = 1 / size;
    // At the border this reaches outside 0..1, which is harmless because the height repeats. The
    // difference is not divided by the step, so FLATNESS has to be changed along with size.
    const across = strandHeight(u + step, v) - strandHeight(u - step, v);
    const along = strandHeight(u, v + step) - strandHeight(u, v - step);
    const length = Math.hypot(across, along, FLATNESS);
    return [-across / length, along / length, FLATNESS / length].map((part) => 0.5 + 0.5 * part);
  };
  const normals = paint(size, (u, v) => slopes(u, v) as Color);
  // Green and alpha are the channels that keep most.
  const swizzled: Picture = paint(size, (u, v) => {
    // The third part can be left out: the normal has length 1 and its third part is positive, so
    // it follows from x and y.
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

/** A white spot that fades to black at the border, from sharp to very soft. */
export function createShadows(): Buffer[] {
  // The place in the array sets the softness, from 0.02 at index 0 to 0.95 at index 10. It must
  // stay above zero, as it is divided by below.
  return Array.from({ length: 11 }, (_, tenths) => {
    const softness = 0.02 + 0.093 * tenths;
    return writePNG(
      paint(128, (u, v) => {
        // It is 0 in the centre, 1 at the middle of each side and about 1.41 in the corners, so
        // everything from 0.95 outwards is black.
        const distance = 2 * Math.hypot(u - 0.5, v - 0.5);
        const share = Math.min(Math.max((0.95 - distance) / softness, 0), 1);
        // Eases in and out, so that no ring shows where the fade begins or ends: a share of 0.25
        // gives 0.156, and 0.5 stays 0.5.
        const light = share * share * (3 - 2 * share);
        return [light, light, light];
      }),
    );
  });
}

/** Four by four cells in which a red blood cell turns: its colours, and where it is. */
export function createBloodCells(): Record<string, Buffer> {
  const distanceAt = (u: number, v: number) => {
    // Cells count along u first, then v: u = 0.3 and v = 0.6 lie in frame 1 + 4 * 2 = 9.
    const frame = Math.floor(4 * u) + 4 * Math.floor(4 * v);
    // The width along v shrinks from 1 in frame 0 to 0.35 in frame 8 and grows again. Frame 16
    // would equal frame 0, so the turning repeats without a jump.
    const tilt = 0.35 + 0.65 * Math.abs(Math.cos((frame / 16) * Math.PI));
    // Within its cell each axis runs from -1 to 1. The outline, at distance 1, reaches 0.88 of
    // that, which keeps it off the neighbouring frames.
    return Math.hypot(8 * (u % 0.25) - 1, (8 * (v % 0.25) - 1) / tilt) / 0.88;
  };
  const color = paint(256, (u, v) => {
    // Brightest at 0.68 of the way out, which leaves the middle darker. Outside the outline the
    // red goes on, so no black seeps in at the edge when the picture is scaled.
    const rim = Math.exp(-(((distanceAt(u, v) - 0.68) / 0.22) ** 2));
    return [0.4 + 0.24 * rim, 0.03 + 0.09 * rim, 0.03 + 0.07 * rim];
  });
  const cover = paint(256, (u, v) => {
    // Full up to a distance of 8/9, then it falls to 0 at the outline, which smooths the edge.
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
