/*
 * Shows how the quiz went and hands its summary over as a PNG. What it displays is read from the
 * store, and the score is computed from the questions and submissions there; whether the summary
 * is open is kept in QuizService, so it outlives one instance of this component. A download opens
 * the summary, waits for it to be rendered, draws it to a canvas, passes that on, and then puts
 * the open state and the scroll position back.
 */
import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  computed,
  ElementRef,
  EnvironmentInjector,
  inject,
  signal,
  viewChild,
} from '@angular/core';
import { Store } from '@ngxs/store';
import { firstValueFrom } from 'rxjs';
import { getUserEmail, getUserFullName, getUserProfile } from '../../account/auth/auth.selectors';
import { findScrollBox } from '../../shell/input/scroll-box';
import { saveFile } from '../../shell/save-file';
import * as ViewActions from '../../shell/view/view.actions';
import { getStory } from '../../story/load/story.selectors';
import { elementToCanvas } from '../../story/pictures/element-to-canvas';
import * as QuizSelectors from '../../story/quiz/quiz.selectors';
import { scoreQuiz } from '../../story/quiz/score-quiz';
import { ClipboardService } from '../../ui/clipboard/clipboard.service';
import { ButtonComponent } from '../../ui/kit/button.component';
import { IconComponent } from '../../ui/kit/icon.component';
import { scrollIntoSight } from '../../ui/kit/scroll-into-sight';
import { ViewQuizAnswerComponent } from '../answer/view-quiz-answer.component';
import { QuizService } from '../quiz.service';
import { ProgressCircleComponent } from './progress-circle.component';

/** Phones draw no larger picture. */
const LARGEST_AREA = 4096 ** 2; // px

/** How the quiz went, also as a picture to keep. */
@Component({
  selector: 'app-view-quiz-review',
  imports: [ButtonComponent, IconComponent, ProgressCircleComponent, ViewQuizAnswerComponent],
  templateUrl: './view-quiz-review.component.html',
  styleUrl: './view-quiz-review.component.css',
  host: { class: 'review', '[class.review--downloading]': 'downloading()' },
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewQuizReviewComponent {
  private readonly clipboardService = inject(ClipboardService);
  /** People may leave the quiz while the picture is made. */
  private readonly injector = inject(EnvironmentInjector);
  private readonly quizService = inject(QuizService);
  private readonly store = inject(Store);

  protected readonly questions = this.store.selectSignal(QuizSelectors.getAllQuestions);
  protected readonly numberedQuestions = this.store.selectSignal(
    QuizSelectors.getNumberedQuestions,
  );
  private readonly submissions = this.store.selectSignal(QuizSelectors.getAllSubmissions);
  protected readonly quizScore = computed(() => scoreQuiz(this.questions(), this.submissions()));
  protected readonly locked = this.store.selectSignal(QuizSelectors.getQuizModeLocked);
  protected readonly enableRetake = this.store.selectSignal(QuizSelectors.getEnableQuizRetake);
  protected readonly userProfile = this.store.selectSignal(getUserProfile);
  protected readonly userName = this.store.selectSignal(getUserFullName);
  protected readonly userEmail = this.store.selectSignal(getUserEmail);

  private readonly settings = this.store.selectSignal(QuizSelectors.getQuizSettings);
  /**
   * Counts as on unless the setting is exactly false, so a quiz without it shows its summary; the
   * explanation below follows the same rule.
   */
  protected readonly showSummaryEnabled = computed(() => this.settings().showSummary !== false);
  protected readonly showExplanationEnabled = computed(
    () => this.settings().showExplanation !== false,
  );

  /**
   * The service's own signal and not a copy: what is set here stays set for the next screen.
   */
  protected readonly showExplanation = this.quizService.isSummaryOpen;
  /** The summary is laid out for its picture. */
  protected readonly downloading = signal(false);
  private readonly toggleButton = viewChild('toggle', { read: ElementRef<HTMLElement> });
  private readonly summary = viewChild<ElementRef<HTMLElement>>('summary');

  protected async handleToggleSummaryClick(): Promise<void> {
    this.showExplanation.update((isOpen) => !isOpen);
    // It opens above its button, and pushes that out of sight.
    if (this.showExplanation()) return this.summary()?.nativeElement.focus({ preventScroll: true });
    // The button moves up once the summary is gone, so its place can only be judged after the next
    // render.
    await this.rendered();
    const toggle = this.toggleButton();
    if (toggle) scrollIntoSight(toggle.nativeElement);
  }
  protected handleDownloadSummaryClick(): void {
    void this.downloadResults();
  }
  protected handleRestartClick(): void {
    this.quizService.startQuiz();
  }
  protected handleExitClick(): void {
    // From its top, the focus goes on to the chapter's title, and not into its text.
    this.summary()?.nativeElement.focus({ preventScroll: true });
    this.quizService.exitQuiz();
  }

  private async downloadResults(): Promise<void> {
    // A second run would read the summary as open, since the first has opened it, and would leave
    // it open at the end.
    if (this.downloading()) return;
    const wasOpen = this.showExplanation();
    const summary = this.summary()!.nativeElement;
    const panel = findScrollBox(summary);
    // Read before the layout changes, as a shorter panel may clamp its scroll position.
    const scrollTop = panel?.scrollTop;
    this.store.dispatch(new ViewActions.ShowScrim(true, 'Downloading'));
    this.showExplanation.set(true);
    this.downloading.set(true);
    try {
      // Setting the signals doesn't change the page yet; drawn now, the picture would show the old
      // layout.
      await this.rendered();
      const picture = elementToCanvas(summary, false, getSharpness(summary));
      await this.handOver(await firstValueFrom(picture));
    } catch (error) {
      console.error('The picture of the quiz results failed', error);
    } finally {
      // Runs after a failure, too; otherwise the scrim would go on covering the page.
      this.showExplanation.set(wasOpen);
      this.downloading.set(false);
      this.store.dispatch(new ViewActions.HideScrim());
    }
    // The panel was shorter for the picture.
    await this.rendered();
    if (summary.isConnected) panel?.scrollTo({ top: scrollTop }); // Or the chapter's text stands there again.
  }

  private async handOver(canvas: HTMLCanvasElement): Promise<void> {
    // One data URL serves both ways: a receiver gets it as it is, and fetch turns it into a blob
    // for the file.
    const url = canvas.toDataURL('image/png');
    if (this.clipboardService.hasReceiver()) {
      this.clipboardService.copyToClipboard(url, 'image').subscribe();
      return;
    }
    const name = this.store.selectSnapshot(getStory)?.displayName?.replaceAll(' ', '_');
    const picture = await (await fetch(url)).blob();
    // A story called "Human Heart" gives Human_Heart_quiz_results.png; one without a name gives
    // anatomy_quiz_results.png.
    saveFile(picture, `${name || 'anatomy'}_quiz_results.png`);
  }

  private rendered(): Promise<void> {
    // Bound to the environment and not to the component, whose end would drop the callback: the
    // promise would stay open and the scrim up.
    return new Promise((resolve) =>
      afterNextRender({ read: () => resolve() }, { injector: this.injector }),
    );
  }
}

/** That of the screen, for as much of it as one picture can hold. */
function getSharpness({ offsetWidth, offsetHeight }: HTMLElement): number {
  // A summary of 600 by 4000 px has 2.4 million px, so the root of 16.8 / 2.4 allows about 2.6: a
  // screen with a ratio of 3 gets 2.6, one with 2 keeps 2. The result is at least 1.
  const largest = Math.sqrt(LARGEST_AREA / (offsetWidth * offsetHeight));
  return Math.max(Math.min(devicePixelRatio, largest), 1);
}
