import { inject, Injectable } from '@angular/core';
import { from, Observable, of } from 'rxjs';
import { EngineEvent } from '../../engine-bridge/engine-event';
import { EngineService } from '../../engine-bridge/engine.service';
import { Platform } from '../../shell/environment/enums';
import { environment } from '../../shell/environment/environment';

/** Hands texts, links and pictures to the native app, or to the browser's clipboard. */
@Injectable({ providedIn: 'root' })
export class ClipboardService {
  private readonly engineService = inject(EngineService);

  /** Tells whether it was copied. The native app is trusted to. */
  copyToClipboard(value: string, type: 'text' | 'url' | 'image'): Observable<boolean> {
    if (environment.native || environment.platform === Platform.SDK) {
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
