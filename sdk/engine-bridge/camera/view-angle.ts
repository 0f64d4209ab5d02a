/** The scene is drawn with none that is wider. In degrees, from top to bottom. */
export const WIDEST_ANGLE = 120;

/** Of the upper edge of a view with this angle, in degrees. */
export function getSlope(fovy: number): number {
  return Math.tan((fovy * Math.PI) / 360);
}

/** In degrees. What filled the whole height then fills this share of it, unless that takes more than the widest angle. */
export function widenAngle(fovy: number, share: number): number {
  return Math.min((Math.atan(getSlope(fovy) / share) * 360) / Math.PI, WIDEST_ANGLE);
}
