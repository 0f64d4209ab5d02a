import { Plexora_math_log2 } from '../core/math';
import { Texture2D } from '../gl/texture-2d';
import type { GL } from '../types';
import { getImageSize, loadImage } from './image-loader';

const NUM_FACES = 6;

/** Where the six pictures of a cube map end up. */
export interface CubeOwner {
  texture?: Texture2D;
  mipLevels?: number;
}

/**
 * Loads the six faces and fills the owner's texture with them once all are there. One that fails leaves the cube
 * without texture, and so does an owner that is gone by then.
 */
export function loadCubeFaces(
  getGL: () => GL,
  src: string[] | undefined,
  owner: CubeOwner,
  isWanted: () => boolean,
  onLoad: () => void,
): void {
  if (!src) return;
  const faces: HTMLImageElement[] = [];
  let numLoaded = 0;
  src.forEach((url, index) => {
    loadImage(url, (image) => {
      faces[index] = image;
      if (++numLoaded !== NUM_FACES || !isWanted()) return;
      const gl = getGL();
      if (gl.isContextLost()) return;
      owner.texture?.destroy();
      owner.texture = upload(gl, faces);
      const { width, height } = getImageSize(image);
      owner.mipLevels = Plexora_math_log2(Math.min(width, height));
      onLoad();
    });
  });
}

function upload(gl: GL, faces: HTMLImageElement[]): Texture2D {
  const texture = gl.createTexture();
  gl.bindTexture(gl.TEXTURE_CUBE_MAP, texture);
  gl.pixelStorei(gl.UNPACK_FLIP_Y_WEBGL, false);
  faces.forEach((face, index) => {
    const target = gl.TEXTURE_CUBE_MAP_POSITIVE_X + index;
    gl.texImage2D(target, 0, gl.RGBA, gl.RGBA, gl.UNSIGNED_BYTE, face);
  });
  return new Texture2D(gl, {
    texture,
    target: gl.TEXTURE_CUBE_MAP,
    minFilter: gl.LINEAR_MIPMAP_LINEAR,
    magFilter: gl.LINEAR,
    wrapS: gl.CLAMP_TO_EDGE,
    wrapT: gl.CLAMP_TO_EDGE,
    flipY: false,
  });
}
