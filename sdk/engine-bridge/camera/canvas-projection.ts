import { vec4 } from 'gl-matrix';
import { Boundary } from '../engine-types';

/** The nearest that anything is drawn, as a distance from the camera. */
const NEAREST = 0.01;

/** Where a point of the world lies on the canvas, in pixels from its top left. */
export function getCanvasPos(worldPos: number[], offset: number[] = [0, 0, 0]): [number, number] {
  return toCanvas(project(worldPos.map((value, axis) => value + offset[axis])));
}

/** What a box of the world takes of the canvas: nothing, from Infinity to -Infinity, if all of it is behind the camera. */
export function projectBox({ xmin, xmax, ymin, ymax, zmin, zmax }: Boundary) {
  const corners = [xmin, xmax].flatMap((x) =>
    [ymin, ymax].flatMap((y) => [zmin, zmax].map((z) => project([x, y, z]))),
  );
  // Behind the camera, a corner would count on the other side. There, its edges end at the camera.
  const seen = corners.flatMap((corner, index) => {
    if (getDepth(corner) >= NEAREST) return [corner];
    const neighbours = [1, 2, 4].map((axis) => corners[index ^ axis]);
    return neighbours.filter((end) => getDepth(end) > NEAREST).map((end) => cutOff(corner, end));
  });
  const points = seen.map(toCanvas);
  const [across, down] = [points.map(([x]) => x), points.map(([, y]) => y)];
  return {
    left: Math.min(...across),
    right: Math.max(...across),
    top: Math.min(...down),
    bottom: Math.max(...down),
  };
}

function project([x, y, z]: number[]): vec4 {
  const { getProjMat, getViewMat } = Orvex.renderer;
  const point = vec4.fromValues(x, y, z, 1);
  vec4.transformMat4(point, point, getViewMat());
  return vec4.transformMat4(point, point, getProjMat());
}

function toCanvas([x, y, , w]: vec4): [number, number] {
  const { width, height } = Orvex.renderer.canvas;
  return [Math.round(((1 + x / w) * width) / 2), Math.round(((1 - y / w) * height) / 2)];
}

const getDepth = ([, , , w]: vec4) => w;

function cutOff(behind: vec4, end: vec4): vec4 {
  const share = (NEAREST - getDepth(behind)) / (getDepth(end) - getDepth(behind));
  return vec4.lerp(vec4.create(), behind, end, share);
}
