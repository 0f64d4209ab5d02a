/*
 * Draws a round button that toggles narration and widens on hover to reveal its caption. The
 * component keeps no state of its own: a click dispatches the opposite of the store's current
 * value, and the selected signal then brings the new value back to the icon and label.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { Store } from '@ngxs/store';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { getPlayAudio } from '../../engine-bridge/engine/engine.selectors';
import { IconComponent } from '../../ui/kit/icon.component';

/** Switches the chapters' narration on and off. */
@Component({
  selector: 'app-engine-audio',
  imports: [IconComponent],
  template: `
    <button type="button" class="audio" [attr.aria-label]="label()" (click)="handleAudioClick()">
      <app-icon class="audio__icon" [icon]="isPlaying() ? 'volume-up' : 'volume-slash'" />
      <span class="audio__label">{{ label() }}</span>
    </button>
  `,
  styles: `
    :host {
      display: block;
    }
    .audio {
      position: relative;
      display: flex;
      align-items: center;
      width: 26px;
      height: 26px;
      border-radius: 13px;
      background: var(--surface);
      box-shadow: var(--shadow);
      font: var(--type-caption);
      font-size: 0.625rem;
      text-transform: uppercase;
      white-space: nowrap;
      transition: width var(--move);
    }
    .audio:not(:focus-visible) {
      outline: var(--edge);
    }
    @media (hover: hover) {
      .audio:hover {
        width: calc(26px + 4.625rem);
      }
    }
    /* Thumbs don't hit 26 px. */
    .audio::before {
      position: absolute;
      inset: -9px;
      content: '';
    }
    .audio__icon {
      flex: none;
      width: 26px;
      font-size: 12px;
      text-align: center;
    }
    .audio__label {
      flex: 1;
      min-width: 0;
      overflow: hidden;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class EngineAudioComponent {
  private readonly store = inject(Store);

  protected readonly isPlaying = this.store.selectSignal(getPlayAudio);
  /**
   * Names what a click will do, not the present state: while audio plays it reads "Stop Audio".
   * The same text serves screen readers and the visible caption, so the two can't differ.
   */
  protected readonly label = computed(() => (this.isPlaying() ? 'Stop Audio' : 'Play Audio'));

  handleAudioClick(): void {
    // Read from the store at the moment of the click, so quick clicks alternate properly even
    // before the page is drawn again. From false it dispatches true, and the next click dispatches
    // false.
    const isPlaying = this.store.selectSnapshot(getPlayAudio);
    this.store.dispatch(new EngineActions.PlayAudio(!isPlaying));
  }
}
