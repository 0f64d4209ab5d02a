/*
 * Turns the query parameters of the address into what an error page shows: a message, the address
 * that failed and, for Plexora errors, a report. The address is read once, in ngOnInit, so the
 * plain fields are filled before the first rendering; only the opening of the details happens
 * later, and that is a signal. The report is built as text up front, and the download saves that
 * same text.
 */
import { ChangeDetectionStrategy, Component, inject, OnInit, signal } from '@angular/core';
import { MatSnackBar } from '@angular/material/snack-bar';
import { ActivatedRoute } from '@angular/router';
import { environment } from '../../shell/environment/environment';
import { decodeErrorBlob } from '../../shell/errors/error-blob';
import { ErrorType, OUT_OF_REACH } from '../../shell/errors/error.model';
import { ErrorService } from '../../shell/errors/error.service';
import { saveTextFile } from '../../shell/save-file';
import { ButtonComponent } from '../kit/button.component';

const REPORT_NAME = 'Quorvane_Error_Report.txt';

interface ErrorMessage {
  title: string;
  /** HTML. */
  description: string;
}

/**
 * Stays in place when the address names no error type, or the content type, unless its code says
 * that the content is out of reach.
 */
const CONTENT_MESSAGE: ErrorMessage = {
  title: "We're unable to find the model you're looking for.",
  // From a local file, the link would lead to the files of the device.
  description: environment.offline
    ? 'Please check your URL.'
    : 'Please check your URL or visit the <a href="/" target="_blank"' +
      ' aria-label="Quorvane Orvex (opens in a new tab)">Quorvane Orvex</a>' +
      " to see what's available in our 3D model library.",
};
const OUT_OF_REACH_MESSAGE: ErrorMessage = {
  title: "The model can't be loaded right now.",
  description: 'Please check your connection, or try again later.',
};
const OTHER_MESSAGE: ErrorMessage = {
  title: 'The viewer had to stop.',
  description: 'Please try again, or contact our support team.',
};

/** Shows what the page's address tells of an error. One that tells of none leads nowhere. */
@Component({
  selector: 'app-error-page',
  imports: [ButtonComponent],
  templateUrl: './error-page.component.html',
  styleUrl: './error-page.component.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ErrorPageComponent implements OnInit {
  private readonly route = inject(ActivatedRoute);
  private readonly snackBar = inject(MatSnackBar);
  readonly errorService = inject(ErrorService);

  readonly supportURL = environment.supportUrl;
  readonly viewPlexoraErrorDetails = signal(false);
  isPlexoraError = false;
  errorUrl = '';
  errorTeaser = '';
  report = '';
  /**
   * ngOnInit replaces this only when the type or the code of the error calls for another message.
   */
  message = CONTENT_MESSAGE;

  ngOnInit(): void {
    // A snapshot doesn't follow later changes: new query parameters on a page that is already open
    // leave the fields as they are.
    const { errorType, errorCode, errorBlob, errorUrl } = this.route.snapshot.queryParams;
    this.errorUrl = errorUrl;
    this.isPlexoraError = errorType === ErrorType.Plexora;
    // The blob is decoded and the Plexora global read for this type alone, so other errors can be
    // shown without either.
    if (this.isPlexoraError) this.buildPlexoraErrorReport(errorUrl, errorBlob);
    // The type goes before the code: a Plexora error gets the general message even if its code is
    // OUT_OF_REACH. With no type, or the content type, the code decides.
    if (errorType && errorType !== ErrorType.Content) this.message = OTHER_MESSAGE;
    else if (errorCode === OUT_OF_REACH) this.message = OUT_OF_REACH_MESSAGE;
  }

  private buildPlexoraErrorReport(contentId: string, errorBlob: string): void {
    const error = decodeErrorBlob(errorBlob);
    const report = { contentId, error, webglInfo: Plexora.WEBGL_INFO };
    this.errorTeaser = error.errorName ?? '';
    // Indented by two spaces, since people read it. A contentId that is undefined is left out of
    // the JSON.
    this.report = JSON.stringify(report, null, 2);
  }

  handleSeeDetailsClick(): void {
    this.viewPlexoraErrorDetails.set(true);
  }

  handleDownloadClick(): void {
    saveTextFile(this.report, REPORT_NAME);
  }

  handleActionClick(address: string): void {
    // window.open gives null when the browser blocks the new window, and only then does the hint
    // appear.
    if (window.open(address)) return;
    this.snackBar.open('Unable to open link in new window, please check your pop-up settings.');
  }
}
