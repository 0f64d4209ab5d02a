import { Boundary, ClippingPlane } from '../../engine-bridge/engine-types';

export enum ClippingPlaneId {
  LeftClip,
  RightClip,
  BottomClip,
  TopClip,
  FrontClip,
  BackClip,
}

export const ClippingPlaneNames = {
  [ClippingPlaneId.LeftClip]: 'left',
  [ClippingPlaneId.RightClip]: 'right',
  [ClippingPlaneId.BottomClip]: 'bottom',
  [ClippingPlaneId.TopClip]: 'top',
  [ClippingPlaneId.FrontClip]: 'front',
  [ClippingPlaneId.BackClip]: 'back',
} as const;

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
