/*
 * Owns the engine's scene and runs the loop around it. A frame fires frameStart, hands over
 * changed fog and viewport, fires tick and updates the parts of the engine in a fixed order. If
 * rendering is enabled it then settles the canvas size and draws, and it ends with frameEnd.
 * Property callbacks only store values and set a flag, which the next processed frame picks up.
 * Pauses, the tick divider and the throttle decide whether a frame is processed at all. init has
 * to run before the methods that use the scene, as these don't check for it.
 */
import { mat4, vec3, vec4, type vec2 } from 'gl-matrix';
import { Plexora } from '../../render/plexora';
import type { Node, RenderOptions, Scene } from '../../render/types';
import { events } from '../core/events';
import { log } from '../core/log';
import { math } from '../core/math';
import { namespace } from '../core/namespace';
import { properties } from '../core/properties';
import { draw } from '../painting/draw';
import { markers } from '../scene/markers';
import { scene as objects } from '../scene/scene';
import { timeline } from '../timeline/timeline';
import type { Point } from '../types';
import { camera } from './camera';
import { canvas } from './canvas';
import { clip } from './clip';
import { graph } from './graph';
import { lights } from './lights';
import { postprocess } from './postprocess';
import { finishResize } from './resize';
import { sharpness } from './sharpness';

export interface PerspectiveProjection {
  type: 'perspective';
  fov: number;
  aspect: number;
  near: number;
  far: number;
  pointScale: number;
  pan: Point;
}

const MAX_POINT_SIZE = 255;
/**
 * After so many drawn frames the throttle looks at their mean time, and sets in if it is above
 * SLOW_FRAME.
 */
const THROTTLE_WINDOW = 100;
const SLOW_FRAME = 14;
/** In ms. What takes longer, as the first frame of a story does, says nothing of the frames that follow. */
const LONGEST_FRAME = 50;
const TASK_POLL_PERIOD = 200;

const { ALPHA, IMPROVED_ALPHA, ADD_ALPHA, ALPHA_TO_COVERAGE, WEIGHTED_OIT } =
  Plexora.TRANSPARENCY_FLAGS;
const TRANSPARENCY_MODES: Record<string, number> = {
  alpha: ALPHA,
  improvedAlpha: IMPROVED_ALPHA,
  addAlpha: ADD_ALPHA,
  alphaToCoverage: ALPHA_TO_COVERAGE,
  weightedOIT: WEIGHTED_OIT,
};

const fog = {
  enabled: false,
  mode: Plexora.DISPLAY_FLAGS.FOG_LINEAR,
  start: 0,
  end: 1000,
  min: 0,
  max: 1,
  density: 0.01,
  color: [1, 1, 1] as ArrayLike<number>,
};
/** Handing the fog to the scene also has it drawn anew, which is all that some want who set this. */
let isFogDirty = false;

let scene: Scene | null = null;
let isRenderEnabled = false;
let isPaused = false;
let tickCount = 0;
let ticksPerRender = 1;
let skippedTicks = 0;
let renderTimeSum = 0;
let renderTimeCount = 0;

// Refilled every frame: listeners copy what they keep.
const frameStartEvent = { frameStart: 0, lastFrameStart: 0 };
const tickEvent = { timeStarted: 0, timeLast: 0, timeNow: 0, tick: 0 };
const frameEndEvent = { frameStart: 0, frameEnd: 0, lastFrameEnd: 0 };

// Scratch
const clipPoint = vec4.create();
const viewPoint = vec3.create();
const inverse = mat4.create();
const rayOrigin = vec3.create();
const rayDirection = vec3.create();
const lookDirection = vec3.create();

let isScalingSupported: boolean | undefined;

/** Draws the engine's one scene, frame after frame. */
export const renderer = {
  highlightColor: new Float32Array([1.5, 1.5, 0.5]) as ArrayLike<number>,
  xrayBGColor: new Float32Array([0.2, 0.2, 0.3]),
  /** Whether only every second frame is processed, since drawing takes long. */
  frameRateThrottled: false,
  testContextLoss: false,
  /** Set by whoever changes the size of the canvas. */
  viewportDirty: true,
  lastFrameStats: { cpuTime: 0 },
  _pauses: 0,
  __checkLoaded: null as ReturnType<typeof setInterval> | null,

  load(): void {
    // One property for each field, with the value above as its default. The callbacks only store
    // and mark, so many changes between two frames reach the scene as one.
    for (const name of Object.keys(fog) as (keyof typeof fog)[]) {
      properties.subscribe({
        propId: `fog.${name}`,
        value: fog[name],
        callback: (value) => {
          (fog as Record<string, unknown>)[name] = value;
          isFogDirty = true;
        },
      });
    }
    properties.subscribe({
      propId: 'highlight.color',
      value: renderer.highlightColor,
      callback: (color: ArrayLike<number>) => {
        renderer.highlightColor = color;
        isFogDirty = true;
      },
    });
  },

  /** Creates the scene and starts the loop, which never ends. */
  init(): void {
    if (Plexora.WEBGL_INFO.SOFTWARE_RENDERER) {
      const advice = 'Expect substantially reduced rendering performance.';
      log.error(`This browser is using a software renderer for WebGL. ${advice}`);
    }
    tickEvent.timeStarted = Date.now();
    tickEvent.timeNow = tickEvent.timeStarted;
    scene = graph.init();
    // Without a scene nothing else is set up and the loop doesn't start.
    if (!scene) return;
    Plexora.setMaxPointSize(MAX_POINT_SIZE);
    postprocess.init(scene);
    canvas.init();
    lights.init();
    const [r, g, b] = renderer.xrayBGColor;
    renderer.setXrayBGColor(r, g, b);
    requestAnimationFrame(onAnimationFrame);
  },

  /** For whoever can't wait for the next frame, which may only come once the story has loaded. */
  fitCanvas(): void {
    // In this order, since a finished resize can mark the viewport that the next call fits.
    finishResize();
    fitViewport();
  },

  /** Brings the engine up to date without drawing. */
  prepareFrame(): void {
    // The order matters: a part sees what those before it have set in the same frame. The cull
    // event comes after all of them, so its listeners find the finished state and can still act
    // before objects are culled.
    timeline.onFrame();
    draw.onFrame();
    lights.onFrame();
    clip.onFrame();
    camera.onFrame();
    objects.onFrame();
    markers.onFrame();
    events.fire('cull', tickEvent);
    objects.cull();
  },

  pushPause(): void {
    // Pauses are counted, so that several callers can pause independently of each other.
    renderer._pauses++;
    isPaused = true;
  },

  /** The last one draws at once. */
  popPause(): void {
    // Returns if there is no pause to end, or if another one remains. With two pauses the first
    // call goes from 2 to 1 and returns, the second reaches 0 and goes on.
    if (!renderer._pauses || --renderer._pauses) return;
    isPaused = false;
    // Drawn directly, as the loop only draws while rendering is enabled.
    scene?.render();
  },

  pauseCompilation(): void {
    scene!.pauseCompilation();
  },
  resumeCompilation(): void {
    scene!.resumeCompilation();
  },

  setTicksPerRender(ticks: number): void {
    ticksPerRender = ticks;
    // Starts the count anew, so the next processed frame is exactly this number of frames away.
    skippedTicks = 0;
  },

  resetFrameThrottling(): void {
    // Without the throttle, a rate that somebody chose through setTicksPerRender stays as it is.
    if (!renderer.frameRateThrottled) return;
    renderer.setTicksPerRender(1);
    renderer.frameRateThrottled = false;
  },

  setTransparencyMode(mode: string): void {
    // Own names only, so that an inherited one such as constructor isn't passed on as a mode.
    if (!Object.hasOwn(TRANSPARENCY_MODES, mode)) {
      return log.error(`Unrecognized transparency mode: ${mode}`);
    }
    scene!.setTransparencyMode(TRANSPARENCY_MODES[mode]);
    // Effects are off only in this mode. Any other brings them back with the entries they had, or
    // with those parsed in the meantime.
    if (mode === 'alphaToCoverage') postprocess.disable();
    else postprocess.enable();
  },

  setDepthSort(depthSort: boolean): void {
    scene!.setDepthSort(depthSort);
  },

  /** Calls back when the scene has nothing left to do. */
  onTasksComplete(done: () => void): void {
    // Only reported: the wait below starts all the same, as the pause may still end.
    if (renderer._pauses > 0) {
      log.error(
        'Orvex.renderer.onTaskComplete',
        'Renderer deadlock: Orvex.renderer.pushPause has paused renderer. Renderer needs to be unpaused in order to complete pending tasks.',
      );
    }
    const isDone = () => scene!.getStatus().numTasks === 0;
    if (isDone()) return done();
    // The interval doubles as the mark of a wait in progress. A scene with nothing to do has
    // already been answered above, even if another wait is open.
    if (renderer.__checkLoaded) {
      throw new Error('Orvex.renderer.onTasksComplete: already blocking');
    }
    renderer.__checkLoaded = setInterval(() => {
      if (!isDone()) return;
      // Cleared before the callback runs, so that the callback can itself start a new wait.
      clearInterval(renderer.__checkLoaded!);
      renderer.__checkLoaded = null;
      done();
    }, TASK_POLL_PERIOD);
  },

  canIRender(): boolean {
    return isRenderEnabled;
  },
  enableRender(): void {
    isRenderEnabled = true;
  },
  disableRender(): void {
    isRenderEnabled = false;
  },

  compile(): void {
    scene!.compile();
  },

  /** Draws now, whatever stands against it. The picture can be copied when this returns. */
  forceRenderFrame(options: RenderOptions = {}): void {
    // Set on the caller's own object, if there is one. The call goes straight to the scene, past
    // the pause and the render switch.
    options.force = true;
    scene!.render(options);
  },

  getScene(): Scene {
    return scene!;
  },
  getLibraryRoot(): Scene {
    return scene!;
  },
  getNode(id: string): Node | undefined {
    return scene!.findNode(id);
  },
  nodeExists(id: string): boolean {
    return !!renderer.getNode(id);
  },
  loseContext(): void {
    scene!.loseWebGLContext();
  },
  getViewMat(): mat4 {
    return scene!.getViewMatrix() as mat4;
  },
  getProjMat(): mat4 {
    return scene!.getProjectionMatrix() as mat4;
  },
  checkWebGLExtension(name: string): boolean {
    return Plexora.checkExtension(name);
  },

  setXrayBGColor(r: number, g: number, b: number): void {
    renderer.xrayBGColor.set([r, g, b]);
    scene!.setXrayColor(r, g, b);
  },

  updateDisplayForBG(): void {
    isFogDirty = true;
  },

  /** Pixels count from the top left. */
  viewPositionToCanvas(point: vec3, out: vec2): vec2 {
    // Division by w leaves -1 to 1 across the canvas. On 400 by 200 pixels, 0.5 in both directions
    // gives x = 0.5 * 400 * 1.5 = 300 and y = 0.5 * 200 * 0.5 = 50. The sign of w isn't looked at,
    // so a point behind a perspective camera gets a position too.
    vec4.set(clipPoint, point[0], point[1], point[2], 1);
    vec4.transformMat4(clipPoint, clipPoint, renderer.getProjMat());
    out[0] = 0.5 * canvas.width * (1 + clipPoint[0] / clipPoint[3]);
    out[1] = 0.5 * canvas.height * (1 - clipPoint[1] / clipPoint[3]);
    return out;
  },

  worldPositionToCanvas(point: vec3, out: vec2): vec2 {
    vec3.transformMat4(viewPoint, point, renderer.getViewMat());
    return renderer.viewPositionToCanvas(viewPoint, out);
  },

  canvasPositionToWorldRay(x: number, y: number, origin: vec3, direction: vec3): void {
    math.vec3ObjToArray(camera.eye, origin);
    // Undoes viewPositionToCanvas: on a canvas 400 wide, x = 300 becomes 0.5 again. The depth of
    // 0.5 just picks one point on the ray, which goes back through projection and view. The line
    // to it from the eye is the direction.
    vec3.set(direction, (2 * x) / canvas.width - 1, 1 - (2 * y) / canvas.height, 0.5);
    // The scratch matrix is used up here before the next line fills it again.
    vec3.transformMat4(direction, direction, mat4.invert(inverse, renderer.getProjMat())!);
    vec3.transformMat4(direction, direction, mat4.invert(inverse, renderer.getViewMat())!);
    vec3.normalize(direction, vec3.subtract(direction, direction, origin));
  },

  /** How large a circle on the canvas is in the world, as far away as the point. */
  canvasCircleToWorldSphereRadius(x: number, y: number, radius: number, point: vec3): number {
    // Follows the ray through the lowest pixel of the circle to the plane that faces the camera at
    // the point's depth, and measures from there to the point. The result is the radius only if
    // the point appears at x, y.
    renderer.canvasPositionToWorldRay(x, y + radius, rayOrigin, rayDirection);
    camera.getLookDir(lookDirection);
    const slope = vec3.dot(lookDirection, rayDirection);
    // A ray that runs across the view or against it doesn't meet that plane in front of the
    // camera, and the division below would blow up.
    if (slope <= 0.001) return 0;
    const depth = vec3.dot(point, lookDirection) - vec3.dot(rayOrigin, lookDirection);
    // The depth is measured along the view, the ray runs at a slant: for a depth of 10 and a slope
    // of 0.8 it is 12.5 long.
    vec3.scaleAndAdd(rayOrigin, rayOrigin, rayDirection, depth / slope);
    return vec3.distance(rayOrigin, point);
  },

  /** The drawing buffer can be larger than the canvas only where style sheets fix the canvas's size. */
  getResolutionScalingSupported(): boolean {
    // Goes through every style sheet once and keeps the answer, so sheets added later don't change
    // it.
    isScalingSupported ??= hasFixedSize(scene!.getCanvas());
    return isScalingSupported;
  },

  /** Asks for so many points along each pixel at least: screens that show more get more. */
  setResolutionScaling(factor: number): void {
    // A factor of 0.5 is taken as 1.
    sharpness.least = Math.max(factor, 1);
    sharpness.fit();
  },
};

/** Hot: everything in here runs once a frame. */
function onAnimationFrame(): void {
  // Asked for first, so that an error further down costs one frame and not the loop.
  requestAnimationFrame(onAnimationFrame);
  // With two ticks per render the counter reaches 1 and the frame is skipped, then 2 and it is
  // processed. During a pause it stands still.
  if (isPaused || ++skippedTicks < ticksPerRender) return;
  skippedTicks = 0;
  const { timer } = namespace;
  const start = timer.now();

  frameStartEvent.frameStart = start;
  events.fire('frameStart', frameStartEvent);
  // Set after the event, so that listeners have found the start of the frame before. The end of
  // the frame works the same way.
  frameStartEvent.lastFrameStart = start;

  if (isFogDirty) pushFog();
  fitViewport();

  tickEvent.timeLast = tickEvent.timeNow;
  tickEvent.timeNow = timer.now();
  tickEvent.tick = tickCount++;
  events.fire('tick', tickEvent);

  renderer.prepareFrame();
  if (isRenderEnabled) {
    // A resize that could wait is taken in only now that drawing follows. It and sharpness can
    // both change the drawing buffer, so the viewport is fitted a second time, or the picture
    // would be drawn for the old size.
    finishResize();
    sharpness.fit();
    fitViewport();
    const isDrawn = scene!.render();
    sharpness.onFrame(start, isDrawn);
    // Once the throttle has set in nothing more is measured, so it doesn't lift by itself.
    if (isDrawn && !renderer.frameRateThrottled) throttle();
  }

  frameEndEvent.frameStart = start;
  frameEndEvent.frameEnd = timer.now();
  events.fire('frameEnd', frameEndEvent);
  frameEndEvent.lastFrameEnd = frameEndEvent.frameEnd;
  // Reads the clock again, so the time spent in listeners of frameEnd is included.
  renderer.lastFrameStats.cpuTime = timer.now() - start;
}

function fitViewport(): void {
  if (!renderer.viewportDirty) return;
  renderer.viewportDirty = false;
  // The size of the drawing buffer, which can differ from the size in pixels of the page that
  // canvas.width holds.
  const { width, height } = scene!.getCanvas();
  scene!.setViewport(0, 0, width, height);
}

function pushFog(): void {
  isFogDirty = false;
  scene!.setFogEnabled(fog.enabled);
  scene!.setFogMode(fog.mode);
  scene!.setFogStart(fog.start);
  scene!.setFogEnd(fog.end);
  scene!.setFogMin(fog.min);
  scene!.setFogMax(fog.max);
  scene!.setFogDensity(fog.density);
  scene!.setFogColor(fog.color[0], fog.color[1], fog.color[2]);
}

/** Only frames that are drawn count: a slow one before a long rest says little. */
function throttle(): void {
  // With the cap, one long frame adds at most 50 / 100 = 0.5 ms to the mean of a window.
  renderTimeSum += Math.min(scene!.stats.frame.cpuTime, LONGEST_FRAME);
  if (++renderTimeCount < THROTTLE_WINDOW) return;
  // 100 frames of 15 ms halve the rate. One of 50 ms and 99 of 13 have a mean of 13.37 and don't.
  if (renderTimeSum / renderTimeCount > SLOW_FRAME) {
    renderer.setTicksPerRender(2);
    renderer.frameRateThrottled = true;
  }
  // Every window starts from zero, also after the throttle has set in, so old times don't count
  // after a reset.
  renderTimeSum = 0;
  renderTimeCount = 0;
}

function hasFixedSize(element: Element): boolean {
  // Only style rules at the top level of a sheet are compared. Rules inside a media query and
  // inline styles are not considered.
  const styles = [...document.styleSheets].flatMap(readRules).filter((rule) => {
    return rule instanceof CSSStyleRule && element.matches(rule.selectorText);
  }) as CSSStyleRule[];
  // Width and height may come from different rules, as long as both match the element.
  return styles.some(({ style }) => style.width) && styles.some(({ style }) => style.height);
}

function readRules(sheet: CSSStyleSheet): CSSRule[] {
  // Reading the rules of a sheet that the page has no access to throws. An empty list lets the
  // search go on with the other sheets.
  try {
    return [...sheet.cssRules];
  } catch {
    return []; // from another origin
  }
}
