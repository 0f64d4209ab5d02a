/*
 * Shows a bar of buttons while the store has something to undo, and hands their clicks to the view
 * service. It changes no undo state itself: signals from the store decide whether the bar is there
 * and whether Redo works. When the bar goes while it holds the focus, an effect moves the focus to
 * the host, which stays in the page. Two classes on the host then choose between words, a small
 * ring and no mark.
 */
import { ChangeDetectionStrategy, Component, effect, ElementRef, inject } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';
import { Store } from '@ngxs/store';
import { canRedo, canUndo } from '../../shell/undo/undo.selectors';
import { ButtonComponent } from '../../ui/kit/button.component';
import { PillboxComponent } from '../../ui/kit/pillbox.component';
import { PinButtonComponent } from '../../ui/kit/pin-button.component';
import { ViewService } from '../../ui/view-service/view.service';

/**
 * The styles spell out both class names again, so a new name has to go there too.
 */
const LEFT_BY_KEY = 'view-undo--left-by-key';
/**
 * Joins the class above rather than replacing it. Its rule is as specific and comes later, so it
 * empties the words, while the outline of the first rule stays as the ring.
 */
const TOLD = 'view-undo--told';
/** As long as other notices. */
const NOTICE_TIME = 3000; // ms

/** Undo, Redo and Reset over the scene, as soon as the chapter has something to undo. */
@Component({
  selector: 'app-view-undo',
  imports: [ButtonComponent, MatTooltip, PillboxComponent, PinButtonComponent],
  template: `
    @if (canUndo()) {
      <app-pillbox class="view-undo__bar" padding="dense">
        <button
          app-pin-button
          buttonType="ghost"
          icon="undo"
          matTooltip="Undo"
          aria-label="Undo"
          aria-disabled="false"
          data-test="undo-btn"
          (click)="handleUndoClick()"
        ></button>
        <button
          app-pin-button
          buttonType="ghost"
          icon="redo"
          matTooltip="Redo"
          aria-label="Redo"
          data-test="redo-btn"
          [disabled]="!canRedo()"
          [attr.aria-disabled]="!canRedo()"
          (click)="handleRedoClick()"
        ></button>
        <button
          app-button
          buttonTheme="light"
          buttonShape="rounded"
          data-test="reset-btn"
          [uppercase]="false"
          (click)="handleResetClick()"
        >
          Reset
        </button>
      </app-pillbox>
    }
  `,
  styles: `
    :host {
      display: block;
      padding: 8px 0;
      pointer-events: none;
      outline: none;
      box-shadow: none;
    }
    /* Whoever undoes the last step by keyboard sees where they are. */
    :host(.view-undo--left-by-key:focus-visible:empty)::before {
      content: attr(aria-label);
      display: block;
      padding: var(--space-s) var(--space-m);
      border-radius: var(--corner-round);
      outline: var(--focus-line);
      background: var(--surface);
      font: var(--type-control);
    }
    /* The words take room from names. After a while, a small ring stays above all places that those may have. */
    :host(.view-undo--told:focus-visible:empty)::before {
      content: '';
      position: absolute;
      top: 3px;
      padding: 1px 12px;
      translate: -50%;
    }
    .view-undo__bar {
      pointer-events: auto;
      animation: view-undo-enter 150ms ease-in-out;
    }
    @keyframes view-undo-enter {
      from {
        transform: translateY(-100%);
        opacity: 0;
      }
    }
    @media (prefers-reduced-motion: reduce) {
      .view-undo__bar {
        animation: none;
      }
    }
  `,
  host: {
    tabindex: '-1',
    role: 'group',
    '[attr.aria-label]': "canUndo() ? 'Undo' : 'Nothing to undo'",
  },
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewUndoComponent {
  private readonly viewService = inject(ViewService);
  private readonly store = inject(Store);

  protected readonly canUndo = this.store.selectSignal(canUndo);
  protected readonly canRedo = this.store.selectSignal(canRedo);

  constructor() {
    const host: HTMLElement = inject(ElementRef).nativeElement;
    // Whoever presses Undo once too often would press the next control instead. Effects run before the buttons go.
    effect((onCleanup) => {
      // Reading canUndo first makes each run depend on it. A focus elsewhere in the page is left
      // alone.
      if (this.canUndo() || !host.contains(document.activeElement)) return;
      // After a press with the mouse, the next key would show the focus, whatever it does.
      const isByKey = !!host.querySelector(':focus-visible');
      // Toggled, since nothing else takes this class off: an undo by mouse has to clear what one
      // by keyboard has left.
      host.classList.toggle(LEFT_BY_KEY, isByKey);
      // Only after isByKey is read, as querySelector looks inside the host and not at the host
      // itself.
      host.focus({ preventScroll: true });
      const notice = setTimeout(() => host.classList.add(TOLD), NOTICE_TIME);
      // Runs before the effect's next run and when the component goes. If a step is saved after
      // 1000 ms, the timer stops 2000 ms early; if after 4000 ms, the class comes off. Either way
      // the next notice begins with words.
      onCleanup(() => {
        clearTimeout(notice);
        host.classList.remove(TOLD);
      });
    });
  }

  handleUndoClick(): void {
    this.viewService.undo();
  }
  handleRedoClick(): void {
    // Redo can keep the focus while it is disabled, so a press may still arrive here.
    if (this.canRedo()) this.viewService.redo();
  }
  handleResetClick(): void {
    this.viewService.resetChapter();
  }
}
