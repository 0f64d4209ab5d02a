/*
 * Paints one thin bar on a canvas 400 wide and checks how much of the width it takes up together
 * with the names that can be seen.
 */
import { createCanvas } from './image-utils';
import { getUsedWidth } from './used-width';

const NAMES = `<div style="position: absolute; width: 400px; height: 100px; font: 10px monospace">
  <span style="position: absolute; left: 80px">Aorta</span>
  <span style="position: absolute; left: 0; visibility: hidden">Hidden</span>
  <span style="position: absolute; left: 0; display: none">Folded away</span>
</div>`;

it.each([
  { model: [180, 220], withNames: false, used: 0.14 },
  { model: [180, 220], withNames: true, used: 0.64 },
  { model: [180, 360], withNames: true, used: 0.84 },
  { model: [0, 220], withNames: true, used: 1 },
])('finds a model at $model, with names: $withNames', ({ model: [left, right], ...expected }) => {
  const canvas = createCanvas(400, 100);
  canvas.getContext('2d')!.fillRect(left, 40, right - left, 2);
  document.body.innerHTML = NAMES;
  const names = expected.withNames ? (document.body.firstElementChild as HTMLElement) : null;
  expect(getUsedWidth(canvas, names)).toBeCloseTo(expected.used, 1);
});
