/*
 * Draws a cover face: a button with an arrow drawing and a caption. It handles no click itself;
 * the click bubbles up to whatever element holds it, such as the on-demand cover.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';

@Component({
  selector: 'app-button-loader',
  template: `
    <button type="button" class="face button-loader" aria-label="Interact in 3D">
      <span class="button-loader__plate">
        <img
          class="ink-drawing"
          src="assets/images/widget/loading_experience/interact-in-3d-arrow.svg"
          alt="Interact in 3D"
        />
        <span>Interact in 3D</span>
      </span>
    </button>
  `,
  styleUrls: ['./face.css', './button-loader.component.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ButtonLoaderComponent {}
