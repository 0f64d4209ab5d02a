import { vec3 } from 'gl-matrix';
import {
  DISTANCE_TOLERANCE,
  getPoseAhead,
  replacePoseAhead,
} from '../engine-bridge/camera/pose-ahead';
import { Vec3Converter } from '../engine-bridge/camera/vec3-converter';
import { getSlope } from '../engine-bridge/camera/view-angle';

/**
 * Has the camera step back while the canvas is narrow, for whoever keeps its angle: its sides cut off no more than before.
 * A share is how much its narrower side shows of the height in sight, which has the angle.
 */
export function createStepBack(): (angle: number, share: number, shareBefore: number) => void {
  /** Where people have come to, and the share that was shown there. */
  let chosen = { distance: 0, share: 1 };
  let lastDistance = 0;
  return (angle, share, shareBefore) => {
    const pose = getPoseAhead();
    const look = Vec3Converter.toArray(pose.look);
    const backwards = vec3.subtract(vec3.create(), Vec3Converter.toArray(pose.eye), look);
    const distance = vec3.length(backwards);
    const isChosen = Math.abs(distance - lastDistance) > DISTANCE_TOLERANCE * distance;
    if (isChosen) chosen = { distance, share: shareBefore };

    vec3.normalize(backwards, backwards);
    const sideways = vec3.cross(vec3.create(), Vec3Converter.toArray(pose.up), backwards);
    vec3.normalize(sideways, sideways);
    const slope = share * getSlope(angle);
    const asMuch = (chosen.distance * chosen.share) / share;
    const whole = fitModel(look, backwards, sideways, slope);
    lastDistance = Math.max(chosen.distance, Math.min(asMuch, whole));
    if (lastDistance === distance) return;
    const eye = vec3.scaleAndAdd(vec3.create(), look, backwards, lastDistance);
    replacePoseAhead(pose, { ...pose, eye: Vec3Converter.fromArray(eye) });
  };
}

/** From how far away no side cuts anything off. 0 where there is no model. */
function fitModel(look: vec3, backwards: vec3, sideways: vec3, slope: number): number {
  const { scene } = Orvex;
  const box = scene.getBoundary({ objectIds: scene.getEnabledLeaves() });
  const distances = [box.xmin, box.xmax].flatMap((x) =>
    [box.ymin, box.ymax].flatMap((y) =>
      [box.zmin, box.zmax].map((z) => {
        const corner = vec3.subtract(vec3.create(), [x, y, z], look);
        return Math.abs(vec3.dot(corner, sideways)) / slope + vec3.dot(corner, backwards);
      }),
    ),
  );
  return Math.max(...distances) || 0;
}
