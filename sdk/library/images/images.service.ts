import { Injectable } from '@angular/core';
import { environment } from '../../shell/environment/environment';
import { encodePath } from '../../shell/http/encode-path';

/** Pictures of stories and their chapters. */
@Injectable({ providedIn: 'root' })
export class ImagesService {
  getIndexThumbnail(moduleId: string, size = 'large'): string {
    // Hosts that bring the content along name its folder. To the engine, "/" is the server.
    const { localBaseDirectory = '/' } = globalThis;
    const base = localBaseDirectory === '/' ? environment.root : localBaseDirectory;
    return `${base}thumbs/modules/${encodePath(moduleId)}/${size}/index.jpg`;
  }
}
