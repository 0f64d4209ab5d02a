import { isOpaque } from '../../engine-bridge/camera/measure-cover';
import type { SceneLeaf } from '../../engine-bridge/engine-types';
import { findClearPlace, getDistance } from './clear-place';
import type { Marker } from './label-follower';
import {
  BOX_SIDES,
  BoxSide,
  CONTEXT_OFFSET,
  Frame,
  getOverlap,
  getOverlapWithAim,
  getPlaceBeside,
  isInside,
  keepBoxInSight,
  Layer,
  Offset,
  Size,
} from './label-geometry';
import { findDrawnPlaces, SteadySpot } from './steady-spot';
import { TagBox, TagPlaces } from './tag-places';

/** How high it is with the Latin name, which mostly comes later. */
const WHOLE_HEIGHT = 60;
/** Once its structure is drawn this many times as large, or as small, it needs another place. */
const ZOOMED = 1.25;
/** As many places tell what the model covers. */
const PLACES_OF_MODEL = 3500;
/** Standing as near to its structure is worth as much as this share nearer to its spot. */
const WORTH_OF_WAY = 0.25;
/** Of places as near, the one in line with its spot is best: in a corner above a body, it seems to name nothing of that. */
const WORTH_OF_MIDDLE = 0.01;

/**
 * Where the card with the name of a structure stands: it is given its place when it appears or was zoomed, or it would jump
 * to and fro while the model turns. When the camera rests, it steps aside from what it hides.
 */
export class CardPlace {
  private readonly steadySpot = new SteadySpot(
    () => (this.isSettled = false),
    () => this.forget(),
  );
  /** Of its structure. It goes along with that one. */
  private side: BoxSide | null = null;
  /** To where it stands, from its place right beside the structure. */
  private shift: Offset = [0, 0];
  /** How far before the camera its spot was when it was given its place. */
  private depth = 0;
  /** Reserved then. What comes or goes later moves the lower edge alone, so that its buttons stay where they are. */
  private height = 0;
  /** From where somebody has dragged it, to where it is in sight. */
  heldBack: Offset = [0, 0];
  private canvas: Size | null = null;
  private scale = 1;
  private hasUndoBar?: boolean;
  /** False until it was seen what it hides: when it appears, and whenever the camera has come to rest. */
  private isSettled = false;

  constructor(
    private readonly tagPlaces: TagPlaces,
    private readonly ownBox: TagBox,
    /** It is about to be given another place. */
    private readonly onStepAside: () => void,
  ) {}

  get isFound(): boolean {
    return !!this.side;
  }

  /** Finds another place next time. */
  forget(): void {
    this.side = null;
  }

  /** On a canvas of another size, or drawn larger, it finds another place. */
  fitTo({ canvas, scale, hasUndoBar }: Layer): void {
    if (canvas !== this.canvas || scale !== this.scale) this.forget();
    // The bar may have kept it on what it names, or have just pushed it there.
    if (hasUndoBar !== this.hasUndoBar) this.steadySpot.settleAnew();
    this.canvas = canvas;
    this.scale = scale;
    this.hasUndoBar = hasUndoBar;
  }

  /** Pixels from the canvas's upper left corner. */
  findSpot(marker: Marker, canvas: Size): ArrayLike<number> {
    return this.steadySpot.find(marker, canvas);
  }

  /** Its left upper corner, seen from its spot. */
  findCorner(marker: Marker, spot: Offset, offset: Offset, tag: Size, layer: Layer): Offset {
    const structure = this.getStructure(layer);
    const isNew = !this.side;
    if (isNew) this.isSettled = false;
    // Where somebody has dragged it, it stays.
    const isLoose = !this.isSettled && `${offset}` === `${CONTEXT_OFFSET}`;
    const isChosenAnew = isNew || (isLoose && this.isZoomed(marker));
    if (isChosenAnew) {
      this.height = Math.max(tag.height, WHOLE_HEIGHT);
      this.depth = marker.viewPos[2];
    }
    const whole = { width: tag.width, height: this.height };
    const box = { width: tag.width, height: Math.max(tag.height, this.height) };
    const getPlace = () => {
      const [x, y] = getPlaceBeside(this.side!, spot, whole, structure);
      return keepBoxInSight([x + this.shift[0], y + this.shift[1]], box, layer);
    };
    let place = isNew ? undefined : getPlace();
    if (!this.isSettled) {
      this.isSettled = true;
      if (place) this.onStepAside();
      const named = marker.object ? findPlaces(layer, marker.object.objectId) : [];
      // What else of the model it hides never moves it later, or it would wander about while people turn that.
      if (!place || (isLoose && (isChosenAnew || !this.isClear(place, box, named, layer)))) {
        place = this.findClearPlace(spot, box, named, layer, place);
        this.goBeside(place, spot, whole, structure);
      }
    }
    const [gap, drop] = CONTEXT_OFFSET;
    const wanted: Offset = [place![0] + offset[0] - gap, place![1] + offset[1] - drop];
    const [left, top] = keepBoxInSight(wanted, box, layer);
    this.heldBack = [left - wanted[0], top - wanted[1]];
    return [left - spot[0], top - spot[1]];
  }

  private getStructure({ scale }: Layer): Frame {
    const { left, top, right, bottom } = this.steadySpot;
    return { left: left / scale, top: top / scale, right: right / scale, bottom: bottom / scale };
  }

  private isZoomed({ viewPos }: Marker): boolean {
    const zoom = this.depth / viewPos[2];
    return zoom > ZOOMED || zoom < 1 / ZOOMED;
  }

  /** From there, it goes with the side of its structure that is the nearest. */
  private goBeside([left, top]: Offset, spot: Offset, card: Size, structure: Frame): void {
    const sides = BOX_SIDES.map((side) => {
      const [x, y] = getPlaceBeside(side, spot, card, structure);
      return { side, shift: [left - x, top - y] as const };
    });
    sides.sort((one, other) => Math.hypot(...one.shift) - Math.hypot(...other.shift));
    this.side = sides[0].side;
    this.shift = sides[0].shift;
  }

  /** Whether it hides neither labels nor what it names. */
  private isClear(place: Offset, card: Size, named: Offset[], layer: Layer): boolean {
    const isBeside = (spot: Offset) => getDistance(spot, place, card) > 0;
    return !this.measureHidden(place, card, layer) && named.every(isBeside);
  }

  /** Near to where it stood `before`, if it did. */
  private findClearPlace(
    spot: Offset,
    card: Size,
    named: Offset[],
    layer: Layer,
    before?: Offset,
  ): Offset {
    const model = findPlaces(layer, undefined, PLACES_OF_MODEL, isSolid);
    const [x, y] = spot;
    const reach = CONTEXT_OFFSET[0];
    const around = { left: x - reach, top: y - reach, right: x + reach, bottom: y + reach };
    const measureAside = (place: Offset) => Math.abs(place[0] + card.width / 2 - x);
    const measureWay = (place: Offset) =>
      WORTH_OF_WAY *
      (before
        ? Math.hypot(place[0] - before[0], place[1] - before[1])
        : getDistance(spot, place, card) + WORTH_OF_MIDDLE * measureAside(place));
    // Only those who use the keyboard see the aim. To others, the names of labels would make room for nothing.
    const hasAim = !layer.paperScale && !!document.activeElement?.matches(':focus-visible');
    const measureHidden = (place: Offset) =>
      this.measureHidden(place, card, layer) +
      getOverlap(place, card, around) +
      (hasAim ? getOverlapWithAim(place, card, layer) : 0);
    return findClearPlace(card, layer, [spot, ...named], model, measureWay, measureHidden);
  }

  /** Of other labels. */
  private measureHidden(place: Offset, { width, height }: Size, { scale }: Layer): number {
    const size = { width: scale * width, height: scale * height };
    return this.tagPlaces.measureHidden([scale * place[0], scale * place[1]], size, this.ownBox);
  }
}

/** Whether nothing of the model lies behind a tag. */
export function isBesideModel([left, top]: Offset, tag: Size, layer: Layer): boolean {
  const places = findPlaces(layer, undefined, PLACES_OF_MODEL);
  return !places.some(([x, y]) => isInside(x - left, y - top, tag.width, tag.height));
}

/** All over a structure, or over the whole model. In whole pixels: browsers count much faster with them. */
function findPlaces(
  { scale }: Layer,
  objectId?: string,
  count?: number,
  isMeant?: (leaf: SceneLeaf) => boolean,
): Offset[] {
  const toLayer = (value: number) => Math.round(value / scale);
  return findDrawnPlaces(objectId, count, isMeant).map(({ 0: x, 1: y }) => [
    toLayer(x),
    toLayer(y),
  ]);
}

/** What has faded is free ground: one looks at what stands out from it. */
function isSolid({ renderables }: SceneLeaf): boolean {
  return renderables.some(isOpaque);
}
