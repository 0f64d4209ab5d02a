import { Platform } from '@angular/cdk/platform';
import { inject, Injectable } from '@angular/core';
import { environment } from '../../shell/environment/environment';

export enum ProductType {
  Web = 'web',
  Android = 'mobile_android',
  iOS = 'mobile_ios',
}

/** Tells the back end which product is talking. */
@Injectable({ providedIn: 'root' })
export class ProductService {
  private readonly platform = inject(Platform);

  readonly productKey = environment.productKey;

  /** Outside the native host every device counts as the web. */
  get productType(): ProductType {
    if (environment.native && this.platform.ANDROID) return ProductType.Android;
    if (environment.native && this.platform.IOS) return ProductType.iOS;
    return ProductType.Web;
  }
}
