/*
 * Lays out the tour for mouse and keyboard as five pages: rotate, zoom, pan, selection and a
 * closing one. Each of the first four pairs a slide that carries a trigger with a second one that
 * praises and gives a tip. The page moves from the first to the second when the slide reports its
 * trigger as complete, and the surrounding pages component decides which page is up. Nothing here
 * tracks progress: the class only hands the template the trigger values and the wording for the
 * wheel.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { ScrollCaptureMode } from '../engine-bridge/engine/engine.model';
import { getScrollMode } from '../engine-bridge/engine/engine.selectors';
import { TourTrigger } from './tour-trigger';
import { ViewTourEndComponent } from './view-tour-end.component';
import { ViewTourPageComponent } from './view-tour-page.component';
import { ViewTourPagesComponent } from './view-tour-pages.component';
import { ViewTourSlideComponent } from './view-tour-slide.component';
import { ViewTourSuccessComponent } from './view-tour-success.component';
import { ViewTourTipButtonComponent } from './view-tour-tip-button.component';

/** The tour for mouse and keyboard. */
@Component({
  selector: 'app-view-tour-desktop',
  imports: [
    ViewTourEndComponent,
    ViewTourPageComponent,
    ViewTourPagesComponent,
    ViewTourSlideComponent,
    ViewTourSuccessComponent,
    ViewTourTipButtonComponent,
  ],
  template: `
    <app-view-tour-pages>
      <app-view-tour-page>
        <app-view-tour-slide
          title="Rotate"
          image="assets/images/widget/help-rotate.svg"
          [trigger]="TourTrigger.CameraRotate"
        >
          Click and drag the model to change the viewing angle.
        </app-view-tour-slide>
        <app-view-tour-slide>
          <app-view-tour-success inline /><b>Tip:</b> You can also use the arrow keys
          @for (direction of ['up', 'down', 'left', 'right']; track direction) {
            <app-view-tour-tip-button [icon]="'caret-' + direction" [label]="direction" />
          }
          to rotate.
        </app-view-tour-slide>
      </app-view-tour-page>
      <app-view-tour-page>
        <app-view-tour-slide
          title="Zoom"
          image="assets/images/widget/help-zoom.svg"
          [trigger]="TourTrigger.CameraZoom"
        >
          {{
            isWheelCaptured()
              ? 'Scroll up and down to zoom in or out.'
              : 'Hold the control key and scroll up and down to zoom in or out.'
          }}
        </app-view-tour-slide>
        <app-view-tour-slide>
          <app-view-tour-success inline /><b>Tip:</b> You can also use
          <app-view-tour-tip-button label="+" /> to zoom in and
          <app-view-tour-tip-button label="-" /> to zoom out.
        </app-view-tour-slide>
      </app-view-tour-page>
      <app-view-tour-page>
        <app-view-tour-slide
          title="Pan"
          image="assets/images/widget/help-pan.svg"
          [trigger]="TourTrigger.CameraPan"
        >
          Hold the shift key and drag to move the model's position.
        </app-view-tour-slide>
        <app-view-tour-slide>
          <app-view-tour-success inline /><b>Tip:</b> You can also use the
          @for (key of ['W', 'A', 'S', 'D']; track key) {
            <app-view-tour-tip-button [label]="key" />
          }
          keys to pan.
        </app-view-tour-slide>
      </app-view-tour-page>
      <app-view-tour-page>
        <app-view-tour-slide
          title="Explore the Anatomy"
          image="assets/images/widget/help-learn.svg"
          [trigger]="TourTrigger.NodeSelection"
        >
          Click on an individual part of the model to highlight anatomy.
        </app-view-tour-slide>
        <app-view-tour-slide>
          <app-view-tour-success inline /><b>Tip:</b> Double-click to zoom in on specific
          structures.
        </app-view-tour-slide>
      </app-view-tour-page>
      <app-view-tour-page>
        <app-view-tour-slide><app-view-tour-end /></app-view-tour-slide>
      </app-view-tour-page>
    </app-view-tour-pages>
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewTourDesktopComponent {
  /**
   * A template sees the members of its class, not the imports of the module. This field lets a
   * binding such as TourTrigger.CameraRotate resolve, here to 'camera-rotate'. Without it the
   * trigger bindings would not compile.
   */
  protected readonly TourTrigger = TourTrigger;
  /**
   * Read as a signal, so that the zoom text follows a change of the scroll mode even though the
   * component is OnPush.
   */
  private readonly scrollMode = inject(Store).selectSignal(getScrollMode);
  /**
   * Chooses the text of the zoom page. In Capture mode the wheel alone is enough and the text says
   * to scroll; in every other mode it tells people to hold the control key as well. A mode added
   * later would get the control key text, too.
   */
  protected readonly isWheelCaptured = computed(
    () => this.scrollMode() === ScrollCaptureMode.Capture,
  );
}
