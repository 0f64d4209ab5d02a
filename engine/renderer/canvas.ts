import { namespace } from '../core/namespace';
import { resize } from './resize';

/** The page's two canvases, which always have one size. */
export const canvas = {
  canvas: null as HTMLCanvasElement | null,
  /** Lies above the other. */
  annotationCanvas: null as HTMLCanvasElement | null,
  context2D: null as CanvasRenderingContext2D | null,
  /** In pixels of the page. */
  width: 0,
  height: 0,

  load(): void {
    window.addEventListener('resize', () => resize());
  },

  init(): void {
    const find = (id: string) => document.getElementById(id) as HTMLCanvasElement | null;
    canvas.canvas = find(namespace.canvasId);
    canvas.annotationCanvas = find(namespace.annotationCanvasId);
    canvas.context2D = canvas.annotationCanvas?.getContext('2d') ?? null;
    resize();
  },
};
