/*
 * Feeds pointer input to recognizeGestures on a square of 200 pixels and checks which gestures are
 * told, in what order and with what numbers. Some tests go through the touch and mouse helpers,
 * others dispatch PointerEvents themselves, where ids, types, buttons and times can be chosen
 * freely. Either way, start collects what the handlers get in one list, which the tests then
 * compare.
 */
import { mouse, touch } from '../testing/real-input';
import { Gesture, GestureHandlers, recognizeGestures } from './gestures';

const TYPES = ['singletap', 'doubletap', 'press', 'panstart', 'pan', 'panend'] as const;
/**
 * Kept apart, since asking for pinches changes what a second finger does to taps and pans.
 */
const PINCH_TYPES = ['pinchstart', 'pinchmove', 'pinchend'] as const;

describe('recognizeGestures', () => {
  let element: HTMLElement;
  let gestures: (Gesture & { type: string })[];
  let stop = () => {};

  beforeEach(() => {
    element = document.body.appendChild(document.createElement('div'));
    // In the corner of the window, client coordinates are also places in the element, and an x
    // beyond 200 lies outside.
    element.style.cssText = 'position: fixed; left: 0; top: 0; width: 200px; height: 200px';
  });

  afterEach(() => {
    stop();
    element.remove();
  });

  // Only the types named get a handler, so others leave no trace in the list. Each entry is a
  // shallow copy with the name of its handler.
  function start(types: readonly (keyof GestureHandlers)[], panThreshold?: number): void {
    gestures = [];
    const handlers = types.map((type) => [
      type,
      (gesture: Gesture) => gestures.push({ ...gesture, type }),
    ]);
    stop = recognizeGestures(element, Object.fromEntries(handlers), { panThreshold });
  }

  const types = () => gestures.map(({ type }) => type);

  // What init leaves out has the defaults of PointerEvent: id 0, no pointer type, not primary. The
  // event goes to the element even if clientX lies outside it.
  const send = (type: string, clientX: number, init?: PointerEventInit) =>
    element.dispatchEvent(new PointerEvent(type, { clientX, bubbles: true, ...init }));

  it('takes a finger that trembles for a tap', async () => {
    start(TYPES, 3);
    await touch('touchStart', [50, 50]);
    await touch('touchMove', [54, 50]);
    await touch('touchEnd');
    // Four pixels pass the threshold of 3, so a whole pan is told, and the tap still follows it.
    expect(types()).toEqual(['panstart', 'pan', 'pan', 'panend', 'singletap']);
    expect(gestures.at(-1)!.center.x).toBeCloseTo(54, 0);
  });

  it.each([
    ['mouse', [50, 60, 60, 90]],
    ['touch', [50, 90, 90, 150]],
  ])('tells the second of two quick taps at one place: %s', (pointerType, places) => {
    start(TYPES);
    for (const x of places) {
      send('pointerdown', x, { pointerType });
      send('pointerup', x, { pointerType });
    }
    // The second tap is 10 pixels off with the mouse, 40 with touch, and completes a pair. The
    // third is at the same place, but that pair is used up. The fourth is 30 or 60 pixels from it,
    // too far for a new one.
    expect(types()).toEqual(['singletap', 'doubletap', 'singletap', 'singletap']);
  });

  it('turns the pan of a finger into a pinch when a second one comes', async () => {
    start([...TYPES, ...PINCH_TYPES]);
    await touch('touchStart', [50, 50]);
    await touch('touchMove', [90, 50]);
    await touch('touchStart', [90, 50], [110, 50]);
    await touch('touchMove', [80, 50], [120, 50]);
    await touch('touchMove', [80, 80], [120, 80]);
    await touch('touchEnd');
    const pinches = ['pinchstart', 'pinchmove', 'pinchmove', 'pinchend'];
    expect(types()).toEqual(['panstart', 'pan', 'pan', 'panend', ...pinches]);

    const [, , lastPan, , , , pinch] = gestures;
    // The second finger ends the pan at 90 - 50 = 40, before the pinch starts.
    expect(lastPan).toMatchObject({ isFinal: true, velocityX: 0 });
    expect(lastPan.deltaX).toBeCloseTo(40, 0);
    // The fingers go from 20 to 40 pixels apart, which makes 2. Their middle stays at x = 100 and
    // moves from y = 50 to 80.
    expect(pinch.scale).toBeCloseTo(2, 1);
    expect(pinch.deltaX).toBeCloseTo(0, 0);
    expect(pinch.deltaY).toBeCloseTo(30, 0);
    expect(pinch.pointers).toHaveLength(2);
  });

  it('goes on with a pan where more fingers come and nobody wants pinches', async () => {
    start(['pan']);
    await touch('touchStart', [50, 50]);
    await touch('touchMove', [70, 50]);
    await touch('touchStart', [70, 50], [150, 50]);
    await touch('touchMove', [80, 50], [160, 50]);
    await touch('touchCancel');
    const distances = gestures.map(({ deltaX }) => Math.round(deltaX));
    expect(distances[0]).toBe(20);
    // 20 by one finger and 10 by both. That the second one shifts the middle from 70 to 110 adds
    // nothing.
    expect(distances.at(-1)).toBe(30);
    expect(gestures.filter(({ isFinal }) => isFinal)).toHaveLength(1);
  });

  it('takes a turn of the window for no movement', () => {
    start(['pan']);
    const resting = { pointerId: 2 };
    send('pointerdown', 10);
    send('pointerdown', 20, resting);
    send('pointermove', 50);
    // After the width changes, the first move of a pointer becomes its new start, so the jump from
    // 50 to 700 is no distance.
    vi.spyOn(window, 'innerWidth', 'get').mockReturnValue(1180);
    send('pointermove', 700);
    send('pointermove', 720);
    send('pointermove', 740);
    // Two pointers share the movement: 40 by one of them counts as 20. The jump adds nothing, and
    // 20 more pixels make 30. The move to 740 isn't told yet.
    expect(gestures.map(({ deltaX }) => deltaX)).toEqual([20, 20, 30]);
    expect(gestures.at(-1)!.pointers).toMatchObject([{ start: { x: 700 }, x: 720 }]);
    send('pointermove', 300, resting);
    // The move to 740 has added its 10, while the resting pointer's jump from 20 to 300 adds
    // nothing.
    expect(gestures.at(-1)!.deltaX).toBe(40);
    expect(gestures.at(-1)!.pointers).toMatchObject([{ x: 740 }, { start: { x: 300 }, x: 300 }]);
  });

  it.each([
    ['each of several fingers', [], [150, 50]],
    ['none of fingers that may pinch', PINCH_TYPES, []],
  ])('tells a tap of %s', async (_, others, places) => {
    start(['singletap', ...others]);
    await touch('touchStart', [50, 50]);
    await touch('touchStart', [50, 50], [150, 50]);
    // Lifts the second finger first, hence 150 before 50.
    await touch('touchEnd', [150, 50, 1]);
    await touch('touchEnd');
    expect(gestures.map(({ center }) => Math.round(center.x))).toEqual(places);
  });

  it('follows the mouse out of the element, with its first button only', async () => {
    start(['singletap', 'panstart', 'pan', 'panend'], 3);
    await mouse('mousePressed', [190, 50], 'right');
    await mouse('mouseMoved', [150, 50], 'right');
    await mouse('mouseReleased', [150, 50], 'right');
    expect(types()).toEqual([]);

    await mouse('mousePressed', [190, 50]);
    await mouse('mouseMoved', [192, 50]);
    expect(types()).toEqual([]);
    await mouse('mouseMoved', [196, 50]);
    await mouse('mouseMoved', [260, 50]);
    await mouse('mouseReleased', [260, 50]);
    expect(types()).toEqual(['panstart', 'pan', 'pan', 'pan', 'panend']);
    // Counted from the press at 190, not from where the threshold was passed, and on beyond the
    // element's edge at 200.
    expect(gestures.at(-1)!.deltaX).toBeCloseTo(70, 0);
    expect(gestures[2].velocityX).toBeGreaterThan(0);

    stop();
    await mouse('mousePressed', [50, 50]);
    await mouse('mouseReleased', [50, 50]);
    expect(types()).toHaveLength(5);
  });

  it('marks no text while the mouse pans, whatever the browser lets one mark there', async () => {
    element.textContent = 'Left ventricle';
    // Without this, the drag might mark nothing anyway, and the test would prove little.
    element.style.userSelect = 'text';
    start(TYPES);
    await mouse('mousePressed', [5, 10]);
    await mouse('mouseMoved', [60, 10]);
    await mouse('mouseReleased', [60, 10]);
    expect(types()).toContain('panend');
    expect(getSelection()!.toString()).toBe('');
  });

  it('leaves two fingers to the browser while the page is enlarged', () => {
    start(['singletap']);
    const zoom = vi.spyOn(visualViewport!, 'scale', 'get');
    const touchActions = [2, 1].map((scale) => {
      zoom.mockReturnValue(scale);
      // A mocked scale sets off no event of its own.
      visualViewport!.dispatchEvent(new Event('resize'));
      return getComputedStyle(element).touchAction;
    });
    expect(touchActions).toEqual(['pinch-zoom', 'none']);
  });

  it('follows the tip of the pen, not its button nor the hand that holds it', () => {
    start(['pan']);
    const pen = { pointerId: 1, pointerType: 'pen', isPrimary: true, buttons: 1 };
    const palm = { pointerId: 2, pointerType: 'touch', isPrimary: true };
    send('pointerdown', 10, { ...pen, button: 2 });
    send('pointermove', 40, pen);
    send('pointerdown', 150, palm);
    send('pointerdown', 50, pen);
    send('pointermove', 70, pen);
    send('pointermove', 190, palm);
    send('pointerup', 190, palm);
    send('pointerdown', 150, palm);
    send('pointermove', 90, pen);
    // 70 - 50 and 90 - 50: the press with button 2 and the palm's moves leave no trace.
    expect(gestures.map(({ deltaX }) => deltaX)).toEqual([20, 40]);
  });

  it('ends the gesture of a pen whose end was never told, but not of one that rests', () => {
    start(['pan', 'panend']);
    const pen = { pointerId: 1, pointerType: 'pen', isPrimary: true, buttons: 1 };
    const finger = { pointerId: 2, pointerType: 'touch', isPrimary: true };
    const swipe = () => {
      send('pointerdown', 100, finger);
      send('pointermove', 150, finger);
      send('pointerup', 150, finger);
    };
    // A script can't choose the time of an event it creates, so the getter is mocked to let
    // seconds pass.
    const clock = vi.spyOn(Event.prototype, 'timeStamp', 'get').mockReturnValue(0);
    send('pointerdown', 10, pen);
    clock.mockReturnValue(8000);
    swipe();
    send('pointermove', 40, { ...pen, buttons: 2 });
    clock.mockReturnValue(16000);
    swipe();
    expect(types()).toEqual(['pan']);
    // The pen was last heard at 8000. Eight seconds of silence passed for rest, but after 22 the
    // finger ends the pen's pan and then makes its own.
    clock.mockReturnValue(30000);
    swipe();
    expect(types().slice(1)).toEqual(['pan', 'panend', 'pan', 'pan', 'panend']);
    expect(gestures.at(-1)!.deltaX).toBe(50);

    gestures = [];
    send('pointerdown', 10, pen);
    send('pointermove', 40, pen);
    send('pointermove', 90, { ...pen, buttons: 0 }); // in the air
    swipe();
    // Three entries for the pen at 40 - 10, then three for the finger at 150 - 100. The move in
    // the air to 90 adds no distance.
    expect(gestures.map(({ deltaX }) => deltaX)).toEqual([30, 30, 30, 50, 50, 50]);
    clock.mockRestore();
  });

  // Touch and pen are kept far apart here, since a touch near a pen may be taken for the hand that
  // holds it.
  it.each([
    ['mouse', 'touch', 100],
    ['touch', 'mouse', 100],
    ['mouse', 'pen', 100],
    ['touch', 'pen', 900],
    ['pen', 'touch', 900],
  ])('follows a %s on when a %s draws at %i, unless it left without a word', (one, other, x) => {
    start(['pan', 'panend']);
    const [first, second] = [one, other].map((pointerType, pointerId) => {
      return { pointerId, pointerType, isPrimary: true, buttons: 1 };
    });
    const swipe = () => {
      send('pointerdown', x, second);
      send('pointermove', x + 50, second);
      send('pointerup', x + 50, second);
    };
    const clock = vi.spyOn(Event.prototype, 'timeStamp', 'get').mockReturnValue(0);
    send('pointerdown', 10, first);
    swipe();
    swipe();
    send('pointermove', 60, first);
    expect(types()).not.toContain('panend');
    expect(gestures.at(-1)!.pointers).toMatchObject([{ start: { x: 10 }, x: 60 }]);
    // While both are down, they count together, like two fingers.
    expect(gestures[0].pointers).toMatchObject([{ x: 10 }, { start: { x }, x: x + 50 }]);

    // After 20 seconds without a word from the first pointer, only the second is left in the
    // gesture.
    clock.mockReturnValue(20_000);
    swipe();
    expect(gestures.at(-1)!.pointers).toMatchObject([{ start: { x }, x: x + 50 }]);
    clock.mockRestore();
  });

  it.each([
    ['lets go of a hand that has slipped', [60], ['pen']],
    ['follows a finger on that has drawn a line', [160], ['touch', 'pen']],
    ['follows a finger on that draws a circle', [160, 20], ['touch', 'pen']],
  ])('%s when a pen comes near', (_, places, expected) => {
    start(['pan']);
    const finger = { pointerId: 1, pointerType: 'touch', isPrimary: true };
    const pen = { pointerId: 2, pointerType: 'pen', isPrimary: true, buttons: 1 };
    send('pointerdown', 10, finger);
    // What counts is how far the finger has been, not where it is: 50 pixels from its start are a
    // slip, 150 a line. The circle ends 10 pixels from its start but has been 150 away.
    for (const x of places) send('pointermove', x, finger);
    send('pointerdown', 300, pen);
    send('pointermove', 330, pen);
    send('pointermove', 200, finger);
    expect(gestures.at(-1)!.pointers.map(({ type }) => type)).toEqual(expected);
  });

  it('tells a press that is held, which is no tap', () => {
    vi.useFakeTimers();
    start(TYPES);
    send('pointerdown', 50);
    vi.advanceTimersByTime(520);
    send('pointerup', 50);
    expect(types()).toEqual(['press']);

    send('pointerdown', 50);
    // Moving 40 pixels before the time is up makes this a pan, so the same wait brings no press.
    send('pointermove', 90);
    vi.advanceTimersByTime(520);
    expect(types()).toEqual(['press', 'panstart', 'pan']);
  });

  it.each([
    ['a tap', 50, ['singletap']],
    ['a swipe', 90, ['panstart', 'pan', 'pan', 'panend']],
  ])('takes %s for what it is when a busy page hears of it late', (_, end, expected) => {
    vi.useFakeTimers();
    // Frames come only every 200 milliseconds, as on a page too busy to draw.
    const draw = (frame: FrameRequestCallback) => window.setTimeout(frame, 200);
    vi.spyOn(window, 'requestAnimationFrame').mockImplementation(draw);
    start(TYPES);
    send('pointerdown', 50);
    // Far longer than the 520 milliseconds that made a press above. With frames this slow, none
    // may be told, as the pointer's next event may just be late.
    vi.advanceTimersByTime(1000);
    if (end !== 50) send('pointermove', end);
    send('pointerup', end);
    vi.runAllTimers();
    expect(types()).toEqual(expected);
  });
});
