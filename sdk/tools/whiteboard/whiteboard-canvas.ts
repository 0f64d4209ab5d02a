import { Gesture, recognizeGestures } from '../../shell/input/gestures';
import { Point } from '../../shell/input/pointer-track';

/** A brush draws as soon as it moves. Fingers that part move, though what lies between them stays. */
const STROKE_THRESHOLD = 0; // px

/**
 * The drawing: strokes and dots of as many fingers as there are, one pixel for each of the window's. It hangs on the
 * middle of the window, as the model does, and so stays on it when a phone is turned.
 */
export class WhiteboardCanvas {
  lineWidth = 0;
  /** Of the drawing, in the window. */
  private corner: Point = { x: 0, y: 0 };
  private readonly context: CanvasRenderingContext2D;
  /** Where each pointer was last. */
  private readonly places = new Map<number, Point>();
  /** What was there before the strokes. Only on an enlarged page, which two fingers move and shrink. */
  private beforeStrokes: ImageData | null = null;
  private isPinch = false;

  constructor(
    private readonly canvas: HTMLCanvasElement,
    private readonly onDrawn: () => void,
  ) {
    this.context = canvas.getContext('2d', { willReadFrequently: true })!;
  }

  /** Keeps the drawing, also what a turned window doesn't show any more. */
  fitInto(width: number, height: number): void {
    const { canvas } = this;
    if (width > canvas.width || height > canvas.height) {
      this.growTo(Math.max(width, canvas.width), Math.max(height, canvas.height));
    }
    const [x, y] = [getMargin(canvas.width, width), getMargin(canvas.height, height)];
    this.corner = { x, y };
    this.context.setTransform(1, 0, 0, 1, -x, -y);
    Object.assign(canvas.style, { left: `${x}px`, top: `${y}px` });
  }
  /** A canvas of another size forgets the drawing, and how it was drawn. */
  private growTo(width: number, height: number): void {
    const { canvas, context } = this;
    const { strokeStyle, globalCompositeOperation } = context;
    const [x, y] = [getMargin(canvas.width, width), getMargin(canvas.height, height)];
    const drawing = this.hasPaint() && context.getImageData(0, 0, canvas.width, canvas.height);
    Object.assign(canvas, { width, height });
    if (drawing) context.putImageData(drawing, x, y);
    context.lineCap = 'round';
    this.setBrushColor(strokeStyle as string);
    this.setLineWidth(this.lineWidth);
    context.globalCompositeOperation = globalCompositeOperation;
  }
  setBrushColor(color: string): void {
    this.context.fillStyle = color;
    this.context.strokeStyle = color;
  }
  setLineWidth(width: number): void {
    this.lineWidth = width;
    this.context.lineWidth = width;
  }
  setErasing(isErasing: boolean): void {
    this.context.globalCompositeOperation = isErasing ? 'destination-out' : 'source-over';
  }

  drawPoint(x: number, y: number): void {
    this.context.beginPath();
    this.context.arc(x, y, this.lineWidth / 2, 0, 2 * Math.PI);
    this.context.fill();
  }
  drawLine(x1: number, y1: number, x2: number, y2: number): void {
    this.context.beginPath();
    this.context.moveTo(x1, y1);
    this.context.lineTo(x2, y2);
    this.context.stroke();
  }

  clear(): void {
    const { x, y } = this.corner;
    this.context.clearRect(x, y, this.canvas.width, this.canvas.height);
  }
  /** Slow: reads every pixel. */
  hasPaint(): boolean {
    const { width, height } = this.canvas;
    if (!width || !height) return false;
    const { data } = this.context.getImageData(0, 0, width, height);
    return new Uint32Array(data.buffer).some((pixel) => pixel !== 0);
  }

  /** Returns the function that ends this. */
  followPointers(): () => void {
    return recognizeGestures(
      this.canvas,
      {
        singletap: ({ pointers }) => {
          for (const { x, y } of pointers) this.drawPoint(x, y);
          this.onDrawn();
        },
        panstart: () => this.startStrokes(),
        pan: (gesture) => this.extendStrokes(gesture),
        panend: () => {
          this.places.clear();
          this.onDrawn();
        },
      },
      { panThreshold: STROKE_THRESHOLD },
    );
  }

  private startStrokes(): void {
    const { width, height } = this.canvas;
    const isEnlarged = visualViewport!.scale > 1;
    this.beforeStrokes = isEnlarged ? this.context.getImageData(0, 0, width, height) : null;
    this.isPinch = false;
  }
  /** Browsers tell of a finger only once it has moved by several pixels: letters would lack their beginnings. */
  private extendStrokes({ pointers }: Gesture): void {
    if (this.beforeStrokes && (this.isPinch ||= pointers.length > 1)) {
      return this.context.putImageData(this.beforeStrokes, 0, 0);
    }
    for (const { id, start, x, y } of pointers) {
      const last = this.places.get(id) ?? start;
      this.drawLine(last.x, last.y, x, y);
      this.drawPoint(x, y);
      this.places.set(id, { x, y });
    }
  }
}

/** Beside what lies in the middle, in whole pixels. Negative, where it is the larger one. */
const getMargin = (size: number, room: number) => Math.floor((room - size) / 2);
