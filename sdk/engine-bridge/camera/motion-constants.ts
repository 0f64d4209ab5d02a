/** Speeds are per frame of a display that draws 60 of them a second. */
export const FRAME_TIME = 1000 / 60;
/** After a longer pause the camera doesn't catch up. */
export const MAX_FRAMES = 15;

/** Of held keys. With Shift they are slow. */
export const KeyboardMotionStep = {
  Pan: 0.4,
  PanSlow: 0.04,
  Zoom: 5,
  ZoomSlow: 1,
  Rotate: 0.3,
  RotateSlow: 0.03,
};

/** From speeds to what the camera does in a frame. */
export const TickMotionScale = { Rotate: 6, Pan: 1.75, Zoom: 2.5 };

export const GestureMotionScale = {
  Zoom: -6,
  TrackZoom: 0.5,
  Pan: 1.25,
  Rotate: 1.5,
  /** What a frame leaves of a speed. */
  Friction: 0.85,
  /** Slower than this is at rest. */
  FrictionThreshold: 0.002,
};

/** No flight takes longer. One that is broken off never tells. */
export const LONGEST_FLIGHT = 3000; // ms
