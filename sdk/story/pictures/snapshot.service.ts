import { inject, Injectable } from '@angular/core';
import { catchError, defer, forkJoin, map, Observable, of, switchMap, timeout } from 'rxjs';
import { getSlope, WIDEST_ANGLE, widenAngle } from '../../engine-bridge/camera/view-angle';
import { EngineService } from '../../engine-bridge/engine.service';
import { GradientBackground } from '../../shell/colors/gradient-background';
import { finishMoves } from '../../shell/frames/finish-moves';
import { FrameService } from '../../shell/frames/frame.service';
import { LabelService } from '../labels/label.service';
import { LONGEST_WAIT } from './element-to-canvas';
import { createCanvas, ImageUtils, loadImage } from './image-utils';
import { LOGO_SHARE, PictureSize, SnapshotCrop, SnapshotOptions } from './snapshot-options';
import { findUncutShare, getNamesShare } from './uncut-share';

/** Composes pictures of the view: background, scene, whatever lies above it, and the maker's mark. */
@Injectable({ providedIn: 'root' })
export class SnapshotService {
  private readonly engineService = inject(EngineService);
  private readonly frameService = inject(FrameService);
  private readonly labelService = inject(LabelService);

  takeSnapshot(
    width: number,
    height: number,
    background: GradientBackground,
    layers: HTMLElement[],
    includeLabels: boolean,
    options: SnapshotOptions,
  ): Observable<Blob> {
    const draw = () => {
      const picture = createCanvas(width, height);
      if (background.gradientType === 'radial') this.drawRadialGradient(picture, background);
      if (background.gradientType === 'linear') this.drawLinearGradient(picture, background);
      const { canvas } = Orvex.renderer;
      const labels = includeLabels ? this.labelService.getLabelContainer() : null;
      if (labels) finishMoves(labels.getAnimations({ subtree: true }));
      const isSquare = options.crop === 'square';
      const viewShare = isSquare ? 1 : this.getViewShare(picture, labels);
      const neededWidth = isSquare ? 0 : (width / height) * canvas.height;
      const isCovered =
        viewShare === 1 &&
        width <= canvas.width &&
        height <= canvas.height &&
        Math.round(neededWidth) <= canvas.width;
      const scene = isCovered
        ? this.canvasToImage(picture, options.crop)
        : this.canvasToImageWithResize(picture, viewShare);
      const overlays = [...(labels ? [labels] : []), ...layers].map((layer) =>
        (layer instanceof HTMLCanvasElement
          ? of(layer)
          : ImageUtils.elementToCanvas(layer, true, getScale(layer, height * viewShare))
        ).pipe(switchMap((canvas) => ImageUtils.fitCanvas(canvas, { width, height }, viewShare))),
      );
      return forkJoin([scene, ...overlays]);
    };
    return defer(draw).pipe(
      map((canvases) => ImageUtils.combineCanvasElements(canvases)),
      switchMap((picture) =>
        options.copyrightEnabled ? this.writeLogoToCanvas(picture, options) : of(picture),
      ),
      switchMap((picture) =>
        ImageUtils.canvasToBlob(picture, options.imageType, options.imageQuality),
      ),
    );
  }

  /**
   * How much of the picture's height the view takes up: all of it, unless that would cut off the model or the names of
   * its labels at the sides.
   */
  private getViewShare(picture: PictureSize, labels: HTMLElement | null): number {
    const { width, height } = Orvex.renderer.canvas;
    const shownWidth = ((picture.width / picture.height) * height) / width;
    if (!(shownWidth < 1)) return 1;
    const least = Math.max(shownWidth, labels ? getNamesShare(labels) : 0);
    return this.renderFor(picture, shownWidth, (scene, sceneHeight) => {
      const sceneShare = sceneHeight / picture.height;
      return shownWidth / findUncutShare(scene, sceneShare, least);
    });
  }

  /** Draws the scene as it stands on the canvas, cut to the picture's shape. */
  canvasToImage(
    picture: HTMLCanvasElement,
    crop: SnapshotCrop = 'original',
  ): Observable<HTMLCanvasElement> {
    return defer(() => {
      renderNow();
      const canvas = this.engineService.getCanvas();
      const side = Math.min(canvas.width, canvas.height);
      const [width, height] =
        crop === 'square'
          ? [side, side]
          : [(picture.width / picture.height) * canvas.height, canvas.height];
      const left = (canvas.width - width) / 2;
      const top = (canvas.height - height) / 2;
      const context = picture.getContext('2d')!;
      context.drawImage(canvas, left, top, width, height, 0, 0, picture.width, picture.height);
      return of(picture);
    });
  }

  /** Renders the scene for the picture, and lays it in the middle where it can't be as high. */
  canvasToImageWithResize(
    picture: HTMLCanvasElement,
    viewShare = 1,
  ): Observable<HTMLCanvasElement> {
    return defer(() => {
      const { width } = picture;
      this.renderFor(picture, viewShare, (scene, height) => {
        const top = (picture.height - height) / 2;
        picture.getContext('2d')!.drawImage(scene, 0, top, width, height);
      });
      return of(picture);
    });
  }

  /**
   * Renders the scene as wide as the picture, and as it was before the browser draws the page: nobody sees it, and other
   * pictures find the canvas in its own size. Where the view takes up less than the picture's height, more of the scene
   * shows above and below, as far as the widest angle reaches.
   */
  private renderFor<T>(
    { width, height }: PictureSize,
    viewShare: number,
    read: (scene: HTMLCanvasElement, height: number) => T,
  ): T {
    const canvas = this.engineService.getCanvas();
    const { fovy } = Orvex.renderer.camera;
    const { style } = canvas.parentElement!;
    const { width: ownWidth, height: ownHeight } = style;
    const share = Math.max(viewShare, getSlope(fovy) / getSlope(WIDEST_ANGLE));
    const sceneHeight = Math.round((height * viewShare) / share);
    try {
      return this.frameService.pause(() => {
        this.localResize(width, sceneHeight, widenAngle(fovy, share));
        return read(canvas, sceneHeight);
      });
    } finally {
      Object.assign(style, { width: ownWidth, height: ownHeight });
      adoptSize(fovy);
    }
  }

  /** The size before the change. */
  localResize(
    width: number,
    height: number,
    fovy = Orvex.renderer.camera.fovy,
  ): [width: number, height: number] {
    const container = this.engineService.getCanvas().parentElement!;
    const { clientWidth, clientHeight, style } = container;
    Object.assign(style, { width: `${width}px`, height: `${height}px` });
    adoptSize(fovy);
    return [clientWidth, clientHeight];
  }

  drawRadialGradient(canvas: HTMLCanvasElement, background: GradientBackground): void {
    const { width, height } = canvas;
    const [x, y] = [width / 2, height / 2];
    const context = canvas.getContext('2d')!;
    const gradient = context.createRadialGradient(x, y, 0, x, y, Math.hypot(x, y));
    fill(context, gradient, background);
  }

  drawLinearGradient(canvas: HTMLCanvasElement, background: GradientBackground): void {
    const context = canvas.getContext('2d')!;
    fill(context, context.createLinearGradient(0, 0, 0, canvas.height), background);
  }

  /** A picture without its logo is better than none. */
  writeLogoToCanvas(
    canvas: HTMLCanvasElement,
    options: SnapshotOptions,
  ): Observable<HTMLCanvasElement> {
    return this.getLogoImage(options.copyrightImagePath).pipe(
      timeout(LONGEST_WAIT),
      map((logo) => {
        const scale = Math.max(1, (canvas.width * LOGO_SHARE) / logo.naturalWidth);
        const [width, height] = [logo.naturalWidth * scale, logo.naturalHeight * scale];
        const { xOffset, yOffset } = this.getLogoPosition(
          canvas.width,
          canvas.height,
          width,
          height,
          options,
        );
        canvas.getContext('2d')!.drawImage(logo, xOffset, yOffset, width, height);
        return canvas;
      }),
      catchError(() => of(canvas)),
    );
  }

  getLogoImage(path: string): Observable<HTMLImageElement> {
    return loadImage(path);
  }

  getLogoPosition(
    canvasWidth: number,
    canvasHeight: number,
    logoWidth: number,
    logoHeight: number,
    { copyrightPosition, copyrightOffset }: SnapshotOptions,
  ): { xOffset: number; yOffset: number } {
    const place = (side: string, space: number) => {
      if (side === 'right' || side === 'bottom') return space;
      return side === 'center' ? space / 2 : 0;
    };
    return {
      xOffset: place(copyrightPosition.x, canvasWidth - logoWidth) + copyrightOffset.x,
      yOffset: place(copyrightPosition.y, canvasHeight - logoHeight) + copyrightOffset.y,
    };
  }
}

/** The layer fills the picture's height. Enlarged afterwards, its text would be blurred. */
function getScale({ clientHeight }: HTMLElement, height: number): number {
  return clientHeight ? Math.max(height / clientHeight, 1) : 1;
}

/** Whatever the shape, the view is the one that the labels were drawn for: whoever heard of it would fit the camera to it. */
function adoptSize(fovy: number): void {
  Orvex.events.blockEvents(() => Orvex.renderer.resize());
  Object.assign(Orvex.renderer.camera, { fovy, projectionChanged: true });
  renderNow();
}

/** What has been drawn can be read until the browser takes over. */
function renderNow(): void {
  Orvex.renderer.prepareFrame();
  Orvex.renderer.forceRenderFrame();
}

/** As the page shows it: there, a colour may also sit beyond the edges, and none comes before the first. */
function fill(
  context: CanvasRenderingContext2D,
  gradient: CanvasGradient,
  { colors, colorStops }: GradientBackground,
): void {
  const [first, second] = colorStops.map((stop) => Math.min(Math.max(stop / 100, 0), 1));
  gradient.addColorStop(first, `rgba(${colors.slice(0, 4).join()})`);
  gradient.addColorStop(Math.max(first, second), `rgba(${colors.slice(4, 8).join()})`);
  context.fillStyle = gradient;
  context.fillRect(0, 0, context.canvas.width, context.canvas.height);
}
