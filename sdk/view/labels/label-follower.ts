import type { FrameFollower } from '../../shell/frames/frame.service';
import { CONTEXT_LABEL_ID } from '../../story/labels/labels.model';
import { LabelTheme, PinType, StoryLabel } from '../../story/labels/story-label';
import { Beat, NO_BEAT } from './beat';
import { CardPlace, isBesideModel } from './card-place';
import {
  getFreeHeight,
  getScaleTransform,
  getTagOffset,
  getTagTransform,
  getWireEnd,
  getWireTransform,
  isInLine,
  isInside,
  isLarge,
  isOnAudioButton,
  isOnUndoBar,
  isLow,
  keepInSight,
  Layer,
  MARGIN,
  Offset,
  PIN_RADIUS,
  Size,
} from './label-geometry';
import { LabelDisplayUpdate, LabelPositionUpdate } from './label-updates';
import { findSpotOnCut, isNothingLeft, isStructureCutAway } from './spot-on-cut';
import { TagBox, TagPlaces } from './tag-places';

export type Marker = ReturnType<typeof Orvex.scene.markers.create>;

export interface LabelElements {
  /** Moves with the marked spot. */
  container: HTMLElement;
  label: HTMLElement;
  wire: HTMLElement;
  tag: HTMLElement;
  title: HTMLElement;
}

export interface LabelSituation {
  /** Null until the canvas has a size. */
  layer: Layer | null;
  isSelected: boolean;
  /** Where its tag stands for now, instead of at its own offset. */
  offset?: Offset;
}

interface LabelListener {
  /** Not for those who asked for less motion. */
  canGlide(): boolean;
  /** Asked in every frame: telling where each label is costs more than moving it. */
  isPositionWanted(): boolean;
  onMoved(update: LabelPositionUpdate, isOnCanvas: boolean): void;
  onDisplayChanged(update: LabelDisplayUpdate): void;
}

/** Of a label in this frame. */
interface View {
  canvasPos: { x: number; y: number };
  occluded: boolean;
  inView: boolean;
  isShown: boolean;
  isPositionWanted: boolean;
  /** The tag's left upper corner, seen from its spot, before it gives way to others. */
  corner: Offset;
}

/** In ms. */
const LONGEST_BEAT = 1500;
const GLIDE = { duration: 300, easing: 'ease-in-out' };

/** Keeps a label on its spot of the model. Hot: runs for every label in every frame, past change detection. */
export class LabelFollower implements FrameFollower {
  marker: Marker | null = null;
  /** As it is drawn: drags change it before anybody stores them. */
  label: StoryLabel | null = null;
  /** The pin is being dragged, and goes with the pointer. */
  isPaused = false;
  /** Where the tag was drawn on the canvas before it was given another place. It goes there before one's eyes. */
  private glidesFrom: Offset | null = null;
  private scale = 1;
  private elements: LabelElements | null = null;
  private view: View | null = null;
  private unseenSince: number | null = null;
  /** Of the model, when its spot was last seen. What has come back since hides that for good. */
  private seenExtent = 0;
  private shown: boolean | undefined;
  /** Whether what it marks is there to be seen. Unknown while it marks nothing. */
  private objectShown: boolean | undefined;
  private lastDisplay: LabelDisplayUpdate | null = null;
  private lastPosition: LabelPositionUpdate | null = null;
  private canvas: Size | null = null;
  /** A hidden frame, where nothing has a size, gets another canvas when it is seen or printed. */
  private measuredOn: Layer | null = null;
  private tag: Size = { width: 0, height: 0 };
  /** Of a context label: on the screen, and on paper. What is laid out for a picture leaves people's own view as it is. */
  private readonly cardPlaces: readonly [onScreen: CardPlace, onPaper: CardPlace];
  private cardPlace: CardPlace;
  /** Of all others. */
  private readonly beat = new Beat();
  /** The camera flies to what the card names. Nobody sees it yet, but it can have the focus, and be read aloud. */
  private isAwaited = false;
  /** What stands along the upper edge ends there, above the tag. In a low view, that would leave no room for its text. */
  highest = MARGIN;
  private isOnAudio = false;
  private isOnUndo = false;
  private titleHeight = 0;
  /** The tag's left upper corner, seen from its spot, as it was last drawn. */
  private corner: Offset = [0, 0];
  /** Where the tag stands for now, instead of at its label's own offset. */
  private otherOffset: Offset | undefined;
  /** That corner while the tag is being dragged: at first, and now. */
  private drag: { from: Offset; to: Offset } | null = null;
  /** What the elements were last moved by. Even the same style again would cost the browser time. */
  private drawn: unknown[] = [];
  /** The tag hangs from its wire. */
  private isHanging = false;
  private drawnSpot: Offset | null = null;
  private readonly tagBox = new TagBox();

  constructor(
    private readonly tagPlaces: TagPlaces,
    private readonly getSituation: () => LabelSituation,
    private readonly listener: LabelListener,
  ) {
    const createPlace = () => new CardPlace(tagPlaces, this.tagBox, () => this.prepareGlide());
    this.cardPlaces = [createPlace(), createPlace()];
    this.cardPlace = this.cardPlaces[0];
  }

  attach(elements: LabelElements): void {
    this.elements = elements;
  }

  placeMarker({
    id,
    pos,
    dir,
    objectId,
    primitiveIndex,
    barycentric,
    renderableIndex,
    theme,
  }: StoryLabel) {
    this.removeMarker();
    this.drawn = [];
    this.measuredOn = null;
    this.marker = Orvex.scene.markers.create({
      id,
      pos,
      dir,
      objectId,
      primitiveIndex,
      barycentric,
      renderableIndex: renderableIndex ?? 0,
    } as Parameters<typeof Orvex.scene.markers.create>[0]);
    this.isAwaited = theme === LabelTheme.Context && this.marker.objectCentered;
  }

  /** Another label may have taken over the id meanwhile. Its marker stays. */
  removeMarker(): void {
    const { marker } = this;
    this.marker = null;
    this.view = null;
    this.tagPlaces.remove(this.tagBox);
    const { markers } = Orvex.scene;
    if (marker && markers.markers[marker.id] === marker) markers.delete(marker.id);
  }

  /** Also finds the place of each tag before any is drawn: they give way to one another. */
  measure(): void {
    const situation = this.getSituation();
    this.readSizes(situation);
    this.view = this.look(situation);
  }

  /** The tag has another size. */
  resize(): void {
    this.measureAnew();
    this.write();
  }

  measureAnew(): void {
    this.measuredOn = null;
    this.measure();
  }

  write(): void {
    const { view } = this;
    if (!view) return;
    const { canvasPos, inView, isShown } = view;
    this.setShown(isShown, inView);
    if (isShown) {
      this.moveTo(canvasPos.x, canvasPos.y);
      this.draw(view.corner);
    } else {
      this.glidesFrom = null;
    }
    if (view.isPositionWanted) {
      const { occluded } = view;
      this.tellPosition({ id: this.label!.id, canvasPos, occluded }, inView);
    }
  }

  /** On to a whole pixel of the screen: lines and letters stay sharp, and what moves by less costs nothing. */
  moveTo(x: number, y: number): void {
    if (!this.elements) return;
    const ratio = devicePixelRatio; // Each reading takes long.
    const left = Math.round(x * ratio) / ratio;
    const top = Math.round(y * ratio) / ratio;
    if (left === this.drawnSpot?.[0] && top === this.drawnSpot[1]) return;
    this.drawnSpot = [left, top];
    this.elements.container.style.transform = `translate(${left}px, ${top}px)`;
  }

  /** Keeps the tag under a pointer that has come so far since the press. Returns the offset that this means. */
  dragTag(x: number, y: number, isFinal: boolean): [number, number] {
    const label = this.label!;
    const isBox = label.theme === LabelTheme.Context;
    const [dx, dy] = label.offset ?? [0, 0];
    const [heldX, heldY] = this.cardPlace.heldBack;
    const from = this.drag?.from ?? (isBox ? [dx + heldX, dy + heldY] : this.corner);
    const to: [number, number] = [from[0] + x / this.scale, from[1] + y / this.scale];
    this.drag = isFinal ? null : { from, to };
    label.offset = isBox ? to : getTagOffset(to, this.tag.width);
    return label.offset;
  }

  /** The tag is about to be given another place. */
  prepareGlide(): void {
    this.glidesFrom = this.shown && this.listener.canGlide() ? this.getTagPlace() : null;
  }

  /** The last thing that is told of the label. */
  tellGone(): void {
    this.tellDisplay(false, false);
  }

  private readSizes({ layer }: LabelSituation): void {
    // Takes long.
    if (!this.elements || !layer || layer === this.measuredOn) return;
    this.measuredOn = layer;
    const { tag, title } = this.elements;
    for (const isShort of [false, true]) {
      tag.classList.toggle('label__tag--short', isShort);
      this.tag = { width: tag.offsetWidth, height: tag.offsetHeight };
      if (!isLarge(this.tag, layer)) break;
    }
    this.titleHeight = title.offsetHeight;
  }

  /** Null while there is nothing to be drawn. */
  private look({ layer, isSelected, offset }: LabelSituation): View | null {
    const { marker, elements, label } = this;
    this.otherOffset = offset;
    if (this.isPaused || !marker || !elements || !label || !layer) return null;
    const canBeOccluded = !isSelected && label.occludable === true;
    const isPositionWanted = this.listener.isPositionWanted();
    this.objectShown = marker.object?.isSeen();
    const isBox = label.theme === LabelTheme.Context;
    const isThere = (this.objectShown ?? true) && !(isBox && isStructureCutAway(marker));
    const isMeantToShow = label.shown !== false && isThere;
    const staysHidden = !isMeantToShow || (canBeOccluded && marker.occluded);
    // Of many labels most are hidden. Asking where they are takes long.
    if (staysHidden && this.shown === false && !isPositionWanted) return null;
    this.tagBox.isOpened = isSelected && label.collapseDescription;
    const { canvas, scale } = layer;
    const isSameLayer = canvas === this.canvas && scale === this.scale;
    if (!isSameLayer) this.tagPlaces.remove(this.tagBox); // The order of the tags is another one there.
    this.cardPlace = this.cardPlaces[layer.paperScale ? 1 : 0];
    this.cardPlace.fitTo(layer);
    this.canvas = canvas;
    this.scale = scale;
    const canvasPos = isBox ? this.cardPlace.findSpot(marker, canvas) : findSpotOnCut(marker);
    const x = canvasPos[0];
    const y = canvasPos[1];
    const isBehindCamera = marker.viewPos[2] > 0;
    const occluded =
      canBeOccluded && (isBehindCamera || marker.occluded || (!isBox && isNothingLeft(marker)));
    const inView = isInside(x, y, canvas.width, canvas.height);
    const isCovered = occluded && !this.hasKeyboard();
    const isShown = !this.isHidden(isCovered || !inView) && isMeantToShow;
    if (isBox && isShown && isSameLayer && this.isBesideMenu()) return null;
    const { camera } = Orvex.renderer;
    this.isAwaited &&= camera.lock || camera.changed;
    const isPlaced = isShown && !this.isAwaited;
    const corner = isPlaced ? this.findPlace([x / scale, y / scale], label, layer) : this.corner;
    if (!isPlaced) this.tagPlaces.remove(this.tagBox);
    return { canvasPos: { x, y }, occluded, inView, isShown, isPositionWanted, corner };
  }

  /** Whoever uses the keyboard would lose their place with it: what is hidden can't have the focus. */
  private hasKeyboard(): boolean {
    return !!this.shown && !!this.elements!.label.querySelector(':focus-visible');
  }

  /** An open menu stands where the card's button was when that was pressed. */
  private isBesideMenu(): boolean {
    return this.cardPlace.isFound && !!this.elements!.tag.querySelector('[aria-expanded=true]');
  }

  /** What beats may hide it again and again, or carry it over the edge of the canvas. It would blink. */
  private isHidden(unseen: boolean): boolean {
    const { extent } = Orvex.scene.markers;
    this.unseenSince = unseen ? (this.unseenSince ?? performance.now()) : null;
    if (this.unseenSince === null) {
      this.seenExtent = extent;
      return false;
    }
    const isSteady = !!this.shown && Orvex.renderer.camera.rested && extent <= this.seenExtent;
    return !isSteady || performance.now() - this.unseenSince > LONGEST_BEAT;
  }

  private findPlace(spot: Offset, label: StoryLabel, layer: Layer): Offset {
    const { tagBox } = this;
    const { scale } = layer;
    const isBox = label.theme === LabelTheme.Context;
    const beat = isBox ? NO_BEAT : this.beat.measure(this.marker!);
    const calmSpot: Offset = [spot[0] - beat[0] / scale, spot[1] - beat[1] / scale];
    const calmCorner = this.findCorner(calmSpot, label, layer);
    // The end of the canvas holds it back, but what beats towards that doesn't throw it up and down.
    const corner: Offset =
      beat === NO_BEAT ? calmCorner : [this.findCorner(spot, label, layer)[0], calmCorner[1]];
    tagBox.left = (calmSpot[0] + calmCorner[0]) * scale;
    tagBox.calmTop = (calmSpot[1] + calmCorner[1]) * scale;
    tagBox.pinX = calmSpot[0] * scale;
    tagBox.calmPinY = calmSpot[1] * scale;
    this.claim(spot, corner, layer);
    const place: Offset = [spot[0] + corner[0], spot[1] + corner[1]];
    this.isOnAudio = isBox && isOnAudioButton(place, this.tag, layer);
    this.isOnUndo = isBox && isOnUndoBar(place, this.tag, layer);
    return corner;
  }

  private findCorner(spot: Offset, label: StoryLabel, layer: Layer): Offset {
    const { theme } = label;
    const offset = this.otherOffset ?? label.offset ?? [0, 0];
    if (theme === LabelTheme.Context) {
      return this.cardPlace.findCorner(this.marker!, spot, offset, this.tag, layer);
    }
    return this.drag?.to ?? keepInSight(offset, spot, this.tag, layer);
  }

  private draw(corner: Offset): void {
    const { scale, tag, titleHeight, tagBox, isAwaited, isOnAudio, isOnUndo } = this;
    const { label, tag: tagElement, wire } = this.elements!;
    const drop = this.tagPlaces.findDrop(tagBox) / scale;
    const [left, top] = [Math.round(corner[0]), Math.round(corner[1] + drop)];
    const { width, height } = tag;
    const isBeside = this.isBesideOnPaper([left, top]);
    const drawn = [
      scale,
      left,
      top,
      width,
      height,
      titleHeight,
      isAwaited,
      isOnAudio,
      isOnUndo,
      isBeside,
    ];
    const { glidesFrom } = this;
    this.glidesFrom = null;
    if (areEqual(drawn, this.drawn)) return;
    if (scale !== this.drawn[0]) label.style.transform = getScaleTransform(scale);
    this.drawn = drawn;
    this.corner = [left, top];
    if (glidesFrom) this.glide(glidesFrom);
    tagElement.style.transform = getTagTransform(this.corner);
    tagElement.classList.toggle('label__tag--awaited', isAwaited);
    tagElement.classList.toggle('label__tag--on-audio', isOnAudio);
    tagElement.classList.toggle('label__tag--on-undo', isOnUndo);
    tagElement.classList.toggle('label__tag--beside-model', isBeside);
    const isHanging = top > 0 && isInLine(this.corner, tag);
    if (isHanging !== this.isHanging) {
      tagElement.classList.toggle('label__tag--hanging', isHanging);
      this.isHanging = isHanging;
    }
    const { theme, hideWire } = this.label!;
    const wireEnd = getWireEnd(this.corner, tag, theme, titleHeight);
    wire.style.transform = getWireTransform(wireEnd);
    tagBox.line = hideWire ? [0, 0] : [scale * wireEnd[0], scale * wireEnd[1]];
  }

  /** Whether a text needs no ground in a picture or on paper. On the screen, what lies behind it pales by itself. */
  private isBesideOnPaper([left, top]: Offset): boolean {
    const { drawnSpot, measuredOn: layer, scale, tag, titleHeight } = this;
    const isOnPaper = !!(layer?.paperScale ?? layer?.logoRoom);
    if (!isOnPaper || tag.height <= titleHeight) return false;
    const [x, y] = drawnSpot!;
    return isBesideModel([x / scale + left, y / scale + top], tag, layer!);
  }

  /** From where the tag was drawn to where it stands now. The line comes anew. */
  private glide(from: Offset): void {
    const to = this.getTagPlace();
    const [x, y] = [0, 1].map((axis) => (from[axis] - to[axis]) / this.scale);
    const { tag, wire } = this.elements!;
    tag.animate({ translate: [`${x}px ${y}px`, '0 0'] }, GLIDE);
    wire.animate({ opacity: [0, 1] }, GLIDE);
  }

  private getTagPlace(): Offset {
    const { corner, drawnSpot, scale } = this;
    return [drawnSpot![0] + scale * corner[0], drawnSpot![1] + scale * corner[1]];
  }

  private claim(spot: Offset, corner: Offset, layer: Layer): void {
    const { scale, tag, tagBox } = this;
    const { theme, pinType } = this.label!;
    const isBox = theme === LabelTheme.Context;
    const hasPin = !isBox && pinType !== PinType.None;
    tagBox.label = this.label!;
    tagBox.pinRadius = hasPin ? PIN_RADIUS * scale : 0;
    if (!tag.width) return this.tagPlaces.putPin(tagBox);
    const left = spot[0] + corner[0];
    const top = spot[1] + corner[1];
    tagBox.top = top * scale;
    tagBox.width = tag.width * scale;
    tagBox.height = tag.height * scale;
    tagBox.pinY = spot[1] * scale;
    // One presses what it holds, or has it under the pointer.
    const isHeld = isBox || !!this.drag;
    const room = isHeld ? [top, top + tag.height] : getFreeHeight([left, top], tag, layer);
    if (!isHeld) this.highest = isLow(layer) ? MARGIN : room[0];
    tagBox.highest = room[0] * scale;
    tagBox.lowest = room[1] * scale;
    if (!isHeld && isInLine(corner, tag, PIN_RADIUS)) {
      // Not on to its own pin.
      const { pinY, pinRadius } = tagBox;
      if (corner[1] > 0) tagBox.highest = pinY + pinRadius;
      else tagBox.lowest = Math.min(tagBox.lowest, pinY - pinRadius);
    }
    this.tagPlaces.put(tagBox);
  }

  private setShown(shown: boolean, inView: boolean): void {
    if (shown === this.shown) return;
    this.shown = shown;
    this.elements!.label.classList.toggle('label--shown', shown);
    this.tellDisplay(inView, shown);
  }

  private tellDisplay(inView: boolean, shown: boolean): void {
    const { label, objectShown } = this;
    if (!label || label.id === CONTEXT_LABEL_ID) return;
    const last = this.lastDisplay;
    const isSame =
      last?.id === label.id &&
      last.inView === inView &&
      last.shown === shown &&
      last.objectShown === objectShown;
    if (isSame) return;
    const update = {
      id: label.id,
      inView,
      shown,
      ...(objectShown !== undefined && { objectShown }),
    };
    this.lastDisplay = update;
    this.listener.onDisplayChanged(update);
  }

  private tellPosition(update: LabelPositionUpdate, inView: boolean): void {
    const last = this.lastPosition;
    const isSame =
      last?.id === update.id &&
      last.canvasPos.x === update.canvasPos.x &&
      last.canvasPos.y === update.canvasPos.y &&
      last.occluded === update.occluded;
    if (isSame) return;
    this.lastPosition = update;
    this.listener.onMoved(update, inView);
  }
}

function areEqual(values: unknown[], others: unknown[]): boolean {
  for (let i = 0; i < values.length; i++) if (values[i] !== others[i]) return false;
  return true;
}
