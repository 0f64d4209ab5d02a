/*
 * Drives the camera bar as a user would and checks what comes out at the far end. The camera state
 * in the store is the real one, so a press on pan travels through an action and back into the
 * button, while zoom calls and announcements end in two mocks that note their arguments. Some
 * presses go through the browser's own touch and mouse input, since the point there is which of
 * them turn into a click.
 */
import { LiveAnnouncer } from '@angular/cdk/a11y';
import { TestBed } from '@angular/core/testing';
import { Actions, ofActionDispatched } from '@ngxs/store';
import { CameraService } from '../../engine-bridge/camera/camera.service';
import * as CameraActions from '../../engine-bridge/camera/engine-camera.actions';
import { EngineCameraState } from '../../engine-bridge/camera/engine-camera.state';
import { mouse, touch } from '../../shell/testing/real-input';
import { provideTestStore } from '../../shell/testing/test-store';
import { EngineCameraBarComponent } from './engine-camera-bar.component';

const CAMERA = { eye: { x: 0, y: 0, z: 9 } };

describe('EngineCameraBarComponent', () => {
  const announce = vi.fn();
  const zoom = vi.fn();

  // Gives the store one selected chapter, so that there is a view to fly back to.
  async function open() {
    TestBed.configureTestingModule({
      providers: [
        provideTestStore([EngineCameraState], {
          storyChapters: {
            chapters: [{ id: 'c1', camera: { location: CAMERA } }],
            selectedChapter: 'c1',
          },
        }),
        { provide: CameraService, useValue: { setCameraZoomWithVelocity: zoom } },
        { provide: LiveAnnouncer, useValue: { announce } },
      ],
    });
    const fixture = TestBed.createComponent(EngineCameraBarComponent);
    await fixture.whenStable();
    const page: HTMLElement = fixture.nativeElement;
    // Looks the buttons up anew at each call, because inputs that change add or remove some.
    return { fixture, buttons: () => [...page.querySelectorAll('button')] };
  }

  // Both mocks are made once for the whole suite, so calls left from one test would be counted in
  // the next.
  afterEach(() => vi.clearAllMocks());

  it('zooms once for each press, whatever presses', async () => {
    const { buttons } = await open();
    const [zoomOut, zoomIn] = buttons();
    const { x, y } = zoomIn.getBoundingClientRect();
    await touch('touchStart', [x + 20, y + 20]);
    await touch('touchEnd');
    await mouse('mousePressed', [x + 20, y + 20]);
    // The tap has zoomed once, and the mouse is still down: a press counts only when it is let go.
    expect(zoom.mock.calls).toEqual([[-8]]);
    await mouse('mouseReleased', [x + 20, y + 20]);
    zoomOut.click(); // as Enter and the space bar do
    expect(zoom.mock.calls).toEqual([[-8], [-8], [8]]);
    expect(announce.mock.calls).toEqual([
      ['zoom in complete'],
      ['zoom in complete'],
      ['zoom out complete'],
    ]);
  });

  it('leaves alone what was pressed elsewhere, or with another button', async () => {
    const { buttons } = await open();
    const { x, y } = buttons()[1].getBoundingClientRect();
    // A click needs press and release on the same button. This press begins 200 px to the right of
    // the button's left edge and only ends on the button.
    await mouse('mousePressed', [x + 200, y + 20]);
    await mouse('mouseMoved', [x + 20, y + 20]);
    await mouse('mouseReleased', [x + 20, y + 20]);
    await mouse('mousePressed', [x + 20, y + 20], 'right');
    await mouse('mouseReleased', [x + 20, y + 20], 'right');
    expect(zoom).not.toHaveBeenCalled();
  });

  it('flies back to the view of the chapter, and lets a drag pan', async () => {
    const { fixture, buttons } = await open();
    const [, , recenter, pan] = buttons();
    // The listener must be there before the click, as the stream of actions does not repeat
    // earlier ones.
    const flights: unknown[] = [];
    TestBed.inject(Actions)
      .pipe(ofActionDispatched(CameraActions.SetCamera))
      .subscribe(({ camera, animate }) => flights.push([camera, animate]));
    recenter.click();
    // The bar hands over only the camera; that the flight is animated comes from the action's own
    // default.
    expect(flights).toEqual([[CAMERA, true]]);
    expect(announce).toHaveBeenCalledExactlyOnceWith('recenter complete');

    // The attribute holds text, so the states are compared as 'false' and 'true', not as booleans.
    const isPanning = [pan.ariaPressed];
    for (let press = 0; press < 2; press++) {
      pan.click();
      await fixture.whenStable();
      isPanning.push(pan.ariaPressed);
    }
    expect(isPanning).toEqual(['false', 'true', 'false']);
  });

  it('leaves out what its page does not want', async () => {
    const { fixture, buttons } = await open();
    fixture.componentRef.setInput('showZoom', false);
    await fixture.whenStable();
    // Recenter and pan are left, and they go together with showNav.
    expect(buttons()).toHaveLength(2);
    fixture.componentRef.setInput('showNav', false);
    await fixture.whenStable();
    expect(buttons()).toEqual([]);
  });
});
