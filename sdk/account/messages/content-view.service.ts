/*
 * Posts an analytics record about one piece of content. The public methods share a private one and
 * differ only in the verb that ends the address. Nothing is sent before the caller subscribes, and
 * each subscription sends again.
 */
import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { Observable } from 'rxjs';
import { ProductService } from '../product/product.service';

/** Tells the back end what becomes of content. */
@Injectable({ providedIn: 'root' })
export class ContentViewService {
  private readonly http = inject(HttpClient);
  private readonly productService = inject(ProductService);

  trackContentPublish(contentId: string, contentType: string): Observable<unknown> {
    return this.track('publish', contentId, contentType);
  }
  trackContentView(contentId: string, contentType: string): Observable<unknown> {
    return this.track('view', contentId, contentType);
  }

  private track(verb: string, contentId: string, contentType: string): Observable<unknown> {
    // Read at each call and not once at construction, so the record names the product as it is
    // then.
    const { productType, productKey } = this.productService;
    return this.http.post(`/ws/user/analytics/content/inapp/${verb}`, {
      version: 4,
      app_producttype: productType,
      app_productkey: productKey,
      content_type: contentType,
      content_id: contentId,
    });
  }
}
