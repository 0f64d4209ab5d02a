/*
 * Warns on certain iPhones and iPads with system version 14 when the model is drawn too slowly. If
 * no dismissal is stored, the component checks the screen and the user agent, then measures the
 * frame rate once per animation frame. The loop ends when the warning appears or the component is
 * destroyed. A dismissal hides the warning and is stored, so later visits don't measure at all.
 */
import {
  ChangeDetectionStrategy,
  Component,
  inject,
  OnDestroy,
  OnInit,
  signal,
} from '@angular/core';
import { StorageKey } from '../../shell/storage/storage-keys';
import { StorageService } from '../../shell/storage/storage.service';
import { MessageToggleComponent } from '../kit/message-toggle.component';
import { FrameRate } from './frame-rate';
import { watchHeight } from './watch-height';

/** Width, height and pixel ratio of devices that were sold as fast, and aren't with this system. */
const SCREENS = [
  [390, 844, 3],
  [428, 926, 3],
  [820, 1180, 2],
].map(
  ([width, height, ratio]) =>
    `only screen and (device-width: ${width}px) and (device-height: ${height}px) and (-webkit-device-pixel-ratio: ${ratio})`,
);

/** Tells people whose device draws the model too slowly. */
@Component({
  selector: 'app-view-iphone12-warning',
  imports: [MessageToggleComponent],
  template: `
    @if (shown()) {
      <app-message-toggle
        type="warning"
        toggleStyle="flat"
        icon="info-circle"
        role="alert"
        [dismiss]="true"
        (handleDismiss)="handleDismiss()"
        >This model appears to be performing slowly on your device. For an optimal experience,
        please switch to a different device or try another model.</app-message-toggle
      >
    }
  `,
  styles: `
    :host {
      position: fixed;
      inset: 0 0 auto;
      z-index: 1002;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewIphone12WarningComponent implements OnInit, OnDestroy {
  private readonly storageService = inject(StorageService);
  protected readonly shown = signal(false);
  readonly height = watchHeight();
  /**
   * Read at the start of each frame: clearing it on destruction ends the loop, since a frame that
   * was already requested still fires once.
   */
  private sampling = false;

  ngOnInit(): void {
    if (!this.storageService.getLocalItem(StorageKey.Iphone12Warning)) this.testDevices();
  }
  ngOnDestroy(): void {
    this.sampling = false;
  }

  protected handleDismiss(): void {
    this.shown.set(false);
    this.storageService.setLocalItem(StorageKey.Iphone12Warning, true);
  }

  private testDevices(): void {
    const isKnown = SCREENS.some((query) => matchMedia(query).matches);
    const { userAgent } = navigator;
    // A screen size alone could belong to another device, so the user agent must name both the
    // device and the system, as in "iPhone OS 14_4".
    if (isKnown && /iPhone|iPad/.test(userAgent) && /OS\s14/.test(userAgent)) this.startSampling();
  }

  private startSampling(): void {
    this.sampling = true;
    const frameRate = new FrameRate(Date.now());
    const onFrame = () => {
      if (!this.sampling) return;
      // isSlow must be called exactly once per frame, because each call counts one. Rates of 8, 9
      // and 10 average 9, which is below 10, so the warning shows and no further frame is
      // requested. Nothing can then bring it back after a dismissal.
      this.shown.set(frameRate.isSlow(Date.now()));
      if (!this.shown()) requestAnimationFrame(onFrame);
    };
    requestAnimationFrame(onFrame);
  }
}
