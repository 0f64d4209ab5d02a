import { OverlayRef } from '@angular/cdk/overlay';
import { TemplateRef, Type } from '@angular/core';
import { fromEvent, map, merge, Observable, Subject, takeUntil } from 'rxjs';

/** A text, with its markup; a template, which finds `close` in its context; or a component. */
export type PopupContent = string | TemplateRef<unknown> | Type<unknown>;

export interface PopupCloseEvent {
  type: 'close' | 'backdropClick';
  data?: unknown;
}

/** An open popup. Whoever shows in it may ask for it too. */
export class PopupRef {
  private readonly closed = new Subject<PopupCloseEvent>();
  /** Tells once how the popup was closed. */
  readonly afterClosed$ = this.closed.asObservable();
  /** Whether the pointer is over the popup. */
  readonly entered$: Observable<boolean>;

  constructor(
    private readonly overlay: OverlayRef,
    readonly content: PopupContent,
    readonly data?: unknown,
  ) {
    const { overlayElement } = overlay;
    this.entered$ = merge(
      fromEvent(overlayElement, 'mouseenter').pipe(map(() => true)),
      fromEvent(overlayElement, 'mouseleave').pipe(map(() => false)),
    ).pipe(takeUntil(this.closed));
    overlay.backdropClick().subscribe(() => this.end({ type: 'backdropClick', data }));
  }

  close(data?: unknown): void {
    this.end({ type: 'close', data });
  }

  private end(event: PopupCloseEvent): void {
    this.overlay.dispose();
    this.closed.next(event);
    this.closed.complete();
  }
}
