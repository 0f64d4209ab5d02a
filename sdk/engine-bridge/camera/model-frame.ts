import { findCanvas } from '../find-canvas';

/**
 * Leads to the window from places that stay on the model whatever size its canvas gets: they are counted from the
 * middle, and their unit is the thousandth part of the way to what one sees.
 */
export function getModelFrame(): DOMMatrix {
  const { clientWidth: width, clientHeight: height, parentElement } = findCanvas();
  // On paper, the window is scaled with all that lies in it.
  const { offsetLeft: left, offsetTop: top } = parentElement!;
  // While a picture is taken, the camera may have another angle.
  const angle: number = Orvex.properties.properties['camera.optics.fov'];
  const scale = height / 2000 / Math.tan((angle * Math.PI) / 360);
  return new DOMMatrix([scale, 0, 0, scale, left + width / 2, top + height / 2]);
}
