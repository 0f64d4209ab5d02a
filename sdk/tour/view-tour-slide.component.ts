/*
 * Shows a step of the tour while it is switched on and, if the step has a trigger, reports when
 * that has been carried out. A call of show() writes a signal, which the constructor turns into a
 * stream. For a visible step with a trigger, that stream sends the camera to the chapter's
 * position, watches for the gesture once the flight is over, waits a little and emits
 * triggerComplete.
 */
import { ChangeDetectionStrategy, Component, inject, input, output, signal } from '@angular/core';
import { toObservable } from '@angular/core/rxjs-interop';
import { Actions, ofActionDispatched, Store } from '@ngxs/store';
import { delay, EMPTY, race, switchMap, take, timer } from 'rxjs';
import * as CameraActions from '../engine-bridge/camera/engine-camera.actions';
import { LONGEST_FLIGHT } from '../engine-bridge/camera/motion-constants';
import { createListener } from '../shell/store/create-listener';
import { getChapterCamera } from '../story/chapters/story-chapters.selectors';
import { TourGestures, TourTrigger } from './tour-trigger';

/** One step of a page. With a trigger it asks for something, and tells when that is done. */
@Component({
  selector: 'app-view-tour-slide',
  template: `
    @if (shown()) {
      <div class="slide" [class.slide--expanded]="spacing() === 'expanded'">
        @if (image(); as image) {
          <img class="slide__picture ink-drawing" [src]="image" [alt]="alt()" />
        }
        <div>
          @if (title(); as title) {
            <h2 class="slide__title">{{ title }}</h2>
          }
          <ng-content />
          <ng-content select="[slide-footer]" />
        </div>
      </div>
    }
  `,
  styleUrl: './view-tour-slide.component.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewTourSlideComponent {
  readonly title = input<string>();
  readonly image = input<string>();
  readonly alt = input('');
  readonly spacing = input<'compact' | 'expanded'>('compact');
  readonly trigger = input<TourTrigger>();
  readonly triggerDelay = input(300);
  readonly triggerComplete = output();

  private readonly actions = inject(Actions);
  private readonly gestures = inject(TourGestures);
  private readonly store = inject(Store);
  /** Each showing is a new one. */
  private readonly showing = signal<{ isShown: boolean }>({ isShown: false });
  protected readonly shown = () => this.showing().isShown;

  constructor() {
    // With switchMap, hiding the slide ends a wait that is still running, even in its final delay,
    // so a hidden slide reports nothing.
    const done = toObservable(this.showing).pipe(
      switchMap(({ isShown }) => {
        const trigger = this.trigger();
        return isShown && trigger ? this.waitFor(trigger) : EMPTY;
      }),
    );
    createListener().follow(done, () => this.triggerComplete.emit());
  }

  show(isShown: boolean): void {
    // A fresh object differs from the last one even if the flag is the same, so a later show(true)
    // starts the wait over.
    this.showing.set({ isShown });
  }

  /** What people do counts from where the chapter's camera stands. */
  private waitFor(trigger: TourTrigger) {
    // Whichever comes first counts: without a success the step is held up for LONGEST_FLIGHT at
    // most.
    const arrival = race(
      this.actions.pipe(ofActionDispatched(CameraActions.SetCameraSuccess)),
      timer(LONGEST_FLIGHT),
    );
    const camera = this.store.selectSnapshot(getChapterCamera);
    // Put off to a microtask so that arrival is subscribed to first. A success dispatched at once
    // would otherwise be missed.
    queueMicrotask(() => this.store.dispatch(new CameraActions.SetCamera(camera, true)));
    return arrival.pipe(
      take(1),
      switchMap(() => this.gestures.watch(trigger)),
      delay(this.triggerDelay()),
    );
  }
}
