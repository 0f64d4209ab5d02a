import { cdp } from 'vitest/browser';

/** Tests put frames of their own in its place. */
const waitForFrame = window.requestAnimationFrame.bind(window);

/** In pixels of the test's window. */
type Point = [x: number, y: number];
/** A finger counts by its place in the list, unless it has a number of its own. */
type Finger = [...Point, id?: number];

/**
 * Real fingers on the page, with everything that the browser makes of them. Tells where each finger is now, or which
 * ones lift: all of them where none is named.
 */
export async function touch(
  type: 'touchStart' | 'touchMove' | 'touchEnd' | 'touchCancel',
  ...fingers: Finger[]
): Promise<void> {
  if (type === 'touchStart') await nextPicture();
  const touchPoints = fingers.map(([x, y, id], index) => ({ ...toPage([x, y]), id: id ?? index }));
  await send('Input.dispatchTouchEvent', { type, touchPoints });
  // On busy machines the browser says so before the page has heard of the touch.
  await new Promise(waitForFrame);
}

/** The real mouse, with one button. A second quick click at one place has the count 2. */
export function mouse(
  type: 'mousePressed' | 'mouseMoved' | 'mouseReleased',
  point: Point,
  button: 'none' | 'left' | 'right' = 'left',
  clickCount = 1,
): Promise<void> {
  const buttons = { none: 0, left: 1, right: 2 }[button];
  const pressed = type === 'mouseReleased' ? 0 : buttons;
  const event = { type, ...toPage(point), button, buttons: pressed, clickCount };
  return send('Input.dispatchMouseEvent', event);
}

/**
 * A real key that does nothing. From then on the browser rings what is focused, whatever other tests have pressed in the
 * same window.
 */
export async function pressKey(): Promise<void> {
  window.focus();
  for (const type of ['rawKeyDown', 'keyUp']) {
    await send('Input.dispatchKeyEvent', {
      type,
      key: 'F24',
      code: 'F24',
      windowsVirtualKeyCode: 135,
    });
  }
}

/** A browser tells only listeners of touches that its last picture knows of, which comes late on busy machines. */
async function nextPicture(): Promise<void> {
  for (let frame = 0; frame < 5; frame++) await new Promise(waitForFrame);
}

/** Specs run in a frame of the page, which may be scaled. */
function toPage([x, y]: Point): { x: number; y: number } {
  const frame = window.frameElement!.getBoundingClientRect();
  const scale = frame.width / innerWidth;
  return { x: frame.x + x * scale, y: frame.y + y * scale };
}

function send(command: string, options: object): Promise<void> {
  return (cdp() as any).send(command, options);
}
