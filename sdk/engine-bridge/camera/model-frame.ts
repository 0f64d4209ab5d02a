import { findCanvas } from '../find-canvas';
import { getSlope, widenAngle } from './view-angle';

/**
 * Leads to the window from places that stay on the model whatever size its canvas gets: they are counted from the
 * middle, and their unit is the thousandth part of the way to what one sees.
 */
export function getModelFrame(): DOMMatrix {
  const { clientWidth: width, clientHeight: height, parentElement } = findCanvas();
  // On paper, the window is scaled with all that lies in it.
  const { offsetLeft: left, offsetTop: top } = parentElement!;
  const scale = height / 2000 / getSlope(Orvex.renderer.camera.fovy);
  return new DOMMatrix([scale, 0, 0, scale, left + width / 2, top + height / 2]);
}

/**
 * Shows the model so many times as large from the same place, until its canvas gets another size. It gets no smaller than
 * the widest angle makes it.
 */
export function scaleModel(times: number): void {
  const { camera } = Orvex.renderer;
  Object.assign(camera, { fovy: widenAngle(camera.fovy, times), projectionChanged: true });
}
