import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { EMPTY, Observable } from 'rxjs';

export interface ErrorLogEntry {
  category: string;
  message: string;
  log: string;
}

@Injectable({ providedIn: 'root' })
export class ErrorLoggingService {
  private readonly http = inject(HttpClient);
  private readonly sentKeys = new Set<string>();

  /** Reports an error when it is subscribed to. With `once`, nothing that has been reported before. */
  logError({ category, message, log }: ErrorLogEntry, once = false): Observable<unknown> {
    const key = category + message;
    if (once && this.sentKeys.has(key)) return EMPTY;
    this.sentKeys.add(key);
    return this.http.post('/ws/orvex-error', { category, message, log });
  }
}
