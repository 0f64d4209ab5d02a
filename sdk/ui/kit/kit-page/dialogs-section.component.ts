/*
 * Backs a page section of form controls, menus, dialogs and messages. The template holds the
 * dialog's content and passes it to openDialog() as a template reference, while showMessage()
 * needs nothing from it. Both open in Material's overlay, outside this component's own element.
 */
import { ChangeDetectionStrategy, Component, inject, TemplateRef } from '@angular/core';
import { MatDialog, MatDialogClose } from '@angular/material/dialog';
import { MatFormFieldModule } from '@angular/material/form-field';
import { MatInput } from '@angular/material/input';
import { MatMenuModule } from '@angular/material/menu';
import { MatRadioModule } from '@angular/material/radio';
import { MatSelectModule } from '@angular/material/select';
import { MatSliderModule } from '@angular/material/slider';
import { MatSnackBar } from '@angular/material/snack-bar';
import { MatTooltip } from '@angular/material/tooltip';
import { ButtonComponent } from '../button.component';
import { IconComponent } from '../icon.component';
import { PinButtonComponent } from '../pin-button.component';

@Component({
  selector: 'app-dialogs-section',
  imports: [
    ButtonComponent,
    IconComponent,
    MatDialogClose,
    MatFormFieldModule,
    MatInput,
    MatMenuModule,
    MatRadioModule,
    MatSelectModule,
    MatSliderModule,
    MatTooltip,
    PinButtonComponent,
  ],
  templateUrl: './dialogs-section.component.html',
  styleUrl: './section.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class DialogsSectionComponent {
  private readonly dialog = inject(MatDialog);
  private readonly snackBar = inject(MatSnackBar);

  protected openDialog(content: TemplateRef<unknown>): void {
    // The dialog takes its accessible name from the element with this id, so the content passed in
    // must contain one, or screen readers meet a dialog without a name.
    this.dialog.open(content, { ariaLabelledBy: 'dialogTitle' });
  }

  protected showMessage(): void {
    // Closes after 3 seconds or when Undo is pressed. The returned reference is not kept, so the
    // button does nothing beyond that.
    this.snackBar.open('Link copied', 'Undo', { duration: 3000 });
  }
}
