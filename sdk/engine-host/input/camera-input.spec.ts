/*
 * Drives the camera with keys, wheel, trackpad and fingers, and checks how far it goes, when it
 * coasts and when the input belongs to something else. Time is pretended: the clock and the
 * animation frames are replaced before the host is made, and run moves both on, frame by frame.
 * Input goes in as DOM events or through the touch helper; results are read from the engine's
 * camera or, for keys, from the camera motion in the store. Only the speed of gestures depends on
 * real time, which is why some tests rest before a finger lifts.
 */
import { ComponentFixture, TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import * as EngineCameraActions from '../../engine-bridge/camera/engine-camera.actions';
import { CameraMotion } from '../../engine-bridge/camera/engine-camera.model';
import { getCameraMotion } from '../../engine-bridge/camera/engine-camera.selectors';
import { EngineCameraState } from '../../engine-bridge/camera/engine-camera.state';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import {
  EngineRect,
  EngineVisibility,
  ScrollCaptureMode,
} from '../../engine-bridge/engine/engine.model';
import { EngineState } from '../../engine-bridge/engine/engine.state';
import { ViewWindow } from '../../shell/elements/ui-elements';
import { touch } from '../../shell/testing/real-input';
import { ToggleWindow } from '../../shell/view/view.actions';
import { ViewState } from '../../shell/view/view.state';
import { StoryChaptersStateDefaults } from '../../story/chapters/story-chapters.model';
import { StoryChaptersState } from '../../story/chapters/story-chapters.state';
import { EngineComponent } from '../engine.component';
import { createHost } from '../host-for-tests';

/**
 * The camera is 80 away on the negative side of z, so coming nearer makes eye.z grow towards 0.
 */
const START = { eye: { x: 0, y: 0, z: -80 }, look: { x: 0, y: 0, z: 0 }, up: { x: 0, y: 1, z: 0 } };

describe('camera input', () => {
  const { camera } = Orvex.renderer;
  let fixture: ComponentFixture<EngineComponent>;
  let element: HTMLElement;
  let now: number;
  /** What waits for the next frame, the engine's own loop included. */
  let callbacks: FrameRequestCallback[];

  beforeEach(() => {
    callbacks = [];
    now = performance.now();
    // Reads the variable at each call, so the clock moves as soon as run changes it.
    vi.spyOn(performance, 'now').mockImplementation(() => now);
    // Replaced before createHost, so that the loop the engine begins there lands in the list too.
    // push returns the new length, which serves as the handle.
    vi.spyOn(window, 'requestAnimationFrame').mockImplementation((run) => callbacks.push(run));
    fixture = createHost([EngineState, EngineCameraState, StoryChaptersState, ViewState]);
    element = fixture.nativeElement;
    const position = new EngineRect(0, 0, 400, 300, EngineVisibility.Shown);
    TestBed.inject(Store).dispatch(new EngineActions.SetEnginePosition(position));
  });

  // Acts, moves the clock on by one frame and then runs what was waiting. A broken number of
  // frames counts up: 0.02 s at 60 Hz is 1.2, so there are two frames, and act is called in both.
  async function run(rate: number, seconds: number, act: () => unknown = () => {}): Promise<void> {
    for (let frame = 0; frame < rate * seconds; frame++) {
      await act();
      now += 1000 / rate;
      // splice empties the list first, so what a callback asks for waits for the next frame
      // instead of running in this one.
      for (const callback of callbacks.splice(0)) callback(now);
    }
  }

  /** A gesture's speed is measured in real time. */
  const rest = () => new Promise((resolve) => setTimeout(resolve, 50));
  // The code doubles as the key unless init names another, since init is spread last.
  const key = (type: string, code: string, init = {}) =>
    window.dispatchEvent(new KeyboardEvent(type, { key: code, code, ...init }));
  const wheel = (deltaY: number, deltaMode = 0) =>
    element.dispatchEvent(new WheelEvent('wheel', { deltaY, deltaMode, cancelable: true }));

  /** As Firefox has it: in lines for who first asks in what, else in pixels. */
  const wheelOfFirefox = () => {
    const event = new WheelEvent('wheel', { cancelable: true });
    // Whichever property is read first settles the mode. deltaMode first gives lines and a deltaY
    // of 6; deltaY first gives pixels and 114, and deltaMode then says pixels as well, because ??=
    // keeps the 0.
    let mode: number | undefined;
    Object.defineProperties(event, {
      deltaMode: { get: () => (mode ??= WheelEvent.DOM_DELTA_LINE) },
      deltaY: { get: () => ((mode ??= WheelEvent.DOM_DELTA_PIXEL) ? 6 : 114) },
    });
    element.dispatchEvent(event);
  };

  /** What each does in a second on a display of that rate. */
  const inputs: Record<string, (rate: number) => Promise<void>> = {
    'held keys': async (rate) => {
      key('keydown', 'w');
      await run(rate, 0.2);
      key('keyup', 'w');
      await run(rate, 0.8);
    },
    'a notch of the wheel': async (rate) => {
      wheel(100);
      await run(rate, 1);
    },
    'a notch of the wheel in Firefox': async (rate) => {
      wheelOfFirefox();
      await run(rate, 1);
    },
    'a trackpad': (rate) => run(rate, 1, () => wheel(60 / rate)),
    'a finger': async (rate) => {
      // 240 pixels a second for half a second: the finger goes from 50 to 170 at each rate, only
      // in steps of another size.
      let x = 50;
      await touch('touchStart', [x, 50]);
      await run(rate, 0.5, () => touch('touchMove', [(x += 240 / rate), 50]));
      await rest();
      await touch('touchEnd');
      await run(rate, 0.5);
    },
  };

  it('leaves upright swipes to the page where it leaves the wheel', () => {
    // The style is read right after the dispatch, so touch-action has to have followed the store
    // by then.
    const claims = [ScrollCaptureMode.DoNotCapture, ScrollCaptureMode.Capture].map((mode) => {
      TestBed.inject(Store).dispatch(new EngineActions.SetScrollMode(mode));
      return getComputedStyle(element.querySelector('canvas')!).touchAction;
    });
    expect(claims).toEqual(['pan-y', 'none']);
  });

  it.each([
    ['held keys', 12.3],
    ['a notch of the wheel', 10.5],
    ['a notch of the wheel in Firefox', 10.5],
    ['a trackpad', 34.5],
    ['a finger', 80],
  ])('%s moves the camera alike on slow and fast displays', async (input, expected) => {
    // 30, 60 and 144 Hz share one expected way, so motion that is counted per frame instead of per
    // second fails here.
    for (const rate of [30, 60, 144]) {
      camera.setLookAt(START);
      await run(rate, 0.1);
      await inputs[input](rate);
      const { x, y, z } = camera.eye;
      const way = Math.hypot(x, y, z + 80);
      // A tenth either way is allowed: for a finger, between 72 and 88.
      expect(Math.abs(way / expected - 1), `at ${rate} Hz`).toBeLessThan(0.1);
    }
  });

  // At 4 Hz a frame takes 250 ms, and the key is down and up again before the first one. The tap
  // has to count all the same. The Cyrillic letter shows that the place of the key decides, not
  // what it types.
  it.each([
    [
      'a tap on a key, of whatever alphabet,',
      () => ['keydown', 'keyup'].forEach((type) => key(type, 'KeyW', { key: 'ц' })),
    ],
    ['a notch of the wheel', () => wheel(100)],
  ])('moves the camera as far for %s where frames take long', async (_, act) => {
    const ways = [];
    for (const rate of [4, 60]) {
      camera.setLookAt(START);
      await run(rate, 0.5);
      act();
      await run(rate, 1);
      ways.push(Math.hypot(camera.eye.y, camera.eye.z + 80));
    }
    // Two cameras that both stood still would prove nothing.
    expect(ways[0]).not.toBe(0);
    expect(ways[0] / ways[1]).toBeCloseTo(1, 1);
  });

  it('zooms the way that the wheel turns, also by less than a line', async () => {
    camera.setLookAt(START);
    // A quarter of a line must not be rounded away to nothing. Downwards is away from the model,
    // so z falls below -80.
    wheel(0.25, WheelEvent.DOM_DELTA_LINE);
    await run(60, 0.5);
    expect(camera.eye.z).toBeLessThan(START.eye.z);
  });

  it('zooms with two fingers on a trackpad, as Safari tells of them, and keeps the page as it is', async () => {
    camera.setLookAt(START);
    // A plain event with a scale put on it, so the test doesn't need a browser that has gesture
    // events. dispatchEvent returns false once a listener has prevented the default.
    const pinch = (type: string, scale: number) =>
      element.dispatchEvent(Object.assign(new Event(type, { cancelable: true }), { scale }));
    const isLeft = [pinch('gesturestart', 1), pinch('gesturechange', 1.1)];
    await run(60, 0.5);
    const near = camera.eye.z;
    expect(near).toBeGreaterThan(START.eye.z);
    // The second gesture counts from 1 again, so 0.9 is a step away from where the first one has
    // led.
    isLeft.push(pinch('gesturestart', 1), pinch('gesturechange', 0.9));
    await run(60, 0.5);
    expect(camera.eye.z).toBeLessThan(near);
    expect(isLeft).not.toContain(true);
  });

  it('keeps what a trackpad still rolls out of the next chapter', async () => {
    const store = TestBed.inject(Store);
    const roll = async () => {
      camera.setLookAt(START);
      await run(60, 0.5, () => wheel(1));
      return camera.eye.z - START.eye.z;
    };
    expect(await roll()).not.toBe(0);
    const next = { ...StoryChaptersStateDefaults, selectedChapter: 'next' };
    // reset swaps the state without an action, so the change of chapter has to be noticed from the
    // state itself.
    store.reset({ ...store.snapshot(), storyChapters: next });
    // Lets the motion of the first roll run out, so that none of it is counted in the second.
    await run(60, 1);
    expect(await roll()).toBe(0);
  });

  it('lets the last key coast, unless Shift is down', () => {
    const press = (...codes: string[]) => codes.forEach((code) => key('keydown', code));
    const motion = () => TestBed.inject(Store).selectSnapshot(getCameraMotion);
    press('w', 'a');
    // The second place in the motion belongs to 'a', the third to 'w', and the sixth, further
    // down, says that the camera coasts.
    expect(motion()).toEqual(new CameraMotion(0, 0.4, 0.4));
    key('keyup', 'a');
    // While another key is still held, the released one stops at once; only the last one coasts.
    expect(motion()).toEqual(new CameraMotion(0, 0, 0.4));
    key('keyup', 'w');
    expect(motion()).toEqual(new CameraMotion(0, 0, 0.4, 0, 0, true));

    const shift = { shiftKey: true };
    key('keydown', 'Shift', shift);
    key('keydown', 'Equal', { key: '+', ...shift });
    expect(motion()).toEqual(new CameraMotion(-1));
    key('keyup', 'Shift');
    // With Shift up, the same key reports '=' where it said '+' when it went down. It must be
    // released all the same, or the -1 would still be there once 'w' is pressed.
    key('keyup', 'Equal', { key: '=' });
    press('w');
    expect(motion()).toEqual(new CameraMotion(0, 0, 0.4));
  });

  it('stops when something that lies on top takes the keyboard, and coasts again after that', () => {
    const motion = () => TestBed.inject(Store).selectSnapshot(getCameraMotion);
    key('keydown', 'w');
    const cover = element.appendChild(document.createElement('div'));
    cover.dataset['ownsKeys'] = '';
    // The repeat of a key that was already held is enough to notice the cover and stop; the new
    // key doesn't start anything either.
    key('keydown', 'w', { repeat: true });
    key('keydown', 'd');
    expect(motion()).toEqual(new CameraMotion());

    cover.remove();
    key('keydown', 'w');
    key('keyup', 'w');
    expect(motion()).toEqual(new CameraMotion(0, 0, 0.4, 0, 0, true));
    key('keydown', 'w');
    // A window without focus isn't told when keys come up, so the motion ends here without
    // coasting.
    window.dispatchEvent(new Event('blur'));
    expect(motion()).toEqual(new CameraMotion());

    key('keydown', 'w');
    key('keydown', 'a');
    // While Meta is held, macOS doesn't report the release of other keys, so they can't be left to
    // count as held.
    key('keydown', 'Meta', { metaKey: true });
    expect(motion()).toEqual(new CameraMotion());
  });

  it('stops when the keys come up while the camera takes no input', () => {
    key('keydown', 'w');
    key('keydown', 'a');
    // A signal input has its new value at once, without change detection, so both releases already
    // find the input disabled.
    fixture.componentRef.setInput('inputEnabled', false);
    key('keyup', 'a');
    key('keyup', 'w');
    expect(TestBed.inject(Store).selectSnapshot(getCameraMotion)).toEqual(new CameraMotion());
  });

  it('coasts no further once the camera is placed', async () => {
    key('keydown', 'w');
    await run(60, 0.1);
    key('keyup', 'w');
    // The key is up and the camera coasts at this moment; placing it has to end that, or the next
    // frames would carry it off again.
    TestBed.inject(Store).dispatch(new EngineCameraActions.SetCamera(START, false));
    await run(60, 0.1);
    expect(camera.getLookAt()).toEqual(START);
  });

  // Keys stay with a menu, and with an element that has prevented their default; a dialog that is
  // marked as leaving them lets them through. The event bubbles, so the inserted element's own
  // handler runs before those further out.
  it.each([
    ['stays where it is', '<i role="menu"></i>', false],
    ['stays where it is', '<i onkeydown="event.preventDefault()"></i>', false],
    ['turns', '<i role="dialog" data-leaves-keys></i>', true],
  ])('%s while the arrow keys go through %s', (_, html, moves) => {
    element.insertAdjacentHTML('beforeend', html);
    const init = { key: 'ArrowDown', bubbles: true, cancelable: true };
    element.lastElementChild!.dispatchEvent(new KeyboardEvent('keydown', init));
    const motion = TestBed.inject(Store).selectSnapshot(getCameraMotion);
    expect(Object.values(motion).some(Boolean)).toBe(moves);
  });

  it('lets the arrow keys scroll texts of its own, but not the page around it', () => {
    const scrolls = (target: Element, altKey = false) => {
      const init = { key: 'ArrowDown', altKey, bubbles: true, cancelable: true };
      // True means that nobody prevented the default, so the browser would scroll.
      return target.dispatchEvent(new KeyboardEvent('keydown', init));
    };
    const press = (target: Element) =>
      target.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
    element.insertAdjacentHTML(
      'beforeend',
      '<div style="height: 9px; overflow: auto"><p style="height: 99px"></p></div>',
    );
    const text = element.querySelector('p')!;
    expect([element, text].map((target) => scrolls(target))).toEqual([false, true]);
    // With nothing focused, keys arrive at the body. The last press then decides whom they are
    // for: first the text, after the next press the engine.
    press(text);
    expect(scrolls(document.body)).toBe(true);
    press(element);
    expect(scrolls(document.body)).toBe(false);
    // With Alt held, the arrow key isn't taken from the browser.
    expect(scrolls(element, true)).toBe(true);
  });

  const addLabel = () => {
    const label = element.querySelector('#container')!.appendChild(document.createElement('p'));
    label.style.cssText = 'position: absolute; inset: 0 auto auto 0; width: 100px; height: 100px';
    // Read back, cssText ends with a semicolon even though the string above has none, so more can
    // be appended. The label covers 0 to 100 both ways: a finger at 50 hits it, one at 150 lands
    // beside it.
    label.style.cssText += 'margin: 0; z-index: 9; touch-action: none';
    return label;
  };

  it('leaves labels to one finger, also after another whose end was never told', async () => {
    const onDown = vi.fn();
    addLabel().addEventListener('pointerdown', onDown);
    // A touch that goes down and never comes up. If it still counted, the next finger would be the
    // second of a pinch and be kept from the label.
    const lost = new PointerEvent('pointerdown', { pointerId: 99, pointerType: 'touch' });
    element.querySelector('canvas')!.dispatchEvent(lost);
    await touch('touchStart', [50, 50]);
    await touch('touchEnd');
    expect(onDown).toHaveBeenCalled();
  });

  it.each([
    ['first', [50, 50], [150, 50]],
    ['second', [150, 50], [50, 50]],
  ] as const)('zooms also where the %s finger lands on a label', async (_, one, other) => {
    addLabel();
    camera.setLookAt(START);
    await touch('touchStart', [...one]);
    await touch('touchStart', [...one], [...other]);
    // Both fingers move apart, the other one four times as fast. After 12 frames way is 48, so 50
    // and 150 have become 38 and 198, and the gap has grown from 100 to 160.
    const step = one[0] < other[0] ? 4 : -4;
    let way = 0;
    await run(60, 0.2, () =>
      touch('touchMove', [one[0] - (way += step) / 4, 50], [other[0] + way, 50]),
    );
    expect(camera.lookDistance).toBeLessThan(75);
    await touch('touchEnd');
  });

  it('stands still under a drawing, also for a finger that began before', async () => {
    const draw = (isOpen: boolean) =>
      TestBed.inject(Store).dispatch(new ToggleWindow(ViewWindow.Whiteboard, isOpen));
    const swipe = async () => {
      const { eye } = camera;
      await run(60, 0.1, () => touch('touchMove', [(x += 5), 50]));
      return camera.eye.x !== eye.x;
    };
    let x = 50;
    await touch('touchStart', [x, 50]);
    const moves = [await swipe()];
    draw(true);
    // The finger is still down from before the drawing opened, so each movement has to ask anew
    // whether the camera may turn.
    moves.push(await swipe());
    await touch('touchEnd');
    draw(false);
    await touch('touchStart', [x, 50]);
    moves.push(await swipe());
    await touch('touchEnd');
    expect(moves).toEqual([true, false, true]);
  });

  it('turns as far for a swipe that a busy page is told at once', async () => {
    const swipe = async (...places: number[]) => {
      camera.setLookAt(START);
      await touch('touchStart', [50, 50]);
      for (const x of places) await run(60, 0.02, () => touch('touchMove', [x, 50]));
      // Without the pause the finger would lift at speed, and the coasting would be added to the
      // way.
      await rest();
      await touch('touchEnd');
      await run(60, 0.1);
      return camera.eye.x;
    };
    // Five steps of 20 pixels against one of 100: the turn must depend on the whole way, not on
    // the number of events.
    const way = await swipe(70, 90, 110, 130, 150);
    expect(Math.abs(way)).toBeGreaterThan(10);
    expect(await swipe(150)).toBeCloseTo(way);
  });

  it('follows each quick pinch, however few movements a busy page is told', async () => {
    const pinch = async (from: number, ...widths: number[]) => {
      await touch('touchStart', [50, 50]);
      await touch('touchStart', [50, 50], [50 + from, 50]);
      for (const width of widths) {
        await run(60, 0.02, () => touch('touchMove', [50, 50], [50 + width, 50]));
      }
      await rest();
      await touch('touchEnd');
      return camera.lookDistance;
    };
    // The gap grows from 50 to 150, once in a single movement. In proportion a third of the
    // distance would remain; the bounds ask for less, between 8 and 16 of the 80.
    for (const widths of [[150], [70, 90, 110, 130, 150]]) {
      camera.setLookAt(START);
      const distance = await pinch(50, ...widths);
      expect(distance / 80).toBeGreaterThan(0.1);
      expect(distance / 80).toBeLessThan(0.2);
    }
    camera.setLookAt(START);
    const near = await pinch(60, 90, 120);
    expect(near).toBeLessThan(0.5 * 80);
    // Starts from where the last pinch ended, without placing the camera. The new fingers are 120
    // apart, and the zoom has to be counted from that gap, not from an earlier one.
    expect(await pinch(120, 60)).toBeGreaterThan(1.4 * near);
  });

  it('zooms and pans with two fingers, and doesn’t jump when one lifts', async () => {
    camera.setLookAt(START);
    await touch('touchStart', [100, 50]);
    await touch('touchStart', [100, 50], [150, 50]);
    let x = 150;
    // The gap grows from 50 to 98 in 12 frames while the first finger rests.
    await run(60, 0.2, () => touch('touchMove', [100, 50], [(x += 4), 50]));
    const pinched = camera.lookDistance;
    expect(pinched).toBeLessThan(60);

    // What was in motion coasts on the way it went.
    await touch('touchEnd', [x, 50, 1]);
    await run(60, 0.5);
    const { eye, lookDistance } = camera;
    expect(lookDistance).toBeLessThanOrEqual(pinched);
    expect(lookDistance).toBeGreaterThan(0.7 * pinched);

    // One pixel is too little to begin a turn with the finger that is left.
    await run(60, 0.1, () => touch('touchMove', [101, 50]));
    expect(camera.eye).toEqual(eye);
    for (const to of [110, 120, 130]) await run(60, 0.02, () => touch('touchMove', [to, 50]));
    const way = Math.hypot(camera.eye.x - eye.x, camera.eye.z - eye.z);
    // In the test of a finger, 120 pixels move the camera by 80 at a distance of 80, which is 60
    // degrees. About 30 pixels are then some 15 degrees, or 0.26 of the distance. A jump to where
    // the lifted finger was, almost 100 pixels away, would go beyond 0.3.
    expect(way / lookDistance).toBeGreaterThan(0.05);
    expect(way / lookDistance).toBeLessThan(0.3);
    await touch('touchEnd');
  });
});
