/** The one that the engine draws the model on. */
export function findCanvas(): HTMLCanvasElement {
  return document.getElementById(Orvex.canvasId) as HTMLCanvasElement;
}
