/*
 * Starts the engine on an 800 by 600 element and expects the ready callback to have run by the
 * time `init` returns, with the canvas 800 wide.
 */
import { Orvex } from './orvex';

it('starts', () => {
  const parent = document.createElement('div');
  parent.style.cssText = 'width:800px;height:600px;position:relative';
  parent.innerHTML = '<canvas id="theCanvas"></canvas><canvas id="annotationCanvas"></canvas>';
  document.body.append(parent);
  let ready = false;
  Orvex.init.init(() => (ready = true));
  expect(ready).toBe(true);
  expect(Orvex.renderer.canvas.width).toBe(800);
});
