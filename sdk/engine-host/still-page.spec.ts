/*
 * Checks that a resting page costs nothing, and that printing draws without waiting for a frame.
 * Calls to the WebGL context are counted for the engine, and render hooks for Angular. Both counts
 * must stand still while nothing moves and go up once the camera turns.
 */
import { afterEveryRender } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { EngineCameraState } from '../engine-bridge/camera/engine-camera.state';
import * as EngineActions from '../engine-bridge/engine/engine.actions';
import { EngineRect, EngineVisibility } from '../engine-bridge/engine/engine.model';
import { EngineState } from '../engine-bridge/engine/engine.state';
import { createHost } from './host-for-tests';

/** Counts what is called of the canvas's drawing context. */
function countDrawing(): () => number {
  const canvas = Orvex.renderer.getScene().getCanvas() as HTMLCanvasElement;
  const context = canvas.getContext('webgl') as any;
  let calls = 0;
  for (const name in context) {
    const call = typeof context[name] === 'function' && context[name];
    if (call) context[name] = (...args: unknown[]) => (calls++, call.apply(context, args));
  }
  return () => calls;
}

const frames = async (count: number) => {
  while (count--) await new Promise(requestAnimationFrame);
};

it('neither draws nor looks for changes while nothing moves', async () => {
  const fixture = createHost([EngineState, EngineCameraState]);
  const position = new EngineRect(0, 0, 200, 100, EngineVisibility.Shown);
  TestBed.inject(Store).dispatch(new EngineActions.SetEnginePosition(position));
  Orvex.renderer.enableRender();
  const getCalls = countDrawing();
  let renders = 0;
  afterEveryRender({ read: () => renders++ }, { injector: fixture.componentRef.injector });
  // Lets the work of starting up settle, so that the next thirty frames show the page at rest.
  await frames(10);

  const calls = getCalls();
  renders = 0;
  await frames(30);
  expect([getCalls() - calls, renders]).toEqual([0, 0]);

  Orvex.renderer.camera.rotateY(10);
  await frames(3);
  expect(getCalls()).toBeGreaterThan(calls);
  expect(renders).toBeGreaterThan(0);

  // Nor does a frame that nobody has scrolled to, until it is printed as it would be by then
  const drawn = getCalls();
  const { camera } = Orvex.renderer;
  const eye = { x: 1, y: 2, z: -30 };
  camera.fly.flyTo({ eye, look: { x: 0, y: 0, z: 0 } });
  // No frame is awaited after this: the drawing and the end of the flight must both happen within
  // the event.
  window.dispatchEvent(new Event('beforeprint'));
  expect(getCalls()).toBeGreaterThan(drawn);
  expect(camera.eye).toEqual(eye);
  vi.restoreAllMocks();
});
