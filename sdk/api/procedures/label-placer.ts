import { effect, inject, untracked } from '@angular/core';
import { Actions, ofActionDispatched, ofActionSuccessful, Store } from '@ngxs/store';
import { vec3 } from 'gl-matrix';
import { debounceTime, filter, map, merge, Observable, switchMap, take, tap } from 'rxjs';
import { CameraService } from '../../engine-bridge/camera/camera.service';
import { getModelFrame } from '../../engine-bridge/camera/model-frame';
import { EngineEvent } from '../../engine-bridge/engine-event';
import { PickResult } from '../../engine-bridge/engine-types';
import { EngineService } from '../../engine-bridge/engine.service';
import { FlyToObject } from '../../engine-bridge/engine/engine.actions';
import { getEnginePosition } from '../../engine-bridge/engine/engine.selectors';
import { RestoreNodes, UpdateNodesPaint } from '../../engine-bridge/nodes/engine-nodes.actions';
import {
  getSelectedChapter,
  getSelectedChapterId,
} from '../../story/chapters/story-chapters.selectors';
import { getLabelKey } from '../../story/labels/label-patches';
import * as LabelActions from '../../story/labels/labels.actions';
import { getChapterLabels, getLabelScale } from '../../story/labels/labels.selectors';
import { StoryLabel } from '../../story/labels/story-label';
import { createLayer, Surroundings } from '../../view/labels/label-geometry';
import { isCutAway } from '../../view/labels/spot-on-cut';
import { TagPlaces } from '../../view/labels/tag-places';
import {
  canTellAll,
  couldTellAll,
  findModel,
  findWayBeside,
  holdText,
  isShown,
  sortFromEdges,
} from './label-place';
import { findMiddle, findVisibleSpot, isSpotSeen } from './label-spot';
import { placeOnPaper } from './paper-places';

/** Who enlarges a frame goes on for a while. */
const REST = 100; // ms
/** Who turns the model may hold it still for a moment. */
const PAUSE = 300; // ms
/** The cosine of some 25 degrees. */
const FACING = 0.9;

/** What the page itself says of the place. */
interface Wishes {
  position?: number[];
  occludable?: boolean;
  labelOffset?: [number, number];
}

/** Where one sees a structure. Null where nothing of it is to be seen: its label shows through, in its middle. */
type Spot = Partial<StoryLabel> | null;

/** On no triangle of a structure. */
const NOWHERE = { barycentric: undefined, primitiveIndex: undefined, renderableIndex: undefined };

/** A label as the viewer has placed it, and how large the model was to it then, or 0 if nothing was to be seen. */
interface Placement {
  label: StoryLabel;
  wishes: Wishes;
  modelScale: number;
  spot: Spot;
  /** From where it has come because the model was cut or opened there. */
  home?: Spot;
  /** Until the model changed, or as people want it. Undefined once it is known where one sees the label now. */
  wasSeen?: boolean;
  /** What else the place of its text depended on. */
  reasons: string;
  /** Whether no line runs through a text there. */
  isClear: boolean;
  /** For want of room. */
  isFolded: boolean;
}

/** A label as one sees it from now on. */
type Placed = [StoryLabel, Placement];

/** Keeps a page's labels on what one sees of their structures, and their texts beside the model. */
export function createLabelPlacer() {
  const store = inject(Store);
  const actions = inject(Actions);
  const cameraService = inject(CameraService);
  const engineService = inject(EngineService);
  const { paperScale, paperPlaces } = inject(TagPlaces);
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

  /** How often the model, its labels or the view have become others. */
  let changes = 0;
  const getReasons = ({ title, description }: StoryLabel) =>
    JSON.stringify([changes, title, description]);

  /** What the page itself has folded stays so. */
  const isFoldable = (label: StoryLabel): boolean =>
    !!label.description &&
    placements.get(getLabelKey(label))?.isFolded === label.collapseDescription;
  const getShown = () => getAll().filter(isShown);
  /** By the keys of their labels, texts that have no room. Names keep none for them. One sees them after a press on those. */
  let folded = new Set<string>();
  const setFolded = (labels: StoryLabel[], keys = folded) =>
    labels.map((label) =>
      isFoldable(label) ? { ...label, collapseDescription: keys.has(getLabelKey(label)) } : label,
    );
  const fold = () => {
    for (const label of getAll().filter(isFoldable)) {
      const collapseDescription = folded.has(getLabelKey(label));
      if (label.collapseDescription === collapseDescription) continue;
      placements.get(getLabelKey(label))!.isFolded = collapseDescription;
      store.dispatch(new LabelActions.SetLabel({ ...label, collapseDescription }, false));
    }
  };
  let model: ReturnType<typeof findModel> | undefined;
  const findWay = (label: StoryLabel, others: StoryLabel[], latest?: [number, number]) => {
    const [text, ...otherTexts] = setFolded([label, ...others]);
    const { pos } = label;
    model ??= findModel(engineService);
    return pos && findWayBeside(pos, text, otherTexts, model, getLayer(), latest);
  };

  /** Where one sees structures. They take long to find. */
  const spots = new Map<string, Spot>();
  const findSpot = (objectId: string): Spot => {
    if (!spots.has(objectId)) {
      spots.set(objectId, findVisibleSpot(objectId, cameraService, getLayer()) ?? null);
    }
    return spots.get(objectId)!;
  };
  /** The page may have placed the camera just now, or sent it to another chapter. */
  const lookAhead = () => {
    spots.clear();
    model = undefined;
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
  ): Placement => {
    const { position, labelOffset } = wishes;
    const { objectId } = label;
    const loadedId = objectId && engineService.getObjectLoaded(objectId) ? objectId : undefined;
    // In its middle, the structure itself would hide the label.
    const spot = !position && loadedId ? findSpot(loadedId) : null;
    // Without a place, a label is wherever its structure will be.
    const pos = position ?? spot?.pos ?? (loadedId ? findMiddle(loadedId) : undefined);
    const way = labelOffset ? undefined : findWay({ ...label, pos }, others);
    const offset = labelOffset ?? way?.offset ?? label.offset;
    // Where nothing of it is to be seen yet, the label shows through.
    const occludable = wishes.occludable ?? !!(position || spot);
    // The spot on a hidden structure is found once that appears.
    const isFound = !!(position || spot) || isShown(label);
    return {
      label: { ...label, ...spot, pos, offset, occludable },
      wishes,
      modelScale: isFound ? getModelScale() : 0,
      spot,
      reasons: getReasons(label),
      isClear: way?.isClear ?? true,
      isFolded,
    };
  };

  /** What page or people have changed since the label was made stays. */
  const placeLate = (latest: StoryLabel, placement: Placement, others: StoryLabel[]): Placed => {
    const { label, wishes, isFolded } = placement;
    const choose = <T>(now: T, then: T, wish: T) => (now === then ? wish : now);
    const newWishes = {
      position: choose(latest.pos, label.pos, wishes.position),
      occludable: choose(latest.occludable, label.occludable, wishes.occludable),
      labelOffset: choose(latest.offset, label.offset, wishes.labelOffset),
    };
    const isOnSpot = placement.spot && !newWishes.position;
    const draft = isOnSpot ? { ...latest, ...NOWHERE } : latest;
    const placed = place(draft, newWishes, others, isFolded);
    const isDragged = latest.offset !== label.offset;
    const offset = isDragged ? holdText(latest, placed.label, getLayer()) : placed.label.offset;
    // Another structure has no home yet.
    const home = latest.pos && placement.home;
    return [
      { ...placed.label, offset },
      { ...placed, home },
    ];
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
  ): Placed => {
    const [modelScale, reasons] = [getModelScale(), getReasons(latest)];
    if (!isTextFree(latest)) return [latest, { ...placement, modelScale, reasons, isClear: true }];
    const growth = modelScale / placement.modelScale;
    const [x, y] = latest.offset!;
    const resized: [number, number] = growth === 1 ? latest.offset! : [x * growth, y];
    const way = findWay(latest, others, mayStay ? resized : undefined);
    const found = way?.offset ?? resized;
    const offset = `${found}` === `${latest.offset}` ? latest.offset! : found;
    const label = { ...placement.label, offset };
    return [
      offset === latest.offset ? latest : { ...latest, offset },
      { ...placement, label, modelScale, reasons, isClear: way?.isClear ?? true },
    ];
  };
  const findPaperPlaces = (paperScale: number) => {
    lookAhead();
    const labels = getShown();
    const unfolded = setFolded(labels, new Set());
    const isStoryLabel = (label: StoryLabel) => !placements.has(getLabelKey(label));
    return placeOnPaper(
      folded.size ? [unfolded, labels] : [labels],
      [isTextFree, (label) => isTextFree(label) || isStoryLabel(label)],
      engineService,
      (isCrowded) => getLayer({ paperScale, isCrowded }),
    );
  };
  effect(() => {
    const scale = paperScale();
    paperPlaces.set(
      untracked(() => (scale && placements.size ? findPaperPlaces(scale) : undefined)),
    );
  });
  const isPlaced = (label: StoryLabel) => {
    const placement = placements.get(getLabelKey(label));
    if (!placement) return true;
    const isSame =
      placement.modelScale === getModelScale() && placement.reasons === getReasons(label);
    // An update to another structure leaves the place open.
    return isSame && !!label.pos;
  };
  /** Finds new places for those whose surroundings have changed, or for all where none may stay. */
  const arrange = (mayStay: boolean) => {
    const all = getAll();
    const open = all.filter(
      (label) => placements.has(getLabelKey(label)) && !(mayStay && isPlaced(label)),
    );
    const arranged = new Map<StoryLabel, Placed>();
    for (const latest of sortFromEdges(open)) {
      const placement = placements.get(getLabelKey(latest))!;
      const adjust = placement.modelScale && latest.pos ? makeRoom : placeLate;
      const others = all
        .filter((other) => arranged.has(other) || !open.includes(other) || !isTextFree(other))
        .map((other) => arranged.get(other)?.[0] ?? other);
      arranged.set(latest, adjust(latest, placement, others, mayStay));
    }
    return arranged;
  };
  const canTell = (arranged: Map<StoryLabel, Placed>): boolean => {
    const shown = getShown().map((label) => arranged.get(label)?.[0] ?? label);
    return canTellAll(setFolded(shown), getLayer());
  };
  const expectSeen = (labels: StoryLabel[]) => {
    for (const label of labels) {
      const placement = placements.get(getLabelKey(label));
      if (placement) placement.wasSeen = true;
    }
  };
  /** Something may lie over spots now, or have cut them away. */
  const doubtSpots = () => {
    for (const placement of placements.values()) placement.wasSeen ??= false;
    const { markers } = Orvex.scene.markers;
    expectSeen(getShown().filter(({ id }) => markers[id]?.occluded === false));
  };
  /** Who looks from where its spot was found would see the label there, unless something hides it. */
  const isFaced = ({ dir, pos }: StoryLabel) =>
    !!dir && vec3.dot(cameraService.getDirection({ worldPos: pos } as PickResult), dir) > FACING;
  /** Where the spot of a label is covered or cut away, it goes to what one still sees of its structure, and later back. */
  const leaveCovered = (label: StoryLabel, placement: Placement) => {
    const { objectId, pos } = label;
    const { home, spot, wishes, wasSeen } = placement;
    if (!objectId || !pos || wishes.position || !engineService.getObjectLoaded(objectId)) return;
    const goTo = (next: Spot, nextHome?: Spot) => {
      spots.set(objectId, next);
      Object.assign(placement, { home: nextHome, modelScale: 0 });
    };
    if (home && !isCutAway(home.pos!)) return goTo(home);
    const mayTell = !spot || home === null || wasSeen || (isShown(label) && isFaced(label));
    if (wasSeen === undefined || !mayTell) return;
    placement.wasSeen = undefined;
    if (spot && isSpotSeen(label)) return;
    const next = findSpot(objectId);
    const isOpened = home === undefined && (!spot || isCutAway(pos));
    if (next || (spot && isShown(label))) goTo(next, isOpened ? spot : home);
  };
  /** Once one sees the model, and whenever something changes that places depended on. */
  const placeAgain = () => {
    if (!placements.size || !getModelScale() || getAll().every(isPlaced)) return;
    lookAhead();
    for (const label of getAll()) {
      const placement = placements.get(getLabelKey(label));
      if (placement) leaveCovered(label, placement);
    }
    const before = folded;
    const arrangeWithout = (labels: StoryLabel[]) => {
      folded = new Set(labels.map(getLabelKey));
      return arrange(folded.size === before.size && [...folded].every((key) => before.has(key)));
    };
    const texts = getAll().filter(isFoldable);
    const isCrowded = !couldTellAll(setFolded(getShown(), new Set()), getLayer());
    let without = isCrowded ? texts : [];
    let arranged = arrangeWithout(without);
    // Lines would run through them, or they lie on lines.
    const findCrossed = () =>
      texts.filter((label) => {
        const { isClear } = arranged.get(label)?.[1] ?? placements.get(getLabelKey(label))!;
        return !isClear && isShown(label) && !without.includes(label);
      });
    for (let crossed = findCrossed(); crossed.length; crossed = findCrossed()) {
      without = [...without, ...crossed];
      arranged = arrangeWithout(without);
    }
    if (without.length < texts.length && !canTell(arranged)) arranged = arrangeWithout(texts);
    for (const [latest, [label, placement]] of arranged) {
      placements.set(getLabelKey(label), placement);
      if (label !== latest) store.dispatch(new LabelActions.SetLabel(label, false));
    }
    fold();
  };
  /** Whoever flies to a structure wants to see its labels, and after a reset all: there, something may hide where they are. */
  const uncover = (action: FlyToObject | RestoreNodes) => {
    const isMeant = ({ objectId }: StoryLabel) =>
      action instanceof RestoreNodes || objectId === action.objectId;
    expectSeen(getAll().filter(isMeant));
    changes++;
    placeAgain();
  };
  const resized = store.select(getEnginePosition);
  // A flight to a structure that was still loading begins with the next frame.
  const nextFrame = engineService.getEvent(EngineEvent.Tick).pipe(take(1));
  // What appears may lie where texts are, and what disappears or is cut away leaves room for them.
  const modelChanges = merge(
    engineService.getEvent(EngineEvent.SceneObjectsShown),
    engineService.getEvent(EngineEvent.ClipUpdated),
    engineService.getEvent(EngineEvent.CrossSectionsReset),
    // Fading shows what lies behind.
    actions.pipe(ofActionSuccessful(UpdateNodesPaint)),
  ).pipe(tap(doubtSpots));
  const labels = actions.pipe(
    ofActionSuccessful(
      LabelActions.AddLabel,
      LabelActions.RemoveLabel,
      LabelActions.SetLabelsShown,
    ),
  );
  const rests = engineService.getEvent(EngineEvent.CameraRested).pipe(
    debounceTime(PAUSE),
    filter(() => Orvex.renderer.camera.rested),
  );
  const chapters = store.select(getSelectedChapterId);
  const awaitRest = (source: Observable<unknown>) =>
    source.pipe(
      tap(() => changes++),
      debounceTime(REST),
    );
  // Pages that go on adding labels hold up nothing else.
  const changed = merge(
    awaitRest(labels),
    awaitRest(merge(modelChanges, chapters, rests, resized)),
  );
  merge(store.select(getSelectedChapter), store.select(getLabelScale), changed)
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
    const placement = place(draft, wishes, getAll());
    const { label, isClear } = placement;
    placements.set(getLabelKey(label), placement);
    store.dispatch(new LabelActions.AddLabel(label, false));
    // Where others are folded, it stays so until all have been placed again.
    const isAnyFolded = getAll().some((one) => folded.has(getLabelKey(one)));
    if (isAnyFolded || !isClear || !canTell(new Map())) folded.add(getLabelKey(label));
    fold();
    return label;
  };
  const remove = (label: StoryLabel) => {
    placements.delete(getLabelKey(label));
    folded.delete(getLabelKey(label));
    store.dispatch(new LabelActions.RemoveLabel(label, false));
  };
  /** Also where the viewer has folded it already. */
  const keepFolded = (label: StoryLabel) => {
    const placement = placements.get(getLabelKey(label));
    if (placement) placement.isFolded = false;
  };
  /** Where the page has put a text, it stays so far from its pin. */
  const keepOffset = (label: StoryLabel, labelOffset?: [number, number]) => {
    const placement = placements.get(getLabelKey(label));
    if (!placement) return;
    placement.wishes = { ...placement.wishes, labelOffset };
    placement.label = { ...placement.label, offset: labelOffset };
  };
  return { add, keepFolded, keepOffset, remove, placeAgain };
}
