import { Injectable } from '@angular/core';
import { encodePath } from '../../shell/http/encode-path';

/** Pictures of stories and their chapters. */
@Injectable({ providedIn: 'root' })
export class ImagesService {
  /** Hosts that bring the content along name its folder. */
  getIndexThumbnail(moduleId: string, size = 'large'): string {
    const { localBaseDirectory = '' } = globalThis;
    return `${localBaseDirectory}thumbs/modules/${encodePath(moduleId)}/${size}/index.jpg`;
  }
}
