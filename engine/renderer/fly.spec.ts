/*
 * Checks camera flights from outside, by the pose, the lock and the callbacks they leave behind.
 * Fake timers stand in for the clock and frames are triggered by hand, so durations and half-way
 * positions can be worked out exactly. Each test starts from the same pose, 20 in front of the
 * origin, and shares one camera and one flight controller with the others, which is why settings
 * and running flights are cleared in between. The first group covers flights and jumps to poses
 * and boxes, the second flights along curves.
 */
import { Orvex } from '../orvex';
import type { Boundary, Point } from '../types';

const { log, properties, scene } = Orvex;
const { camera } = Orvex.renderer;
const { fly } = camera;

const point = (x: number, y: number, z: number): Point => ({ x, y, z });
/**
 * Adding 0 turns -0 into 0, which toEqual would otherwise tell apart.
 */
const round = ({ x, y, z }: Point) => [x, y, z].map((value) => +value.toFixed(1) + 0);
const pose = () => [round(camera.eye), round(camera.look), round(camera.up)];

/** Its diagonal is 10 long. */
const BOX: Boundary = { xmin: 10, ymin: 0, zmin: 0, xmax: 16, ymax: 8, zmax: 0 };
/**
 * Each minimum lies above its maximum, as in a box that holds no point yet.
 */
const NOWHERE: Boundary = {
  ...{ xmin: Infinity, ymin: Infinity, zmin: Infinity },
  ...{ xmax: -Infinity, ymax: -Infinity, zmax: -Infinity },
};

/** Goes on in steps of a frame. */
function pass(milliseconds: number): void {
  // Time is rounded up to whole frames: 1231.79 ms become 62 steps, or 1240 ms.
  for (let time = 0; time < milliseconds; time += 20) {
    vi.advanceTimersByTime(20);
    fly.onFrame();
  }
}

// The timers have to be fake before a flight begins, or it would start on the real clock.
beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(log, 'error').mockReturnValue();
  camera.setLookAt({ eye: point(0, 0, -20), look: point(0, 0, 0), up: point(0, 1, 0) });
});
afterEach(() => {
  // Ends what a test left running while the timers are still fake, so that the next one finds the
  // camera unlocked.
  fly.cancel();
  Object.assign(fly, { cylindricalOnly: false, cylindricalArcScale: 1 });
  vi.restoreAllMocks();
  vi.useRealTimers();
});

describe('flight', () => {
  // Durations follow 1000 * (distance / (200 * speed) + 1): 200 at speed 1 takes 2000 ms, and so
  // does 100 at speed 0.5. Even no distance takes 1000 ms. A given animationDuration, in seconds,
  // replaces the formula.
  it.each([
    { name: 'a pose', request: { eye: point(0, 0, -220) }, duration: 2000 },
    { name: 'a pose nearby', request: { eye: point(0, 0, -20) }, duration: 1000 },
    { name: 'a look point', request: { look: point(0, 100, 0), velocity: 0.5 }, duration: 2000 },
    {
      name: 'a pose in time',
      request: { look: point(0, 9, 0), animationDuration: 3 },
      duration: 3000,
    },
    { name: 'the front', request: {}, duration: 1251.79 },
  ])('takes $duration ms to $name, and keeps the camera meanwhile', ({ request, duration }) => {
    const done = vi.fn();
    fly.flyTo(request, done);
    pass(duration - 20);
    // A turn in the middle of the flight must leave no trace in the pose at its end.
    camera.rotateY(90);
    expect(done).not.toHaveBeenCalled();
    expect(camera.lock).toBe(true);
    // A frame at exactly the full duration still counts as under way, so the end comes one frame
    // later. The 60 ms leave room for that.
    pass(60);
    expect(done).toHaveBeenCalledOnce();
    expect(camera.lock).toBe(false);
    // What the request leaves out is read from the camera itself, so for the empty request the
    // duration, the lock and the upright position are what is really checked.
    const { eye = camera.eye, look = camera.look } = request as { eye?: Point; look?: Point };
    expect(pose()).toEqual([round(eye), round(look), [0, 1, 0]]);
  });

  // The curves are of the fourth power: easing in gives 0.5^4 = 6.25 % at half time, easing out 1
  // - 0.5^4 = 93.75 %. Easing out is the default.
  it.each([
    { easing: {}, middle: 93.75 },
    { easing: { easeOut: false }, middle: 50 },
    { easing: { easeIn: true, easeOut: false }, middle: 6.25 },
    { easing: { easeIn: true }, middle: 50 },
  ])('is $middle % there at half time with $easing', ({ easing, middle }) => {
    fly.flyTo({ look: point(100, 0, 0), animationDuration: 1, ...easing });
    pass(500);
    expect(camera.look.x).toBeCloseTo(middle);
  });

  it('fits a box from where the camera looks, upright', () => {
    camera.setLookAt({ up: point(0, -1, 0) });
    fly.flyTo({ boundary: BOX });
    pass(3000);
    // The diagonal of 10 is divided by 1.8 and by |tan(27.5)|, about 0.98, which gives 5.7. A
    // flight stays 2.5 times as far away, at 14.2, and a jump exactly at 5.7.
    expect(pose()).toEqual([
      [13, 4, -14.2],
      [13, 4, 0],
      [0, 1, 0],
    ]);
    fly.jumpTo({ boundary: BOX });
    expect(pose()).toEqual([
      [13, 4, -5.7],
      [13, 4, 0],
      [0, 1, 0],
    ]);
    fly.flyTo({ boundary: BOX, backOff: 1 });
    pass(3000);
    // Backing off fully drops the divisor from 1.8 to 1.
    expect(camera.eye.z).toBeCloseTo(-14.2 * 1.8, 1);

    // With eye and look in one place there is no direction to keep, so the view from the front is
    // taken.
    camera.setLookAt({ eye: camera.look });
    fly.flyTo({ boundary: BOX });
    pass(3000);
    expect(round(camera.eye)).toEqual([13, 4, -14.2]);
  });

  it.each([
    { from: 'above', y: 20, flownTo: 18.2, jumpedTo: 9.7 },
    { from: 'below', y: -20, flownTo: -10.2, jumpedTo: -1.7 },
  ])('keeps the camera turned as it is straight $from a box', ({ y, flownTo, jumpedTo }) => {
    // The usual up of (0, 1, 0) lies along this view and is of no use, so the camera's own up is
    // next in line. The heights are 4, the middle of the box, plus or minus 14.2 and 5.7.
    camera.setLookAt({ eye: point(0, y, 0), look: point(0, 0, 0), up: point(0, 0, 1) });
    fly.flyTo({ boundary: BOX });
    pass(3000);
    expect(pose()).toEqual([
      [13, flownTo, 0],
      [13, 4, 0],
      [0, 0, 1],
    ]);
    fly.jumpTo({ boundary: BOX });
    expect(pose()).toEqual([
      [13, jumpedTo, 0],
      [13, 4, 0],
      [0, 0, 1],
    ]);
  });

  it.each([
    { from: 'above', y: 20, up: [0, 0, 1] },
    { from: 'below', y: -20, up: [0, 0, -1] },
  ])('looks straight from $from and back, whatever it is told to have up', ({ y, up }) => {
    // Both functions are called detached from their object, so they must not depend on `this`.
    const goes = [fly.flyTo, fly.jumpTo].flatMap((go) => [
      { go, told: undefined },
      // That says nothing there.
      { go, told: point(0, 1, 0) },
    ]);
    for (const { go, told } of goes) {
      go({ eye: point(0, y, 0), up: told });
      pass(3000);
      expect(pose()).toEqual([[0, y, 0], [0, 0, 0], up]);
      // Now the camera's up from the last step lies along the view, and the upright default has to
      // take over.
      go({ eye: point(0, 0, -20) });
      pass(3000);
      expect(pose()).toEqual([
        [0, 0, -20],
        [0, 0, 0],
        [0, 1, 0],
      ]);
    }
  });

  it.each([fly.flyTo, fly.jumpTo])('takes coordinates as people type them', (go) => {
    // A string left in the pose would make round throw, as strings have no toFixed.
    go({ eye: { x: '3', y: '4', z: '5' } as any });
    pass(3000);
    expect(pose()[0]).toEqual([3, 4, 5]);
  });

  it('stays where it is when there is nothing to fly to yet', () => {
    Object.assign(scene.objects, { coming: { getBoundary: () => NOWHERE } });
    const done = vi.fn();
    const before = pose();
    fly.flyTo({ objectId: 'coming' }, done);
    fly.jumpTo({ objectId: 'coming' }, done);
    fly.flyTo({ boundary: NOWHERE }, done);
    fly.jumpTo({ boundary: NOWHERE }, done);
    // Flattened to a single point, the box has a diagonal of 0 and gives no distance to view it
    // from.
    fly.jumpTo({ boundary: { ...BOX, xmax: 10, ymax: 0 } }, done);
    expect(done).toHaveBeenCalledTimes(5);
    fly.flyTo({ objectId: 'unknown' }, done);
    expect(done).toHaveBeenCalledTimes(6);
    const message = "No scene object found for the given ID: 'unknown'";
    expect(log.error).toHaveBeenCalledWith('Orvex.renderer.camera.fly', message);
    const onError = vi.fn();
    fly.jumpTo({ objectId: 'unknown' }, done, onError);
    expect(onError).toHaveBeenCalledWith(message);
    // Whoever passes onError gets the message there, and the end callback stays silent.
    expect(done).toHaveBeenCalledTimes(6);
    expect(pose()).toEqual(before);
    expect(camera.lock).toBe(false);
  });

  it('takes over from another, with those who wait', () => {
    const ended: string[] = [];
    fly.flyTo({ eye: point(0, 0, -220) }, () => ended.push('first'));
    pass(1000);
    const { z } = camera.eye;
    fly.flyTo({ eye: point(0, 50, z), animationDuration: 5 }, () => ended.push('second'));
    // The new flight sets out from where the old one had got to, without a leap.
    expect(camera.eye.z).toBe(z);
    pass(4900);
    expect(ended).toEqual([]);
    pass(200);
    // The callback of the flight that was replaced waits for the end of its successor, and comes
    // after it.
    expect(ended).toEqual(['second', 'first']);
  });

  it('can begin when another ends', () => {
    const done = vi.fn();
    fly.flyTo({ eye: point(0, 0, -10) }, () => fly.flyTo({ eye: point(0, 0, -5) }, done));
    // A distance of 10 takes 1050 ms, so the first flight is over by now and its callback has
    // begun the second. The lock must not be lost in between.
    pass(1100);
    expect(done).not.toHaveBeenCalled();
    expect(camera.lock).toBe(true);
    pass(1100);
    expect(done).toHaveBeenCalledOnce();
    expect(camera.lock).toBe(false);
    expect(camera.eye.z).toBe(-5);
  });

  it.each([
    { how: 'cancelled', stop: () => fly.cancelAnimation(), isMoved: false },
    { how: 'overtaken by a jump', stop: () => fly.jumpTo({ eye: point(1, 2, 3) }), isMoved: true },
  ])('ends at once when $how', ({ stop, isMoved }) => {
    const done = vi.fn();
    fly.flyTo({ eye: point(0, 0, -220) }, done);
    pass(500);
    const { eye } = camera;
    stop();
    expect(done).toHaveBeenCalledOnce();
    expect(camera.lock).toBe(false);
    // A flight that was ended must neither move the camera again nor report a second time.
    pass(3000);
    expect(done).toHaveBeenCalledOnce();
    expect(camera.eye).toEqual(isMoved ? point(1, 2, 3) : eye);
  });

  it.each([
    { request: {}, middle: [-20, 0, 0] },
    { request: { arc: 0.5 }, middle: [-10, 0, 0] },
    { request: { arc: 0 }, middle: [0, 0, 0] },
    { request: {}, scale: 2, middle: [-40, 0, 0] },
    { request: { scaleArc: 3 }, middle: [-20, 0, 0] },
  ])('flies around the body: $request, $scale', ({ request, scale = 1, middle }) => {
    fly.cylindricalArcScale = scale;
    const options = { cylindricalView: true, animationDuration: 1, easeOut: false };
    const look = point(0, 0, 0);
    // The way is half a turn at radius 20. Half-way, the arc is at 20 to the side and the straight
    // line at 0, so an arc of 0.5 gives 10. The radius scale has its full effect there: 2 * 20 =
    // 40.
    fly.flyTo({ eye: point(0, 0, 20), look, ...options, ...request });
    pass(500);
    // Both ways round are equally long, so either side is accepted.
    expect(round(point(Math.abs(camera.eye.x), camera.eye.y, camera.eye.z))).toEqual(
      middle.map(Math.abs),
    );
    pass(600);
    expect(round(camera.eye)).toEqual([0, 0, 20]);
  });

  // The box lies 13 along x, so looking from outside puts the eye at 13 + 14.2 = 27.2. With the
  // wider rotation range the direction is a blend of about 40 % outwards and 60 % the old view,
  // still 14.2 from the box.
  it.each([
    { settings: {}, eye: [27.2, 4, 0] },
    { settings: { cylindricalOnly: true }, eye: [27.2, 4, 0] },
    { settings: { cylindricalRotationLerpMax: Math.PI }, eye: [20.9, 4, -11.8] },
  ])('looks at a box from outside the body with $settings', ({ settings, eye }) => {
    const { cylindricalRotationLerpMax } = fly;
    Object.assign(fly, settings);
    fly.flyTo({ boundary: BOX, cylindricalView: true });
    pass(3000);
    expect(round(camera.eye)).toEqual(eye);
    // The cleanup after each test doesn't cover this setting.
    Object.assign(fly, { cylindricalRotationLerpMax });
  });

  it('that the end of another begins does not undo a jump', () => {
    const done = vi.fn();
    // The jump ends the first flight, whose callback starts another. The jump must still win, and
    // the new flight must end as well, so that its callback is called and the lock opens.
    fly.flyTo({ eye: point(0, 0, -220) }, () => fly.flyTo({ eye: point(0, 0, -9) }, done));
    pass(500);
    fly.jumpTo({ eye: point(1, 2, 3) });
    pass(3000);
    expect(done).toHaveBeenCalledOnce();
    expect([camera.eye, camera.lock]).toEqual([point(1, 2, 3), false]);
  });

  it('tells everybody of its end, also when one of them fails', () => {
    const done = vi.fn();
    fly.flyTo({ eye: point(0, 0, -5) }, done);
    // The later callback is told first, so the failure happens before the other one has its turn.
    fly.flyTo({ eye: point(0, 0, -5) }, () => {
      throw new Error('no');
    });
    pass(3000);
    expect(done).toHaveBeenCalledOnce();
  });

  it('arrives in time though the computer’s clock is set back', () => {
    const done = vi.fn();
    fly.flyTo({ eye: point(0, 0, -220) }, done);
    pass(1000);
    // Moves Date ten minutes back. A flight timed by it would seem not to have begun and would
    // miss its end.
    vi.setSystemTime(Date.now() - 600_000);
    pass(20);
    expect(camera.eye.z).toBeGreaterThan(-220);
    pass(1040);
    expect(done).toHaveBeenCalledOnce();
  });

  it('ends at once without a speed that makes sense', () => {
    const done = vi.fn();
    fly.flyTo({ eye: point(0, 0, -5), velocity: NaN, animationDuration: NaN }, done);
    // A speed that is no number makes the duration NaN. No comparison with NaN holds, so the
    // flight counts as over at its first update and arrives. The request before it, waiting along,
    // ends with it.
    fly.flyTo({ eye: point(0, 0, -5), velocity: 'fast' as any }, done);
    pass(60);
    expect(done).toHaveBeenCalledTimes(2);
    expect(round(camera.eye)).toEqual([0, 0, -5]);
  });

  it('without a target is over before it begins', () => {
    const done = vi.fn();
    // The constructor itself reports the end, and the update afterwards does nothing.
    new fly.Animation({}, done).update(performance.now());
    expect(done).toHaveBeenCalledOnce();
    expect(round(camera.eye)).toEqual([0, 0, -20]);
  });
});

describe('flight along curves', () => {
  // The second point uses the other accepted names, position and target, and the third leaves out
  // its up.
  const points = [
    { eye: point(0, 0, -20), look: point(0, 0, 0), up: point(0, 1, 0) },
    { position: point(30, 10, 0), target: point(0, 5, 0), up: point(1, 0, 0) },
    { eye: point(0, 0, 20), look: point(0, 9, 0) },
  ];

  it('passes through every pose', () => {
    const done = vi.fn();
    const path = new camera.CurvePath();
    path.init(points.map(({ eye, position }) => (eye ?? position)!));
    const duration = 1000 * (path.getPathLength() / 200 + 1);
    fly.flyAlongCurvePath({ points, easeOut: false }, done);
    // One exact step instead of pass, which would round up to a whole frame and overshoot the
    // middle point. The two halves of the path mirror each other, so half the time is half the
    // length.
    vi.advanceTimersByTime(duration / 2);
    fly.onFrame();
    expect(pose()).toEqual([
      [30, 10, 0],
      [0, 5, 0],
      [1, 0, 0],
    ]);
    pass(duration / 2 + 40);
    expect(pose()).toEqual([
      [0, 0, 20],
      [0, 9, 0],
      [0, 1, 0],
    ]);
    expect(done).toHaveBeenCalledOnce();
  });

  it('can end straight above without being told what is up', () => {
    // The view ends along the y axis, where the default up is useless, so z has to serve as up.
    fly.flyAlongCurvePath({ points: [points[0], { eye: point(0, 20, 0), look: point(0, 0, 0) }] });
    pass(2000);
    expect(pose()).toEqual([
      [0, 20, 0],
      [0, 0, 0],
      [0, 0, 1],
    ]);
  });

  it('takes its speed from the properties when it has none', () => {
    properties.set({ 'camera.flyCurvePath': { velocity: 4 } });
    const done = vi.fn();
    // A velocity of 0 counts as none. The path is at least 75 long, which would take over 1370 ms
    // at speed 1, so an end within 1150 ms shows that the 4 was used.
    fly.flyAlongCurvePath({ points, velocity: 0 }, done);
    pass(1150);
    expect(done).toHaveBeenCalledOnce();
  });

  it('needs two points, and leaves a running flight alone', () => {
    const [first, second] = [vi.fn(), vi.fn()];
    fly.flyAlongCurvePath({ points }, first);
    fly.flyAlongCurvePath({ points: [points[0]] }, second);
    for (const request of [undefined, {}, { points: 5 }, { points: [null, null] }]) {
      fly.flyAlongCurvePath(request as any, second);
    }
    // Two points are not enough if one lacks what to look at.
    fly.flyAlongCurvePath({ points: [points[0], { eye: point(0, 0, 9) }] }, second);
    // One call for the single point, four for the malformed requests and one for the incomplete
    // point, all made at once and without a frame passing.
    expect(second).toHaveBeenCalledTimes(6);
    expect(log.error).toHaveBeenCalledWith('curvePath init no enough points');
    pass(2000);
    expect(first).toHaveBeenCalledOnce();
    expect(round(camera.eye)).toEqual([0, 0, 20]);
  });
});
