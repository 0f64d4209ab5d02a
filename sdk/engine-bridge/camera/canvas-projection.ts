import { vec4 } from 'gl-matrix';
import { Boundary } from '../engine-types';

/** Where a point of the world lies on the canvas, in pixels from its top left. */
export function getCanvasPos(worldPos: number[], offset: number[] = [0, 0, 0]): [number, number] {
  const { canvas, getProjMat, getViewMat } = Orvex.renderer;
  const [x, y, z] = worldPos.map((value, axis) => value + offset[axis]);
  const point = vec4.fromValues(x, y, z, 1);
  vec4.transformMat4(point, point, getViewMat());
  vec4.transformMat4(point, point, getProjMat());
  const [clipX, clipY, , w] = point;
  return [
    Math.round(((1 + clipX / w) * canvas.width) / 2),
    Math.round(((1 - clipY / w) * canvas.height) / 2),
  ];
}

/** What a box of the world takes of the canvas. */
export function projectBox({ xmin, xmax, ymin, ymax, zmin, zmax }: Boundary) {
  const corners = [xmin, xmax].flatMap((x) =>
    [ymin, ymax].flatMap((y) => [zmin, zmax].map((z) => getCanvasPos([x, y, z]))),
  );
  const [across, down] = [corners.map(([x]) => x), corners.map(([, y]) => y)];
  return {
    left: Math.min(...across),
    right: Math.max(...across),
    top: Math.min(...down),
    bottom: Math.max(...down),
  };
}
