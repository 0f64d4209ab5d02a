import { Plexora_math_isPOT, Plexora_math_log2 } from '../core/math';
import type { Plexora_Engine } from '../core/scene-engine';
import { Texture2D } from '../gl/texture-2d';
import type { GL } from '../types';
import { getImageSize, loadImage } from './image-loader';
import { scalePicture } from './picture-texture';

const NUM_FACES = 6;

/** Where the six pictures of a cube map end up. */
export interface CubeOwner {
  texture?: Texture2D;
  mipLevels?: number;
  /** Kept for a restored context. */
  faces?: HTMLImageElement[];
}

/**
 * Loads the six faces and fills the owner's texture with them once all are there. One that fails leaves the cube
 * without texture, and so does an owner that is gone by then.
 */
export function loadCubeFaces(
  engine: Plexora_Engine,
  src: string[] | null | undefined,
  owner: CubeOwner,
  isWanted: () => boolean,
): void {
  if (owner.faces) return showFaces(engine, owner, isWanted);
  const faces: HTMLImageElement[] = [];
  let numLoaded = 0;
  src?.slice(0, NUM_FACES).forEach((url, index) => {
    loadImage(url, (image) => {
      faces[index] = image;
      if (++numLoaded !== NUM_FACES) return;
      owner.faces = faces;
      showFaces(engine, owner, isWanted);
    });
  });
}

function showFaces(engine: Plexora_Engine, owner: CubeOwner, isWanted: () => boolean): void {
  const faces = owner.faces!;
  const gl = engine.canvas.gl!;
  if (!isWanted() || gl.isContextLost()) return;
  const { width, height } = getImageSize(faces[0]);
  const size = Math.min(width, height, gl.getParameter(gl.MAX_CUBE_MAP_TEXTURE_SIZE));
  owner.texture?.destroy();
  owner.texture = upload(gl, faces, size);
  owner.mipLevels = Plexora_math_log2(size);
  engine.display.imageDirty = true;
}

/** The GPU takes only squares of one size. */
function upload(gl: GL, faces: HTMLImageElement[], size: number): Texture2D {
  const texture = gl.createTexture();
  gl.bindTexture(gl.TEXTURE_CUBE_MAP, texture);
  gl.pixelStorei(gl.UNPACK_FLIP_Y_WEBGL, false);
  faces.forEach((face, index) => {
    const target = gl.TEXTURE_CUBE_MAP_POSITIVE_X + index;
    const { width, height } = getImageSize(face);
    const picture = width === size && height === size ? face : scalePicture(face, size, size);
    gl.texImage2D(target, 0, gl.RGBA, gl.RGBA, gl.UNSIGNED_BYTE, picture);
  });
  return new Texture2D(gl, {
    texture,
    target: gl.TEXTURE_CUBE_MAP,
    // The GPU shrinks no others.
    minFilter: Plexora_math_isPOT(size) ? gl.LINEAR_MIPMAP_LINEAR : gl.LINEAR,
    magFilter: gl.LINEAR,
    wrapS: gl.CLAMP_TO_EDGE,
    wrapT: gl.CLAMP_TO_EDGE,
    flipY: false,
  });
}
