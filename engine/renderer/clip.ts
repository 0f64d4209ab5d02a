import { mat4, quat, vec3 } from 'gl-matrix';
import { isEmptyBoundary } from '../core/boundary';
import { events } from '../core/events';
import { log } from '../core/log';
import { scene } from '../scene/scene';
import type { Boundary, Plane } from '../types';
import { renderer } from './renderer';

type ClipPlane = Required<Plane>;

/** What is left out stays as it is. */
export interface ClipRecord {
  /** 0 to 5, or the plane's name. */
  clipId: number | string;
  enabled?: boolean;
  /** How far into the box the plane has cut, from 0 to 1. */
  progress?: number;
  fade?: boolean;
  fadeDistance?: number;
  /** The box that it cuts: the scene's unless given. */
  boundary?: Boundary | undefined;
}

const NAMES = ['left', 'right', 'bottom', 'top', 'front', 'back'];
const AXES = ['x', 'x', 'y', 'y', 'z', 'z'] as const;
const NORMALS = [
  [-1, 0, 0],
  [1, 0, 0],
  [0, -1, 0],
  [0, 1, 0],
  [0, 0, -1],
  [0, 0, 1],
] as const;

const planes: ClipPlane[] = NORMALS.map((normal) => ({
  n: vec3.clone(normal),
  d: 0,
  fade: false,
  fadeDistance: 0,
}));
const enabled = planes.map(() => false);
const progresses = new Float32Array(planes.length);
/** Whether anybody has said how far the plane cuts. */
const placed = planes.map(() => false);
/** Whether the plane cuts the scene's own box, which grows as a story loads. */
const cutsScene = planes.map(() => false);
const boundaries: (Boundary | undefined)[] = planes.map(() => undefined);
const activeClips: ClipPlane[] = [];
let isDirty = true;
/** The nodes of the shown plane. */
let display: { properties: any; xform: any } | null = null;

const remaining: Boundary = { xmin: 0, ymin: 0, zmin: 0, xmax: 0, ymax: 0, zmax: 0 };

/** Six planes that cut the model open, each along an axis. */
export const clip = {
  LEFT: 0,
  RIGHT: 1,
  BOTTOM: 2,
  TOP: 3,
  FRONT: 4,
  BACK: 5,

  load(): void {
    events.on('graph.assetAttach.finish', followScene);
  },

  setClip(record: ClipRecord): void {
    const index = toIndex(record.clipId);
    const plane = planes[index];
    if (!plane) return log.error('Orvex.renderer.clip', `No such plane: ${record.clipId}`);
    const boundary = record.boundary ?? scene.getBoundary();
    boundaries[index] = boundary;
    if (record.enabled != null) enabled[index] = record.enabled;
    if (record.fade != null) plane.fade = record.fade;
    if (record.fadeDistance != null) plane.fadeDistance = record.fadeDistance;
    if (record.progress != null) progresses[index] = record.progress;
    if (record.progress != null || !placed[index]) {
      plane.d = getDistance(index, boundary, record.progress ?? 0);
      cutsScene[index] = !record.boundary;
    }
    placed[index] ||= record.progress != null;
    isDirty = true;
    events.fire('clip.updated', {
      clipId: index,
      progress: record.progress || progresses[index],
      enabled: !!enabled[index],
      fade: plane.fade,
      fadeDistance: plane.fadeDistance,
    });
  },

  isEnabled(clipId: number | string): boolean {
    return enabled[toIndex(clipId)];
  },

  getProgress(clipId: number | string): number {
    return progresses[toIndex(clipId)];
  },

  /** The enabled planes as of the last frame: always the same list. */
  getActiveClips(): ClipPlane[] {
    return activeClips;
  },

  /** How far from a place, in a direction, the planes take everything away. */
  findCut(from: vec3, direction: vec3): number {
    clip.onFrame();
    let cut = 0;
    for (const { n, d } of activeClips) {
      const outside = vec3.dot(n, from) + d;
      const approach = -vec3.dot(n, direction);
      if (outside > 0 && approach > 0) cut = Math.max(cut, outside / approach);
    }
    return cut;
  },

  serialize(): Record<number, ClipRecord> {
    const records = planes.map(({ fade, fadeDistance }, index) => ({
      clipId: index,
      enabled: !!enabled[index],
      progress: progresses[index],
      fade,
      fadeDistance,
      boundary: getCutBox(index),
    }));
    return { ...records };
  },

  /** Shows where a plane lies. */
  show(index: number): void {
    display ??= createDisplay();
    display.properties.setProperties({ enabled: true });
    const { xmin, ymin, zmin, xmax, ymax, zmax } = scene.getBoundary();
    const size = [xmax - xmin, ymax - ymin, zmax - zmin];
    const position = vec3.fromValues((xmin + xmax) / 2, (ymin + ymax) / 2, (zmin + zmax) / 2);
    const axis = index >> 1;
    position[axis] = -planes[index].d * planes[index].n[axis];
    const rotation = quat.create();
    let scale: vec3 = [size[0], size[1], 1];
    if (axis === 0) {
      quat.rotateY(rotation, rotation, Math.PI / 2);
      scale = [size[2], size[1], 1];
    } else if (axis === 1) {
      quat.rotateX(rotation, rotation, Math.PI / 2);
      scale = [size[0], size[2], 1];
    }
    display.xform.setElements(
      mat4.fromRotationTranslationScale(mat4.create(), rotation, position, scale),
    );
  },

  hide(): void {
    display?.properties.setProperties({ enabled: false });
  },

  reset(): void {
    enabled.fill(false);
    isDirty = true;
    events.fire('CrossSections.Reset');
  },

  onFrame(): void {
    if (!isDirty) return;
    isDirty = false;
    activeClips.length = 0;
    planes.forEach((plane, index) => {
      if (enabled[index]) activeClips.push(plane);
    });
    const clips = activeClips.map((plane) => ({ ...plane, n: vec3.clone(plane.n) }));
    renderer.getScene().setClips(clips);
  },

  /** What the enabled planes leave: always the same record. */
  getBoundary(): Boundary {
    const bound = (index: number, sign: number) =>
      enabled[index] ? sign * planes[index].d : -sign * Infinity;
    remaining.xmin = bound(clip.LEFT, 1);
    remaining.xmax = bound(clip.RIGHT, -1);
    remaining.ymin = bound(clip.BOTTOM, 1);
    remaining.ymax = bound(clip.TOP, -1);
    remaining.zmin = bound(clip.FRONT, 1);
    remaining.zmax = bound(clip.BACK, -1);
    return remaining;
  },
};

/** What the planes are to cut comes step by step. */
function followScene(): void {
  if (!cutsScene.includes(true)) return;
  // The scene's box may not have it yet.
  scene.onFrame();
  planes.forEach((plane, index) => {
    if (cutsScene[index]) plane.d = getDistance(index, scene.getBoundary(), progresses[index]);
  });
  isDirty = true;
}

function toIndex(clipId: number | string): number {
  const index = NAMES.indexOf(clipId as string);
  // Not a plain conversion, which makes a plane of null.
  return index < 0 ? parseFloat(`${clipId}`) : index;
}

/** Nothing while the scene that it cuts is still empty: whoever restores the plane cuts what is there then. */
function getCutBox(index: number): Boundary | undefined {
  const boundary = boundaries[index];
  return boundary && !isEmptyBoundary(boundary) ? boundary : undefined;
}

function getDistance(index: number, boundary: Boundary, progress: number): number {
  const axis = AXES[index];
  const [min, max] = [boundary[`${axis}min`], boundary[`${axis}max`]];
  const cut = progress * (max - min);
  // An empty box can't be cut: the plane leaves everything.
  if (!Number.isFinite(cut)) return -Infinity;
  return index % 2 === 0 ? min + cut : -(max - cut);
}

function createDisplay() {
  const properties = renderer.getScene().addNode({
    type: 'properties',
    properties: {
      enabled: false,
      backfaces: true,
      clipping: false,
      picking: false,
      noDepthMask: true,
    },
    nodes: [
      {
        type: 'xform',
        nodes: [
          {
            type: 'material',
            emit: 0.9,
            baseColor: { r: 0.3, g: 0.3, b: 0.4 },
            specularColor: { r: 0.3, g: 0.3, b: 0.4 },
            specular: 0,
            shine: 100,
            alpha: 0.2,
            nodes: [{ type: 'geometry/plane' }],
          },
        ],
      },
    ],
  })!;
  return { properties, xform: properties.getFirstNode() };
}
