import { Point, Pointer, PointerTrack } from './pointer-track';

export interface Gesture {
  center: Point;
  /** How far the centre has come since the press. */
  deltaX: number;
  deltaY: number;
  /** In pixels per millisecond, at this moment. */
  velocityX: number;
  velocityY: number;
  /** The same over the whole gesture, along the axis on which it went further. */
  overallVelocity: number;
  /** How far the pointers are apart, measured in what it was at first. */
  scale: number;
  /** Nothing more of this gesture will come: the pointers were lifted, or the browser took them over. */
  isFinal: boolean;
  pointers: Pointer[];
  srcEvent: PointerEvent;
}

type Handler = (gesture: Gesture) => void;

/** What is left out is not recognised, and leaves its pointers to the others. */
export interface GestureHandlers {
  /** One pointer, pressed and lifted at one place. Others may be down where nobody wants pinches. */
  singletap?: Handler;
  /** The second of two quick taps. It replaces that tap's `singletap`. */
  doubletap?: Handler;
  /** One pointer, held still for half a second. */
  press?: Handler;
  /** Any number of pointers. */
  panstart?: Handler;
  /** Every movement, the first and the last (`isFinal`) included. */
  pan?: Handler;
  panend?: Handler;
  /** Two pointers or more. Takes over from a pan when the second pointer comes later. */
  pinchstart?: Handler;
  pinchmove?: Handler;
  pinchend?: Handler;
}

const PRESS_TIME = 500; // ms
/** A page that draws more slowly is busy. */
const LONGEST_FRAME = 50; // ms
export const TAP_DISTANCE = 10; // px
/** As long as computers wait for the second click of a double one. */
const DOUBLE_TAP_INTERVAL = 500; // ms
/** Between two clicks at one place. A finger seldom comes down as exactly. */
export const DOUBLE_CLICK_DISTANCE = 20; // px
export const DOUBLE_TAP_DISTANCE = 50; // px
/** Nobody rests a pen so long without any movement: what is silent for longer has left without a word. */
const LONGEST_SILENCE = 10_000; // ms
/** From a pen to what may be its hand: nearly the whole of a tablet. On a large board, others draw further away. */
const HAND_REACH = 800; // px
/** A hand hardly moves before its pen comes. What has gone further draws. */
const LONGEST_SLIP = 100; // px

/**
 * Recognises gestures of mouse, pen and fingers that begin on the element, and follows them wherever they go. A pan
 * begins once the pointers have moved by `panThreshold` pixels. Returns the function that ends this.
 *
 * After a finger's tap browsers still send the element "mousedown" and "click". Whoever minds cancels "touchend".
 */
export function recognizeGestures(
  element: HTMLElement,
  handlers: GestureHandlers,
  { panThreshold = TAP_DISTANCE } = {},
): () => void {
  const canPan = !!(handlers.panstart ?? handlers.pan ?? handlers.panend);
  const canPinch = !!(handlers.pinchstart ?? handlers.pinchmove ?? handlers.pinchend);
  const track = new PointerTrack();
  let active: 'pan' | 'pinch' | null = null;
  /** The ids of the pointers that may still tap. */
  const tapping = new Set<number>();
  /** May still become a press. */
  let pressed: PointerEvent | null = null;
  let lastTap: (Point & { time: number }) | null = null;
  /** Fingers report one after the other. Their gesture is told when all have, so that it never trembles. */
  let reported = new Set<number>();

  function tell(
    type: keyof GestureHandlers,
    srcEvent: PointerEvent,
    isFinal = false,
    { center, pointers } = { center: track.center, pointers: track.placed },
  ): void {
    const handler = handlers[type];
    if (!handler) return;
    const { deltaX, deltaY, scale } = track;
    const { timeStamp } = srcEvent;
    const velocity = track.getVelocity(timeStamp);
    handler({
      center,
      deltaX,
      deltaY,
      velocityX: velocity.x,
      velocityY: velocity.y,
      overallVelocity: track.getOverallVelocity(timeStamp),
      scale,
      isFinal,
      pointers,
      srcEvent,
    });
  }

  function onDown(event: PointerEvent): void {
    if (event.button !== 0) return;
    if (track.pointers.some((pointer) => isHeldBy(pointer, event))) return;
    const over = track.pointers.filter((pointer) => isOver(pointer, event));
    for (const { id } of over) lift(id, event);
    const isFirst = !track.pointers.length;
    if (isFirst) {
      track.start(event.timeStamp);
      listen(window, true);
    } else if (active === 'pan' && canPinch) {
      track.rest(event.timeStamp);
      finish(event);
    }
    track.add(event, Math.min(event.timeStamp, ...over.map(({ since }) => since)));
    reported.clear();
    if (isFirst || !canPinch) tapping.add(event.pointerId);
    else tapping.clear();
    pressed = isFirst ? event : null;
    if (isFirst && handlers.press) awaitPress(event);
  }

  /** Whether the end of the pointer that was there before was never told, or it has to make room. */
  function isOver(pointer: Pointer, event: PointerEvent): boolean {
    const { pointerType, isPrimary, timeStamp } = event;
    if (pointer.type === pointerType) return isPrimary;
    // Two people draw with mouse and finger. They pinch nothing, and a pen comes after the hand that holds it.
    const mayRest = pointer.type === 'touch' && pointer.way < LONGEST_SLIP;
    const isHand = pointerType === 'pen' && mayRest && isInReach(pointer, event);
    return canPinch || isHand || isSilent(pointer, timeStamp);
  }

  /** A busy page hears some frames late that the finger had long moved on, or was lifted: long frames hardly count. */
  function awaitPress(event: PointerEvent, rested = 0, before = performance.now()): void {
    if (event !== pressed) return;
    if (rested < PRESS_TIME) {
      requestAnimationFrame(() => {
        const now = performance.now();
        awaitPress(event, rested + Math.min(now - before, LONGEST_FRAME), now);
      });
    } else {
      tapping.clear();
      tell('press', event);
    }
  }

  function onMove(event: PointerEvent): void {
    if (!track.has(event.pointerId)) return;
    if (isLifted(event)) return onUp(event);
    if (reported.has(event.pointerId)) update(event);
    track.move(event);
    reported.add(event.pointerId);
    if (reported.size === track.pointers.length) update(event);
  }

  function update(event: PointerEvent): void {
    reported = new Set();
    for (const pointer of track.pointers) if (hasLeft(pointer)) tapping.delete(pointer.id);
    const distance = Math.hypot(track.deltaX, track.deltaY);
    if (distance >= TAP_DISTANCE) pressed = null;
    if (active === 'pan') return tell('pan', event);
    if (active === 'pinch') return tell('pinchmove', event);
    if (canPinch && track.pointers.length > 1) {
      active = 'pinch';
      tell('pinchstart', event);
      tell('pinchmove', event);
    } else if (canPan && distance >= panThreshold) {
      active = 'pan';
      pressed = null;
      tell('panstart', event);
      tell('pan', event);
    }
  }

  /** A mouse that has panned was meant to. A finger only trembles that little. */
  function hasLeft({ type, way }: Pointer): boolean {
    return way >= (canPan && type === 'mouse' ? panThreshold : TAP_DISTANCE);
  }

  function onUp(event: PointerEvent): void {
    const pointer = track.pointers.find(({ id }) => id === event.pointerId);
    if (!pointer) return;
    lift(pointer.id, event);
    if (tapping.delete(pointer.id) && event.type === 'pointerup') onTap(event, pointer);
  }

  function lift(pointerId: number, event: PointerEvent): void {
    if (track.pointers.length === 1) return end(event);
    if (reported.size) update(event);
    if (active === 'pinch' && track.pointers.length === 2) finish(event);
    track.remove(pointerId, event.timeStamp);
    reported.clear();
  }

  /** The last pointer has gone. */
  function end(event: PointerEvent): void {
    pressed = null;
    listen(window, false);
    finish(event);
    track.pointers = [];
  }

  function finish(event: PointerEvent): void {
    const ended = active;
    active = null;
    if (ended === 'pan') tell('pan', event, true);
    if (ended) tell(`${ended}end`, event, true);
    track.start(event.timeStamp);
  }

  function onTap(event: PointerEvent, pointer: Pointer): void {
    const { x, y } = pointer;
    const time = event.timeStamp;
    const reach = pointer.type === 'mouse' ? DOUBLE_CLICK_DISTANCE : DOUBLE_TAP_DISTANCE;
    const isDouble =
      !!handlers.doubletap &&
      !!lastTap &&
      time - lastTap.time < DOUBLE_TAP_INTERVAL &&
      Math.hypot(x - lastTap.x, y - lastTap.y) < reach;
    lastTap = isDouble ? null : { x, y, time };
    const tap = { center: { x, y }, pointers: [pointer] };
    tell(isDouble ? 'doubletap' : 'singletap', event, true, tap);
  }

  function listen(target: Window, isOn: boolean): void {
    const change = isOn ? 'addEventListener' : 'removeEventListener';
    target[change]('pointermove', onMove as EventListener, true);
    target[change]('pointerup', onUp as EventListener, true);
    target[change]('pointercancel', onUp as EventListener, true);
  }

  function followZoom(): void {
    element.classList.toggle('takes-touches--enlarged', visualViewport!.scale > 1);
  }

  // No style of its own: with the variable in it, labels would take the browser twice as long to move.
  const wasTaking = element.classList.contains('takes-touches');
  element.classList.add('takes-touches');
  followZoom();
  visualViewport!.addEventListener('resize', followZoom);
  if (canPan) element.addEventListener('dragstart', cancel); // of pictures: it would end the pan
  // `user-select: none` doesn't keep Safari from marking all texts between here and the pointer.
  element.addEventListener('selectstart', cancel);
  element.addEventListener('pointerdown', onDown);

  return () => {
    pressed = null;
    listen(window, false);
    visualViewport!.removeEventListener('resize', followZoom);
    element.removeEventListener('pointerdown', onDown);
    element.removeEventListener('dragstart', cancel);
    element.removeEventListener('selectstart', cancel);
    element.classList.toggle('takes-touches', wasTaking);
  };
}

/** Whether the touch is that of the hand that holds the pen. */
function isHeldBy(pen: Pointer, event: PointerEvent): boolean {
  const isPair = pen.type === 'pen' && event.pointerType === 'touch';
  return isPair && isInReach(pen, event) && !isSilent(pen, event.timeStamp);
}

function isInReach({ x, y }: Pointer, { clientX, clientY }: PointerEvent): boolean {
  return Math.hypot(clientX - x, clientY - y) < HAND_REACH;
}

function isSilent({ time }: Pointer, now: number): boolean {
  return now - time >= LONGEST_SILENCE;
}

/** Fingers always press. A pen in the air reports no button, and one whose own button is held no first one. */
function isLifted({ pointerType, buttons }: PointerEvent): boolean {
  return pointerType === 'mouse' ? !(buttons & 1) : pointerType === 'pen' && !buttons;
}

function cancel(event: Event): void {
  event.preventDefault();
}
