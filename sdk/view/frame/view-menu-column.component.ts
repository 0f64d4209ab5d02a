/*
 * Runs a menu whose open state lives in the store: closing is an action, and the component reads
 * the result back through selectors. Entries that lead elsewhere close the menu first and then
 * give their command, so that the focus is back at its old place before the command may move it.
 * The constructor sets up what needs no entry: closing on Escape, focusing the first control, and
 * returning the focus to the opener.
 */
import { CdkTrapFocus } from '@angular/cdk/a11y';
import {
  ChangeDetectionStrategy,
  Component,
  effect,
  ElementRef,
  inject,
  viewChild,
} from '@angular/core';
import { Store } from '@ngxs/store';
import { getShowLabels } from '../../engine-bridge/engine/engine.selectors';
import { FullscreenUtils } from '../../shell/elements/fullscreen-utils';
import { UIStatus } from '../../shell/elements/ui-elements';
import { closeOnEscape } from '../../shell/input/close-on-escape';
import { createListener } from '../../shell/store/create-listener';
import * as ViewActions from '../../shell/view/view.actions';
import { HelpTab } from '../../shell/view/view.model';
import { getMenuOpen, getUI } from '../../shell/view/view.selectors';
import { getSelectedChapterReadyState } from '../../story/chapters/story-chapters.selectors';
import { IconComponent } from '../../ui/kit/icon.component';
import { PresentDirective } from '../../ui/kit/present.directive';
import { ViewListItemComponent } from '../../ui/kit/view-list-item.component';
import { ViewService } from '../../ui/view-service/view.service';
import { ViewPanelComponent } from '../panels/view-panel.component';
import { ViewColumnComponent } from './view-column.component';
import { ViewLogoComponent } from './view-logo.component';

/** The menu at the right edge, over everything else. Only the store opens it. */
@Component({
  selector: 'app-view-menu-column',
  imports: [
    CdkTrapFocus,
    IconComponent,
    PresentDirective,
    ViewColumnComponent,
    ViewListItemComponent,
    ViewLogoComponent,
    ViewPanelComponent,
  ],
  templateUrl: './view-menu-column.component.html',
  styleUrl: './view-menu-column.component.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewMenuColumnComponent {
  protected readonly HelpTab = HelpTab;

  private readonly store = inject(Store);
  private readonly viewService = inject(ViewService);

  /**
   * Undefined while the template renders no such element. `read` asks for the element even where
   * the name stands on a component.
   */
  private readonly first = viewChild('first', { read: ElementRef<HTMLElement> });
  protected readonly menuOpen = this.store.selectSignal(getMenuOpen);
  protected readonly selectedChapterReady = this.store.selectSignal(getSelectedChapterReadyState);
  protected readonly showLabels = this.store.selectSignal(getShowLabels);

  constructor() {
    closeOnEscape(this.menuOpen, () => this.handleCloseClick());

    // Runs again when the element comes or goes, and does nothing without one. It must not come
    // before the listener below has noted the opener, or the menu's own button would be taken for
    // that.
    effect(() => this.first()?.nativeElement.focus());
    let opener: Element | null = null;
    createListener().select(getMenuOpen, (isOpen) => {
      // Before anything that an entry opens takes the focus for itself.
      if (!isOpen && opener instanceof HTMLElement) opener.focus();
      // Opened from a button, it holds that button; closing focuses it, then leaves null, so a
      // second close moves no focus and no old element is kept.
      opener = isOpen ? document.activeElement : null;
    });
  }

  handleCloseClick(): void {
    this.store.dispatch(new ViewActions.ToggleMenu(false));
  }

  /**
   * Shows the named bar and hides the other two. For `media`, that is media shown, tools and
   * toolbar hidden; `toolbar` can't be named, so here it is always hidden.
   */
  handleToggleToolbar(name: 'tools' | 'media'): void {
    this.handleCloseClick();
    const { media, tools, toolbar } = this.store.selectSnapshot(getUI);
    const getStatus = (element: string) => (element === name ? UIStatus.Show : UIStatus.Hide);
    // Each spread keeps the element's other settings and replaces its status alone. One action
    // carries the three, so that the bars change together.
    this.store.dispatch(
      new ViewActions.SetUI({
        media: { ...media, status: getStatus('media') },
        tools: { ...tools, status: getStatus('tools') },
        toolbar: { ...toolbar, status: getStatus('toolbar') },
      }),
    );
  }

  protected handleSearchClick(): void {
    this.handleCloseClick();
    this.viewService.toggleSearch();
  }
  protected handleFullscreenClick(): void {
    this.handleCloseClick();
    FullscreenUtils.toggleFullscreen();
  }
  /**
   * Asks for the opposite of what the store holds and keeps no state of its own: the entry changes
   * once the store does.
   */
  protected handleLabelsClick(): void {
    this.viewService.showLabels(!this.showLabels());
  }
  /**
   * Nothing here waits for the tutorial; the menu is closed by then.
   */
  protected handleTutorialClick(): void {
    this.handleCloseClick();
    void this.viewService.toggleTutorial(true);
  }
  protected handleHelpClick(tab: HelpTab): void {
    this.handleCloseClick();
    void this.viewService.toggleHelp(tab);
  }
}
