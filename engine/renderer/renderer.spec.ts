/*
 * Tests the renderer in a running engine whose frames are under the tests' control:
 * requestAnimationFrame is replaced, so the loop only leaves its callback behind, and a test runs
 * a frame by calling it. Frame events write their names into one shared list, from which the tests
 * read the order and the number of frames. The groups cover the loop, the way between canvas and
 * world, and the picture with its resolution. Before each test one frame runs and the list is
 * emptied. After each test rendering is disabled, so a test that wants the loop to draw has to
 * enable it.
 */
import { Orvex } from '../orvex';
import { vec3, type vec2 } from 'gl-matrix';
import { cdp } from 'vitest/browser';
import { startEngine } from '../start-for-tests';
import { sharpness } from './sharpness';

const { events, log, properties, renderer, scene, timeline } = Orvex;
const { camera, canvas, clip, lights } = renderer;

let runFrame: () => void;
const heard: string[] = [];
/**
 * Serves event listeners and mocked methods alike, so that both end up in one list in the order
 * they ran.
 */
const hear = (name: string) => () => void heard.push(name);
const FRAME_EVENTS = ['frameStart', 'tick', 'cull', 'frameEnd'] as const;

beforeAll(() => {
  // Has to be in place before the engine starts, or the browser would run the loop by itself.
  vi.stubGlobal('requestAnimationFrame', (callback: () => void) => (runFrame = callback));
  vi.spyOn(log, 'error').mockReturnValue();
  startEngine();
  for (const type of FRAME_EVENTS) events.on(type, hear(type));
});
beforeEach(() => {
  vi.spyOn(log, 'error').mockReturnValue();
  // Takes up what the test before has left, such as fog that still has to be handed over, so that
  // it isn't counted in the next test.
  runFrame();
  heard.length = 0;
});
afterEach(() => {
  renderer.disableRender();
  vi.restoreAllMocks();
});

describe('frame loop', () => {
  it('updates everything in order, then draws', () => {
    const node = renderer.getScene();
    // Each part only notes its name, which leaves nothing but the order to compare. The first
    // frame runs with rendering disabled, the second with it enabled.
    vi.spyOn(timeline, 'onFrame').mockImplementation(hear('timeline'));
    vi.spyOn(lights, 'onFrame').mockImplementation(hear('lights'));
    vi.spyOn(clip, 'onFrame').mockImplementation(hear('clip'));
    vi.spyOn(camera, 'onFrame').mockImplementation(hear('camera'));
    vi.spyOn(scene, 'onFrame').mockImplementation(hear('objects'));
    vi.spyOn(scene.markers, 'onFrame').mockImplementation(hear('markers'));
    vi.spyOn(scene, 'cull').mockImplementation(hear('culled'));
    vi.spyOn(node, 'render').mockImplementation(() => !!heard.push('drawn'));
    // The event comes first as cull, then the call that does the culling as culled.
    const updates = 'frameStart tick timeline lights clip camera objects markers cull culled';
    runFrame();
    renderer.enableRender();
    runFrame();
    expect(heard.join(' ')).toBe(`${updates} frameEnd ${updates} drawn frameEnd`);
  });

  it.each([
    ['frame that is drawn', () => (renderer.enableRender(), runFrame())],
    ['pick', () => renderer.pick.corePick(0, 0)],
  ])('takes a size that can wait with the next %s', (_, draw) => {
    const { style } = canvas.canvas!.parentElement!;
    const readWidths = () => [canvas.width, canvas.canvas!.width];
    style.width = '32px';
    renderer.resize({ later: true });
    runFrame();
    // The width in pixels of the page follows at once. The drawing buffer keeps its 64 points
    // until something needs to be drawn.
    expect(readWidths()).toEqual([32, 64]);
    draw();
    expect(readWidths()).toEqual([32, 32]);
    // Later tests count on a canvas 64 pixels wide.
    style.width = '64px';
    renderer.resize();
  });

  it('leaves nothing behind in the memory', async () => {
    // The browser's debugging protocol can force a garbage collection, so the two sizes compare
    // only what is still held.
    const session = cdp() as any;
    const readHeap = async (): Promise<number> => {
      // The list grows with every frame and would itself look like a leak.
      heard.length = 0;
      await session.send('HeapProfiler.collectGarbage');
      return (await session.send('Runtime.getHeapUsage')).usedSize;
    };
    const idle = (frames: number) => {
      for (let frame = 0; frame < frames; frame++) runFrame();
    };
    renderer.enableRender();
    // A long run first, so that what is only allocated early on doesn't count. The 1000 frames
    // after it may then add less than 50,000 bytes, or 50 a frame.
    idle(3000);
    const before = await readHeap();
    idle(1000);
    expect((await readHeap()) - before).toBeLessThan(50_000);
  });

  it('tells the times of this frame and of the one before', () => {
    let now = 1000;
    // Every reading of the clock is 10 later than the last, so two times are equal only if one was
    // copied from the other.
    vi.spyOn(Orvex.timer, 'now').mockImplementation(() => (now += 10));
    const records: Record<string, number>[] = [];
    // Copied, since the renderer refills the same event objects every frame.
    const keep = (record: any) => records.push({ ...record });
    for (const type of FRAME_EVENTS) events.once(type, keep);
    runFrame();
    // A once listener is gone after its first event, so the second frame needs new ones. Together
    // they leave eight records.
    for (const type of FRAME_EVENTS) events.once(type, keep);
    runFrame();
    const [start, tick, cull, end, nextStart, nextTick, , nextEnd] = records;
    // Both events are fired with the same object.
    expect(cull).toEqual(tick);
    expect(end['frameStart']).toBe(start['frameStart']);
    expect(nextStart['lastFrameStart']).toBe(start['frameStart']);
    expect(nextTick['timeLast']).toBe(tick['timeNow']);
    expect(nextTick['tick']).toBe(tick['tick'] + 1);
    expect(nextEnd['lastFrameEnd']).toBe(end['frameEnd']);
    expect(renderer.lastFrameStats.cpuTime).toBeGreaterThan(0);
  });

  it('goes on after a frame that fails', () => {
    // Throws in the middle of a frame, when the loop has already asked for the next one.
    vi.spyOn(timeline, 'onFrame').mockImplementationOnce(() => {
      throw new Error('broken');
    });
    expect(runFrame).toThrow('broken');
    // Drops frameStart and tick, which the failed frame had fired before it broke.
    heard.length = 0;
    runFrame();
    expect(heard).toEqual(FRAME_EVENTS);
  });

  it('stands still until the last pause ends, then draws at once', () => {
    const render = vi.spyOn(renderer.getScene(), 'render');
    const setFogEnd = vi.spyOn(renderer.getScene(), 'setFogEnd');
    const setFogMin = vi.spyOn(renderer.getScene(), 'setFogMin');
    renderer.pushPause();
    renderer.pushPause();
    // Changed during the pause, the fog waits for the first frame after it and is then handed over
    // once.
    properties.set({ 'fog.end': 50 });
    runFrame();
    renderer.popPause();
    runFrame();
    expect(heard).toEqual([]);
    expect(render).not.toHaveBeenCalled();

    renderer.popPause();
    expect(render).toHaveBeenCalledOnce();
    // One pop too many must neither draw again nor push the counter below 0.
    renderer.popPause();
    runFrame();
    runFrame();
    expect(heard).toEqual([...FRAME_EVENTS, ...FRAME_EVENTS]);
    expect(render).toHaveBeenCalledOnce();
    expect(setFogEnd).toHaveBeenCalledExactlyOnceWith(50);
    expect(setFogMin).toHaveBeenCalledOnce();
  });

  it('halves its rate while drawing is slow, until it is told that loading is over', () => {
    // A processed frame fires four events and a skipped one none, so a quarter of the list is the
    // number of frames.
    const countFrames = (count: number) => {
      heard.length = 0;
      for (let frame = 0; frame < count; frame++) runFrame();
      return heard.length / FRAME_EVENTS.length;
    };
    const { frame } = renderer.getScene().stats;
    const render = vi.spyOn(renderer.getScene(), 'render').mockReturnValue(true);
    vi.spyOn(sharpness, 'onFrame').mockReturnValue();
    renderer.enableRender();
    // Counts as 50 at most. In a window with 99 frames of 13 the mean is (50 + 1287) / 100 =
    // 13.37, below the limit of 14. Taken in full, it would be 62.87 and halve the rate.
    frame.cpuTime = 5000;
    countFrames(1);
    frame.cpuTime = 13;
    countFrames(200);
    expect(renderer.frameRateThrottled).toBe(false);
    frame.cpuTime = 15;
    // Slow frames in which nothing was drawn don't count.
    render.mockReturnValue(false);
    countFrames(200);
    expect(renderer.frameRateThrottled).toBe(false);
    render.mockReturnValue(true);
    // 200 frames are sure to contain a whole window of 100 slow ones, wherever the count stood
    // before.
    countFrames(200);
    expect(renderer.frameRateThrottled).toBe(true);
    // Fast drawing doesn't lift the throttle: every second frame is still skipped until the reset.
    frame.cpuTime = 0;
    expect(countFrames(200)).toBe(100);
    renderer.resetFrameThrottling();
    expect(countFrames(10)).toBe(10);

    renderer.setTicksPerRender(2);
    // The first of two frames is skipped, the second processed.
    expect([countFrames(1), countFrames(1)]).toEqual([0, 1]);
    renderer.setTicksPerRender(1);
  });

  it('waits for pending work, one at a time', () => {
    // The renderer polls with an interval, which the test moves on by hand.
    vi.useFakeTimers();
    const status = vi.spyOn(renderer.getScene(), 'getStatus');
    const done = vi.fn();
    // With nothing pending, the callback runs before the call returns.
    renderer.onTasksComplete(done);
    expect(done).toHaveBeenCalledOnce();

    status.mockReturnValue({ nodes: [], numTasks: 1 } as any);
    renderer.onTasksComplete(done);
    // There is room for one waiting callback, so the second is refused rather than taking the
    // place of the first.
    expect(() => renderer.onTasksComplete(done)).toThrow(
      'Orvex.renderer.onTasksComplete: already blocking',
    );
    vi.advanceTimersByTime(1000);
    expect(done).toHaveBeenCalledOnce();
    status.mockReturnValue({ nodes: [], numTasks: 0 } as any);
    // The first poll that finds no task calls back and ends the polling, so the rest of this
    // second adds no further call.
    vi.advanceTimersByTime(1000);
    expect(done).toHaveBeenCalledTimes(2);
    vi.useRealTimers();
  });
});

describe('canvas positions', () => {
  it('lead to the world and back, whatever the camera', () => {
    // A wide canvas, a pan and a slanted view make sure that mixed-up axes or signs show in the
    // result.
    Object.assign(canvas, { width: 400, height: 200 });
    properties.set({ 'camera.optics.fov': 40 });
    camera.updateCanvas();
    camera.setScreenPan({ x: 0.3, y: -0.2 });
    camera.setLookAt({ eye: { x: 5, y: 9, z: -30 }, look: { x: 1, y: 2, z: 3 } });
    runFrame();
    const point: vec3 = [4, 1, 6];
    const [x, y] = renderer.worldPositionToCanvas(point, [0, 0]) as [number, number];
    const [origin, direction] = [vec3.create(), vec3.create()];
    renderer.canvasPositionToWorldRay(x, y, origin, direction);
    // Follows the ray for as far as the point is from the eye, which has to lead back to the
    // point.
    const distance = vec3.distance(origin, point);
    const met = vec3.scaleAndAdd(vec3.create(), origin, direction, distance);
    expect(vec3.distance(met, point)).toBeLessThan(0.001);

    const below: vec2 = [0, 0];
    const radius = renderer.canvasCircleToWorldSphereRadius(x, y, 20, point);
    const down = vec3.fromValues(0, -1, 0);
    const look = camera.getLookDir(vec3.create());
    // Takes away the part of down that runs along the view. What is left moves a point straight
    // down on the canvas without changing its depth, so one radius has to be 20 pixels.
    vec3.scaleAndAdd(down, down, look, -vec3.dot(down, look));
    vec3.scaleAndAdd(down, point, vec3.normalize(down, down), radius);
    renderer.worldPositionToCanvas(down, below);
    // Adding 0 turns -0 into 0, which toEqual tells apart.
    expect([below[0] - x, below[1] - y].map((value) => +value.toFixed(2) + 0)).toEqual([0, 20]);
    camera.setScreenPan({});
    canvas.init();
  });
});

describe('picture', () => {
  const sample = document.createElement('canvas').getContext('2d', { willReadFrequently: true })!;

  /** What the page shows at shares of the canvas. */
  function look(places: [number, number][]): number[] {
    // By default a WebGL canvas is only sure to hold its picture until the browser has shown it,
    // so the frame is drawn right before it is copied.
    renderer.forceRenderFrame();
    const { width, height } = canvas.canvas!;
    Object.assign(sample.canvas, { width, height });
    sample.drawImage(canvas.canvas!, 0, 0);
    // The fourth value is alpha: 255 where the surface covers the place.
    return places.map(([x, y]) => sample.getImageData(x * width, y * height, 1, 1).data[3]);
  }

  it('fills the canvas at any resolution, also during a pause', () => {
    const style = document.createElement('style');
    // The renderer keeps its first answer, so the style sheet added below doesn't change it. Tests
    // that need scaling mock the method.
    expect(renderer.getResolutionScalingSupported()).toBe(false);
    style.textContent = '#theCanvas { width: 64px; height: 64px }';
    document.head.append(style);
    renderer.getScene().addNode({
      type: 'properties',
      properties: { backfaces: true },
      nodes: [
        {
          type: 'xform',
          elements: [50, 0, 0, 0, 0, 50, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1],
          nodes: [{ type: 'material', emit: 1, nodes: [{ type: 'geometry/plane' }] }],
        },
      ],
    });
    camera.setLookAt({ eye: { x: 0, y: 0, z: -20 }, look: { x: 0, y: 0, z: 0 } });
    const corners: [number, number][] = [
      [0.1, 0.1],
      [0.9, 0.9],
    ];
    // A factor of 2 gives 128 points for 64 pixels. 0.5 is raised to 1 and gives 64.
    for (const [factor, size] of [
      [2, 128],
      [0.5, 64],
    ]) {
      renderer.setResolutionScaling(factor);
      runFrame();
      renderer.pushPause();
      expect(canvas.canvas!.width).toBe(size);
      // Places near opposite corners are covered only if the viewport has followed the size of the
      // drawing buffer.
      expect(look(corners)).toEqual([255, 255]);
      renderer.popPause();
    }
  });

  it('shows all that the screen can, but for moving pictures that would take too long', () => {
    const { timer } = Orvex;
    let now = timer.now() + 1000;
    vi.spyOn(timer, 'now').mockImplementation(() => now);
    // Turns the camera so that every frame has something new to draw, and lets the given number of
    // milliseconds pass before each.
    const move = (frames: number, duration: number) => {
      for (let frame = 0; frame < frames; frame++) {
        now += duration;
        camera.rotateY(1);
        runFrame();
      }
      return canvas.canvas!.width;
    };
    const rest = () => {
      for (let frame = 0; frame < 30; frame++) runFrame();
      return canvas.canvas!.width;
    };
    const highlight = () => {
      renderer.viewportDirty = true;
      runFrame();
      runFrame();
      return canvas.canvas!.width;
    };
    renderer.enableRender();
    vi.spyOn(renderer, 'getResolutionScalingSupported').mockReturnValue(true);
    sharpness.screenDensity = 2;
    // Two points for each of 64 pixels are 128. At 500 ms a frame the very first one that moves
    // falls to 64, and rest brings 128 back.
    expect([rest(), move(1, 500), move(9, 500), rest()]).toEqual([128, 64, 64, 128]);
    // Has the viewport set anew while the camera rests, which must not cost any sharpness.
    expect([highlight(), highlight()]).toEqual([128, 128]);
    // Frames 10 ms apart keep the full resolution, frames 50 ms apart lose it.
    expect([move(30, 10), move(10, 50), rest()]).toEqual([128, 64, 128]);
    // What a chapter asks for, it gets.
    renderer.setResolutionScaling(2);
    expect(move(2, 50)).toBe(128);
    renderer.setResolutionScaling(1);
    sharpness.screenDensity = 1;
    expect(rest()).toBe(64);
  });

  it('draws finer points than people can tell apart only where they have enlarged the page', () => {
    const { style } = canvas.canvas!.parentElement!;
    vi.spyOn(renderer, 'getResolutionScalingSupported').mockReturnValue(true);
    sharpness.screenDensity = 4;
    // At 2048 pixels the picture gets 2 points a pixel, though the screen could show 4. At 64
    // pixels it gets all 4.
    const widths = [2048, 64].map((width) => {
      style.width = `${width}px`;
      renderer.resize();
      for (let frame = 0; frame < 30; frame++) runFrame();
      return canvas.canvas!.width;
    });
    expect(widths).toEqual([4096, 256]);
    sharpness.screenDensity = 1;
  });

  it('takes known transparency modes only, and no effects with one of them', () => {
    const { postprocess } = renderer;
    const setMode = vi.spyOn(renderer.getScene(), 'setTransparencyMode');
    // An inherited name, which a plain lookup would find. It has to be logged and not passed to
    // the scene.
    renderer.setTransparencyMode('constructor');
    expect(log.error).toHaveBeenCalledWith('Unrecognized transparency mode: constructor');
    expect(setMode).not.toHaveBeenCalled();
    renderer.setTransparencyMode('alphaToCoverage');
    expect(postprocess.enabled).toBe(false);
    renderer.setTransparencyMode('alpha');
    expect(postprocess.enabled).toBe(true);
  });
});
