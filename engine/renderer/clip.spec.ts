import { Orvex } from '../orvex';
import type { vec3 } from 'gl-matrix';
import { createBoundary } from '../core/boundary';
import { startEngine } from '../start-for-tests';
import type { Boundary } from '../types';

const { events, renderer, scene } = Orvex;
const { camera, clip } = renderer;

const BOX: Boundary = { xmin: -10, xmax: 10, ymin: 0, ymax: 8, zmin: 0, zmax: 4 };
const NAMES = ['left', 'right', 'bottom', 'top', 'front', 'back'];

/** How much covers a point of the world. */
function readAlpha(point: vec3): number {
  const [x, y] = renderer.worldPositionToCanvas(point, [0, 0]);
  const entry = { x, y, r: 0, g: 0, b: 0, a: 0 };
  renderer.getScene().readPixels([entry], 1);
  return entry.a;
}

/** 9 high and wide, around (0, 4, 0). */
function addSheet() {
  return renderer.getScene().addNode({
    type: 'properties',
    properties: { backfaces: true },
    nodes: [
      {
        type: 'xform',
        elements: [9, 0, 0, 0, 0, 9, 0, 0, 0, 0, 1, 0, 0, 4, 0, 1],
        nodes: [{ type: 'material', emit: 1, nodes: [{ type: 'geometry/plane' }] }],
      },
    ],
  })!;
}

function lookFrom(x: number, y: number, z: number): void {
  camera.setLookAt({ eye: { x, y, z }, look: { x: 0, y: 4, z: 2 } });
  renderer.prepareFrame();
}

beforeAll(startEngine);
beforeEach(() => void vi.spyOn(scene, 'getBoundary').mockReturnValue(BOX));
afterEach(() => {
  clip.reset();
  vi.restoreAllMocks();
});

it('has nothing to tell before any plane is set', () => {
  const records = clip.serialize();
  expect(Object.keys(records)).toEqual(['0', '1', '2', '3', '4', '5']);
  const settings = { enabled: false, progress: 0, fade: false, fadeDistance: 0 };
  expect(records[3]).toEqual({ clipId: 3, ...settings, boundary: undefined });
});

it('cuts nothing away before it is told how much', () => {
  for (const clipId of NAMES) clip.setClip({ clipId, enabled: true });
  expect(clip.getBoundary()).toEqual(BOX);
});

it.each([
  { clipId: 'left', left: { xmin: -5 } },
  { clipId: 'right', left: { xmax: 5 } },
  { clipId: 'bottom', left: { ymin: 2 } },
  { clipId: 'top', left: { ymax: 6 } },
  { clipId: 'front', left: { zmin: 1 } },
  { clipId: 'back', left: { zmax: 3 } },
])('cuts a quarter of the box from the $clipId', ({ clipId, left }) => {
  clip.setClip({ clipId, enabled: true, progress: 0.25 });
  const everything = {
    ...{ xmin: -Infinity, ymin: -Infinity, zmin: -Infinity },
    ...{ xmax: Infinity, ymax: Infinity, zmax: Infinity },
  };
  expect(clip.getBoundary()).toEqual({ ...everything, ...left });
  const index = NAMES.indexOf(clipId);
  expect([clip.isEnabled(clipId), clip.isEnabled(index)]).toEqual([true, true]);
  expect([clip.getProgress(clipId), clip.getProgress(index)]).toEqual([0.25, 0.25]);
});

it('cuts through all that comes after the plane, and once restored in the same place', () => {
  const box = createBoundary();
  vi.mocked(scene.getBoundary).mockReturnValue(box);
  const arrive = (xmax: number) => {
    Object.assign(box, BOX, { xmax });
    events.fire('graph.assetAttach.finish', {});
    return clip.getBoundary().xmin;
  };
  clip.setClip({ clipId: 'left', enabled: true, progress: 0.5 });
  expect(clip.getBoundary().xmin).toBe(-Infinity);
  clip.setClip(JSON.parse(JSON.stringify(clip.serialize()[0])));
  expect([arrive(0), arrive(10)]).toEqual([-5, 0]);
  clip.setClip({ clipId: 'left', progress: 0.25 });
  expect([clip.getBoundary().xmin, arrive(30)]).toEqual([-5, 0]);
  const { boundary, ...record } = clip.serialize()[0];
  clip.setClip({ ...record, boundary: { ...boundary! } });
  expect([clip.getBoundary().xmin, arrive(50)]).toEqual([0, 0]);
});

it('tells at once how far a new plane takes everything away', () => {
  clip.setClip({ clipId: 'front', enabled: true, progress: 0.5 });
  expect(clip.findCut([0, 4, -3], [0, 0, 1])).toBe(5);
});

it('cuts the picture open from the next frame on', () => {
  const plane = addSheet();
  lookFrom(0, 4, -20);
  const [left, right]: vec3[] = [
    [-2, 4, 0],
    [2, 4, 0],
  ];
  clip.setClip({ clipId: 'top', enabled: true, progress: 0 });
  clip.setClip({ clipId: 'left', enabled: true, progress: 0.5 });
  expect(clip.getActiveClips()).toEqual([]);
  expect([readAlpha(left), readAlpha(right)]).toEqual([255, 255]);
  renderer.prepareFrame();
  expect(clip.getActiveClips().map(({ n }) => [...n].join())).toEqual(['-1,0,0', '0,1,0']);
  expect([readAlpha(left), readAlpha(right)]).toEqual([0, 255]);

  clip.setClip({ clipId: 'left', fade: true, fadeDistance: 4 });
  renderer.prepareFrame();
  expect(readAlpha(left)).toBeGreaterThan(60);
  expect(readAlpha(left)).toBeLessThan(220);
  clip.reset();
  renderer.prepareFrame();
  expect([readAlpha(left), readAlpha(right)]).toEqual([255, 255]);
  plane.destroy();
});

it.each([false, true])('leaves whole what came after the cut, fading: %s', (fade) => {
  vi.mocked(scene.getBoundary).mockReturnValue(createBoundary());
  for (const clipId of NAMES) {
    clip.setClip({ clipId, enabled: true, progress: 0.5, fade, fadeDistance: 1 });
  }
  const plane = addSheet();
  lookFrom(0, 4, -20);
  expect([readAlpha([-2, 4, 0]), readAlpha([2, 4, 0])]).toEqual([255, 255]);
  plane.destroy();
});

it('leaves everything as it is for a plane that there is none of, or a progress that is none', () => {
  const error = vi.spyOn(Orvex.log, 'error').mockReturnValue();
  for (const clipId of [6, -1, 'middle', '', null, undefined] as any[]) {
    clip.setClip({ clipId, enabled: true });
  }
  expect(error.mock.calls.map(([, text]) => text)).toContain('No such plane: middle');
  clip.setClip({ clipId: 'top', enabled: true, progress: NaN });
  const plane = addSheet();
  lookFrom(0, 4, -20);
  expect(clip.getActiveClips()).toHaveLength(1);
  expect(readAlpha([-2, 4, 0])).toBe(255);
  plane.destroy();
});

it('keeps what a record leaves out, and tells the progress as it was given', () => {
  const heard = vi.fn();
  events.on('clip.updated', (record) => heard({ ...record }));
  clip.setClip({ clipId: 'right', progress: 0.3, fade: true, fadeDistance: 2 });
  clip.setClip({ clipId: 'right', enabled: true, boundary: { ...BOX, xmax: 99 } });
  const settings = { clipId: 1, fade: true, fadeDistance: 2 };
  expect(heard.mock.calls).toEqual([
    [{ ...settings, progress: 0.3, enabled: false }],
    [{ ...settings, progress: Math.fround(0.3), enabled: true }],
  ]);
  expect(clip.getBoundary().xmax).toBeCloseTo(4);
  const { progress, boundary } = clip.serialize()[1];
  expect([progress, boundary!.xmax]).toEqual([Math.fround(0.3), 99]);
});

it.each<{ index: number; inside: vec3; outside: vec3 }>([
  { index: clip.LEFT, inside: [-5, 7.5, 0.2], outside: [-5, 8.5, 0.2] },
  { index: clip.RIGHT, inside: [5, 0.5, 3.8], outside: [5, 0.5, 5] },
  { index: clip.BOTTOM, inside: [-9.5, 2, 3.8], outside: [-9.5, 2, 5] },
  { index: clip.TOP, inside: [9.5, 6, 0.2], outside: [11, 6, 0.2] },
  { index: clip.FRONT, inside: [-9.5, 0.5, 1], outside: [-11, 0.5, 1] },
  { index: clip.BACK, inside: [9.5, 7.5, 3], outside: [9.5, 9, 3] },
])('shows where plane $index lies', ({ index, inside, outside }) => {
  clip.setClip({ clipId: index, progress: 0.25 });
  lookFrom(-12, 16, -14);
  clip.show(index);
  expect(readAlpha(inside)).toBeGreaterThan(0);
  expect(readAlpha(outside)).toBe(0);
  clip.hide();
  expect(readAlpha(inside)).toBe(0);
});
