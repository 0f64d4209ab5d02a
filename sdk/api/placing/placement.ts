import { vec3 } from 'gl-matrix';
import { getLabelKey } from '../../story/labels/label-patches';
import { StoryLabel } from '../../story/labels/story-label';
import { holdText, isShown } from './label-place';
import { findMiddle } from './label-spot';
import { ModelSight, Spot } from './model-sight';

/** What the page itself says of the place. */
export interface Wishes {
  position?: number[];
  occludable?: boolean;
  labelOffset?: [number, number];
}

/** Where the viewer has put a label, and what that depended on. */
export interface Placement {
  /** As it was then. Whatever is different now, the page or people have changed. */
  label: StoryLabel;
  wishes: Wishes;
  spot: Spot;
  /** How much others left to be seen of its structure when the spot was found, as a share. */
  seenShare?: number;
  /** Where it was before the model was cut or opened there, and where it returns. Null if it showed through then. */
  home?: Spot;
  /** The spot to which it is on its way. */
  next?: Spot;
  /**
   * Whether one still sees its spot is to be found out: now, or once one looks from where that was found, or from where one
   * saw it when something changed.
   */
  doubt?: 'now' | { seenFrom?: vec3 };
  /** How large the model was to it, or 0 if its spot is still to be found. */
  modelScale: number;
  /** What the place of its text depended on. Empty once the model, its labels or the view have become others. */
  reasons: string;
  /** Whether no line runs through a text or over a pin there, and no name seems to belong to another pin. */
  isClear: boolean;
  /** For want of room. */
  isFolded: boolean;
}

/** What pages keep of it with a view. */
export interface KeptPlacement extends Pick<
  Placement,
  'wishes' | 'spot' | 'seenShare' | 'home' | 'doubt' | 'modelScale' | 'isFolded'
> {
  labelKey: string;
}

/** Finds a new place for a label between others. Its text leaves a free one only for a much better one if it may stay. */
type Adjust = (
  latest: StoryLabel,
  placement: Placement,
  others: StoryLabel[],
  sight: ModelSight,
  mayStay: boolean,
) => [StoryLabel, Placement];

/** On no triangle of a structure. */
const NOWHERE = { barycentric: undefined, primitiveIndex: undefined, renderableIndex: undefined };

/** Neither the page nor people have put its text anywhere. */
export function isTextFree({ offset }: StoryLabel, placement: Placement | undefined): boolean {
  return !!offset && !placement?.wishes.labelOffset && offset === placement?.label.offset;
}

/** An update to another structure leaves it open. */
export const hasSpot = (latest: StoryLabel, { modelScale }: Placement): boolean =>
  !!latest.pos && !!modelScale;

/** It is found anew, as if the label had only just come. */
export function forgetSpot(placement: Placement): void {
  Object.assign(placement, { modelScale: 0, home: undefined, doubt: undefined });
}

export const isDue = (latest: StoryLabel, placement: Placement, modelScale: number): boolean =>
  !hasSpot(latest, placement) || placement.reasons !== getReasons(latest, modelScale);

const getReasons = ({ title, description }: StoryLabel, modelScale: number) =>
  JSON.stringify([title, description, modelScale]);

/** Also what the page or people have changed since the viewer placed it. */
function getWishes({ pos, occludable, offset }: StoryLabel, { label, wishes }: Placement): Wishes {
  return {
    position: pos === label.pos ? wishes.position : pos,
    occludable: occludable === label.occludable ? wishes.occludable : occludable,
    labelOffset: offset === label.offset ? wishes.labelOffset : offset,
  };
}

export function keepPlacement(
  latest: StoryLabel,
  placement: Placement,
  doubt: Placement['doubt'],
): KeptPlacement {
  const { spot, seenShare, home, modelScale, isFolded } = placement;
  const wishes = getWishes(latest, placement);
  const labelKey = getLabelKey(latest);
  return { labelKey, wishes, spot, seenShare, home, doubt, modelScale, isFolded };
}

/** The label is where it was then. Whether that is still the best place is to be found out. */
export function recallPlacement(label: StoryLabel, kept: KeptPlacement): Placement {
  return { ...kept, label, reasons: '', isClear: true };
}

/** Puts a label on what one sees of its structure, and its text beside the model. */
export function placeLabel(
  label: StoryLabel,
  wishes: Wishes,
  others: StoryLabel[],
  sight: ModelSight,
  next?: Spot,
): Placement {
  const { position, labelOffset } = wishes;
  const { objectId } = label;
  const loadedId = objectId && sight.isLoaded(objectId) ? objectId : undefined;
  // In its middle, the structure itself would hide the label.
  const spot = !position && loadedId ? (next ?? sight.findSpot(label)) : null;
  const isSeen = !!(position || spot);
  // Without a place, a label is wherever its structure will be.
  const pos = position ?? spot?.pos ?? (loadedId ? findMiddle(loadedId) : undefined);
  const way = labelOffset ? undefined : sight.findWay({ ...label, pos }, others);
  const offset = labelOffset ?? way?.offset ?? label.offset;
  // The spot on a hidden structure is found once that appears.
  const modelScale = isSeen || isShown(label) ? sight.modelScale : 0;
  // Where one has looked for its structure in vain, the label shows through.
  const occludable = wishes.occludable ?? (isSeen || !modelScale);
  return {
    label: { ...label, ...spot, pos, offset, occludable },
    wishes,
    spot,
    seenShare: spot ? sight.measureSeen(objectId!) : undefined,
    modelScale,
    reasons: getReasons(label, sight.modelScale),
    isClear: way?.isClear ?? true,
    isFolded: false,
  };
}

/** Puts it on what one sees of its structure now. What page or people have changed since it was placed stays. */
export const moveToSpot: Adjust = (latest, placement, others, sight) => {
  const { doubt, label, spot, home, next, isFolded } = placement;
  const wishes = getWishes(latest, placement);
  const isDragged = latest.offset !== label.offset;
  const draft = spot && !wishes.position ? { ...latest, ...NOWHERE } : latest;
  const placed = placeLabel(draft, wishes, others, sight, next);
  const offset = isDragged ? holdText(latest, placed.label, sight.layer) : placed.label.offset;
  return [
    { ...placed.label, offset },
    // Another structure has no home yet.
    { ...placed, doubt, isFolded, home: latest.pos && home },
  ];
};

/** Leaves its text beside the model, unless something else is there now. Where somebody has put it, it stays anyway. */
export const makeRoom: Adjust = (latest, placement, others, sight, mayStay) => {
  const { modelScale } = sight;
  const reasons = getReasons(latest, modelScale);
  const renewed = { ...placement, modelScale, reasons, isClear: true };
  if (!isTextFree(latest, placement)) return [latest, renewed];
  const [x, y] = latest.offset!;
  const resized: [number, number] = [x * (modelScale / placement.modelScale), y];
  const way = sight.findWay(latest, others, mayStay ? resized : undefined);
  if (way) renewed.isClear = way.isClear;
  const offset = way?.offset ?? resized;
  if (`${offset}` === `${latest.offset}`) return [latest, renewed];
  return [
    { ...latest, offset },
    { ...renewed, label: { ...placement.label, offset } },
  ];
};
