/*
 * Turns button presses into camera moves by two routes. Zoom goes straight to the camera service,
 * while recentering and the pan mode are dispatched to the store as actions. The pan state is read
 * back from the store, so it also follows changes made elsewhere. Zoom and recenter are announced
 * to screen readers.
 */
import { LiveAnnouncer } from '@angular/cdk/a11y';
import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';
import { Store } from '@ngxs/store';
import { CameraService } from '../../engine-bridge/camera/camera.service';
import * as CameraActions from '../../engine-bridge/camera/engine-camera.actions';
import { getPanMode } from '../../engine-bridge/camera/engine-camera.selectors';
import {
  getChapterCamera,
  getSelectedChapter,
} from '../../story/chapters/story-chapters.selectors';
import { PillboxComponent } from '../../ui/kit/pillbox.component';
import { PinButtonComponent } from '../../ui/kit/pin-button.component';

/**
 * The sign gives the direction: a negative velocity brings the camera closer.
 */
const ZOOM_VELOCITY = { in: -8, out: 8 };

/** Moves the camera for those who don't drag or pinch. */
@Component({
  selector: 'app-engine-camera-bar',
  imports: [MatTooltip, PillboxComponent, PinButtonComponent],
  templateUrl: './engine-camera-bar.component.html',
  styles: `
    .camera-bar {
      display: flex;
      flex-direction: column-reverse;
      margin: 0;
      padding: 0;
      list-style: none;
    }
    .camera-bar > li {
      display: flex; /* On a line of text, a button would take up more room the larger that is. */
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class EngineCameraBarComponent {
  readonly showNav = input(true);
  readonly showZoom = input(true);
  readonly showResetPosition = input(true);
  readonly showPan = input(true);

  private readonly announcer = inject(LiveAnnouncer);
  private readonly cameraService = inject(CameraService);
  private readonly store = inject(Store);

  private readonly panMode = this.store.selectSignal(getPanMode);
  protected readonly isPanning = computed(() => this.panMode() === 'pan');

  /**
   * The announcement follows the call at once and does not wait for the camera to arrive.
   */
  setZoomFixed(direction: 'in' | 'out'): void {
    this.cameraService.setCameraZoomWithVelocity(ZOOM_VELOCITY[direction]);
    void this.announcer.announce(`zoom ${direction} complete`);
  }

  returnToChapterCamera(): void {
    // Without a selected chapter there is no view to return to, so nothing is dispatched or
    // announced.
    if (!this.store.selectSnapshot(getSelectedChapter)) return;
    // Announces only once the store has finished with the action; an action that fails is not
    // reported as complete.
    this.store
      .dispatch(new CameraActions.SetCamera(this.store.selectSnapshot(getChapterCamera)))
      .subscribe(() => void this.announcer.announce('recenter complete'));
  }

  togglePan(): void {
    // Decides from the store at the moment of the press. Any mode other than pan, not only rotate,
    // leads to pan.
    const isPanning = this.store.selectSnapshot(getPanMode) === 'pan';
    this.store.dispatch(new CameraActions.SetCameraMode(isPanning ? 'rotate' : 'pan'));
  }
}
