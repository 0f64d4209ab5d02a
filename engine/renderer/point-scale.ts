import { math } from '../core/math';
import { properties } from '../core/properties';
import { canvas } from './canvas';

/** What stories are composed for: the height of the canvas in pixels of the page, and the vertical angle in degrees. */
const COMPOSED_HEIGHT = 800;
const COMPOSED_ANGLE = 55;

/** How much larger than composed the canvas shows the model at this angle, and the particles beside it. */
export function getPointScale(fovy: number): number {
  return (canvas.height / COMPOSED_HEIGHT) * (getSlope(getComposedAngle()) / getSlope(fovy));
}

/** The default follows the shape of the canvas. A chapter's own angle doesn't. */
function getComposedAngle(): number {
  const angle: number = properties.properties['camera.optics.fov'];
  return angle === properties.getDefaults('camera.optics.fov') ? COMPOSED_ANGLE : angle;
}

/** Of the upper edge of a view with this angle, in degrees. */
function getSlope(angle: number): number {
  return Math.tan((angle * math.TO_RADIANS) / 2);
}
