import { TestBed } from '@angular/core/testing';
import { CameraService } from './camera/camera.service';
import { EngineEvent } from './engine-event';
import { EngineService } from './engine.service';
import { NumberService } from './numbers/number.service';

describe('the road to the engine', () => {
  let service: EngineService;

  beforeEach(() => (service = TestBed.inject(EngineService)));

  it('hands every event to every subscriber, also the last of those that stay', () => {
    const heard = vi.fn();
    const ticks = service.getEvent(EngineEvent.Tick);
    const subscriptions = [ticks.subscribe(heard), ticks.subscribe(heard)];
    service.fireEvent(EngineEvent.Tick, 5);
    subscriptions.forEach((subscription) => subscription.unsubscribe());
    service.fireEvent(EngineEvent.Tick, 6);
    expect(heard.mock.calls).toEqual([[5], [5]]);
    Orvex.events.fire('loaded', 'once', true);
    service.getEvent(EngineEvent.Loaded).subscribe(heard).unsubscribe();
    expect(heard).toHaveBeenLastCalledWith('once');
  });

  it('changes nothing for objects that the scene lacks', () => {
    const error = vi.spyOn(console, 'error').mockReturnValue();
    service.setNodesPickable({ nowhere: true, constructor: true });
    service.setObjectLayer('nowhere', 2);
    service.transformObject('nowhere', {});
    expect(error).toHaveBeenCalledWith("Scene object not found: 'nowhere'");
    expect(service.getLeafObjects('nowhere')).toEqual([]);
    expect(service.getObjectLoaded('nowhere')).toBe(false);
    expect(service.createViewGraph({ nowhere: true }).nodes).toEqual({});
  });
});

it('rounds halves up, also below zero', () => {
  const numberService = TestBed.inject(NumberService);
  expect(numberService.roundNumber(-2.5, 0)).toBe(-2);
  expect(numberService.roundModel({ x: 2.675, name: 'a' }, 2)).toEqual({ x: 2.68, name: 'a' });
});

describe('the camera', () => {
  it('knows where a flight to a box ends, as the engine does', () => {
    const service = TestBed.inject(CameraService);
    service.setCamera({ eye: { x: 5, y: 5, z: 50 }, look: { x: 5, y: 5, z: 5 } });
    const box = { xmin: 0, ymin: 0, zmin: 0, xmax: 10, ymax: 10, zmax: 10 };
    const { eye, look, up } = service.cameraAfterFlyTo(box);
    expect(eye.z).toBeCloseTo(29.5946, 3);
    expect([look, up]).toEqual([
      { x: 5, y: 5, z: 5 },
      { x: 0, y: 1, z: 0 },
    ]);
  });

  it('lets slow movements end', () => {
    const service = TestBed.inject(CameraService);
    service.setCameraRotation(0.0005, -0.2);
    expect(service.tickCameraRotation()).toEqual({ vx: -0.2, vy: 0 });
  });
});
