import { getModelFrame } from '../../engine-bridge/camera/model-frame';
import { Gesture, recognizeGestures } from '../../shell/input/gestures';
import { Point } from '../../shell/input/pointer-track';

/** A brush draws as soon as it moves. Fingers that part move, though what lies between them stays. */
const STROKE_THRESHOLD = 0; // px

/** From one place on the model to another, or a dot where both are the same. As wide as it lies on the model. */
interface Mark {
  from: DOMPoint;
  to: DOMPoint;
  width: number;
  color: string;
  isErasing: boolean;
}

/** The drawing: strokes and dots of as many fingers as there are. They stay on the model, whatever the window's size. */
export class WhiteboardCanvas {
  color = '';
  lineWidth = 0; // px
  isErasing = false;
  private marks: Mark[] = [];
  private readonly context: CanvasRenderingContext2D;
  /** Where on the model each pointer was last, by the start of its stroke: the model may have moved since. */
  private readonly places = new WeakMap<Point, DOMPoint>();
  /** What was there before the strokes. Only on an enlarged page, which two fingers move and shrink. */
  private beforeStrokes: Mark[] | null = null;
  private isPinch = false;

  constructor(
    private readonly canvas: HTMLCanvasElement,
    private readonly onDrawn: (isDone: boolean) => void,
  ) {
    this.context = canvas.getContext('2d', { willReadFrequently: true })!;
  }

  /** As the window and the model are now. */
  redraw(): void {
    const { canvas, context } = this;
    Object.assign(canvas, { width: window.innerWidth, height: window.innerHeight }); // Empties it.
    context.putImageData(new ImageData(1, 1), 0, 0); // Without it, what is drawn for paper covers the model in white.
    context.setTransform(getModelFrame());
    context.lineCap = 'round';
    for (const mark of this.marks) this.drawMark(mark);
  }
  private drawMark({ from, to, width, color, isErasing }: Mark): void {
    const { context } = this;
    context.globalCompositeOperation = isErasing ? 'destination-out' : 'source-over';
    Object.assign(context, { fillStyle: color, strokeStyle: color, lineWidth: width });
    context.beginPath();
    context.moveTo(from.x, from.y);
    context.lineTo(to.x, to.y);
    context.stroke();
    context.beginPath();
    context.arc(to.x, to.y, width / 2, 0, 2 * Math.PI);
    context.fill();
  }

  /** Goes on with a pointer's stroke to a place in the window. */
  private drawTo({ x, y }: Point, start: Point): void {
    const { color, isErasing } = this;
    const frame = getModelFrame();
    const toModel = frame.inverse();
    const to = toModel.transformPoint({ x, y });
    const from = this.places.get(start) ?? toModel.transformPoint(start);
    const mark: Mark = { from, to, width: this.lineWidth * toModel.a, color, isErasing };
    this.places.set(start, to);
    this.marks.push(mark);
    this.context.setTransform(frame); // Another chapter may have another angle.
    this.drawMark(mark);
  }

  clear(): void {
    this.marks = [];
    this.beforeStrokes &&= [];
    this.redraw();
  }
  /** Slow: reads every pixel. */
  hasPaint(): boolean {
    const { width, height } = this.canvas;
    if (!this.marks.length || !width || !height) return false;
    const { data } = this.context.getImageData(0, 0, width, height);
    return new Uint32Array(data.buffer).some((pixel) => pixel !== 0);
  }

  /** Returns the function that ends this. */
  followPointers(): () => void {
    return recognizeGestures(
      this.canvas,
      {
        singletap: ({ center }) => {
          this.drawTo(center, center);
          this.onDrawn(true);
        },
        panstart: () => this.startStrokes(),
        pan: (gesture) => {
          this.extendStrokes(gesture);
          this.onDrawn(gesture.isFinal);
        },
      },
      { panThreshold: STROKE_THRESHOLD },
    );
  }

  private startStrokes(): void {
    this.beforeStrokes = visualViewport!.scale > 1 ? [...this.marks] : null;
    this.isPinch = false;
  }
  /** Browsers tell of a finger only once it has moved by several pixels: letters would lack their beginnings. */
  private extendStrokes({ pointers }: Gesture): void {
    const fingers = pointers.filter(({ type }) => type === 'touch');
    if (this.beforeStrokes && fingers.length > 1) {
      this.marks = this.beforeStrokes;
      this.beforeStrokes = null;
      this.isPinch = true;
      this.redraw();
    }
    if (this.isPinch) return;
    for (const pointer of pointers) this.drawTo(pointer, pointer.start);
  }
}
