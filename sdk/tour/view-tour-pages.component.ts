/*
 * Holds the pages on a card with buttons to go back, go on and leave. The page index and count
 * live in the store, not here: the card dispatches the count once its content is known, the
 * buttons dispatch actions, and the effect reads the result back and tells each page whether it is
 * shown. Anything else that changes the tutorial state therefore moves the card as well.
 */
import {
  AfterContentInit,
  ChangeDetectionStrategy,
  Component,
  computed,
  contentChildren,
  effect,
  inject,
  untracked,
} from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';
import { Store } from '@ngxs/store';
import { ViewWindow } from '../shell/elements/ui-elements';
import * as ViewActions from '../shell/view/view.actions';
import { getTutorial } from '../shell/view/view.selectors';
import { PinButtonComponent } from '../ui/kit/pin-button.component';
import { ViewService } from '../ui/view-service/view.service';
import { ViewTourPageComponent } from './view-tour-page.component';

/** The card that the pages of the tour stand on. */
@Component({
  selector: 'app-view-tour-pages',
  imports: [MatTooltip, PinButtonComponent],
  template: `
    <div class="pages" [class.pages--opaquer]="isLast()">
      <!-- What a live region brings along is seldom read out: the button that gets the focus tells the first page. -->
      <div id="tourPage" class="pages__content" aria-live="polite"><ng-content /></div>
      @if (!isLast()) {
        <div class="pages__footer">
          <button
            app-pin-button
            buttonType="ghost"
            icon="angle-left"
            matTooltip="Previous Tutorial Step"
            matTooltipPosition="below"
            matTooltipClass="pages__tip"
            [matTooltipDisabled]="isFirst()"
            aria-label="Previous Tutorial Step"
            [disabled]="isFirst()"
            [attr.aria-disabled]="isFirst()"
            [tabIndex]="isFirst() ? -1 : 0"
            (click)="previous()"
          ></button>
          <span class="pages__counter"
            >{{ tutorial().pageIndex + 1 }} / {{ tutorial().pageSize }}</span
          >
          <button
            app-pin-button
            buttonType="dark"
            icon="angle-right"
            matTooltip="Next Tutorial Step"
            matTooltipPosition="below"
            matTooltipClass="pages__tip"
            aria-label="Next Tutorial Step"
            aria-describedby="tourPage"
            cdkFocusInitial
            (click)="next()"
          ></button>
        </div>
      }
      <button
        app-pin-button
        class="pages__close"
        buttonType="ghost"
        icon="times"
        matTooltip="Exit Tutorial"
        matTooltipPosition="right"
        aria-label="Exit Tutorial"
        (click)="exit()"
      ></button>
    </div>
  `,
  styleUrl: './view-tour-pages.component.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewTourPagesComponent implements AfterContentInit {
  private readonly store = inject(Store);
  private readonly viewService = inject(ViewService);
  private readonly pages = contentChildren(ViewTourPageComponent);

  protected readonly tutorial = this.store.selectSignal(getTutorial);
  protected readonly isFirst = computed(() => this.tutorial().pageIndex < 1);
  /**
   * Of five pages, index 4 is the last. The test for a size above 0 keeps an unset count from
   * matching an index of -1. When true, the footer goes away and the card becomes more opaque.
   */
  protected readonly isLast = computed(() => {
    const { pageIndex, pageSize } = this.tutorial();
    return pageSize > 0 && pageIndex === pageSize - 1;
  });

  constructor() {
    effect(() => {
      const { pageIndex, pageSize } = this.tutorial();
      // Before the count is dispatched there is nothing to show. The effect has read the tutorial
      // by then, so it runs again once the size arrives.
      if (!pageSize) return;
      const pages = this.pages();
      // Showing a page reads and writes its signals. Tracked, those reads would make this effect
      // depend on what it sets itself, and run again.
      untracked(() => {
        pages.forEach((page, index) => page.show(index === pageIndex));
        // Every page begins where the chapter's camera stands. Those that wait for a gesture see to it themselves.
        if (this.isLast()) this.viewService.resetCamera();
      });
    });
  }

  /**
   * Content children are resolved by now, so the length is the real count. Index 0 makes a newly
   * created card start from the first page, wherever the last one was left.
   */
  ngAfterContentInit(): void {
    this.store.dispatch(
      new ViewActions.SetTutorial({ pageSize: this.pages().length, pageIndex: 0 }),
    );
  }

  protected previous(): void {
    this.store.dispatch(new ViewActions.TutorialPrevious());
  }
  protected next(): void {
    this.store.dispatch(new ViewActions.TutorialNext());
  }
  protected exit(): void {
    this.store.dispatch(new ViewActions.ToggleWindow(ViewWindow.Tutorial, false));
  }
}
