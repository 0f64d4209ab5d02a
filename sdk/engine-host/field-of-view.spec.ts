import { EngineCameraState } from '../engine-bridge/camera/engine-camera.state';
import { EngineState } from '../engine-bridge/engine/engine.state';
import { createHost } from './host-for-tests';

const FIELD_OF_VIEW = 'camera.optics.fov';
const PHONE = { canvasWidth: 360, canvasHeight: 720 };
const TURNED = { canvasWidth: 720, canvasHeight: 360 };

describe('the field of view', () => {
  const resize = (size: typeof PHONE) => Orvex.events.fire('canvas.resized', size);
  /** How far one sees to the side, at a distance of 1. */
  const side = ({ canvasWidth, canvasHeight }: typeof PHONE) =>
    (Math.tan((Orvex.renderer.camera.fovy * Math.PI) / 360) * canvasWidth) / canvasHeight;

  beforeEach(() => void createHost([EngineState, EngineCameraState]));
  afterEach(() => resize(TURNED));

  it('is as wide on an upright phone as it is high on a turned one, in later chapters too', () => {
    resize(TURNED);
    const { fovy } = Orvex.renderer.camera;
    resize(PHONE);
    expect(side(PHONE)).toBeCloseTo(Math.tan((fovy * Math.PI) / 360));
    Orvex.properties.applyDefaults();
    expect(side(PHONE)).toBeCloseTo(Math.tan((fovy * Math.PI) / 360));
    resize(TURNED);
    expect(Orvex.renderer.camera.fovy).toBeCloseTo(fovy);
  });

  it("leaves a chapter's own angle alone", () => {
    Orvex.properties.set({ [FIELD_OF_VIEW]: 30 });
    resize(PHONE);
    expect(Orvex.renderer.camera.fovy).toBe(30);
    Orvex.properties.applyDefaults();
  });
});
