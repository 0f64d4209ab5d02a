/*
 * Shows the help topics in a dialog, opened at the tab which the opener passes along. The topics
 * are constants that the class hands to its template. The height of the viewport is measured at
 * the start and again whenever the window is resized, and reaches the styles as the custom
 * property --vh through a signal.
 */
import { ChangeDetectionStrategy, Component, inject, signal } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';
import { Store } from '@ngxs/store';
import { HelpTab } from '../../shell/view/view.model';
import { IconComponent } from '../kit/icon.component';
import { PinButtonComponent } from '../kit/pin-button.component';
import { TabComponent } from '../kit/tab.component';
import { TabsComponent } from '../kit/tabs.component';
import { getSiteHeader } from '../layout/layout.selectors';
import { viewportHeightUnit } from '../layout/viewport-height-unit';
import { basics, controls, inApp } from './help-topics';
import { ViewShortcutsComponent } from './view-shortcuts.component';

export { pictures } from './help-topics';

/** How the viewer is used, over the whole page. */
@Component({
  selector: 'app-help-dialog',
  imports: [IconComponent, PinButtonComponent, TabComponent, TabsComponent, ViewShortcutsComponent],
  templateUrl: './help-dialog.component.html',
  styleUrl: './help-dialog.component.css',
  // The bars of phones come and go.
  host: { '(window:resize)': 'fitHeight()', '[style.--vh]': 'heightUnit()' },
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class HelpDialogComponent {
  /**
   * Templates see only members of their class, so the imported lists are repeated here as fields.
   */
  protected readonly basics = basics;
  protected readonly controls = controls;
  protected readonly inApp = inApp;

  /** There are only fingers: no mouse, and seldom keys. */
  protected readonly isTouched = matchMedia('(pointer: coarse)').matches;

  private readonly dialog = inject(MatDialogRef);
  /**
   * Must stand before heightUnit, whose initial value calls measure(), which reads the store.
   */
  private readonly store = inject(Store);
  /**
   * The opener has to pass an object with a tab: without data Material injects null, and reading
   * the tab would throw.
   */
  protected readonly tab = inject<{ tab: HelpTab }>(MAT_DIALOG_DATA).tab;
  protected readonly heightUnit = signal(this.measure());

  protected fitHeight(): void {
    this.heightUnit.set(this.measure());
  }
  protected handleCloseClick(): void {
    this.dialog.close();
  }

  private measure(): string {
    // The site header is read at this moment and not followed, so a change to it while the dialog
    // is open counts from the next resize.
    return `${viewportHeightUnit(this.store.selectSnapshot(getSiteHeader), false)}px`;
  }
}
