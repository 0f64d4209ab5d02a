/*
 * Adds the charset to requests whose body Angular would send as JSON, and hands on the others
 * unchanged.
 */
import { HttpEvent, HttpHandler, HttpInterceptor, HttpRequest } from '@angular/common/http';
import { Injectable } from '@angular/core';
import { Observable } from 'rxjs';

const JSON_TYPE = 'application/json';

/** Tells the back end how the text of a JSON body is written. */
@Injectable()
export class JsonInterceptor implements HttpInterceptor {
  intercept(request: HttpRequest<unknown>, next: HttpHandler): Observable<HttpEvent<unknown>> {
    const isPlain = !request.headers.has('Content-Type');
    // A type that the caller has set wins. For a string, Angular detects plain text, and for no
    // body nothing.
    if (!isPlain || request.detectContentTypeHeader() !== JSON_TYPE) return next.handle(request);
    const setHeaders = { 'Content-Type': `${JSON_TYPE}; charset=utf-8` };
    return next.handle(request.clone({ setHeaders }));
  }
}
