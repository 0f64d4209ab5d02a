import { mat4, type vec3 } from 'gl-matrix';
import { requestImage } from '../../../render/plexora';
import type { Geometry, Node, TextureMap, XForm } from '../../../render/types';
import { addPoint, clearBoundary, createBoundary } from '../../core/boundary';
import { getBaseDirectory } from '../../core/content-root';
import { math } from '../../core/math';
import type { Boundary } from '../../types';
import { camera } from '../camera';
import type { PostprocessEntry } from '../postprocess';
import { renderer } from '../renderer';

export interface GroundShadowUpdate {
  /** From 0 to 1. */
  opacity: number;
  /** The middle of the shadow, in the world. */
  translation: ArrayLike<number>;
  /** The length of its sides. */
  scale: number;
  /** From 0, sharp, to 1, in tenths. */
  blurAmount: number;
}

/** As chapters describe it. */
export interface GroundShadowEntry extends PostprocessEntry {
  blur: number;
  opacity: number;
  xPos: number;
  yPos: number;
  zPos: number;
  size: number;
}

const DEFAULT_BLUR = 0.5;

const pictures = new Map<string, HTMLImageElement>();
/** The picture asked for last. */
let wanted: HTMLImageElement | null = null;
let nodes: { root: Node; texture: TextureMap; xform: XForm } | null = null;
let blurAmount: number | null = null;
let opacity = 1;
let translation: ArrayLike<number> = [0, 0, 0];
let scale = 0;
const boundary = createBoundary();

/** A soft shadow on the ground: a plane with one of eleven pictures. */
export const groundShadow = {
  /** Without an entry, there is none. */
  show(entry: GroundShadowEntry | undefined): void {
    if (!entry) return groundShadow.destroy();
    const { blur, opacity, xPos, yPos, zPos, size } = entry;
    groundShadow.init();
    groundShadow.update({
      blurAmount: blur,
      opacity,
      translation: [xPos, yPos, zPos],
      scale: size,
    });
  },

  init(): void {
    if (nodes) return;
    // Without colour or gloss of its own, the plane shows nothing but the picture.
    const root = renderer
      .getScene()
      .addNode({ type: 'properties', properties: { glassFactor: 0 } })!;
    const material = root.addNode({
      type: 'material',
      baseColor: { r: 0, g: 0, b: 0 },
      specular: 0,
      alpha: 0,
    })!;
    const texture = material.addNode({
      type: 'texture',
      id: 'shadowTexture',
      preloadColor: { r: 0, g: 0, b: 0, a: 0 },
      applyTo: 'alpha',
      blendMode: 'add',
    }) as TextureMap;
    const xform = texture.addNode({ type: 'xform', id: 'shadowTransform' }) as XForm;
    const plane = xform.addNode({ type: 'geometry/plane', id: 'shadowPlane' })!;
    (plane.getFirstNode() as Geometry | null)?.setBackfaces(false);
    nodes = { root, texture, xform };
    place();
    showPicture();
  },

  update(update: GroundShadowUpdate): void {
    if (!nodes) return;
    ({ opacity, translation, scale } = update);
    place();
    if (update.blurAmount === blurAmount) return;
    blurAmount = update.blurAmount;
    showPicture();
  },

  destroy(): void {
    nodes?.root.destroy();
    nodes = null;
    camera.nearFarDirty = true;
  },

  /** The box around it, empty while there is none: always the same record. */
  getBoundary(): Boundary {
    clearBoundary(boundary);
    if (!nodes) return boundary;
    const [x, y, z] = [translation[0], translation[1], translation[2]];
    addPoint(boundary, x - scale / 2, y, z - scale / 2);
    addPoint(boundary, x + scale / 2, y, z + scale / 2);
    return boundary;
  },
};

function place(): void {
  const matrix = mat4.fromTranslation(mat4.create(), translation as vec3);
  mat4.rotateX(matrix, matrix, -90 * math.TO_RADIANS);
  mat4.scale(matrix, matrix, [scale, scale, scale]);
  nodes!.xform.setElements(matrix);
  nodes!.texture.setBlendFactor(opacity);
  camera.nearFarDirty = true;
}

function showPicture(): void {
  const path = getPicturePath(blurAmount ?? DEFAULT_BLUR);
  wanted = pictures.get(path) ?? loadPicture(path);
  if (wanted.complete && wanted.naturalWidth) nodes!.texture.setImage(wanted);
}

/** Whichever picture comes first, the one asked for last stays. */
function loadPicture(path: string): HTMLImageElement {
  const picture = new Image();
  picture.crossOrigin = 'anonymous';
  picture.onload = () => {
    if (picture === wanted) nodes?.texture.setImage(picture);
  };
  requestImage(picture, path);
  pictures.set(path, picture);
  return picture;
}

function getPicturePath(amount: number): string {
  const tenths = math.clamp(Math.round(10 * amount), 0, 10);
  return `${getBaseDirectory()}assets/images/blur/blur_${tenths}.png`;
}
