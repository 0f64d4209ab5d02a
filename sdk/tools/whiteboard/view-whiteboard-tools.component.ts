/*
 * Keeps the tools of the whiteboard in step with the store and turns what is chosen in them into
 * actions. The mode, sizes, color and the two flags for paint and text are read as signals, and
 * the setters only dispatch, so a choice shows once the store has taken it. Downloading, clearing
 * and leaving are passed to the parent as outputs. A press outside the menus, input in the
 * document and the opening of another menu all go through one method that closes the open menus
 * without moving the focus.
 */
import { NgTemplateOutlet } from '@angular/common';
import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  Injector,
  output,
  viewChildren,
  ViewEncapsulation,
} from '@angular/core';
import { MatMenu, MatMenuContent, MatMenuItem, MatMenuTrigger } from '@angular/material/menu';
import { MatTooltip } from '@angular/material/tooltip';
import { Store } from '@ngxs/store';
import { createListener } from '../../shell/store/create-listener';
import * as ViewActions from '../../shell/view/view.actions';
import * as ViewSelectors from '../../shell/view/view.selectors';
import {
  brushColors,
  brushSizes,
  eraserSizes,
  textSizes,
  WhiteboardAnnotateMode,
} from '../../shell/view/whiteboard-options';
import { IconComponent } from '../../ui/kit/icon.component';
import { OpenOnMarkedDirective } from '../../ui/kit/open-on-marked.directive';
import { PillboxDividerComponent } from '../../ui/kit/pillbox-divider.component';
import { PillboxComponent } from '../../ui/kit/pillbox.component';
import { PinButtonComponent } from '../../ui/kit/pin-button.component';

/** Chooses with what one draws and writes. */
@Component({
  selector: 'app-view-whiteboard-tools',
  imports: [
    IconComponent,
    MatMenu,
    MatMenuContent,
    MatMenuItem,
    MatMenuTrigger,
    MatTooltip,
    NgTemplateOutlet,
    OpenOnMarkedDirective,
    PillboxComponent,
    PillboxDividerComponent,
    PinButtonComponent,
  ],
  templateUrl: './view-whiteboard-tools.component.html',
  styleUrl: './view-whiteboard-tools.component.css',
  host: {
    '(document:pointerdown)': 'handlePress($event)',
    '(document:input)': 'closeMenus()',
  },
  encapsulation: ViewEncapsulation.None, // The menus lie outside.
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewWhiteboardToolsComponent {
  readonly downloadClick = output();
  readonly clearClick = output();
  readonly exitClick = output();

  /**
   * A template sees only members of its class, so the imported enum and option lists are repeated
   * here.
   */
  protected readonly modeEnum = WhiteboardAnnotateMode;
  protected readonly textSizes = textSizes;
  protected readonly brushSizes = brushSizes;
  protected readonly eraserSizes = eraserSizes;
  protected readonly brushColors = brushColors;

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  private readonly triggers = viewChildren(MatMenuTrigger);
  private readonly store = inject(Store);
  protected readonly mode = this.store.selectSignal(ViewSelectors.getWhiteboardAnnotateMode);
  protected readonly textSize = this.store.selectSignal(ViewSelectors.getWhiteboardTextSize);
  protected readonly brushSize = this.store.selectSignal(ViewSelectors.getWhiteboardBrushSize);
  protected readonly eraserSize = this.store.selectSignal(ViewSelectors.getWhiteboardEraserSize);
  protected readonly brushColor = this.store.selectSignal(ViewSelectors.getWhiteboardBrushColor);
  protected readonly hasPaint = this.store.selectSignal(ViewSelectors.getWhiteboardHasPaint);
  protected readonly hasText = this.store.selectSignal(ViewSelectors.getWhiteboardHasText);

  constructor() {
    // The pressed tool and the menu triggers exist only once the view is rendered, so both steps
    // wait for that. The list of triggers is read this one time.
    afterNextRender(() => {
      // The menu that led here has gone.
      this.focusTool();
      // A key opens a menu without the press that closes the others.
      for (const trigger of this.triggers()) {
        trigger.menuOpened.subscribe(() => this.closeMenus(trigger));
      }
    });
    // Where there is nothing to erase, one draws.
    createListener().select(ViewSelectors.getWhiteboardHasPaint, (hasPaint) => {
      // The mode is checked too, so that somebody who is writing stays with Text when the last
      // paint goes.
      if (!hasPaint && this.mode() === WhiteboardAnnotateMode.Erase) {
        this.handleModeSelect(WhiteboardAnnotateMode.Paint);
      }
    });
  }

  /** Who has the focus on what goes now, or can't be pressed any more, goes on with the tool in hand. */
  keepFocus(): void {
    // The focus falls to the body when its element is removed, while a disabled control can still
    // hold it. Both show only after the coming render, and the injector is passed because this
    // runs outside an injection context.
    const read = () => {
      if (document.activeElement?.matches('body, :disabled')) this.focusTool();
    };
    afterNextRender({ read }, { injector: this.injector });
  }
  private focusTool(): void {
    this.host.querySelector<HTMLElement>('[aria-pressed=true]')?.focus();
  }

  isMenuOpen(): boolean {
    return this.triggers().some(({ menuOpen }) => menuOpen);
  }
  /** Nothing lies between an open menu and the drawing: the press that closes it can already draw or write. */
  protected handlePress({ target }: Event): void {
    // A button whose menu is open is spared because its own click closes the menu. Were it closed
    // here on the press, that click would open it again.
    if (!(target as Element).closest('.view-whiteboard-menu, [aria-expanded=true]')) {
      this.closeMenus();
    }
  }
  protected closeMenus(kept?: MatMenuTrigger): void {
    for (const trigger of this.triggers()) {
      if (trigger === kept) continue;
      // With restoreFocus on, closing would pull the focus from the text or the newly opened menu
      // back to this button. It is switched on again at once, so that a menu closed with Escape
      // still returns the focus.
      trigger.restoreFocus = false; // It has gone on.
      trigger.closeMenu();
      trigger.restoreFocus = true;
    }
  }

  protected handleModeSelect(mode: WhiteboardAnnotateMode): void {
    this.store.dispatch(new ViewActions.SetWhiteboardAnnotateMode(mode));
  }
  protected setTextSize(size: number): void {
    this.store.dispatch(new ViewActions.SetWhiteboardTextSize(size));
  }
  protected setBrushSize(size: number): void {
    this.store.dispatch(new ViewActions.SetWhiteboardBrushSize(size));
  }
  protected setEraserSize(size: number): void {
    this.store.dispatch(new ViewActions.SetWhiteboardEraserSize(size));
  }
  protected setBrushColor(color: string): void {
    this.store.dispatch(new ViewActions.SetWhiteboardBrushColor(color));
  }
}
