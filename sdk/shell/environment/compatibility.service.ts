import { Injectable } from '@angular/core';

/** What the browser can do. */
@Injectable({ providedIn: 'root' })
export class CompatibilityService {
  supportsWebGl(): boolean {
    const canvas = document.createElement('canvas');
    const context = canvas.getContext('webgl') ?? canvas.getContext('experimental-webgl');
    return context instanceof WebGLRenderingContext;
  }

  /** Whether the main pointer can rest on something without pressing it. */
  isHoverSupported(): boolean {
    return matchMedia('(hover: hover)').matches;
  }
}
