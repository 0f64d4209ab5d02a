/*
 * Checks how the vertical angle and the camera's distance follow the canvas, the part of it in
 * sight, and drawings. Each test mounts the host on the real engine, puts places and drawings into
 * the store, fires the resize event by hand and then reads the camera. A place has to be in the
 * store before the resize, because bindFieldOfView only takes a snapshot of it then. The engine is
 * shared by all tests, so what they change on it is put back.
 */
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { CameraService } from '../engine-bridge/camera/camera.service';
import { getPoseAhead } from '../engine-bridge/camera/pose-ahead';
import { EngineCameraState } from '../engine-bridge/camera/engine-camera.state';
import { SetEnginePosition } from '../engine-bridge/engine/engine.actions';
import { EngineRect, EngineVisibility } from '../engine-bridge/engine/engine.model';
import { EngineState } from '../engine-bridge/engine/engine.state';
import { ViewWindow } from '../shell/elements/ui-elements';
import { OpenWindow, SetWhiteboardHasPaint } from '../shell/view/view.actions';
import { ViewState } from '../shell/view/view.state';
import { createHost } from './host-for-tests';

const FIELD_OF_VIEW = 'camera.optics.fov';
/**
 * Half as wide as high, so the share of side to height is 360 / 720 = 0.5; for TURNED it is 360 /
 * 360 = 1.
 */
const PHONE = { canvasWidth: 360, canvasHeight: 720 };
const TURNED = { canvasWidth: 720, canvasHeight: 360 };

describe('the field of view', () => {
  const resize = (size: typeof PHONE) => Orvex.events.fire('canvas.resized', size);
  /** How far one sees to the side, at a distance of 1. */
  const side = ({ canvasWidth, canvasHeight }: typeof PHONE) =>
    (Math.tan((Orvex.renderer.camera.fovy * Math.PI) / 360) * canvasWidth) / canvasHeight;

  beforeEach(() => {
    createHost([EngineState, EngineCameraState, ViewState]);
    // Clears an angle of its own that an earlier test may have set; otherwise bindFieldOfView
    // would take it for the chapter's.
    Orvex.properties.applyDefaults();
  });
  // With a share of 1, the default angle in the shared engine is the composed one again.
  afterEach(() => resize(TURNED));

  it('is as wide on an upright phone as it is high on a turned one, in later chapters too', () => {
    resize(TURNED);
    const { fovy } = Orvex.renderer.camera;
    resize(PHONE);
    // With a composed angle of 55 degrees, tan(27.5°) / 0.5 is 1.04, which makes about 92 degrees
    // on the phone.
    expect(side(PHONE)).toBeCloseTo(Math.tan((fovy * Math.PI) / 360));
    // This is how a next chapter begins. The widened angle survives it because it was written into
    // the defaults.
    Orvex.properties.applyDefaults();
    expect(side(PHONE)).toBeCloseTo(Math.tan((fovy * Math.PI) / 360));
    resize(TURNED);
    expect(Orvex.renderer.camera.fovy).toBeCloseTo(fovy);
  });

  // In the first case 120 of 420 are hidden above. Measured around the middle that counts twice,
  // so 420 - 240 = 180 are in sight, less than the width of 300, and the 55 degrees have to span
  // those 180.
  it.for([
    ['above', 0, -120, 300, 420],
    ['beside', 100, 0, innerWidth, 300],
  ] as const)(
    'fits the model into what the window shows around the middle of a canvas that goes on %s it',
    ([, left, top, width, height]) => {
      const place = new EngineRect(left, top, width, height, EngineVisibility.Shown);
      TestBed.inject(Store).dispatch(new SetEnginePosition(place));
      resize({ canvasWidth: width, canvasHeight: height });
      const inSight = Math.min(width - 2 * left, height + 2 * top);
      const slope = Math.tan((Orvex.renderer.camera.fovy * Math.PI) / 360);
      expect((slope * inSight) / height).toBeCloseTo(Math.tan((55 * Math.PI) / 360));
    },
  );

  it('shows a high structure over as much of the height once a phone is turned', () => {
    const { camera, canvas } = Orvex.renderer;
    const { aspect } = camera;
    const { height } = canvas;
    onTestFinished(() => {
      camera.setAspect(aspect);
      canvas.height = height;
    });
    canvas.height = 2000; // The undo bar takes little of it.
    // The aspect is set by hand together with the event, as the canvas element itself isn't
    // turned.
    const turn = (size: typeof PHONE) => {
      camera.setAspect(size.canvasWidth / size.canvasHeight);
      resize(size);
    };
    // The height of the plane through the point looked at: at a distance of 100 and 55 degrees, 2
    // * 100 * 0.52 = 104.
    const getHeightInView = () => {
      const { eye, look } = camera.getLookAt();
      const distance = Math.hypot(eye.x - look.x, eye.y - look.y, eye.z - look.z);
      return 2 * distance * Math.tan((camera.fovy * Math.PI) / 360);
    };
    turn(TURNED);
    // So slender that its height decides on the phone too: 180 in height show 90 across there, and
    // it is 40 wide.
    const skin = { xmin: -20, xmax: 20, ymin: -90, ymax: 90, zmin: -9, zmax: 9 };
    camera.setLookAt(TestBed.inject(CameraService).cameraAfterFlyTo(skin));
    const heightInView = getHeightInView();
    for (const size of [PHONE, TURNED]) {
      // Reframing has to work from a pose that people have changed, not only from the one that was
      // placed.
      camera.rotateY(10);
      turn(size);
      expect(getHeightInView()).toBeCloseTo(heightInView);
    }
  });

  it('leaves the camera where people have turned it when a drawing goes, and the window is as before', () => {
    const { camera, canvas } = Orvex.renderer;
    const { height } = canvas;
    onTestFinished(() => void (canvas.height = height));
    canvas.height = 100; // In a low window, it depends on the side how far away a structure is seen whole.
    const store = TestBed.inject(Store);
    resize(TURNED);
    const board = { xmin: -20, xmax: 20, ymin: -90, ymax: 90, zmin: -1, zmax: 1 };
    camera.setLookAt(TestBed.inject(CameraService).cameraAfterFlyTo(board));
    camera.rotateY(90);
    // Cloned, so that the expected place can't move along with the camera.
    const { eye } = structuredClone(camera.getLookAt());
    // A change of drawing repeats the last size, the same object as the fitted one, so the
    // listener returns before it reframes.
    for (const isThere of [true, false]) store.dispatch(new SetWhiteboardHasPaint(isThere));
    expect(camera.getLookAt().eye).toEqual(eye);
  });

  it("leaves a chapter's own angle alone", () => {
    Orvex.properties.set({ [FIELD_OF_VIEW]: 30 });
    resize(PHONE);
    expect(Orvex.renderer.camera.fovy).toBeCloseTo(30);
  });

  it("gives a chapter's own angle to what the window shows, whichever comes first", () => {
    const setOwn = () => Orvex.properties.set({ [FIELD_OF_VIEW]: 30 });
    const expectInSight = () => {
      const slope = Math.tan((Orvex.renderer.camera.fovy * Math.PI) / 360);
      // Of 420, 180 are in sight, and they get the chapter's 30 degrees, half of which is PI / 12.
      // The camera's whole angle is then about 64 degrees.
      expect((slope * 180) / 420).toBeCloseTo(Math.tan(Math.PI / 12));
    };
    setOwn();
    const place = new EngineRect(0, -120, 300, 420, EngineVisibility.Shown);
    TestBed.inject(Store).dispatch(new SetEnginePosition(place));
    resize({ canvasWidth: 300, canvasHeight: 420 });
    expectInSight();
    setOwn();
    expectInSight();
  });

  describe('of a chapter that has its own', () => {
    const { camera } = Orvex.renderer;
    // Asks for the pose ahead, so that the aim of a flight can be measured as well.
    const getDistance = () => {
      const { eye, look } = getPoseAhead();
      return Math.hypot(eye.x - look.x, eye.y - look.y, eye.z - look.z);
    };
    const place = (distance: number) => ({
      eye: { x: 0, y: 0, z: -distance },
      look: { x: 0, y: 0, z: 0 },
    });

    beforeEach(() => {
      // 40 wide, 180 high and 2 deep; half the width and half the depth are the 20 and the 1 in
      // the distances below.
      const body = { xmin: -20, xmax: 20, ymin: -90, ymax: 90, zmin: -1, zmax: 1 };
      vi.spyOn(Orvex.scene, 'getBoundary').mockReturnValue(body);
      Orvex.properties.set({ [FIELD_OF_VIEW]: 50 });
      resize(TURNED);
    });
    afterEach(() => camera.fly.cancel());

    // The share halves, so 20 becomes 20 / 0.5 = 40. From 60 it would be 120, but at 20 / tan(25°)
    // / 0.5 + 1, about 86.8, the model is already seen from side to side. At 200 it is seen so
    // without a step.
    it.for([
      ['as much as before', 20, 40],
      ['the whole model', 60, 20 / Math.tan(Math.PI / 7.2) / 0.5 + 1],
      ['no more than that', 200, 200],
    ] as const)('shows %s on a phone that is turned', ([, before, after]) => {
      camera.setLookAt(place(before));
      resize(PHONE);
      expect(getDistance()).toBeCloseTo(after);
      camera.rotateY(10);
      resize(TURNED);
      expect(getDistance()).toBeCloseTo(before);
    });

    it('also below a drawing, as long as it is empty', () => {
      const store = TestBed.inject(Store);
      store.dispatch(new OpenWindow(ViewWindow.Whiteboard));
      camera.setLookAt(place(20));
      resize(PHONE);
      expect(getDistance()).toBeCloseTo(40);
      store.dispatch(new SetWhiteboardHasPaint(true));
      resize(TURNED);
      expect(getDistance()).toBeCloseTo(40);
      // The turn under the drawing changed the angle but left the fitted size alone. Now the same
      // size comes again without a drawing, and the step is made up for: 40 * 0.5 = 20.
      store.dispatch(new SetWhiteboardHasPaint(false));
      expect(getDistance()).toBeCloseTo(20);
    });

    it('also where a flight leads', () => {
      camera.setLookAt(place(200));
      camera.fly.flyTo(place(20));
      resize(PHONE);
      expect(getDistance()).toBeCloseTo(40);
    });
  });
});
