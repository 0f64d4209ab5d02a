/*
 * Paints bars on a canvas of 400 by 100, adds names where a case wants them, and checks what share
 * of the picture is left. The names are measured where the browser lays them out.
 */
import { createCanvas } from './image-utils';
import { findUncutShare, getNamesShare } from './uncut-share';

/**
 * Aorta starts 120 of 200 pixels from the middle: 0.6, and 0.64 with the margin. The other two
 * would reach the edge if they counted.
 */
const NAMES = `<div style="position: absolute; width: 400px; height: 100px; font: 10px monospace">
  <span style="position: absolute; left: 80px">Aorta</span>
  <span style="position: absolute; left: 0; visibility: hidden">Hidden</span>
  <span style="position: absolute; left: 0; display: none">Folded away</span>
</div>`;
const LEAST = 0.2;
/** Rows of the scene. */
const [EDGE, ABOVE, MIDDLE] = [0, 10, 48];

// The bar at row 10 lies about 0.73 to 0.8 from the middle. A share of 0.64 stops short of it, but
// the 0.94 for [20, 200] lets it in, which makes 1.
it.each([
  { model: { [MIDDLE]: [180, 220] }, hasNames: false, uncut: LEAST },
  { model: { [MIDDLE]: [180, 220] }, hasNames: true, uncut: 0.64 },
  { model: { [MIDDLE]: [180, 360] }, hasNames: true, uncut: 0.84 },
  { model: { [MIDDLE]: [0, 220] }, hasNames: true, uncut: 1 },
  { model: { [ABOVE]: [0, 400] }, hasNames: true, uncut: 0.64 },
  { model: { [ABOVE]: [0, 400], [MIDDLE]: [20, 200] }, hasNames: false, uncut: 1 },
  { model: { [EDGE]: [190, 210], [MIDDLE]: [0, 400] }, hasNames: false, sceneShare: 0.5, uncut: 1 },
  {
    model: { [EDGE]: [100, 300], [MIDDLE]: [0, 400] },
    hasNames: false,
    sceneShare: 0.5,
    uncut: 0.5,
  },
])(
  'leaves $uncut of a picture of $model, with names: $hasNames',
  ({ model, hasNames, sceneShare = 1, uncut }) => {
    const scene = createCanvas(400, 100);
    const context = scene.getContext('2d')!;
    for (const [top, [left, right]] of Object.entries(model)) {
      context.fillRect(left, Number(top), right - left, 4);
    }
    document.body.innerHTML = NAMES;
    const least = hasNames ? getNamesShare(document.body.firstElementChild as HTMLElement) : LEAST;
    expect(findUncutShare(scene, sceneShare, least)).toBeCloseTo(uncut, 1);
  },
);
