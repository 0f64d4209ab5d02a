import { getModelFrame, scaleModel } from '../../engine-bridge/camera/model-frame';
import { Gesture, recognizeGestures, TAP_DISTANCE } from '../../shell/input/gestures';
import { Point } from '../../shell/input/pointer-track';

/** A brush draws as soon as it moves. Fingers that part move, though what lies between them stays. */
const STROKE_THRESHOLD = 0; // px

/** On each side. */
const EDGE = 1; // px

/** From one place on the model to another, or a dot where both are the same. As wide as it lies on the model. */
interface Mark {
  from: DOMPoint;
  to: DOMPoint;
  width: number;
  color: string;
  /** What could be read on the ground where it was drawn. */
  inkForGround: string;
  isErasing: boolean;
}

/** The colour that sets off what was drawn on a ground of another shade: this one may hide it. */
export function findEdge(
  { color, inkForGround }: Pick<Mark, 'color' | 'inkForGround'>,
  inkForThis: string,
): string | null {
  return inkForGround === inkForThis || color === inkForThis ? null : inkForThis;
}

/** From the middle of the model to the edges of the window, as places on the model are counted. */
function getSight({ a: scale, e: x, f: y }: DOMMatrix): number[] {
  return [x, y, window.innerWidth - x, window.innerHeight - y].map((way) => way / scale);
}

/** The drawing: strokes and dots of as many fingers as there are. They stay on the model, whatever the window's size. */
export class WhiteboardCanvas {
  color = '';
  /** What can be read on the ground under the drawing. */
  inkForGround = '';
  lineWidth = 0; // px
  isErasing = false;
  /** When a press last closed a menu. If it doesn't move, it was meant for no more. */
  closingPress = 0;
  private marks: Mark[] = [];
  /** Whoever rubs out a line rubs out its edge. */
  private hasEdges = false;
  /** Those that are still being drawn. */
  private strokes: Mark[] = [];
  /** Where the model was last. */
  private frame = new DOMMatrix();
  /** How far one has to see around the middle of the model: left, up, right, down. */
  private reach: number[] = [];
  private readonly context: CanvasRenderingContext2D;
  /** Where each pointer was last, by the start of its stroke. */
  private readonly places = new WeakMap<Point, Point>();
  /** What was there before the strokes. Only on an enlarged page, which two fingers move and shrink. */
  private beforeStrokes: Mark[] | null = null;
  private isPinch = false;

  constructor(
    private readonly canvas: HTMLCanvasElement,
    private readonly onDrawn: (isDone: boolean) => void,
  ) {
    this.context = canvas.getContext('2d', { willReadFrequently: true })!;
  }

  /** What is drawn stays in view as far as the camera can show it, and so does the middle, which it is about. */
  keepInView(hasDrawing: boolean): void {
    const sight = getSight(getModelFrame());
    if (!hasDrawing) {
      this.reach = sight.fill(Math.min(...sight));
      return;
    }
    const scale = Math.min(...sight.map((way, side) => way / this.reach[side]));
    if (scale > 0 && scale < 1) scaleModel(scale);
  }
  /** As the window and the model are now. */
  redraw(): void {
    const { canvas, context } = this;
    this.holdStrokes();
    Object.assign(canvas, { width: window.innerWidth, height: window.innerHeight }); // Empties it.
    context.putImageData(new ImageData(1, 1), 0, 0); // Without it, what is drawn for paper covers the model in white.
    context.setTransform(this.frame);
    context.lineCap = 'round';
    this.hasEdges = this.marks.some((mark) => findEdge(mark, this.inkForGround));
    for (const mark of this.marks) this.drawMark(mark);
  }
  /**
   * What is being drawn stays under the hand while the model moves aside. When a phone is turned, the hand is elsewhere, and
   * the strokes are done.
   */
  private holdStrokes(): void {
    const { width, height } = this.canvas;
    if (width !== window.innerWidth || height !== window.innerHeight) this.strokes = [];
    const frame = getModelFrame();
    if (`${frame}` === `${this.frame}`) return;
    const move = frame.inverse().multiply(this.frame);
    for (const mark of this.strokes) {
      mark.from = move.transformPoint(mark.from);
      mark.to = move.transformPoint(mark.to);
      mark.width *= move.a;
    }
    this.frame = frame;
  }
  private drawMark(mark: Mark): void {
    const { width, color, isErasing } = mark;
    const widened = width + (2 * EDGE) / this.frame.a;
    if (isErasing) {
      return this.paint(mark, color, this.hasEdges ? widened : width, 'destination-out');
    }
    this.paint(mark, color, width, 'source-over');
    const edge = findEdge(mark, this.inkForGround);
    if (edge) this.paint(mark, edge, widened, 'destination-over');
  }
  private paint(
    { from, to }: Mark,
    color: string,
    width: number,
    globalCompositeOperation: GlobalCompositeOperation,
  ): void {
    const { context } = this;
    context.globalCompositeOperation = globalCompositeOperation;
    Object.assign(context, { fillStyle: color, strokeStyle: color, lineWidth: width });
    context.beginPath();
    context.moveTo(from.x, from.y);
    context.lineTo(to.x, to.y);
    context.stroke();
    context.beginPath();
    context.arc(to.x, to.y, width / 2, 0, 2 * Math.PI);
    context.fill();
  }

  /** Between places in the window. */
  private drawLine(from: Point, to: Point): Mark {
    const { color, inkForGround, isErasing } = this;
    this.holdStrokes();
    const toModel = this.frame.inverse();
    const mark: Mark = {
      from: toModel.transformPoint(from),
      to: toModel.transformPoint(to),
      width: this.lineWidth * toModel.a,
      color,
      inkForGround,
      isErasing,
    };
    this.marks.push(mark);
    this.extendReach(mark);
    this.context.setTransform(this.frame);
    this.drawMark(mark);
    return mark;
  }

  /** As far as the window: hands may go on beyond. */
  private extendReach({ to: { x, y }, width }: Mark): void {
    const sight = getSight(this.frame);
    const ways = [-x, -y, x, y].map((way, side) => Math.min(way + width / 2, sight[side]));
    this.reach = this.reach.map((way, side) => Math.max(way, ways[side]));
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
    this.strokes = [];
    return recognizeGestures(
      this.canvas,
      {
        singletap: ({ center, pointers: [{ since }] }) => {
          if (since === this.closingPress) return;
          this.drawLine(center, center);
          this.onDrawn(true);
        },
        panstart: () => this.startStrokes(),
        pan: (gesture) => {
          this.extendStrokes(gesture);
          if (gesture.isFinal) this.strokes = [];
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
    for (const { start, since, way, x, y } of pointers) {
      if (since === this.closingPress && way < TAP_DISTANCE) continue; // Hands tremble.
      const mark = this.drawLine(this.places.get(start) ?? start, { x, y });
      this.strokes.push(mark);
      this.places.set(start, { x, y });
    }
  }
}
