/*
 * Decides which entries the view menu offers and passes each click on to a service. State flows in
 * as signals from the store and from the browser's fullscreen event; computed signals combine it
 * into yes-or-no answers for the template. Clicks flow out through small handlers that mostly just
 * call ViewService or QuizService. Apart from the fullscreen signal, the component keeps no
 * changing state of its own, so an entry changes only when the store or the browser reports a
 * change.
 */
import { LiveAnnouncer } from '@angular/cdk/a11y';
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  inject,
  ViewEncapsulation,
} from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { MatDivider } from '@angular/material/divider';
import { MatMenu, MatMenuContent, MatMenuItem, MatMenuTrigger } from '@angular/material/menu';
import { MatTooltip } from '@angular/material/tooltip';
import { Store } from '@ngxs/store';
import { map } from 'rxjs';
import { getShowLabels } from '../../engine-bridge/engine/engine.selectors';
import { getSelectedBookmarkViewMode } from '../../library/bookmarks/bookmarks.selectors';
import { QuizService } from '../../quiz/quiz.service';
import { ContentViewMode } from '../../shell/content-items/content-item';
import { FullscreenUtils } from '../../shell/elements/fullscreen-utils';
import { UIElement } from '../../shell/elements/ui-elements';
import { environment } from '../../shell/environment/environment';
import { HelpTab, SearchDisplayMode } from '../../shell/view/view.model';
import { getUI } from '../../shell/view/view.selectors';
import { getSelectedChapterModelReady } from '../../story/chapters/story-chapters.selectors';
import * as QuizSelectors from '../../story/quiz/quiz.selectors';
import { IconComponent } from '../../ui/kit/icon.component';
import { PinButtonComponent } from '../../ui/kit/pin-button.component';
import { LayoutService } from '../../ui/layout/layout.service';
import { PartsService } from '../../ui/parts/parts.service';
import { ViewService } from '../../ui/view-service/view.service';

/** All that the viewer can do, behind one button. */
@Component({
  selector: 'app-view-menu',
  imports: [
    IconComponent,
    MatDivider,
    MatMenu,
    MatMenuContent,
    MatMenuItem,
    MatMenuTrigger,
    MatTooltip,
    PinButtonComponent,
  ],
  templateUrl: './view-menu.component.html',
  styleUrl: './view-menu.component.css',
  encapsulation: ViewEncapsulation.None, // The menu lies outside.
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewMenuComponent {
  /**
   * Templates can reach only members of the class, so the enum is handed through here.
   */
  protected readonly UIElement = UIElement;

  private readonly announcer = inject(LiveAnnouncer);
  private readonly quizService = inject(QuizService);
  private readonly store = inject(Store);
  private readonly viewService = inject(ViewService);
  protected readonly partsService = inject(PartsService);
  protected readonly viewUIService = inject(LayoutService);

  /**
   * A plain value, read once at creation: a later change in what the browser allows would not be
   * noticed.
   */
  protected readonly canFullscreen = FullscreenUtils.canFullscreen();
  /**
   * The event only says that something changed, so the state is queried again each time. This also
   * catches changes made outside the menu. toSignal ends the subscription with the component and
   * has to be called in an injection context, which a field initialiser is.
   */
  protected readonly isFullscreen = toSignal(
    FullscreenUtils.onFullscreenChange().pipe(map(() => FullscreenUtils.isFullscreen())),
    { initialValue: FullscreenUtils.isFullscreen() }, // The menu comes anew after each drawing.
  );
  protected readonly showLabels = this.store.selectSignal(getShowLabels);
  protected readonly isModelReady = this.store.selectSignal(getSelectedChapterModelReady);

  /**
   * Kept out of offersQuiz on purpose of behaviour: during a quiz the entry stays in the menu but
   * is disabled, whereas a locked quiz removes it.
   */
  protected readonly isQuizActive = this.store.selectSignal(QuizSelectors.getQuizModeActive);
  private readonly hasQuiz = this.store.selectSignal(QuizSelectors.hasQuiz);
  private readonly isQuizEnabled = this.store.selectSignal(QuizSelectors.getQuizEnabled);
  private readonly isQuizLocked = this.store.selectSignal(QuizSelectors.getQuizModeLocked);
  private readonly ui = this.store.selectSignal(getUI);
  private readonly viewMode = this.store.selectSignal(getSelectedBookmarkViewMode);
  /**
   * All conditions must hold. One place for the questions is enough: with column off and drawer on
   * the quiz is still offered, with both off it is not. A bookmark without a view mode passes the
   * last test, as only Content rules the quiz out.
   */
  protected readonly offersQuiz = computed(
    () =>
      this.hasQuiz() &&
      this.isQuizEnabled() &&
      !this.isQuizLocked() &&
      // Else nobody would see the questions, or the way out.
      (this.ui().column.enable || this.ui().drawer.enable) &&
      this.viewMode() !== ContentViewMode.Content,
  );

  /** Where the page can't fill the screen, a tab of its own can. Native apps have none. */
  protected readonly offersFullscreen = computed(
    () =>
      this.viewUIService.isUIEnabled(UIElement.Fullscreen) &&
      (this.canFullscreen || !environment.native),
  );
  /** The page may do without any. */
  protected readonly offersLabels = computed(() => {
    // The two flags are read differently: toggleLabels must be switched on, while labels counts as
    // present unless it is exactly false. So an undefined labels.enable still offers the switch.
    const { labels, toggleLabels } = this.ui();
    return toggleLabels.enable && labels.enable !== false;
  });

  /**
   * Tree and list are two modes of the same search, which is why both entries vanish when search
   * is disabled.
   */
  handleTreeClick(): void {
    this.viewService.toggleSearch(SearchDisplayMode.Tree, true);
  }
  handleSearchClick(): void {
    this.viewService.toggleSearch(SearchDisplayMode.List, true);
  }
  /**
   * The type admits just the two toolbars that have an entry here, so another element is refused
   * at compile time.
   */
  toggleToolbar(name: UIElement.Media | UIElement.VisibilityLayers): void {
    this.viewService.toggleToolbar(name);
  }
  handleDrawClick(): void {
    this.viewService.toggleWhiteboard(true);
  }
  handleTakeQuizClick(): void {
    // The result is dropped: the menu doesn't wait for the quiz to start.
    void this.quizService.takeQuiz();
  }

  // Settings

  handleFullscreenClick(): void {
    // Doesn't touch isFullscreen. The signal follows when the browser reports the change, so a
    // refused request leaves the entry's text right.
    FullscreenUtils.toggleFullscreen();
  }
  handleNewTabClick(): void {
    this.viewService.openInNewTab();
  }
  handleToggleLabelsClick(): void {
    // Worked out once, before the store changes, so that the command and the announcement agree.
    // With labels showing, show is false and screen readers hear "Labels hidden"; reading the
    // signal again after the call could give the opposite.
    const show = !this.showLabels();
    this.viewService.showLabels(show);
    void this.announcer.announce(`Labels ${show ? 'shown' : 'hidden'}`);
  }

  // Help

  handleTutorialClick(): void {
    // Passes true, so the entry asks for the tutorial to be on rather than for a switch from its
    // present state.
    void this.viewService.toggleTutorial(true);
  }
  handleHelpBasicsClick(): void {
    // The two help entries share one command and differ only in the tab they ask for.
    void this.viewService.toggleHelp(HelpTab.Basics);
  }
  handleHelpShortcutsClick(): void {
    void this.viewService.toggleHelp(HelpTab.Shortcuts);
  }
}
