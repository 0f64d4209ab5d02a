/*
 * Sends actions to the camera state in a test store and checks what the selectors and the action
 * stream then show. The engine is the global Orvex, which the tests spy on where they must decide
 * when the camera arrives or what it reports. A chapter with its own camera is selected
 * beforehand, as undoing falls back to it.
 */
import { TestBed } from '@angular/core/testing';
import { Actions, ofActionDispatched, Store } from '@ngxs/store';
import { provideTestStore } from '../../shell/testing/test-store';
import { CameraRecord } from '../engine-types';
import { EngineState } from '../engine/engine.state';
import * as EngineCameraActions from './engine-camera.actions';
import { CameraMotion } from './engine-camera.model';
import { getCameraMotion, getStoredCamera } from './engine-camera.selectors';
import { EngineCameraState } from './engine-camera.state';

const createCamera = (z: number): CameraRecord => ({
  eye: { x: 0, y: 0, z },
  look: { x: 0, y: 0, z: 0 },
  up: { x: 0, y: 1, z: 0 },
});
const CHAPTER = { id: 'first', camera: { location: createCamera(1) } };

describe('EngineCameraState', () => {
  let store: Store;
  // Doesn't wait between actions, which suits those whose effect is there at once.
  const dispatch = (...actions: object[]) => actions.forEach((action) => store.dispatch(action));

  beforeEach(() => {
    const chapters = { chapters: [CHAPTER], selectedChapter: CHAPTER.id };
    TestBed.configureTestingModule({
      providers: [provideTestStore([EngineState, EngineCameraState], { storyChapters: chapters })],
    });
    store = TestBed.inject(Store);
  });

  it('changes one part of the motion, and leaves the motion before as it was', () => {
    dispatch(new EngineCameraActions.MoveCamera(new CameraMotion(0, 2)));
    const before = store.selectSnapshot(getCameraMotion);
    dispatch(new EngineCameraActions.ZoomCamera(5), new EngineCameraActions.RotateCameraY(3));
    expect(store.selectSnapshot(getCameraMotion)).toMatchObject({ zoom: 5, panX: 2, rotateY: 3 });
    // Each change builds a new motion object, so the one read earlier still has zoom 0 while the
    // state has 5.
    expect(before.zoom).toBe(0);
  });

  it('comes to rest when the reset camera has arrived', () => {
    let arrive = () => {};
    // Keeps the callback instead of calling it, so the test decides when the camera arrives.
    vi.spyOn(Orvex.init, 'resetCamera').mockImplementation((done) => (arrive = done!));
    const completed = vi.fn();
    store.dispatch(new EngineCameraActions.ResetCamera()).subscribe(completed);
    // A motion that starts during the reset ends on arrival, too.
    dispatch(new EngineCameraActions.MoveCamera(new CameraMotion(1)));
    expect(store.selectSnapshot(getCameraMotion).zoom).toBe(1);
    expect(completed).not.toHaveBeenCalled();
    arrive();
    expect(store.selectSnapshot(getCameraMotion)).toEqual(new CameraMotion());
    expect(completed).toHaveBeenCalled();
  });

  it('stores cameras that stay as they were', () => {
    const live = createCamera(7);
    vi.spyOn(Orvex.renderer.camera, 'getLookAt').mockReturnValue(live);
    dispatch(new EngineCameraActions.StoreCamera('a'));
    // Changes a nested point, which a shallow copy would share with the store.
    live.eye.z = 8;
    expect(store.selectSnapshot(getStoredCamera('a'))).toEqual(createCamera(7));
    dispatch(new EngineCameraActions.ClearCamera('a'));
    expect(store.selectSnapshot(getStoredCamera('a'))).toBeNull();
  });

  it('flies with undone steps, and back to the chapter’s camera after the first', () => {
    const flights: EngineCameraActions.SetCamera[] = [];
    // The stream doesn't replay, so the listener has to be there before the patches are
    // dispatched.
    TestBed.inject(Actions)
      .pipe(ofActionDispatched(EngineCameraActions.SetCamera))
      .subscribe((action) => flights.push(action));
    const path = ['cameraFlyTo'];
    const { PatchCameraState, SetCamera } = EngineCameraActions;
    dispatch(
      new PatchCameraState([{ op: 'add', path, value: createCamera(4) }]),
      new PatchCameraState([{ op: 'remove', path }]),
    );
    // The second patch leaves no cameraFlyTo, so that flight goes to the chapter's camera at z 1.
    expect(flights).toEqual([
      new SetCamera(createCamera(4), true, 1),
      new SetCamera(CHAPTER.camera.location, true, 1),
    ]);
  });
});
