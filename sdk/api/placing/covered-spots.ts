import { getCanvasPos } from '../../engine-bridge/camera/canvas-projection';
import { StoryLabel } from '../../story/labels/story-label';
import { isInside } from '../../view/labels/label-geometry';
import { isCutAway } from '../../view/labels/spot-on-cut';
import { isShown } from './label-place';
import { Placement } from './placement';
import { isSpotBuried, isSpotSeen, isWithin } from './label-spot';
import { ModelSight, Spot } from './model-sight';

/** Where the spot of a label is covered or cut away, it goes to what one still sees of its structure, and later back. */
export function leaveCovered(label: StoryLabel, placement: Placement, sight: ModelSight): void {
  const { objectId, pos } = label;
  const { doubt, home, spot, wishes } = placement;
  if (!objectId || !pos || wishes.position || !sight.isLoaded(objectId)) return;
  const goTo = (next: Spot, nextHome?: Spot) => {
    Object.assign(placement, { next, home: nextHome, modelScale: 0 });
  };
  const isHomeBuried = () => sight.isFaced(home!) && isSpotBuried(objectId, home!.pos!);
  if (home && !isCutAway(home.pos!) && !isHomeBuried()) return goTo(home);

  const wasHidden = !spot || home === null;
  if (!doubt || !(wasHidden || canTell(label, doubt, sight))) return;
  placement.doubt = undefined;
  if (spot && isSpotSeen(label)) return;
  const next = sight.findSpot(label);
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
