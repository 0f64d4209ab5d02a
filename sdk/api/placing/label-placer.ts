import { effect, inject, InjectionToken, untracked } from '@angular/core';
import { Store } from '@ngxs/store';
import { getXrayModeEnabled } from '../../engine-bridge/engine/engine.selectors';
import { RestoreNodes } from '../../engine-bridge/nodes/engine-nodes.actions';
import { getLabelKey } from '../../story/labels/label-patches';
import { AddLabel, RemoveLabel, SetLabel } from '../../story/labels/labels.actions';
import { getChapterLabels, getLabels } from '../../story/labels/labels.selectors';
import { StoryLabel } from '../../story/labels/story-label';
import { TagPlaces } from '../../view/labels/tag-places';
import { leaveCovered } from './covered-spots';
import { canTellAll, couldTellAll, isShown, sortFromEdges } from './label-place';
import {
  forgetSpot,
  hasSpot,
  isDue,
  isTextFree,
  keepPlacement,
  KeptPlacement,
  makeRoom,
  moveToSpot,
  placeLabel,
  Placement,
  recallPlacement,
  Wishes,
} from './placement';
import { createOutlook, getViewDirection, ModelSight } from './model-sight';
import { placeOnPaper } from './paper-places';
import { bindPlacer } from './placing-occasions';

/** One way to share the room beside the model. All by the keys of labels. */
interface Arrangement {
  /** Whose texts have no room. One sees them after a press on their names. */
  folded: Set<string>;
  /** All of the chapter, as one would see them. */
  labels: Map<string, StoryLabel>;
  placements: Map<string, Placement>;
}

/**
 * Keeps a page's labels on what one sees of their structures, and their texts beside the model. `placement.ts` says where a
 * single one goes, and `placing-occasions.ts` when.
 */
export function createLabelPlacer() {
  const store = inject(Store);
  const tagPlaces = inject(TagPlaces);
  const { paperScale, paperPlaces, pictureRoom } = tagPlaces;
  const { getLayer, getModelScale, lookAhead } = createOutlook();

  // As they have been arranged last. Labels of the story have no placements.
  let placements: Arrangement['placements'] = new Map();
  let folded: Arrangement['folded'] = new Set();

  const getAll = () => store.selectSnapshot(getChapterLabels);
  const find = (label: StoryLabel) => placements.get(getLabelKey(label));
  /** Where its pin will be. */
  const getNextPos = (label: StoryLabel) => find(label)!.next?.pos ?? label.pos;
  const getOwn = () => getAll().filter(find);
  const isFree = (label: StoryLabel) => isTextFree(label, find(label));
  tagPlaces.mayFold = (label) => !!find(label);

  /** What the page itself has folded stays so. */
  const isFoldable = (label: StoryLabel): boolean =>
    !!label.description && find(label)?.isFolded === label.collapseDescription;
  const foldTexts = (labels: StoryLabel[], keys: Set<string>): StoryLabel[] =>
    labels.map((label) => {
      const collapseDescription = keys.has(getLabelKey(label));
      const isSame = collapseDescription === label.collapseDescription;
      return isSame || !isFoldable(label) ? label : { ...label, collapseDescription };
    });

  /** With these texts folded, finds new places for all labels whose surroundings have changed. */
  const arrange = (texts: StoryLabel[], sight: ModelSight): Arrangement => {
    const keys = new Set(texts.map(getLabelKey));
    const mayStay = keys.size === folded.size && [...keys].every((key) => folded.has(key));
    const all = foldTexts(getAll(), keys);
    const due = all
      .filter(find)
      .filter((label) => !mayStay || isDue(label, find(label)!, sight.modelScale));
    // Texts give way to those whose places are known.
    const known = all.filter((label) => !due.includes(label) || !isFree(label));
    const labels = new Map(known.map((label) => [getLabelKey(label), label]));
    const arrangement = { folded: keys, labels, placements: new Map(placements) };
    for (const latest of sortFromEdges(due, getNextPos)) {
      // No line should run over the pins of those whose texts come later.
      const later = due.filter((label) => label !== latest && !labels.has(getLabelKey(label)));
      const others = [
        ...labels.values(),
        ...later.map((label) => leavePin(label, getNextPos(label))),
      ];
      const placement = find(latest)!;
      const adjust = hasSpot(latest, placement) ? makeRoom : moveToSpot;
      const [label, next] = adjust(latest, placement, others, sight, mayStay);
      labels.set(getLabelKey(label), label);
      arrangement.placements.set(getLabelKey(label), next);
    }
    return arrangement;
  };
  /** Folds texts until all that are open can be read. */
  const arrangeReadably = (sight: ModelSight): Arrangement => {
    const texts = getAll().filter(isFoldable);
    const arrangeWithout = (closed: StoryLabel[]): Arrangement => {
      const arrangement = arrange(closed, sight);
      // Lines would run through them, or they lie on lines.
      const crossed = texts.filter((text) => {
        const { isClear } = arrangement.placements.get(getLabelKey(text))!;
        return !isClear && isShown(text) && !closed.includes(text);
      });
      if (crossed.length) return arrangeWithout([...closed, ...crossed]);
      const shown = [...arrangement.labels.values()].filter(isShown);
      const isReadable = closed.length === texts.length || canTellAll(shown, sight.layer);
      return isReadable ? arrangement : arrange(texts, sight);
    };
    const open = foldTexts(getAll(), new Set()).filter(isShown);
    return arrangeWithout(couldTellAll(open, sight.layer) ? [] : texts);
  };
  /** Does nothing as long as nothing has changed that places depended on, or one can't see the model. */
  const placeAgain = () => {
    const own = getOwn();
    const modelScale = own.length && getModelScale();
    if (!modelScale || !own.some((label) => isDue(label, find(label)!, modelScale))) return;
    const sight = lookAhead();
    leaveCovered(own, (label) => find(label)!, sight);
    const arrangement = arrangeReadably(sight);
    ({ folded, placements } = arrangement);
    for (const latest of own) {
      const label = arrangement.labels.get(getLabelKey(latest))!;
      if (isFoldable(latest)) find(latest)!.isFolded = label.collapseDescription;
      if (label !== latest) store.dispatch(new SetLabel(label, false));
    }
    // Their places have been chosen for that order.
    tagPlaces.orderAnew();
  };

  const forgetReasons = () => {
    for (const placement of placements.values()) placement.reasons = '';
  };
  bindPlacer({
    placeAgain,
    forgetReasons,
    doubtSpots() {
      for (const placement of placements.values()) placement.doubt ??= {};
      for (const label of getOwn()) {
        const { doubt } = find(label)!;
        if (isSeen(label) && doubt && doubt !== 'now') doubt.seenFrom = getViewDirection();
      }
    },
    uncover(action) {
      for (const label of getOwn()) {
        const placement = find(label)!;
        if (action instanceof RestoreNodes) forgetSpot(placement);
        else if (label.objectId === action.objectId) placement.doubt = 'now';
      }
      forgetReasons();
      placeAgain();
    },
  });

  const findPaperPlaces = (paperScale: number) => {
    const { getOutline } = lookAhead();
    const labels = getAll().filter(isShown);
    return placeOnPaper(
      folded.size ? [foldTexts(labels, new Set()), labels] : [labels],
      [isFree, (label) => isFree(label) || !find(label)],
      getOutline(),
      (isCrowded) => getLayer({ paperScale, isCrowded, ...pictureRoom() }),
    );
  };
  effect(() => {
    const scale = paperScale();
    paperPlaces.set(
      untracked(() => (scale && placements.size ? findPaperPlaces(scale) : undefined)),
    );
  });

  return {
    /** Whether it is one of the page's, in whichever chapter. */
    owns: (label: StoryLabel): boolean => !!find(label),
    add(draft: StoryLabel, wishes: Wishes): StoryLabel {
      const sight = lookAhead();
      const others = getAll();
      const placement = placeLabel(draft, wishes, others, sight);
      const { label, isClear } = placement;
      // Where others are folded, it stays so until all have been placed again.
      const isAnyFolded = others.some((one) => folded.has(getLabelKey(one)));
      const shown = [...others, label].filter(isShown);
      const hasRoom = !isAnyFolded && isClear && canTellAll(shown, sight.layer);
      if (!hasRoom) folded.add(getLabelKey(label));
      placement.isFolded = label.collapseDescription = !hasRoom && !!label.description;
      placements.set(getLabelKey(label), placement);
      store.dispatch(new AddLabel(label, false));
      return label;
    },
    remove(label: StoryLabel): void {
      placements.delete(getLabelKey(label));
      folded.delete(getLabelKey(label));
      store.dispatch(new RemoveLabel(label, false));
    },
    /** Also where the viewer has folded it already. */
    keepFolded(label: StoryLabel): void {
      const placement = find(label);
      if (placement) placement.isFolded = false;
    },
    /** Where the page has put a text, it stays so far from its pin. */
    keepOffset(label: StoryLabel, labelOffset?: [number, number]): void {
      const placement = find(label);
      if (!placement) return;
      placement.wishes = { ...placement.wishes, labelOffset };
      placement.label = { ...placement.label, offset: labelOffset };
    },
    placeAgain,
    /** Of labels in all chapters. */
    capture(): KeptPlacement[] {
      // The model comes back whole and solid, and may hide what one sees of it now.
      const { length } = Orvex.renderer.clip.getActiveClips();
      const isOpen = !!length || store.selectSnapshot(getXrayModeEnabled);
      const findDoubt = (label: StoryLabel) => (isSeen(label) ? 'now' : {});
      return store
        .selectSnapshot(getLabels)
        .filter(find)
        .map((label) => keepPlacement(label, find(label)!, isOpen ? findDoubt(label) : undefined));
    },
    /** Once the labels themselves are back. */
    restore(keptPlacements: KeptPlacement[]): void {
      const kept = new Map(keptPlacements.map((placement) => [placement.labelKey, placement]));
      for (const label of store.selectSnapshot(getLabels)) {
        const placement = kept.get(getLabelKey(label));
        if (placement) placements.set(placement.labelKey, recallPlacement(label, placement));
      }
      folded = new Set([...kept.keys()].filter((key) => kept.get(key)!.isFolded));
    },
  };
}

/** As drawn last. */
function isSeen(label: StoryLabel): boolean {
  return isShown(label) && Orvex.scene.markers.markers[label.id]?.occluded === false;
}

function leavePin(label: StoryLabel, pos?: number[]): StoryLabel {
  return { ...label, pos, title: '', description: '', offset: [0, 0] };
}

/** The one that all procedures share. */
export const LABEL_PLACER = new InjectionToken('LABEL_PLACER', {
  providedIn: 'root',
  factory: createLabelPlacer,
});
