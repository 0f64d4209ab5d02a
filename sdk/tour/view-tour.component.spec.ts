/*
 * Tests the tour from its welcome to its last page and, apart from that, the recognition of single
 * gestures. In the first suite a Subject takes the place of TourGestures, so a gesture happens
 * just when the test calls next(), and buttons are found by their aria-label. The second suite
 * runs TourGestures itself on a bare canvas: it sends an input event, changes what the camera
 * service reports, lets the engine's event stream fire and counts how often watch() emits.
 */
import { ComponentFixture, TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { Subject } from 'rxjs';
import { CameraService } from '../engine-bridge/camera/camera.service';
import * as CameraActions from '../engine-bridge/camera/engine-camera.actions';
import { EngineService } from '../engine-bridge/engine.service';
import { InputMode } from '../shell/elements/ui-elements';
import { provideTestStore } from '../shell/testing/test-store';
import * as ViewActions from '../shell/view/view.actions';
import { ViewState } from '../shell/view/view.state';
import { ViewService } from '../ui/view-service/view.service';
import { TourGestures, TourTrigger } from './tour-trigger';
import { ViewTourComponent } from './view-tour.component';

const viewService = { toggleTutorial: vi.fn(), resetCamera: vi.fn() };

describe('ViewTourComponent', () => {
  let fixture: ComponentFixture<ViewTourComponent>;
  // A Subject keeps nothing for later subscribers: a gesture sent before the slide watches is
  // lost.
  const gestures = new Subject<void>();
  // Runs of whitespace become one space, so line breaks in the templates cannot split an expected
  // phrase.
  const text = () => fixture.nativeElement.textContent.replace(/\s+/g, ' ');
  const click = async (name: string) => {
    fixture.nativeElement.querySelector(`[aria-label="${name}"]`).click();
    await fixture.whenStable();
  };
  // Checks first that the focus already stands on the button, as it must for people who go on with
  // the keyboard.
  const press = async (name: string) => {
    expect(document.activeElement?.ariaLabel).toBe(name);
    await click(name);
  };

  beforeEach(async () => {
    TestBed.configureTestingModule({
      providers: [
        provideTestStore([ViewState]),
        { provide: TourGestures, useValue: { watch: () => gestures } },
        { provide: ViewService, useValue: viewService },
      ],
    });
    fixture = TestBed.createComponent(ViewTourComponent);
    await fixture.whenStable();
  });

  it('opens its menu on the kind of input that is chosen', async () => {
    TestBed.inject(Store).dispatch(new ViewActions.SetInputMode(InputMode.Touch));
    await fixture.whenStable();
    await click('touchscreen');
    const isOnChosen = () =>
      document.activeElement?.matches('[role=menuitemradio][aria-checked=true]');
    // The focus reaches the menu item some time after the click, so this is polled.
    await vi.waitFor(() => expect(isOnChosen()).toBe(true));
    expect(document.activeElement?.textContent).toContain('touchscreen');
  });

  it('asks for a gesture, praises it, and goes on only when told to', async () => {
    const store = TestBed.inject(Store);
    expect(text()).toContain('mouse, trackpad, or keyboard');
    store.dispatch(new ViewActions.SetInputMode(InputMode.Touch));

    await press('Start Tutorial');
    expect(text()).toContain('Tap and drag with one finger');
    expect(text()).toContain('1 / 5');
    // People select with the keyboard, too, which the dialog keeps.
    expect(fixture.nativeElement.querySelector('[role=dialog] app-aim')).not.toBeNull();
    // Must have no effect, since the slide starts to watch only after SetCameraSuccess. The 400 ms
    // below outlast the slide's default delay of 300, so a gesture wrongly counted would have
    // shown by then.
    gestures.next(); // while the camera still flies
    store.dispatch(new CameraActions.SetCameraSuccess());
    await new Promise((resolve) => setTimeout(resolve, 400));
    expect(text()).toContain('Rotate');
    gestures.next();
    await vi.waitFor(() => expect(text()).not.toContain('Rotate'));

    await press('Next Tutorial Step');
    await click('Previous Tutorial Step');
    expect(text()).toContain('Rotate');
    // Four steps lead from page 1 to page 5, the last.
    for (let page = 1; page < 5; page++) await click('Next Tutorial Step');
    expect(text()).toContain('Toolbar');
    expect(viewService.resetCamera).toHaveBeenCalledOnce();
    await press('Start Exploring');
    expect(viewService.toggleTutorial).toHaveBeenCalledWith(false);
  });
});

describe('TourGestures', () => {
  const canvas = document.createElement('canvas');
  const rests = new Subject<void>();
  const view = { eye: { x: 0, y: 0, z: -9 }, look: { x: 0, y: 0, z: 0 }, up: { x: 0, y: 1, z: 0 } };
  // In buttons, 1 is the left mouse button and 2 the right one.
  const drag = (buttons: number, shiftKey = false) =>
    new PointerEvent('pointermove', { pointerType: 'mouse', buttons, shiftKey });
  // Eye and look move by the same 2 units, so the direction of view stays.
  const pan = { eye: { x: 2, y: 0, z: -9 }, look: { x: 2, y: 0, z: 0 } };
  // The eye goes round to the side at the same distance of 9, while the point looked at stays.
  const turn = { eye: { x: 9, y: 0, z: 0 } };
  // The eye comes 0.8 closer and both points slip sideways by just 0.1, which must not pass for a
  // pan.
  const pinch = { eye: { x: 0.1, y: 0, z: -8.2 }, look: { x: 0.1, y: 0, z: 0 } };

  it.each([
    [TourTrigger.CameraRotate, drag(1), turn, 1, true],
    [TourTrigger.CameraRotate, drag(2), turn, 1, false],
    [TourTrigger.CameraRotate, drag(1), pan, 1, false],
    [TourTrigger.CameraPan, drag(1, true), pan, 1, true],
    [TourTrigger.CameraPan, drag(2), pan, 1, true],
    [TourTrigger.CameraPan, drag(1), pan, 1, false],
    [TourTrigger.CameraPan, drag(2), turn, 1, false],
    [TourTrigger.CameraPan, drag(2), pinch, 1, false],
    [TourTrigger.CameraPan, new KeyboardEvent('keydown', { key: 'w' }), pan, 1, true],
    [TourTrigger.CameraZoom, new WheelEvent('wheel'), {}, 2, true],
    [TourTrigger.CameraZoom, new WheelEvent('wheel'), {}, 1.0015, true], // each half is too small
    [TourTrigger.CameraZoom, new WheelEvent('wheel'), {}, 1, false],
    [TourTrigger.CameraZoom, new MouseEvent('dblclick'), {}, 2, false], // flies to a structure
  ])('%s, case %#', async (trigger, event, change, zoom, isDone) => {
    let capture = { lookAt: view, zoom: 1 };
    TestBed.configureTestingModule({
      providers: [
        provideTestStore([], { view: { canTouch: true } }),
        { provide: CameraService, useValue: { captureCamera: () => capture } },
        { provide: EngineService, useValue: { getCanvas: () => canvas, getEvent: () => rests } },
      ],
    });
    // Comes before watch(), so that timers started there are fake ones too.
    vi.useFakeTimers();
    const done = vi.fn();
    const subscription = TestBed.inject(TourGestures).watch(trigger).subscribe(done);
    (event instanceof KeyboardEvent ? window : canvas).dispatchEvent(event);
    // The zoom arrives in two halves: 1.0015 is reported as 1.00075, then as 1.0015. A change of
    // the view is there in full from the first round.
    for (const share of [0.5, 1]) {
      capture = { lookAt: { ...view, ...change }, zoom: 1 + share * (zoom - 1) };
      rests.next();
    }
    vi.advanceTimersByTime(2000);
    vi.useRealTimers();
    subscription.unsubscribe();
    // One call, though the stream fired twice: a finished gesture must be told once.
    expect(done).toHaveBeenCalledTimes(isDone ? 1 : 0);
  });
});
