import { getCanvasPos } from '../../engine-bridge/camera/canvas-projection';
import { StoryLabel } from '../../story/labels/story-label';
import { isInside } from '../../view/labels/label-geometry';
import { isCutAway } from '../../view/labels/spot-on-cut';
import { isShown } from './label-place';
import { Placement } from './placement';
import { isSpotBuried, isSpotSeen, isWithin } from './label-spot';
import { ModelSight, Spot } from './model-sight';

/** What one sees of a structure is measured no more exactly than this, as a share. */
const MARGIN = 0.05;

/**
 * Where the spot of a label is covered or cut away, it goes to what one still sees of its structure, and later back. Once
 * much of what hid its structure has gone, it also leaves a spot that lay wherever that left something to be seen.
 */
export function leaveCovered(
  labels: StoryLabel[],
  find: (label: StoryLabel) => Placement,
  sight: ModelSight,
): void {
  const free = labels.filter((label) => {
    const { objectId, pos } = label;
    return objectId && pos && !find(label).wishes.position && sight.isLoaded(objectId);
  });
  const uncovered = free.filter((label) => isUncovered(label, find(label), sight));
  for (const label of free) lookAgain(label, find(label), sight, uncovered);
}

/** Whether one sees more than twice as much of its structure as when its spot was found. */
function isUncovered(label: StoryLabel, { doubt, seenShare }: Placement, sight: ModelSight) {
  if (!doubt || seenShare === undefined || !isShown(label)) return false;
  const isLooking = canTell(label, doubt, sight);
  return isLooking && sight.measureSeen(label.objectId!) > 2 * seenShare + MARGIN;
}

function lookAgain(
  label: StoryLabel,
  placement: Placement,
  sight: ModelSight,
  uncovered: StoryLabel[],
): void {
  const [objectId, pos] = [label.objectId!, label.pos!];
  const { doubt, home, spot } = placement;
  const goTo = (next: Spot, nextHome?: Spot) => {
    Object.assign(placement, { next, home: nextHome, modelScale: 0 });
  };
  const isHomeBuried = () => sight.isFaced(home!) && isSpotBuried(objectId, home!.pos!);
  if (home && !isCutAway(home.pos!) && !isHomeBuried()) return goTo(home);

  const wasHidden = !spot || home === null;
  if (!doubt || !(wasHidden || canTell(label, doubt, sight))) return;
  placement.doubt = undefined;
  if (spot && !uncovered.includes(label) && isSpotSeen(label)) return;
  const next = sight.findSpot(label, uncovered);
  const isLeavingHome = home === undefined && (!spot || (isCutAway(pos) && !isWithin(spot)));
  if (next || (spot && isShown(label))) goTo(next, isLeavingHome ? spot : home);
}

/** Behind the model or beside the view, nobody would see the spot anyway: its label waits there. */
function canTell(label: StoryLabel, doubt: NonNullable<Placement['doubt']>, sight: ModelSight) {
  if (doubt === 'now') return true;
  const { width, height } = Orvex.renderer.canvas;
  if (!isShown(label) || !isInside(...getCanvasPos(label.pos!), width, height)) return false;
  const { seenFrom } = doubt;
  return sight.isFaced(label) || (!!seenFrom && (isCutAway(label.pos!) || sight.isFrom(seenFrom)));
}
