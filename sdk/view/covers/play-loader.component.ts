/*
 * Draws a cover face with a play icon inside a progress ring. The percentage passes straight to
 * the ring, and clicks are left to the parent, as this button has no handler.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IconComponent } from '../../ui/kit/icon.component';
import { RingComponent } from './ring.component';

@Component({
  selector: 'app-play-loader',
  imports: [IconComponent, RingComponent],
  template: `
    <button type="button" class="face play-loader" aria-label="Interact in 3D">
      <span class="play-loader__disc">
        <app-ring [percent]="percent()" />
        <app-icon class="play-loader__icon" icon="play" />
        <span class="play-loader__label">3D</span>
      </span>
    </button>
  `,
  styleUrls: ['./face.css', './play-loader.component.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class PlayLoaderComponent {
  /**
   * A parent may bind a value that isn't there yet: null and undefined both become 0, an empty
   * ring.
   */
  readonly percent = input(0, { transform: (percent: number | null | undefined) => percent ?? 0 });
}
