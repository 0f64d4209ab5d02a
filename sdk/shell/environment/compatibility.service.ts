import { Injectable } from '@angular/core';

/** What the browser can do. */
@Injectable({ providedIn: 'root' })
export class CompatibilityService {
  supportsWebGl(): boolean {
    const canvas = document.createElement('canvas');
    const context = canvas.getContext('webgl') ?? canvas.getContext('experimental-webgl');
    if (!(context instanceof WebGLRenderingContext)) return false;
    // Browsers keep few contexts, and drop the oldest: the viewer's.
    context.getExtension('WEBGL_lose_context')?.loseContext();
    return true;
  }

  /** Whether the main pointer can rest on something without pressing it. */
  isHoverSupported(): boolean {
    return matchMedia('(hover: hover)').matches;
  }
}
