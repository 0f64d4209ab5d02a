import { Boundary, ClippingPlane } from '../../engine-bridge/engine-types';

export enum ClippingPlaneId {
  LeftClip,
  RightClip,
  BottomClip,
  TopClip,
  FrontClip,
  BackClip,
}

export const ClippingPlaneNames: Record<number, string> = {
  [ClippingPlaneId.LeftClip]: 'left',
  [ClippingPlaneId.RightClip]: 'right',
  [ClippingPlaneId.BottomClip]: 'bottom',
  [ClippingPlaneId.TopClip]: 'top',
  [ClippingPlaneId.FrontClip]: 'front',
  [ClippingPlaneId.BackClip]: 'back',
};

/** The planes that cut the model open. */
export interface ChapterClipping {
  enabled: boolean;
  /** By the name of the plane. */
  clips: Record<string, ClippingPlane>;
  /** The box that they cut across: unset until it is first needed. */
  boundary?: Boundary;
}

const atRest = (clipId: ClippingPlaneId): ClippingPlane => ({
  clipId,
  enabled: false,
  fade: false,
  fadeDistance: 0,
  progress: 0,
});

export const DefaultClipping: ChapterClipping = {
  enabled: false,
  clips: {
    left: atRest(ClippingPlaneId.LeftClip),
    right: atRest(ClippingPlaneId.RightClip),
    back: atRest(ClippingPlaneId.BackClip),
    front: atRest(ClippingPlaneId.FrontClip),
    top: atRest(ClippingPlaneId.TopClip),
    bottom: atRest(ClippingPlaneId.BottomClip),
  },
};

/** Names the planes, which many stories only number. They cut as soon as one of them has moved. */
export function sanitizeClippingPlanes(record: Partial<ChapterClipping>): ChapterClipping {
  const planes = Object.entries(record.clips ?? DefaultClipping.clips);
  return {
    ...record,
    clips: Object.fromEntries(
      planes.map(([key, clip]) => [ClippingPlaneNames[Number(key)] ?? key, clip]),
    ),
    enabled: planes.some(([, { progress = 0 }]) => progress > 0),
  };
}
