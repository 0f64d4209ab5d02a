import { LIVE_ANNOUNCER_DEFAULT_OPTIONS } from '@angular/cdk/a11y';
import { DragDropModule } from '@angular/cdk/drag-drop';
import { OverlayKeyboardDispatcher } from '@angular/cdk/overlay';
import {
  EnvironmentProviders,
  NgModule,
  Provider,
  provideEnvironmentInitializer,
} from '@angular/core';
import { MAT_RIPPLE_GLOBAL_OPTIONS } from '@angular/material/core';
import {
  MAT_DIALOG_DEFAULT_OPTIONS,
  MatDialogConfig,
  MatDialogModule,
} from '@angular/material/dialog';
import { MAT_MENU_SCROLL_STRATEGY, MatMenuModule } from '@angular/material/menu';
import { MatRadioModule } from '@angular/material/radio';
import { MAT_SNACK_BAR_DEFAULT_OPTIONS, MatSnackBarModule } from '@angular/material/snack-bar';
import { MAT_TOOLTIP_DEFAULT_OPTIONS, MatTooltipModule } from '@angular/material/tooltip';
import { keepSubmenusInReach } from './kit/submenu-reach';
import { keepUnreadDialogs } from './kit/unread-dialogs';
import { followPage } from './layout/menu-place';
import { OverlayKeys } from './layout/overlay-keys';

/** How the framework's ready-made controls behave everywhere. Times are in milliseconds. */
export const MATERIAL_DEFAULTS: (Provider | EnvironmentProviders)[] = [
  provideEnvironmentInitializer(keepSubmenusInReach),
  provideEnvironmentInitializer(keepUnreadDialogs),
  { provide: OverlayKeyboardDispatcher, useClass: OverlayKeys },
  { provide: MAT_MENU_SCROLL_STRATEGY, useFactory: followPage },
  // What is typed at once belongs to the dialog, not to the button that opened it.
  {
    provide: MAT_DIALOG_DEFAULT_OPTIONS,
    useValue: { ...new MatDialogConfig(), delayFocusTrap: false },
  },
  // What was said may no longer hold when a screen reader comes by.
  { provide: LIVE_ANNOUNCER_DEFAULT_OPTIONS, useValue: { duration: 3000 } },
  { provide: MAT_SNACK_BAR_DEFAULT_OPTIONS, useValue: { duration: 3000 } },
  {
    provide: MAT_RIPPLE_GLOBAL_OPTIONS,
    useValue: { disabled: true, animation: { enterDuration: 0, exitDuration: 0 } },
  },
  {
    provide: MAT_TOOLTIP_DEFAULT_OPTIONS,
    useValue: {
      showDelay: 0,
      hideDelay: 0,
      touchendHideDelay: 1500,
      touchGestures: 'off',
      detectHoverCapability: true, // Tablets call themselves desktops.
    },
  },
];

/**
 * The framework's controls, with their defaults. Whoever imports it loads them all, also those that it never shows: the
 * viewer, which should start fast, takes the defaults alone.
 */
@NgModule({
  exports: [
    DragDropModule,
    MatDialogModule,
    MatMenuModule,
    MatRadioModule,
    MatSnackBarModule,
    MatTooltipModule,
  ],
  providers: MATERIAL_DEFAULTS,
})
export class SharedMaterialModule {}
