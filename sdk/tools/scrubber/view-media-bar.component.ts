/*
 * Offers buttons to play or pause, to begin the chapter anew and to choose a speed, with a
 * scrubber if the template asks for one. Playing is passed on to `ViewService`, and the speed is
 * dispatched to the store. What the bar shows comes back from the store as signals, so it keeps no
 * playback state of its own and also follows changes made elsewhere.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  ElementRef,
  inject,
  input,
  viewChild,
} from '@angular/core';
import { MatMenu, MatMenuContent, MatMenuItem, MatMenuTrigger } from '@angular/material/menu';
import { MatTooltip } from '@angular/material/tooltip';
import { Store } from '@ngxs/store';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { getAnimationPlaying, getPlaybackSpeed } from '../../engine-bridge/engine/engine.selectors';
import { MediaTemplate, UIElement } from '../../shell/elements/ui-elements';
import { OpenOnMarkedDirective } from '../../ui/kit/open-on-marked.directive';
import { PinButtonComponent } from '../../ui/kit/pin-button.component';
import { ViewService } from '../../ui/view-service/view.service';
import { takeFocusWhenAsked } from '../take-focus';
import { ViewScrubberComponent } from './view-scrubber.component';

/**
 * `speed` is a factor of the normal pace: 0.25 takes four times as long. The spec picks entries by
 * their place in this list.
 */
const SPEEDS = [
  { label: 'Normal', speed: 1 },
  { label: '0.5', speed: 0.5 },
  { label: '0.25', speed: 0.25 },
  { label: '0.1', speed: 0.1 },
];

/** The controls of a chapter's animation. */
@Component({
  selector: 'app-view-media-bar',
  imports: [
    MatMenu,
    MatMenuContent,
    MatMenuItem,
    MatMenuTrigger,
    MatTooltip,
    OpenOnMarkedDirective,
    PinButtonComponent,
    ViewScrubberComponent,
  ],
  templateUrl: './view-media-bar.component.html',
  styles: `
    .view-media-bar {
      display: flex;
      align-items: center;
    }
    .view-media-bar__scrubber {
      display: grid;
      grid-template-columns: minmax(64px, 120px); /* A phone would cut the bar off. */
      margin: 0 -8px; /* The track keeps its own distance. */
    }
    .view-media-bar__speed {
      min-width: 4ch;
      font-weight: 600;
      font-size: 0.8125rem;
      text-align: center;
    }
    /* With the way out beside it, the bar is as wide as a phone allows. */
    @media (max-width: 599px) {
      .view-media-bar {
        margin: 0 -8px 0 -4px;
      }
      .view-media-bar__speed {
        margin: 0 -8px;
      }
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewMediaBarComponent {
  /**
   * Templates see only members of the class, so the constant is repeated here.
   */
  protected readonly SPEEDS = SPEEDS;

  readonly template = input<`${MediaTemplate}`>();

  private readonly store = inject(Store);
  private readonly viewService = inject(ViewService);

  /**
   * An unset template differs from `None`, so the bar is shown by default.
   */
  protected readonly showBar = computed(() => this.template() !== MediaTemplate.None);
  /**
   * An unset template is taken as `Full`: undefined and 'full' show the scrubber, 'small' and
   * 'none' do not.
   */
  protected readonly showScrubber = computed(
    () => (this.template() ?? MediaTemplate.Full) === MediaTemplate.Full,
  );
  protected readonly isPlaying = this.store.selectSignal(getAnimationPlaying);
  protected readonly playbackSpeed = this.store.selectSignal(getPlaybackSpeed);

  /**
   * Asks for the element behind `play`, as the focus needs a DOM node. The query is not a required
   * one, because the template 'none' draws no buttons.
   */
  private readonly playButton = viewChild<unknown, ElementRef<HTMLElement>>('play', {
    read: ElementRef,
  });

  constructor() {
    // Passed as a function, since the button does not exist yet while the constructor runs.
    takeFocusWhenAsked(UIElement.Media, () => this.playButton()?.nativeElement);
  }

  handlePlayClick(): void {
    this.viewService.toggleAnimation();
  }
  handlePlayChapterFromStartClick(): void {
    this.viewService.playChapterFromStart();
  }
  setPlaybackSpeed(speed: number): void {
    // The button's label changes only once the store has the new speed and `playbackSpeed`
    // follows.
    this.store.dispatch(new EngineActions.SetPlaybackSpeed(speed));
  }
}
