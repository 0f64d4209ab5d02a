/*
 * Opens the application's shared dialogs and hands their references back to callers that need an
 * answer. The public methods put together the data, label and id of a dialog, then pass them to
 * the private `open`, which decides between reusing an open dialog and making a new one. On
 * native, the contact form goes to a browser window instead and bypasses that step. Store values
 * are read as snapshots at the moment of opening.
 */
import { ComponentType } from '@angular/cdk/portal';
import { inject, Injectable } from '@angular/core';
import { MatDialog, MatDialogConfig, MatDialogRef, MatDialogState } from '@angular/material/dialog';
import { Store } from '@ngxs/store';
import { getUserProfile } from '../../account/auth/auth.selectors';
import { getOrganization } from '../../account/organizations/organizations.selectors';
import { TeamInviteDialogComponent } from '../../account/team/team-invite-dialog.component';
import { Deploy } from '../../shell/environment/enums';
import { environment } from '../../shell/environment/environment';
import {
  askFor,
  ConfirmDialogComponent,
  ConfirmDialogSettings,
} from '../../ui/kit/confirm-dialog.component';
import { DialogId } from '../../ui/kit/dialog-id';
import { ShareLink } from '../share/share-link';
import { ShareDialogDefaults, ShareUrlDialogComponent } from '../share/share-url-dialog.component';
import { ClipboardDialogComponent } from './clipboard-dialog.component';
import { getContactProfileParams, serializeQueryParams } from './contact-profile';
import { IframeDialogComponent } from './iframe-dialog.component';

/**
 * Material limits a dialog's width by default, so `maxWidth` has to be raised along with `width`
 * to fill the screen.
 */
export const FullScreenModalConfig: MatDialogConfig = {
  maxWidth: '100vw',
  width: '100vw',
  height: '100vh',
  panelClass: 'full-modal',
};

/** Opens the dialogs that every screen may need. */
@Injectable({ providedIn: 'root' })
export class DialogService {
  private readonly dialog = inject(MatDialog);
  private readonly store = inject(Store);
  /** By the ids that were asked for. */
  private readonly latest = new Map<string, MatDialogRef<unknown>>();

  readonly getContactProfileParams = getContactProfileParams;
  readonly serializeQueryParams = serializeQueryParams;

  /**
   * No id is set here, so each call opens a dialog of its own unless `options` brings one. Data in
   * `options` replaces the whole object, `copyText` included.
   */
  openClipboardDialog(copyText: string, options?: MatDialogConfig): MatDialogRef<unknown, boolean> {
    return this.open(ClipboardDialogComponent, {
      ariaLabelledBy: 'clipboardTitle',
      data: { copyText },
      ...options,
    });
  }
  /**
   * With `disableClose`, Escape and a click on the backdrop don't close it.
   */
  openShareDialog(shareLink: ShareLink, title = ShareDialogDefaults.title, description?: string) {
    return this.open(ShareUrlDialogComponent, {
      id: DialogId.ShareUrlDialog,
      disableClose: true,
      maxWidth: '90vw',
      ariaLabel: `${title} Dialog`,
      data: { title, description, shareLink },
    });
  }
  /**
   * The options are spread last, so what the caller sets wins over the id and over anything
   * `askFor` derives from the data.
   */
  openConfirmDialog(
    options: MatDialogConfig<Partial<typeof ConfirmDialogSettings>> = {},
  ): MatDialogRef<unknown, boolean> {
    return this.open(ConfirmDialogComponent, {
      id: DialogId.ConfirmDialog,
      ...askFor(options.data),
      ...options,
    });
  }
  openAddUserDialog(): void {
    this.open(TeamInviteDialogComponent, {
      id: DialogId.AddTeamModelDialog,
      disableClose: false,
      ariaLabelledBy: 'teamInviteTitle',
      data: { organization: this.store.selectSnapshot(getOrganization) },
    });
  }
  /** The maker's own form, which knows who asks. Nobody asks without a profile. */
  openContactDialog(campaign = ''): Window | MatDialogRef<unknown> | null | undefined {
    const profile = this.store.selectSnapshot(getUserProfile);
    if (!profile) return undefined;
    const { deploy, native, homeUrl, testHomeUrl } = environment;
    const isTried = [Deploy.Local, Deploy.QA].includes(deploy);
    // The test site is used only on the web in a Local or QA deployment; native always takes
    // `homeUrl`. One trailing slash is cut, since the paths below begin with their own.
    const site = (isTried && !native ? testHomeUrl : homeUrl).replace(/\/$/, '');
    // A missing organization becomes '' and still sends "organizationId="; null would drop the
    // key. Id 7 is sent as "7".
    const query = serializeQueryParams({
      ...getContactProfileParams(profile),
      organizationId: `${this.store.selectSnapshot(getOrganization)?.id ?? ''}`,
      utm_source: native ? 'orvex-mobile' : 'orvex-web',
      utm_campaign: campaign,
    });
    // The browser may refuse the window, in which case this returns null.
    if (native) return window.open(`${site}/contact?${query}`, '_blank');
    const title = 'Contact Us';
    return this.open(IframeDialogComponent, {
      ...FullScreenModalConfig,
      id: DialogId.ContactDialog,
      ariaModal: true,
      ariaLabel: title,
      data: { title, url: `${site}/headless/contact-us?${query}` },
    });
  }
  closeAllDialogs(): void {
    this.dialog.closeAll();
  }

  /** There is one dialog of each id. One that still moves out has its answer already, and keeps the id. */
  private open<Result>(
    component: ComponentType<unknown>,
    options: MatDialogConfig,
  ): MatDialogRef<unknown, Result> {
    const { id } = options;
    if (!id) return this.dialog.open(component, options);
    const latest = this.latest.get(id);
    // The caller gets the dialog that is already shown, with its first data; the new options are
    // not applied.
    if (latest?.getState() === MatDialogState.OPEN) return latest;
    // Material refuses a second dialog with an id that is still in use, and a closing dialog holds
    // its id until it is gone. The new one then gets a generated id.
    const isTaken = !!this.dialog.getDialogById(id);
    const dialog = this.dialog.open(component, { ...options, id: isTaken ? undefined : id });
    // Stored under the id asked for, even if the dialog has a generated one. With A closing and B
    // just opened, a third call finds B here, while `getDialogById` would still give A. Entries
    // stay after closing, which is why the state is checked above.
    this.latest.set(id, dialog);
    return dialog;
  }
}
