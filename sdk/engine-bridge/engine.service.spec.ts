/*
 * Exercises the services around the global `Orvex` engine, from events, picking and lights to view
 * graphs, layers and the camera. The services come from TestBed, but the engine is one object that
 * the tests share, so several of them undo what they change on it, such as scene objects, light
 * ids or the canvas height. Spies give fixed engine answers where a test needs them.
 */
import { TestBed } from '@angular/core/testing';
import { CameraService } from './camera/camera.service';
import { EngineEvent } from './engine-event';
import { EngineChapter } from './engine-types';
import { EngineService } from './engine.service';
import { NumberService } from './numbers/number.service';

describe('the road to the engine', () => {
  let service: EngineService;

  beforeEach(() => (service = TestBed.inject(EngineService)));

  it('hands every event to every subscriber, also the last of those that stay', () => {
    const heard = vi.fn();
    const steps = service.getEvent(EngineEvent.OrvexProgress);
    // The same function is subscribed twice. Each subscription wraps it in a listener of its own,
    // so one event reaches it twice, and after both have ended none does.
    const subscriptions = [steps.subscribe(heard), steps.subscribe(heard)];
    service.fireEvent(EngineEvent.OrvexProgress, { progress: 5 });
    subscriptions.forEach((subscription) => subscription.unsubscribe());
    service.fireEvent(EngineEvent.OrvexProgress, { progress: 6 });
    expect(heard.mock.calls).toEqual([[{ progress: 5 }], [{ progress: 5 }]]);
    // Fired with `true` before anybody subscribes: the late subscriber still gets the payload, and
    // at once, as it leaves again in the same statement.
    Orvex.events.fire('loaded', { once: 1 }, true);
    service.getEvent(EngineEvent.Loaded).subscribe(heard).unsubscribe();
    expect(heard).toHaveBeenLastCalledWith({ once: 1 });
  });

  it('changes nothing for objects that the scene lacks', () => {
    const error = vi.spyOn(console, 'error').mockReturnValue();
    // 'constructor' tries the lookup by id: an inherited function found there would have no
    // `getLeafObjects`, and the call would throw.
    service.setNodesPickable({ nowhere: true, constructor: true });
    service.setObjectLayer('nowhere', 2);
    service.transformObject('nowhere', {});
    expect(error).toHaveBeenCalledWith("Scene object not found: 'nowhere'");
    expect(service.getLeafObjects('nowhere')).toEqual([]);
    expect(service.getObjectLoaded('nowhere')).toBe(false);
    expect(service.createViewGraph({ nowhere: true }).nodes).toEqual({});
  });

  it('tells of hits in pixels of the page, however finely the engine draws', () => {
    const { renderer } = Orvex;
    // Just the part that `toPagePixels` reads. At a scaling of 2, 600 becomes 300 and 350 becomes
    // 175.
    const scene = { engine: { canvas: { resolutionScaling: 2 } } };
    vi.spyOn(renderer, 'getScene').mockReturnValue(scene as ReturnType<typeof renderer.getScene>);
    const hit = { objectId: 'hand', canvasPos: new Float32Array([600, 350]) };
    vi.spyOn(renderer.pick, 'pick').mockReturnValue(hit);
    const heard = vi.fn();
    const subscription = service.getEvent(EngineEvent.PickPicked).subscribe(heard);
    service.fireEvent(EngineEvent.PickPicked, hit);
    subscription.unsubscribe();
    const expected = { objectId: 'hand', canvasPos: new Float32Array([300, 175]) };
    // The same hit has already gone through the event; had that divided it in place, x would be
    // 150 here.
    expect(service.pickScene({ x: 300, y: 175 })).toEqual(expected);
    expect(heard).toHaveBeenCalledWith(expected);
  });

  it('lights a chapter with another library, also one that had none', () => {
    const chapter: { id: string; lights?: object } = { id: 'c' };
    vi.spyOn(service, 'getActiveChapters').mockReturnValue([chapter as EngineChapter]);
    const { lights } = Orvex.renderer;
    const setEnabled = vi.spyOn(lights, 'setEnabled').mockReturnValue();
    // Without ids for the library, `enableLightLib` returns before it reaches `setEnabled`.
    Orvex.assets.lights.lightIds['studio'] = ['studio.key'];
    service.setBranchLights('c', 'studio');
    // Finds 'studio' already first in `libraries` and returns, so the lights are switched on just
    // once.
    service.setBranchLights('c', 'studio');
    expect(chapter.lights).toEqual({ libraries: ['studio'], lights: [] });
    expect(setEnabled.mock.calls).toEqual([[{ 'studio.key': true }]]);
    delete Orvex.assets.lights.lightIds['studio'];
  });

  describe('with a scene', () => {
    /** Each object, and the group that it lies in. */
    const PARENTS = {
      'm-root': undefined,
      arm: 'm-root',
      hand: 'arm',
      elbow: 'arm',
      head: 'm-root',
    };

    beforeEach(() => {
      for (const [objectId, parentObjectId] of Object.entries(PARENTS)) {
        // An id that others name as their parent is a group: 'm-root' and 'arm'. PARENTS lists
        // parents first, so each exists before its members are created.
        const group = Object.values<string | undefined>(PARENTS).includes(objectId);
        Orvex.scene.createObject({
          objectId,
          parentObjectId,
          group,
          displayName: `The ${objectId}`,
        });
      }
    });
    afterEach(() => Orvex.scene.destroyObject('m-root'));

    const everything = { 'm-root': ['arm', 'head'], arm: ['hand', 'elbow'] };
    // After the title come the map, `prune`, `keepRoots`, the expected roots and successors.
    // 'm-root' gives way to its members unless `keepRoots` is set. In the third row hand shows
    // along with arm, though the map does not name it; in the fourth it becomes a root itself, as
    // its group is hidden.
    it.each([
      ['what is in the root', {}, false, false, ['arm', 'head'], { arm: everything.arm }],
      ['the root', {}, false, true, ['m-root'], everything],
      ['what the map shows', { arm: true, elbow: false }, true, false, ['arm'], { arm: ['hand'] }],
      ['what stands out of hidden groups', { arm: false, hand: true }, true, false, ['hand'], {}],
    ])('begins the view graph with %s', (_, map, prune, keepRoots, roots, successors) => {
      const graph = service.createViewGraph(map, prune, keepRoots);
      expect(Object.keys(graph.roots)).toEqual(roots);
      expect(graph.successors).toEqual(successors);
      expect(Object.values(graph.roots).map(({ depth }) => depth)).toEqual(roots.map(() => 0));
    });

    it('finds objects by their names, with the groups around them', () => {
      // The text must be in lower case, as only the names are lowered. Leaf names alone count:
      // 'the h' fits hand and head, and arm stays for the sake of hand, while 'root' fits only a
      // group and finds nothing.
      const [root, ...others] = service.filterObjects(service.getRootObjects(), 'the h');
      const [arm, head] = root.objects;
      expect([others, arm.objects.length, head.objectId]).toEqual([[], 1, 'head']);
      expect(service.filterObjects(service.getRootObjects(), 'root')).toEqual([]);
      expect(service.getLeaves('arm')).toEqual(['hand', 'elbow']);
    });

    it('measures how deep objects lie, heights twice', () => {
      const box = (min: number, max: number) => {
        return { xmin: min, ymin: min, zmin: min, xmax: max, ymax: max, zmax: max };
      };
      vi.spyOn(service, 'getSceneBoundary').mockReturnValue(box(0, 10));
      const { hand, elbow, head } = Orvex.scene.objects;
      // Leaves hand at x 3 to 5, y 2 to 7 and z 5. Its distances are 3 and 5 in x, 5 and 5 in z,
      // and 2 and 3 in y, doubled to 4 and 6, so the smallest is 3; undoubled, y would give 2.
      Object.assign(hand.boundary, box(2, 7), { xmin: 3, zmin: 5, xmax: 5, zmax: 5 });
      Object.assign(elbow.boundary, box(4, 10));
      Object.assign(head.boundary, box(1, 2));
      service.setObjectLayer('head', 20);
      expect(service.getObjectLayerValues(['hand', 'elbow', 'head', 'nowhere'])).toEqual({
        0: [
          { nodeId: 'hand', value: 3 },
          { nodeId: 'elbow', value: 0 },
        ],
        20: [{ nodeId: 'head', value: 1 }],
      });
    });
  });
});

it('rounds halves up, also below zero', () => {
  const numberService = TestBed.inject(NumberService);
  // Up means towards -2, not away from zero to -3. 2.675 is held in binary as slightly less, so a
  // plain `toFixed(2)` would give 2.67.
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

  it('flies no nearer to a wide structure than an upright phone shows it whole', () => {
    const service = TestBed.inject(CameraService);
    const { camera } = Orvex.renderer;
    onTestFinished(() => camera.setAspect(1));
    service.setCamera({ eye: { x: 0, y: 0, z: 50 }, look: { x: 0, y: 0, z: 0 } });
    camera.setAspect(0.5);
    const collarbone = { xmin: -8, ymin: -1, zmin: -1, xmax: 8, ymax: 1, zmax: 1 };
    const { eye } = service.cameraAfterFlyTo(collarbone);
    // Half the width in view at the box's near face, z = 1. Dividing by 360 halves the angle and
    // turns degrees into radians; the aspect turns height into width. The result 8 is the box's
    // own half width, so it just fits.
    const side = (eye.z - 1) * Math.tan((camera.fovy * Math.PI) / 360) * camera.aspect;
    expect(side).toBeCloseTo(8);
  });

  it('leaves room for the undo bar above a high structure in a low view', () => {
    const service = TestBed.inject(CameraService);
    const { camera, canvas } = Orvex.renderer;
    const { height } = canvas;
    onTestFinished(() => void (canvas.height = height));
    service.setCamera({ eye: { x: 0, y: 0, z: 50 }, look: { x: 0, y: 0, z: 0 } });
    const thighbone = { xmin: -1, ymin: -8, zmin: -1, xmax: 1, ymax: 8, zmax: 1 };
    const getFreeHeight = (viewHeight: number) => {
      canvas.height = viewHeight;
      const { eye } = service.cameraAfterFlyTo(thighbone);
      const halfView = (eye.z - 1) * Math.tan((camera.fovy * Math.PI) / 360);
      // Turns the room above the bone into pixels. Half of 325 is 162.5; with 64 free, 98.5 pixels
      // are left for 8 units, so half the view is about 13.2 units high.
      return (viewHeight / 2) * (1 - 8 / halfView);
    };
    expect(getFreeHeight(325)).toBeCloseTo(64);
    expect(getFreeHeight(900)).toBeGreaterThan(64);
  });

  it('lets slow movements end', () => {
    const service = TestBed.inject(CameraService);
    service.setCameraRotation(0.0005, -0.2);
    // The second number comes back as `vx` and the first as `vy`, where 0.0005 is slow enough to
    // become 0.
    expect(service.tickCameraRotation()).toEqual({ vx: -0.2, vy: 0 });
  });

  it('stays where it is while chapters may not move it', () => {
    const service = TestBed.inject(CameraService);
    const { prototype } = Orvex.timeline.BranchTimeline;
    const { initCamera } = prototype;
    // Disabling twice must not lose the original `initCamera`, or enabling could not bring it
    // back. Ending on true also restores the prototype that other tests share.
    const steps = [false, false, true].map((isEnabled) => {
      service.setChapterCameraEnabled(isEnabled);
      return prototype.initCamera === initCamera;
    });
    expect(steps).toEqual([false, false, true]);
  });
});
