/*
 * Puts a dialog over the model that first welcomes people and then runs the touch or the mouse
 * version of the tour. Where the tour stands is kept in the store: the page index and page size
 * there decide whether the welcome, a running step or the last page shows, and the buttons here
 * change it by dispatching actions or through ViewService. After each such change of card the
 * focus moves to the button that leads on. Choosing another kind of input goes through the store
 * as well and swaps both the wording and the version of the tour.
 */
import { CdkTrapFocus } from '@angular/cdk/a11y';
import {
  afterRenderEffect,
  ChangeDetectionStrategy,
  Component,
  computed,
  ElementRef,
  inject,
  signal,
  viewChild,
} from '@angular/core';
import { MatMenu, MatMenuItem, MatMenuTrigger } from '@angular/material/menu';
import { Store } from '@ngxs/store';
import { InputMode } from '../shell/elements/ui-elements';
import { closeOnEscape } from '../shell/input/close-on-escape';
import * as ViewActions from '../shell/view/view.actions';
import { getInputMode, getTutorial } from '../shell/view/view.selectors';
import { AimComponent } from '../tools/aim/aim.component';
import { OpenOnMarkedDirective } from '../ui/kit/open-on-marked.directive';
import { ViewService } from '../ui/view-service/view.service';
import { ViewRoundedButtonComponent } from './view-rounded-button.component';
import { ViewTourDesktopComponent } from './view-tour-desktop.component';
import { ViewTourMobileComponent } from './view-tour-mobile.component';

/**
 * Serves both the button in the welcome text and the entries of the menu, so the two always read
 * the same.
 */
const INPUT_MODE_TEXTS = {
  [InputMode.Mouse]: 'mouse, trackpad, or keyboard',
  [InputMode.Touch]: 'touchscreen',
};

/** The others are those of the help. */
export const pictures = ['assets/images/tutorial/tutorial-toolbar.svg'];

/** Shows newcomers how the model is moved, while they do it. */
@Component({
  selector: 'app-view-tour',
  imports: [
    AimComponent,
    CdkTrapFocus,
    MatMenu,
    MatMenuItem,
    MatMenuTrigger,
    OpenOnMarkedDirective,
    ViewRoundedButtonComponent,
    ViewTourDesktopComponent,
    ViewTourMobileComponent,
  ],
  template: `
    <div
      class="tour"
      role="dialog"
      aria-label="Getting Started Tutorial"
      data-leaves-keys
      [attr.aria-describedby]="started() ? null : 'tourWelcome'"
      cdkTrapFocus
      [class.tour--started]="started()"
      [class.tour--ended]="ended()"
    >
      <div #box class="tour__box">
        @if (!started()) {
          <div class="tour__intro">
            <h2>Getting Started</h2>
            <p id="tourWelcome">
              Welcome! This tutorial will teach you how to navigate and explore in 3D using your
              <button
                app-view-rounded-button
                compact
                icon="chevron-down"
                iconPlacement="right"
                [label]="texts[inputMode()]"
                [attr.aria-label]="texts[inputMode()]"
                appOpenOnMarked
                [matMenuTriggerFor]="modes"
              ></button>
            </p>
            <div class="tour__actions">
              <button
                app-view-rounded-button
                label="No, Thanks."
                (click)="viewService.toggleTutorial(false)"
              ></button>
              <button
                app-view-rounded-button
                buttonType="solid"
                label="Start Tutorial"
                aria-label="Start Tutorial"
                cdkFocusInitial
                (click)="start()"
              ></button>
            </div>
          </div>
        } @else if (inputMode() === InputMode.Touch) {
          <app-view-tour-mobile />
        } @else {
          <app-view-tour-desktop />
        }
      </div>
      @if (started() && !ended()) {
        <app-aim />
      }
    </div>
    <mat-menu #modes="matMenu">
      @for (mode of [InputMode.Mouse, InputMode.Touch]; track mode) {
        @let isChosen = mode === inputMode();
        <button
          mat-menu-item
          role="menuitemradio"
          [attr.aria-checked]="isChosen"
          (click)="setInputMode(mode)"
        >
          <span [class.marked]="isChosen">{{ texts[mode] }}</span>
        </button>
      }
    </mat-menu>
  `,
  styleUrl: './view-tour.component.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewTourComponent {
  /**
   * Templates reach only members of the class, hence this copy of the enum.
   */
  protected readonly InputMode = InputMode;
  protected readonly texts = INPUT_MODE_TEXTS;

  private readonly store = inject(Store);
  protected readonly viewService = inject(ViewService);
  protected readonly inputMode = this.store.selectSignal(getInputMode);
  private readonly tutorial = this.store.selectSignal(getTutorial);
  /**
   * An index of -1 means that the welcome still shows; the first page has index 0.
   */
  protected readonly started = computed(() => this.tutorial().pageIndex > -1);
  /**
   * True on the last page, which is index 4 of 5. The check of pageSize matters before the pages
   * are counted: with size 0 and index -1, the comparison alone would hold and the tour would end
   * before it began.
   */
  protected readonly ended = computed(() => {
    const { pageIndex, pageSize } = this.tutorial();
    return pageSize > 0 && pageIndex === pageSize - 1;
  });

  private readonly card = viewChild.required(CdkTrapFocus);
  private readonly box = viewChild.required<ElementRef<HTMLElement>>('box');

  constructor() {
    // Runs once the new card is in the DOM, since its button could not take the focus earlier. The
    // two signals are read only to make the effect run again when they change.
    afterRenderEffect(() => {
      // Each card takes the place of the one before. People go on at the button that leads on.
      this.started();
      this.ended();
      // Looks for the element marked cdkFocusInitial, which is Start Tutorial on the welcome. With
      // preventScroll the browser leaves the scroll position to the lines below.
      this.card().focusTrap.focusInitialElement({ preventScroll: true });
      // It stands at the end, which a low window may not show.
      const { nativeElement } = this.box();
      nativeElement.scrollTop = nativeElement.scrollHeight;
    });
    // The signal stays true, so Escape is meant to work on the welcome and on every page alike. It
    // leaves the tour the same way as "No, Thanks." does.
    closeOnEscape(signal(true), () => this.viewService.toggleTutorial(false));
    // Dispatched on creation, so a tour that is declined at once counts as seen too.
    this.store.dispatch(new ViewActions.TutorialSeen(true));
  }

  /**
   * Nothing is kept here: the choice comes back through inputMode, which updates the label, the
   * checked entry and, after the start, the version of the tour.
   */
  protected setInputMode(mode: InputMode): void {
    this.store.dispatch(new ViewActions.SetInputMode(mode));
  }
  /**
   * The card changes only when the store's page index rises above -1.
   */
  protected start(): void {
    this.store.dispatch(new ViewActions.StartTutorial(false));
  }
}
