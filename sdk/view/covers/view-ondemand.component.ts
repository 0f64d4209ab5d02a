/*
 * Covers the page with the story's picture and an invitation to start, and switches on-demand mode
 * off when clicked. One handler on the outer element serves the picture and the button alike,
 * because their clicks bubble up to it. The logo lets the pointer through to what lies beneath, so
 * a click there counts too.
 */
import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { ExportType } from '../../shell/environment/enums';
import { ViewService } from '../../ui/view-service/view.service';
import { ButtonLoaderComponent } from './button-loader.component';
import { StoryPictureComponent } from './story-picture.component';

/** Shows a picture of the story, and loads nothing until somebody wants it. */
@Component({
  selector: 'app-view-ondemand',
  imports: [ButtonLoaderComponent, StoryPictureComponent],
  template: `
    <div class="view-ondemand" data-leads-back (click)="handleClick()">
      <app-story-picture [contentId]="contentId()" [contentType]="contentType()" />
      <app-button-loader />
      <img
        class="view-ondemand__logo"
        src="assets/images/powered-by-quorvane-logo.svg"
        alt="Powered by Quorvane"
      />
    </div>
  `,
  styles: `
    .view-ondemand {
      /* The picture fades towards the logo. */
      --face-ground: linear-gradient(
        color-mix(in srgb, var(--surface) 15%, transparent) 60%,
        color-mix(in srgb, var(--surface) 90%, transparent) 88%
      );
      position: fixed;
      inset: 0;
      z-index: var(--layer-cover);
      cursor: pointer;
    }
    .view-ondemand__logo {
      position: absolute;
      bottom: 40px;
      left: 50%;
      z-index: calc(var(--layer-cover) + 1);
      transform: translateX(-50%);
      pointer-events: none;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewOnDemandComponent {
  /**
   * Id and type are handed on to the picture unchanged. An empty id is allowed: the picture then
   * stays blank until the story is named.
   */
  readonly contentId = input.required<string>();
  readonly contentType = input.required<ExportType>();

  private readonly viewService = inject(ViewService);

  /**
   * The inner button needs no handler for the keyboard either, as the browser turns Enter and
   * Space on it into a click.
   */
  protected handleClick(): void {
    this.viewService.toggleOnDemand(false);
  }
}
