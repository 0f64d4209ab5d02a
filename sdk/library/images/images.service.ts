import { Injectable } from '@angular/core';
import { encodePath } from '../../shell/http/encode-path';

/** Set by hosts that bring the content along. */
declare const localBaseDirectory: string | undefined;

/** Pictures of stories and their chapters. */
@Injectable({ providedIn: 'root' })
export class ImagesService {
  getIndexThumbnail(moduleId: string, size = 'large'): string {
    const base = typeof localBaseDirectory === 'undefined' ? '' : localBaseDirectory;
    return `${base}thumbs/modules/${encodePath(moduleId)}/${size}/index.jpg`;
  }
}
