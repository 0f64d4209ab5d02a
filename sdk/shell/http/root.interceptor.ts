import { HttpEvent, HttpHandler, HttpInterceptor, HttpRequest } from '@angular/common/http';
import { Injectable } from '@angular/core';
import { Observable } from 'rxjs';
import { environment } from '../environment/environment';

/** Services name paths of the host. The viewer may have only a folder of it. */
@Injectable()
export class RootInterceptor implements HttpInterceptor {
  intercept(request: HttpRequest<unknown>, next: HttpHandler): Observable<HttpEvent<unknown>> {
    const { url } = request;
    if (!url.startsWith('/')) return next.handle(request);
    return next.handle(request.clone({ url: environment.root + url.slice(1) }));
  }
}
