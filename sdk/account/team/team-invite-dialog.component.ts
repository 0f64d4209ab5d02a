/*
 * Frames the invite form as a Material dialog and decides when it goes away. Cancelling closes it
 * at once, while a fully successful sending closes it after a delay. Partial or failed sendings
 * emit no inviteSent, so the dialog then stays open with the form.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';
import { ButtonComponent } from '../../ui/kit/button.component';
import { IconComponent } from '../../ui/kit/icon.component';
import { Organization } from '../records/account-records';
import { TeamInviteComponent } from './team-invite.component';

/** As long as people need to read that all went well. */
const READING_TIME = 5000; // ms

@Component({
  selector: 'app-team-invite-dialog',
  imports: [ButtonComponent, IconComponent, TeamInviteComponent],
  template: `
    <div class="team-invite-dialog">
      <header class="dialog__header">
        <h2 id="teamInviteTitle">Invite Members</h2>
        <button
          app-button
          buttonType="text"
          buttonTheme="light"
          title="Close"
          aria-label="Close"
          (click)="close()"
        >
          <app-icon icon="times" size="lg" />
        </button>
      </header>
      <div class="dialog__body">
        <app-team-invite
          [organization]="organization"
          (inviteCancelled)="close()"
          (inviteSent)="closeLater()"
        />
      </div>
    </div>
  `,
  styles: `
    .team-invite-dialog {
      display: flex;
      flex-direction: column;
      min-height: 320px;
    }
    /* The form fills it. What stands there in its place has the middle. */
    .dialog__body {
      margin: auto 0;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class TeamInviteDialogComponent {
  /**
   * The opener must pass data with an organization; without data this read throws while the
   * component is being created.
   */
  protected readonly organization = inject<{ organization: Organization }>(MAT_DIALOG_DATA)
    .organization;
  private readonly dialog = inject(MatDialogRef);

  protected close(): void {
    // Gives no result, so afterClosed emits undefined whether the form was cancelled or sent.
    this.dialog.close();
  }
  protected closeLater(): void {
    setTimeout(() => this.close(), READING_TIME);
  }
}
