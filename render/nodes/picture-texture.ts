import type { Texture2D } from '../gl/texture-2d';
import type { GL, StateCore } from '../types';
import { getImageSize, type Picture } from './image-loader';
import type { Node } from './node';

/** Stands in for a picture that isn't there yet. */
export const PRELOAD_GREY = 0.57735;

/** A core that shows pictures in a texture of its own, or else the texture of a render target. */
export interface PictureCore extends StateCore {
  texture?: Texture2D;
  target?: Node | null;
}

/** Not when nobody uses the core any more, nor while the context is lost: the restore comes back to it. */
export function canUpload(gl: GL, { useCount, target }: PictureCore): boolean {
  return useCount > 0 && !target && !gl.isContextLost();
}

/** Scales down what is larger than the device allows. */
export function fitPicture(gl: GL, picture: Picture, mixesColors = true): Picture {
  const { width, height } = getImageSize(picture);
  const scale = gl.getParameter(gl.MAX_TEXTURE_SIZE) / Math.max(width, height);
  if (!(scale < 1)) return picture;
  const fit = (side: number) => Math.max(1, Math.floor(scale * side));
  return scalePicture(picture, fit(width), fit(height), mixesColors);
}

export function scalePicture(
  picture: Picture,
  width: number,
  height: number,
  mixesColors = true,
): HTMLCanvasElement {
  const canvas = document.createElement('canvas');
  canvas.width = width;
  canvas.height = height;
  const context = canvas.getContext('2d')!;
  context.imageSmoothingEnabled = mixesColors;
  const source = picture instanceof ImageData ? toCanvas(picture) : picture;
  context.drawImage(source as CanvasImageSource, 0, 0, width, height);
  return canvas;
}

function toCanvas(picture: ImageData): HTMLCanvasElement {
  const canvas = document.createElement('canvas');
  canvas.width = picture.width;
  canvas.height = picture.height;
  canvas.getContext('2d')!.putImageData(picture, 0, 0);
  return canvas;
}

/** Fills the core's texture and returns it, for its sampling to be set. */
export function uploadPicture(
  gl: GL,
  core: PictureCore,
  picture: Picture,
  flipY: boolean,
): WebGLTexture | null {
  const texture = core.texture?.texture ?? gl.createTexture();
  gl.bindTexture(gl.TEXTURE_2D, texture);
  gl.pixelStorei(gl.UNPACK_FLIP_Y_WEBGL, flipY);
  gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, gl.RGBA, gl.UNSIGNED_BYTE, picture);
  return texture;
}

/** Shows what a render-target node draws. Returns whether it is one. */
export function takeTarget(core: PictureCore, node: Node): boolean {
  if (node.type !== 'colorTarget' && node.type !== 'depthTarget') {
    console.log(`Target node type not compatible: ${node.type}`);
    return false;
  }
  releaseTexture(core);
  const { renderBuf, bufType } = node.core;
  core.target = node;
  core.texture = renderBuf.getTexture();
  Object.assign(core.texture!, { bufType });
  return true;
}

/** A target's texture stays with the target. */
export function releaseTexture(core: PictureCore): void {
  if (!core.target) core.texture?.destroy();
  core.target = null;
  core.texture = undefined;
}
