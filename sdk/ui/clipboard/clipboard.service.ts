import { inject, Injectable } from '@angular/core';
import { from, Observable, of } from 'rxjs';
import { EngineEvent } from '../../engine-bridge/engine-event';
import { EngineService } from '../../engine-bridge/engine.service';

/** Hands texts, links and pictures to the viewer's host, or to the browser's clipboard. */
@Injectable({ providedIn: 'root' })
export class ClipboardService {
  private readonly engineService = inject(EngineService);

  /** Whether a native app or an embedding page takes what people share. */
  hasReceiver(): boolean {
    return this.engineService.isHeard(EngineEvent.NativeShare);
  }

  /** Tells whether it was copied. The host is trusted to. */
  copyToClipboard(value: string, type: 'text' | 'url' | 'image'): Observable<boolean> {
    if (this.hasReceiver()) {
      this.engineService.fireEvent(EngineEvent.NativeShare, { type, value });
      return of(true);
    }
    if (!this.getClipboardAPISupport()) return of(false);
    return from(
      this.getClipboardAPI()
        .writeText(value)
        .then(
          () => true,
          () => false,
        ),
    );
  }

  copyInputFieldValue(field: HTMLInputElement | HTMLTextAreaElement): boolean {
    field.select();
    try {
      return document.execCommand('copy');
    } catch {
      return false;
    }
  }

  getClipboardAPISupport(): boolean {
    return !!navigator.clipboard;
  }
  getClipboardAPI(): Clipboard {
    return navigator.clipboard;
  }
}
