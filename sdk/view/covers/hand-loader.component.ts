/*
 * Draws a cover face with a hand in a circle above its caption. Like the button face it has no
 * handler, so its click must be caught by a parent. The image's fixed size reserves its space
 * before it loads.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';

@Component({
  selector: 'app-hand-loader',
  template: `
    <button type="button" class="face hand-loader" aria-label="Interact in 3D">
      <span class="hand-loader__area">
        <span class="hand-loader__circle"></span>
        <img
          src="assets/images/widget/loading_experience/interact-in-3d-hand.svg"
          alt="Interact in 3D"
          width="86"
          height="96"
        />
        <span class="face__label hand-loader__label">Interact in 3D</span>
      </span>
    </button>
  `,
  styleUrls: ['./face.css', './hand-loader.component.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class HandLoaderComponent {}
