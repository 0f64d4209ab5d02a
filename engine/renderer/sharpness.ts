import { camera } from './camera';
import { canvas } from './canvas';
import { postprocess } from './postprocess';
import { renderer } from './renderer';

/** Finer points than this only take time, unless the page is enlarged: then the canvas is small in its own pixels. */
const FINEST_DENSITY = 2;
const ENLARGED_CANVAS = 480 * 270;
/** Larger pictures may not fit into a device's memory. */
const MOST_POINTS = 4096 ** 2;
/** The picture moves until so many frames have left it as it is. Slow frames don't count for more. */
const REST = 12;
/** Pictures that change in so many frames in a row move, too. A highlight needs fewer. */
const STEADY_CHANGE = 4;
/** Frames that come sooner after one another, in ms, look smooth. */
const SMOOTH_FRAME = 20;
/** So many slow frames in a row make moving frames coarser. */
const SLOW_FRAMES = 3;
/** So many smooth ones let them try the full density: more after each time that this was too much. */
const FIRST_TRIAL = 20;
const TRIAL_GROWTH = 4;

let lastFrame = -Infinity;
let stillFrames = 0;
let changes = 0;
let movesSharply = false;
/** Frames in a row that speak against the density that moving frames have. */
let contraryFrames = 0;
let smoothFramesToTry = FIRST_TRIAL;

/**
 * How many points are drawn along each pixel of the page: as many as the screen shows. Devices that would take too long
 * for that draw them only while nothing moves.
 */
export const sharpness = {
  /** What the chapter asks for, however long it takes. */
  least: 1,
  /** Kept, since the browser takes long to tell. */
  screenDensity: 1,

  load(): void {
    watchScreen();
  },

  /** Hot: called before each frame is drawn. Fits the drawing buffer to what the picture needs now. */
  fit(): void {
    const isMoving = !camera.rested || stillFrames < REST;
    const density = isMoving && !movesSharply ? sharpness.least : getFullDensity();
    const scene = renderer.getScene();
    if (!scene || density === scene.engine.canvas.resolutionScaling) return;
    scene.setResolutionScaling(density);
    postprocess.updateCanvas();
    // A canvas of a new size is blank.
    renderer.viewportDirty = true;
  },

  /** Hot: called after each frame, with the time when it began. */
  onFrame(now: number, isDrawn: boolean): void {
    changes = isDrawn ? changes + 1 : 0;
    const isMoving = !camera.rested || changes >= STEADY_CHANGE;
    if (isMoving && !stillFrames) judge(now - lastFrame < SMOOTH_FRAME);
    stillFrames = isMoving ? 0 : stillFrames + 1;
    lastFrame = now;
  },
};

function getFullDensity(): number {
  const { least, screenDensity } = sharpness;
  const area = canvas.width * canvas.height;
  const density = area > ENLARGED_CANVAS ? Math.min(screenDensity, FINEST_DENSITY) : screenDensity;
  if (density <= least || density ** 2 * area > MOST_POINTS) return least;
  return renderer.getResolutionScalingSupported() ? density : least;
}

function judge(isSmooth: boolean): void {
  contraryFrames = isSmooth === movesSharply ? 0 : contraryFrames + 1;
  if (contraryFrames < (movesSharply ? SLOW_FRAMES : smoothFramesToTry)) return;
  if (movesSharply) smoothFramesToTry *= TRIAL_GROWTH;
  movesSharply = !movesSharply;
  contraryFrames = 0;
}

/** Windows move from screen to screen, and people enlarge the page. */
function watchScreen(): void {
  sharpness.screenDensity = devicePixelRatio;
  const query = matchMedia(`(resolution: ${devicePixelRatio}dppx)`);
  query.addEventListener('change', watchScreen, { once: true });
}
