import { effect, inject, untracked } from '@angular/core';
import { Actions, ofActionDispatched, ofActionSuccessful, Store } from '@ngxs/store';
import { debounceTime, filter, map, merge, switchMap, take, tap } from 'rxjs';
import { CameraService } from '../../engine-bridge/camera/camera.service';
import { getModelFrame } from '../../engine-bridge/camera/model-frame';
import { EngineEvent } from '../../engine-bridge/engine-event';
import { EngineService } from '../../engine-bridge/engine.service';
import { FlyToObject } from '../../engine-bridge/engine/engine.actions';
import { getEnginePosition } from '../../engine-bridge/engine/engine.selectors';
import { RestoreNodes } from '../../engine-bridge/nodes/engine-nodes.actions';
import {
  getSelectedChapter,
  getSelectedChapterId,
} from '../../story/chapters/story-chapters.selectors';
import { getLabelKey } from '../../story/labels/label-patches';
import * as LabelActions from '../../story/labels/labels.actions';
import { getChapterLabels, getLabelScale } from '../../story/labels/labels.selectors';
import { StoryLabel } from '../../story/labels/story-label';
import { createLayer, Surroundings } from '../../view/labels/label-geometry';
import { TagPlaces } from '../../view/labels/tag-places';
import { canTellAll, couldTellAll, findWayBeside, sortFromEdges } from './label-place';
import { findMiddle, findVisibleSpot, isSpotSeen } from './label-spot';
import { placeOnPaper } from './paper-places';

/** Who enlarges a frame goes on for a while. */
const REST = 100; // ms
/** Who turns the model may hold it still for a moment. */
const PAUSE = 300; // ms

/** What the page itself says of the place. */
interface Wishes {
  position?: number[];
  occludable?: boolean;
  labelOffset?: [number, number];
}

/** A label as the viewer has placed it, and how large the model was to it then. */
interface Placement {
  label: StoryLabel;
  wishes: Wishes;
  modelScale: number;
  /** What else the place of its text depended on. */
  reasons: string;
  /** For want of room. */
  isFolded: boolean;
}

/** Keeps a page's labels on what one sees of their structures, and their texts beside the model. */
export function createLabelPlacer() {
  const store = inject(Store);
  const actions = inject(Actions);
  const cameraService = inject(CameraService);
  const engineService = inject(EngineService);
  const { paperScale, offsetsOnPaper } = inject(TagPlaces);
  const getAll = () => store.selectSnapshot(getChapterLabels);
  const getLayer = (surroundings?: Surroundings) =>
    createLayer(Orvex.renderer.canvas, store.selectSnapshot(getLabelScale), surroundings);

  /** By the keys of their labels. */
  const placements = new Map<string, Placement>();
  /** 0 as long as one can't see the model. */
  const getModelScale = (): number => {
    const { width, height } = Orvex.renderer.canvas;
    const isThere = store.selectSnapshot(getSelectedChapter)?.readyState.model;
    return isThere && width && height ? getModelFrame().a / getLayer().scale : 0;
  };

  /** How often structures or labels have appeared, or the view has become another one. */
  let changes = 0;
  const getReasons = ({ title, description }: StoryLabel) =>
    JSON.stringify([changes, title, description]);

  /** What the page itself has folded stays so. */
  const isFoldable = (label: StoryLabel): boolean =>
    !!label.description &&
    placements.get(getLabelKey(label))?.isFolded === label.collapseDescription;
  const setFolded = (labels: StoryLabel[], collapseDescription: boolean) =>
    labels.map((label) => (isFoldable(label) ? { ...label, collapseDescription } : label));
  const getShown = () => getAll().filter((label) => label.shown !== false);
  /** Where not all texts have room, one sees them after a press on their names. */
  const fold = () => {
    const shown = getShown();
    const collapseDescription = !canTellAll(setFolded(shown, false), getLayer());
    for (const label of shown.filter(isFoldable)) {
      if (label.collapseDescription === collapseDescription) continue;
      placements.get(getLabelKey(label))!.isFolded = collapseDescription;
      store.dispatch(new LabelActions.SetLabel({ ...label, collapseDescription }, false));
    }
  };

  /** Texts have to be folded wherever they stand. Then names keep no room for them. */
  let isCrowded = false;
  const findWay = (label: StoryLabel, others: StoryLabel[], latest?: [number, number]) => {
    const [text, ...otherTexts] = setFolded([label, ...others], isCrowded);
    const { pos } = label;
    return pos && findWayBeside(pos, text, otherTexts, engineService, getLayer(), latest);
  };

  /** The page may have placed the camera just now, or sent it to another chapter. */
  const lookAhead = () => {
    const { renderer, scene } = Orvex;
    renderer.prepareFrame();
    renderer.camera.fly.lookAhead();
    renderer.camera.onFrame();
    scene.cull();
  };

  /** On what one sees of its structure, with the text beside the model. */
  const place = (
    label: StoryLabel,
    wishes: Wishes,
    others: StoryLabel[],
    isFolded = false,
  ): StoryLabel => {
    const { position, labelOffset } = wishes;
    const { objectId } = label;
    const loadedId = objectId && engineService.getObjectLoaded(objectId) ? objectId : undefined;
    // In its middle, the structure itself would hide the label.
    const spot =
      !position && loadedId ? findVisibleSpot(loadedId, cameraService, getLayer()) : undefined;
    // Without a place, a label is wherever its structure will be.
    const pos = position ?? spot?.pos ?? (loadedId ? findMiddle(loadedId) : undefined);
    const offset = labelOffset ?? findWay({ ...label, pos }, others) ?? label.offset;
    // Where nothing of it is to be seen yet, the label shows through.
    const occludable = wishes.occludable ?? !!(position || spot);
    const placed = { ...label, ...spot, pos, offset, occludable };
    const [modelScale, reasons] = [getModelScale(), getReasons(label)];
    placements.set(getLabelKey(label), { label: placed, wishes, modelScale, reasons, isFolded });
    return placed;
  };

  /** What page or people have changed since the label was made stays. */
  const placeLate = (latest: StoryLabel, placement: Placement, others: StoryLabel[]) => {
    const { label, wishes, isFolded } = placement;
    const choose = <T>(now: T, then: T, wish: T) => (now === then ? wish : now);
    const newWishes = {
      position: choose(latest.pos, label.pos, wishes.position),
      occludable: choose(latest.occludable, label.occludable, wishes.occludable),
      labelOffset: choose(latest.offset, label.offset, wishes.labelOffset),
    };
    return place(latest, newWishes, others, isFolded);
  };
  /** Neither the page nor people have put its text anywhere. */
  const isTextFree = (latest: StoryLabel): boolean => {
    const placement = placements.get(getLabelKey(latest));
    if (!placement || placement.wishes.labelOffset) return false;
    return !!latest.offset && latest.offset === placement.label.offset;
  };
  /** The text stays beside the model, unless something else is there now. Where somebody has put it, it stays anyway. */
  const makeRoom = (
    latest: StoryLabel,
    placement: Placement,
    others: StoryLabel[],
    mayStay: boolean,
  ): StoryLabel => {
    const key = getLabelKey(latest);
    const [modelScale, reasons] = [getModelScale(), getReasons(latest)];
    if (!isTextFree(latest)) {
      placements.set(key, { ...placement, modelScale, reasons });
      return latest;
    }
    const growth = modelScale / placement.modelScale;
    const [x, y] = latest.offset!;
    const resized: [number, number] = growth === 1 ? latest.offset! : [x * growth, y];
    const way = findWay(latest, others, mayStay ? resized : undefined) ?? resized;
    const offset = `${way}` === `${latest.offset}` ? latest.offset! : way;
    const label = { ...placement.label, offset };
    placements.set(key, { ...placement, label, modelScale, reasons });
    return offset === latest.offset ? latest : { ...latest, offset };
  };
  const findPaperOffsets = (scale: number) => {
    lookAhead();
    return placeOnPaper(getShown(), isTextFree, engineService, getLayer({ paperScale: scale }));
  };
  effect(() => {
    const scale = paperScale();
    offsetsOnPaper.set(
      untracked(() => (scale && placements.size ? findPaperOffsets(scale) : new Map())),
    );
  });
  /** Once one sees the model, and whenever something changes that places depended on. */
  const placeAgain = () => {
    const modelScale = placements.size && getModelScale();
    if (!modelScale) return;
    const wasCrowded = isCrowded;
    isCrowded = !couldTellAll(setFolded(getShown(), false), getLayer());
    const mayStay = isCrowded === wasCrowded;
    if (!mayStay) changes++;
    const isPlaced = (label: StoryLabel) => {
      const placement = placements.get(getLabelKey(label));
      if (!placement) return true;
      const isSame = placement.modelScale === modelScale && placement.reasons === getReasons(label);
      // An update to another structure leaves the place open.
      return isSame && !!label.pos;
    };
    if (!getAll().every(isPlaced)) lookAhead();
    for (const latest of sortFromEdges(getAll())) {
      if (isPlaced(latest)) continue;
      const placement = placements.get(getLabelKey(latest))!;
      const adjust = placement.modelScale && latest.pos ? makeRoom : placeLate;
      const others = getAll().filter((other) => isPlaced(other) || !isTextFree(other));
      const label = adjust(latest, placement, others, mayStay);
      if (label !== latest) store.dispatch(new LabelActions.SetLabel(label, false));
    }
    fold();
  };
  /** Whoever flies to a structure wants to see its labels, and after a reset all: there, something may hide where they are. */
  const uncover = (action: FlyToObject | RestoreNodes) => {
    const isMeant = ({ objectId }: StoryLabel) =>
      action instanceof RestoreNodes || objectId === action.objectId;
    const labels = getAll().filter((label) => isMeant(label) && placements.has(getLabelKey(label)));
    if (!labels.length) return;
    lookAhead();
    for (const label of labels) {
      if (!isSpotSeen(label)) placements.get(getLabelKey(label))!.modelScale = 0;
    }
    placeAgain();
  };
  const resized = store.select(getEnginePosition).pipe(debounceTime(REST));
  // A flight to a structure that was still loading begins with the next frame.
  const nextFrame = engineService.getEvent(EngineEvent.Tick).pipe(take(1));
  // What appears may lie where texts are.
  const structures = engineService
    .getEvent(EngineEvent.SceneObjectsShown)
    .pipe(filter(({ enabledObjectsUpdate }) => Object.values(enabledObjectsUpdate).includes(true)));
  const labels = actions.pipe(
    ofActionSuccessful(LabelActions.AddLabel, LabelActions.SetLabelsShown),
  );
  const rests = engineService.getEvent(EngineEvent.CameraRested).pipe(
    debounceTime(PAUSE),
    filter(() => Orvex.renderer.camera.rested),
  );
  const changed = merge(structures, labels, store.select(getSelectedChapterId), rests).pipe(
    tap(() => changes++),
    debounceTime(REST),
  );
  merge(store.select(getSelectedChapter), store.select(getLabelScale), resized, changed)
    .pipe(switchMap(() => nextFrame))
    .subscribe(placeAgain);
  actions
    .pipe(
      ofActionDispatched(FlyToObject, RestoreNodes),
      switchMap((action) => nextFrame.pipe(map(() => action))),
    )
    .subscribe(uncover);

  const add = (draft: StoryLabel, wishes: Wishes): StoryLabel => {
    lookAhead();
    const label = place(draft, wishes, getAll());
    store.dispatch(new LabelActions.AddLabel(label, false));
    fold();
    return label;
  };
  const remove = (label: StoryLabel) => {
    placements.delete(getLabelKey(label));
    store.dispatch(new LabelActions.RemoveLabel(label, false));
    placeAgain();
  };
  return { add, remove, placeAgain };
}
