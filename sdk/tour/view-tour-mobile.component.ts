/*
 * Lays out the tour for touch in the same five steps as the desktop one, bound to the same
 * triggers but worded for fingers. After each of the first three gestures the second slide shows
 * only the success message; the one after selecting a part adds a tip about double-tapping. The
 * last page gives the closing component a title. The class holds no state and reads none: the
 * pages component chooses the page, and each page its slide. A change of order or number here
 * needs no other edit, as the pages are counted from the content.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { TourTrigger } from './tour-trigger';
import { ViewTourEndComponent } from './view-tour-end.component';
import { ViewTourPageComponent } from './view-tour-page.component';
import { ViewTourPagesComponent } from './view-tour-pages.component';
import { ViewTourSlideComponent } from './view-tour-slide.component';
import { ViewTourSuccessComponent } from './view-tour-success.component';

/** The tour for fingers. */
@Component({
  selector: 'app-view-tour-mobile',
  imports: [
    ViewTourEndComponent,
    ViewTourPageComponent,
    ViewTourPagesComponent,
    ViewTourSlideComponent,
    ViewTourSuccessComponent,
  ],
  template: `
    <app-view-tour-pages>
      <app-view-tour-page>
        <app-view-tour-slide
          title="Rotate"
          image="assets/images/widget/help-rotate.svg"
          [trigger]="TourTrigger.CameraRotate"
        >
          Tap and drag with one finger to change the viewing angle.
        </app-view-tour-slide>
        <app-view-tour-slide><app-view-tour-success /></app-view-tour-slide>
      </app-view-tour-page>
      <app-view-tour-page>
        <app-view-tour-slide
          title="Zoom"
          image="assets/images/widget/help-zoom.svg"
          [trigger]="TourTrigger.CameraZoom"
        >
          Pinch with two fingers to zoom in or out.
        </app-view-tour-slide>
        <app-view-tour-slide><app-view-tour-success /></app-view-tour-slide>
      </app-view-tour-page>
      <app-view-tour-page>
        <app-view-tour-slide
          title="Pan"
          image="assets/images/widget/help-pan.svg"
          [trigger]="TourTrigger.CameraPan"
        >
          Use two fingers to adjust the model's position.
        </app-view-tour-slide>
        <app-view-tour-slide><app-view-tour-success /></app-view-tour-slide>
      </app-view-tour-page>
      <app-view-tour-page>
        <app-view-tour-slide
          title="Explore the Anatomy"
          image="assets/images/widget/help-learn.svg"
          [trigger]="TourTrigger.NodeSelection"
        >
          Tap on an individual part of the model to highlight anatomy.
        </app-view-tour-slide>
        <app-view-tour-slide>
          <app-view-tour-success inline /><b>Tip:</b> Double-tap to zoom in on specific structures.
        </app-view-tour-slide>
      </app-view-tour-page>
      <app-view-tour-page>
        <app-view-tour-slide><app-view-tour-end title="Toolbar" /></app-view-tour-slide>
      </app-view-tour-page>
    </app-view-tour-pages>
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewTourMobileComponent {
  /**
   * Brings the enum into the template's reach. The slides share these values with the desktop
   * tour, as TourGestures.watch listens for both mouse and touch under one trigger.
   */
  protected readonly TourTrigger = TourTrigger;
}
