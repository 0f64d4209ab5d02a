/*
 * Finds the texture behind a render-target node and marks it with that node's `bufType`; other
 * node types are logged and give null.
 */
import type { Texture2D } from '../gl/texture-2d';
import type { Node } from './node';

/** The texture that a render-target node draws into. */
export function getTargetTexture(node: Node): Texture2D | null {
  if (node.type !== 'colorTarget' && node.type !== 'depthTarget') {
    console.log(`Target node type not compatible: ${node.type}`);
    return null;
  }
  const { renderBuf, bufType } = node.core;
  const texture = renderBuf.getTexture();
  texture.bufType = bufType;
  return texture;
}
