/*
 * Closes the tour with a picture of the toolbar, a few words and one button, which calls
 * toggleTutorial(false) on the view service. Both the desktop and the mobile tour put it on their
 * last page, where the pages component shows no footer. That is why cdkFocusInitial stands on this
 * button, as it does on the next button of the other pages.
 */
import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { ViewService } from '../ui/view-service/view.service';
import { ViewRoundedButtonComponent } from './view-rounded-button.component';

/** What the last page of every script says. */
@Component({
  selector: 'app-view-tour-end',
  imports: [ViewRoundedButtonComponent],
  template: `
    @if (title(); as title) {
      <h2>{{ title }}</h2>
    }
    <img
      src="assets/images/tutorial/tutorial-toolbar.svg"
      alt="Toolbars used for navigating content"
    />
    Use the toolbar to navigate through the 3D experience, launch deeper exploration tools, and
    relaunch this tutorial.
    <footer>
      <button
        app-view-rounded-button
        buttonType="solid"
        label="Start Exploring!"
        aria-label="Start Exploring"
        cdkFocusInitial
        (click)="viewService.toggleTutorial(false)"
      ></button>
    </footer>
  `,
  styles: `
    :host {
      display: block;
      text-wrap: balance;
    }
    h2 {
      margin: 0;
      font: var(--type-heading);
    }
    img {
      display: block;
      width: 100%;
      margin: var(--space-m) 0;
      border-radius: var(--corner);
      background: var(--scene-light);
    }
    @media (max-height: 359px) {
      img {
        display: none;
      }
    }
    footer {
      margin-top: var(--space-m);
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewTourEndComponent {
  /**
   * Without it no heading is rendered: the desktop tour leaves it out, the mobile one passes
   * "Toolbar".
   */
  readonly title = input<string>();
  protected readonly viewService = inject(ViewService);
}
