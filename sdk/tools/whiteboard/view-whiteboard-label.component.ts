import {
  afterRenderEffect,
  AfterViewInit,
  ChangeDetectionStrategy,
  ChangeDetectorRef,
  Component,
  computed,
  effect,
  ElementRef,
  inject,
  input,
  linkedSignal,
  OnInit,
  output,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { getModelFrame } from '../../engine-bridge/camera/model-frame';
import { isWithin } from '../../shell/input/key-owner';
import { Point } from '../../shell/input/pointer-track';
import { MovedText } from './arrange-texts';
import {
  Corner,
  createTextBox,
  dragCorner,
  getHandles,
  getWidest,
  growTextBox,
  keepInWindow,
  TextBox,
} from './text-box';
import { findChange, readStep, TextHistory } from './text-history';
import { readSurroundings, TextSurroundings } from './text-surroundings';
import { WhiteboardHandleDirective } from './whiteboard-handle.directive';

/** By keyboard two handles do for every place and size. */
const KEYBOARD_HANDLES: Partial<Record<Corner | 'move', string>> = {
  move: 'Move the text with the arrow keys',
  se: 'Resize the text with the arrow keys',
};

/** However small the model gets, its texts can be read. */
const SMALLEST_LETTERS = 8; // px

/** How far each press of an arrow key goes. */
const STEP = 8; // px
const STEPS: Record<string, Point> = {
  ArrowLeft: { x: -STEP, y: 0 },
  ArrowRight: { x: STEP, y: 0 },
  ArrowUp: { x: 0, y: -STEP },
  ArrowDown: { x: 0, y: STEP },
};

/** A text on the drawing, which can be moved, resized and deleted. */
@Component({
  selector: 'app-view-whiteboard-label',
  imports: [WhiteboardHandleDirective],
  template: `
    <div
      #text
      contenteditable="plaintext-only"
      spellcheck="false"
      role="textbox"
      aria-multiline="true"
      aria-label="Text on the drawing"
      class="whiteboard-label__label"
      [class.whiteboard-label__label--active]="active()"
      [attr.data-id]="id()"
      [style.--scale]="scale()"
      [style.transform]="'translate(' + box().x + 'px, ' + box().y + 'px) scale(var(--scale))'"
      [style.width.px]="box().width / scale()"
      [style.height.px]="box().height / scale()"
      [style.color]="color()"
      [style.font-size.px]="size()"
      (blur)="comeBack()"
      (keydown)="handleTextKeyDown($event)"
      (input)="handleInput($event)"
      (compositionend)="remember()"
    ></div>
    @if (active()) {
      @for (handle of handles(); track handle.name) {
        <span
          class="whiteboard-label__handle"
          [class]="'whiteboard-label__handle--' + handle.name"
          [attr.role]="handle.label && 'application'"
          [attr.tabindex]="handle.label && 0"
          [attr.aria-label]="handle.label"
          [style.left.px]="handle.x"
          [style.top.px]="handle.y"
          [appWhiteboardHandle]="handle"
          (dragged)="moveHandle(handle.name, $event)"
          (dropped)="growFrom(handle.name)"
          (keydown)="stepHandle(handle.name, $event)"
        ></span>
      }
    }
  `,
  styleUrl: './view-whiteboard-label.component.css',
  host: {
    '(document:pointerdown)': 'handlePointerDown($event)',
    '(document:focusin)': 'handleDocumentFocus($event)',
    '(document:keydown)': 'handleDocumentKeyDown($event)',
  },
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewWhiteboardLabelComponent implements OnInit, AfterViewInit {
  readonly id = input.required<string>();
  readonly initialPos = input.required<Point>();
  /** As somebody put it there. The window may get another size before it is drawn. */
  readonly initialSurroundings = input.required<TextSurroundings>();
  readonly color = input.required<string>();
  readonly size = input.required<number>();
  readonly exporting = input(false);

  /** The id, or none once it lets go. */
  readonly labelActive = output<string | undefined>();
  /** Asks to be removed. */
  readonly labelEmpty = output<string>();

  private readonly changeDetector = inject(ChangeDetectorRef);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly text = viewChild.required<ElementRef<HTMLElement>>('text');
  readonly active = signal(true);
  readonly box = signal<TextBox>({ x: 0, y: 0, width: 0, height: 0 });
  protected readonly handles = computed(() =>
    (Object.entries(getHandles(this.box())) as [Corner | 'move', Point][]).map(([name, point]) => ({
      name,
      label: KEYBOARD_HANDLES[name],
      ...point,
    })),
  );
  private readonly frame = signal(getModelFrame());
  /** How large the model was when people chose the size of the letters. */
  private readonly sizedModel = linkedSignal(() => this.size() && untracked(this.frame).a);
  /** A screen keyboard may make the window lower. Until it goes, letters don't shrink: one reads what one writes. */
  private readonly hasKeyboard = signal(false);
  /** Letters grow and shrink with the model, as their box and all that is drawn around them. */
  protected readonly scale = computed(() => this.getScale(this.frame(), this.hasKeyboard()));
  /** As people have left it, on the model as it lay then. It is drawn otherwise as long as the window has no room for that. */
  private written!: ReturnType<typeof this.readPlace>;
  private readonly history = new TextHistory();
  /** Whoever chooses a colour or moves the text with a pointer goes on writing. By keyboard, one leaves on purpose. */
  private comesBack = false;
  /** A finger would call up the screen's keyboard again. */
  private comesByItself = false;
  /** Where one was writing before a press elsewhere, which makes the browser forget it. */
  private selected: Range | undefined;
  /** The press that has made it is over. */
  private initialized = false;

  constructor() {
    effect(() => {
      if (this.exporting()) {
        this.active.set(false);
        this.labelActive.emit(undefined);
      } else if (this.element.contains(document.activeElement)) {
        untracked(() => this.activate()); // One has gone on writing.
      }
    });
    afterRenderEffect(() => {
      if (this.size() && this.sizedModel()) untracked(() => this.growToText());
    });
  }
  /** Who chooses the same size again wants it as it is in this window. */
  takeSize(): void {
    this.sizedModel.set(this.frame().a);
  }

  ngOnInit(): void {
    const surroundings = this.initialSurroundings();
    const { frame, windowWidth, windowHeight } = surroundings;
    this.frame.set(frame);
    this.box.set(createTextBox(this.initialPos(), windowWidth, windowHeight));
    this.written = this.readPlace(surroundings);
  }
  ngAfterViewInit(): void {
    setTimeout(() => {
      this.text().nativeElement.focus();
      this.initialized = true;
    });
  }

  protected handlePointerDown(event: PointerEvent): void {
    this.comesBack = true;
    this.comesByItself = event.pointerType === 'mouse';
    this.selected = this.getSelected() ?? this.selected;
    this.handleDocumentPress(event);
    this.comeBack();
  }
  private handleDocumentPress({ target }: Event): void {
    const pressed = target instanceof HTMLElement ? target : null;
    const isText = !!pressed?.classList.contains('whiteboard-label__label');
    if (isText && pressed?.dataset['id'] === this.id()) {
      this.activate();
    } else if (this.isLabelEmpty() && this.initialized) {
      this.deleteLabel();
    } else if (isText || pressed?.classList.contains('view-whiteboard__canvas')) {
      this.letGo();
    }
  }
  letGo(): void {
    this.active.set(false);
    // Fingers don't take the focus along, and a phone would keep its keyboard open.
    this.text().nativeElement.blur();
    // Safari writes where the caret is, with or without the focus.
    if (this.getSelected()) getSelection()!.removeAllRanges();
  }
  private getSelected(): Range | undefined {
    const selection = getSelection()!;
    const isHere = this.text().nativeElement.contains(selection.anchorNode);
    return isHere ? selection.getRangeAt(0).cloneRange() : undefined;
  }

  private activate(): void {
    if (this.exporting()) return;
    this.active.set(true);
    this.labelActive.emit(this.id());
  }

  /** Going on by keyboard is like pressing there. */
  protected handleDocumentFocus(event: Event): void {
    const isInside = this.element.contains(event.target as Node);
    if (!isInside || !this.active()) this.handleDocumentPress(event);
    this.comeBack();
  }

  /** Nobody else hears what is typed here. */
  protected handleTextKeyDown(event: KeyboardEvent): void {
    event.stopPropagation();
    if (event.key === 'Tab') this.comesBack = false;
    if (this.isLabelEmpty() && event.key === 'Backspace') this.deleteLabel();
    const step = readStep(event);
    if (!step) return;
    event.preventDefault();
    this.showText(this.history.step(step));
  }
  protected handleInput(event: Event): void {
    this.growToText();
    if (!(event as InputEvent).isComposing) this.remember();
  }
  protected remember(): void {
    this.history.add(this.text().nativeElement.innerText);
  }
  /** With the caret where it has changed. */
  private showText(text: string | undefined): void {
    if (text === undefined) return;
    const { nativeElement } = this.text();
    const { end } = findChange(nativeElement.innerText, text);
    nativeElement.textContent = text;
    getSelection()!.collapse(nativeElement.firstChild ?? nativeElement, end);
    this.growToText();
  }

  /** Once the press is over, and the menu that it may have opened. */
  protected comeBack(): void {
    setTimeout(() => {
      if (!this.active() || !this.comesBack || !this.comesByItself) return;
      const isChoosing = document.querySelector('[aria-haspopup][aria-expanded=true]');
      if (!isChoosing && !document.activeElement?.matches('[role=textbox]')) this.writeOn();
    });
  }
  private writeOn(): void {
    this.text().nativeElement.focus();
    if (!this.selected) return;
    getSelection()!.removeAllRanges();
    getSelection()!.addRange(this.selected);
  }

  protected handleDocumentKeyDown(event: KeyboardEvent): void {
    const { key } = event;
    if (key === 'Tab') this.comesBack = false;
    if (!this.active() || !this.element.getClientRects().length) return;
    if (key === 'Backspace' && isWithin(event, '.whiteboard-label__handle')) this.deleteLabel();
    // A menu that was opened by a pointer doesn't keep what is typed.
    else if (this.comesBack && (key === 'Backspace' || key.length === 1)) {
      this.writeOn();
      this.handleTextKeyDown(event);
    }
  }

  protected moveHandle(handle: Corner | 'move', to: Point): void {
    this.box.update((box) => {
      if (handle !== 'move') return dragCorner(box, handle, to);
      const { move } = getHandles(box);
      return { ...box, x: box.x + to.x - move.x, y: box.y + to.y - move.y };
    });
    this.keepPlace();
  }

  /** Where the box has become too small for its text, the opposite corner stays. */
  protected growFrom(handle: Corner | 'move'): void {
    const small = this.box();
    this.growToText();
    const box = this.box();
    if (box === small) return;
    const corner = {
      x: /nw|sw/.test(handle) ? small.x + small.width - box.width : box.x,
      y: /nw|ne/.test(handle) ? small.y + small.height - box.height : box.y,
    };
    this.box.set(keepInWindow({ ...box, ...corner }, window.innerWidth, window.innerHeight));
    this.keepPlace();
  }

  private keepPlace(): void {
    this.written = this.readPlace(readSurroundings());
  }
  private readPlace(surroundings: TextSurroundings) {
    return { box: this.box(), hasKeyboard: this.hasKeyboard(), ...surroundings };
  }
  private getScale({ a: model }: DOMMatrix, hasKeyboard: boolean): number {
    const smallest = hasKeyboard ? this.size() : SMALLEST_LETTERS;
    return Math.max(model / this.sizedModel(), smallest / this.size());
  }
  /** Since it was written. */
  private getGrowth(): number {
    const { frame, hasKeyboard } = this.written;
    return this.scale() / this.getScale(frame, hasKeyboard);
  }
  /** Into a window of another size, and back to its own size where there is room for it. */
  moveWithModel(): MovedText {
    const { written } = this;
    const { box, frame } = written;
    this.frame.set(getModelFrame());
    const isWriting = document.activeElement === this.text().nativeElement;
    this.hasKeyboard.set(isWriting && matchMedia('(pointer: coarse)').matches);
    if (`${frame}` === `${this.frame()}`) {
      this.box.set(box);
      return { from: box, to: box };
    }
    const { x, y } = this.frame().multiply(frame.inverse()).transformPoint(box);
    const growth = this.getGrowth();
    this.fit({ x, y, width: box.width * growth, height: box.height * growth });
    this.written = written;
    const { width, height } = this.box();
    const from = { x: (box.x / box.width) * width, y: (box.y / box.height) * height };
    return { from, to: { x, y, width, height } };
  }
  /** Into the window, and around its text. */
  private fit(box: TextBox): void {
    this.box.set(keepInWindow(box, window.innerWidth, window.innerHeight));
    this.changeDetector.detectChanges();
    this.growToText();
  }

  protected stepHandle(handle: Corner | 'move', event: KeyboardEvent): void {
    const step = STEPS[event.key];
    if (!step) return;
    event.preventDefault();
    const { x, y } = getHandles(this.box())[handle];
    this.moveHandle(handle, { x: x + step.x, y: y + step.y });
    const box = this.box();
    this.fit({ ...box, width: Math.min(box.width, getWidest(window.innerWidth)) });
    this.keepPlace();
  }

  protected growToText(): void {
    const scale = this.scale();
    const height = this.text().nativeElement.scrollHeight * scale;
    const text = { wordWidth: this.measureWord() * scale, height };
    const box = this.box();
    if (text.wordWidth <= box.width && text.height <= box.height) return;
    const grown = growTextBox(box, text, window.innerWidth, window.innerHeight);
    this.box.set(grown);
    const { box: from, windowWidth, windowHeight } = this.written;
    const growth = this.getGrowth();
    const size = { width: grown.width / growth, height: grown.height / growth };
    const { x, y } = keepInWindow({ ...from, ...size }, windowWidth, windowHeight);
    this.written = { ...this.written, box: { x, y, ...size } };
    if (grown.width === box.width) return;
    this.changeDetector.detectChanges();
    this.growToText(); // Its lines are others now.
  }
  /** How wide the box has to be for its longest word, before it is scaled. */
  private measureWord(): number {
    const { nativeElement } = this.text();
    const { width } = nativeElement.style;
    nativeElement.style.width = 'min-content';
    const wordWidth = Math.ceil(parseFloat(getComputedStyle(nativeElement).width));
    nativeElement.style.width = width;
    return wordWidth;
  }
  private isLabelEmpty(): boolean {
    return /^\n?$/.test(this.text().nativeElement.innerText);
  }
  private deleteLabel(): void {
    this.labelEmpty.emit(this.id());
  }
}
