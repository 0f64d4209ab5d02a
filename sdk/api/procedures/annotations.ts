import { inject } from '@angular/core';
import { Actions, ofActionSuccessful, Store } from '@ngxs/store';
import { debounceTime, merge, switchMap, take } from 'rxjs';
import { CameraService } from '../../engine-bridge/camera/camera.service';
import { getModelFrame } from '../../engine-bridge/camera/model-frame';
import { EngineEvent } from '../../engine-bridge/engine-event';
import { EngineService } from '../../engine-bridge/engine.service';
import { getEnginePosition } from '../../engine-bridge/engine/engine.selectors';
import {
  getSelectedChapter,
  getSelectedChapterId,
} from '../../story/chapters/story-chapters.selectors';
import { getLabelKey } from '../../story/labels/label-patches';
import { LabelService } from '../../story/labels/label.service';
import * as LabelActions from '../../story/labels/labels.actions';
import { getChapterLabels, getLabelScale } from '../../story/labels/labels.selectors';
import { LabelTheme, StoryLabel } from '../../story/labels/story-label';
import { createLayer } from '../../view/labels/label-geometry';
import { acknowledge, ApiProcedureDescriptor, toProcedures } from '../api-procedure';
import {
  readMembers,
  required,
  taking,
  toFlag,
  toFlags,
  toId,
  toPosition,
  toText,
  Warn,
} from '../params';
import { byId, toAnnotationInfo } from '../records/label-records';
import { describeUnknown } from '../unknown-ids';
import { readFields, readPlace, toOffset } from './label-fields';
import { canTellAll, findMiddle, findVisibleSpot, findWayBeside } from './label-place';

const NOTE = {
  ...{ objectId: toId, position: toPosition },
  ...{ title: toText, description: toText, annotationId: toId },
  ...{ occludable: toFlag, shown: toFlag, labelOffset: toOffset },
};

/** Who enlarges a frame goes on for a while. */
const REST = 100; // ms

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
}

/** Labels as plain notes. */
export function createAnnotationProcedures(): ApiProcedureDescriptor[] {
  const store = inject(Store);
  const cameraService = inject(CameraService);
  const engineService = inject(EngineService);
  const labelService = inject(LabelService);
  const getAll = () => store.selectSnapshot(getChapterLabels);
  const find = (labelId: string | undefined) => getAll().find(({ id }) => id === labelId);

  /** Objects that aren't there can't carry labels. */
  const check = (objectId: string | undefined, warn: Warn): string | undefined => {
    const isThere = !objectId || !!Orvex.scene.objects[objectId];
    if (!isThere) warn(describeUnknown('structure', objectId));
    return isThere ? objectId : undefined;
  };

  const getLayer = () => createLayer(Orvex.renderer.canvas, store.selectSnapshot(getLabelScale));

  /** By the keys of their labels. */
  const placements = new Map<string, Placement>();
  /** 0 as long as one can't see the model. */
  const getModelScale = (): number => {
    const { width, height } = Orvex.renderer.canvas;
    const isThere = store.selectSnapshot(getSelectedChapter)?.readyState.model;
    return isThere && width && height ? getModelFrame().a / getLayer().scale : 0;
  };

  /** Folded only for want of room. */
  const isFoldable = (label: StoryLabel): boolean => {
    const placed = placements.get(getLabelKey(label))?.label;
    return !!label.description && placed?.collapseDescription === label.collapseDescription;
  };
  const unfold = (labels: StoryLabel[]) =>
    labels.map((label) => (isFoldable(label) ? { ...label, collapseDescription: false } : label));
  /** Where not all texts have room, one sees them after a press on their names. */
  const fold = () => {
    const shown = getAll().filter((label) => label.shown !== false);
    const collapseDescription = !canTellAll(unfold(shown), getLayer());
    for (const label of shown.filter(isFoldable)) {
      if (label.collapseDescription === collapseDescription) continue;
      const placement = placements.get(getLabelKey(label))!;
      placement.label = { ...placement.label, collapseDescription };
      store.dispatch(new LabelActions.SetLabel({ ...label, collapseDescription }, false));
    }
  };

  /** On what one sees of its structure, with the text beside the model. */
  const place = (label: StoryLabel, wishes: Wishes, others: StoryLabel[]): StoryLabel => {
    // The page may have placed the camera just now, or sent it to another chapter.
    const { renderer, scene } = Orvex;
    renderer.prepareFrame();
    renderer.camera.fly.lookAhead();
    renderer.camera.onFrame();
    scene.cull();
    const { position, labelOffset } = wishes;
    const { objectId } = label;
    const loadedId = objectId && engineService.getObjectLoaded(objectId) ? objectId : undefined;
    // In its middle, the structure itself would hide the label.
    const spot = !position && loadedId ? findVisibleSpot(loadedId, cameraService) : undefined;
    // Without a place, a label is wherever its structure will be.
    const pos = position ?? spot?.pos ?? (loadedId ? findMiddle(loadedId) : undefined);
    const beside = pos && findWayBeside(pos, label, unfold(others), engineService, getLayer());
    const offset = labelOffset ?? beside ?? label.offset;
    // Where nothing of it is to be seen yet, the label shows through.
    const occludable = wishes.occludable ?? !!(position || spot);
    const placed = { ...label, ...spot, pos, offset, occludable };
    placements.set(getLabelKey(label), { label: placed, wishes, modelScale: getModelScale() });
    return placed;
  };

  /** What page or people have changed since the label was made stays. */
  const placeLate = (latest: StoryLabel, { label, wishes }: Placement, others: StoryLabel[]) => {
    const choose = <T>(now: T, then: T, wish: T) => (now === then ? wish : now);
    const newWishes = {
      position: choose(latest.pos, label.pos, wishes.position),
      occludable: choose(latest.occludable, label.occludable, wishes.occludable),
      labelOffset: choose(latest.offset, label.offset, wishes.labelOffset),
    };
    return place(latest, newWishes, others);
  };
  /** The text stays beside the model, however much of that one sees now. Where somebody has put it, it stays as well. */
  const resize = (latest: StoryLabel, placement: Placement, modelScale: number): StoryLabel => {
    const { label, wishes } = placement;
    const key = getLabelKey(latest);
    if (wishes.labelOffset || !latest.offset || latest.offset !== label.offset) {
      placements.set(key, { ...placement, modelScale });
      return latest;
    }
    const growth = modelScale / placement.modelScale;
    const [x, y] = latest.offset;
    const resized: StoryLabel = { ...latest, offset: [x * growth, y] };
    placements.set(key, { label: resized, wishes, modelScale });
    return resized;
  };
  /** Once one sees the model, and whenever it or the labels get another size. */
  const placeAgain = () => {
    const modelScale = getModelScale();
    if (!modelScale) return;
    const isPlaced = (label: StoryLabel) => {
      const placement = placements.get(getLabelKey(label));
      // An update to another structure leaves the place open.
      return !placement || (placement.modelScale === modelScale && !!label.pos);
    };
    for (const latest of getAll()) {
      if (isPlaced(latest)) continue;
      const placement = placements.get(getLabelKey(latest))!;
      const label =
        placement.modelScale && latest.pos
          ? resize(latest, placement, modelScale)
          : placeLate(latest, placement, getAll().filter(isPlaced));
      if (label !== latest) store.dispatch(new LabelActions.SetLabel(label, false));
    }
    fold();
  };
  const resized = store.select(getEnginePosition).pipe(debounceTime(REST));
  // A flight to a structure that was still loading begins with the next frame.
  const nextFrame = engineService.getEvent(EngineEvent.Tick).pipe(take(1));
  // Each text that appears takes room from the others.
  const shown = inject(Actions).pipe(ofActionSuccessful(LabelActions.SetLabelsShown));
  merge(store.select(getSelectedChapter), store.select(getLabelScale), resized, shown)
    .pipe(switchMap(() => nextFrame))
    .subscribe(placeAgain);

  const create = taking(NOTE, ({ objectId: wantedId, ...note }, warn) => {
    if (note.annotationId && find(note.annotationId)) {
      warn(`There is a label "${note.annotationId}" already`);
      return null;
    }
    const objectId = check(wantedId, warn);
    if (!note.position && !objectId) {
      if (!wantedId) warn('It needs the objectId of a structure, or a position');
      return null;
    }
    const draft = labelService.deserializeAnnotation(
      { ...note, labelShown: note.shown },
      { id: store.selectSnapshot(getSelectedChapterId) ?? '' },
      LabelTheme.Annotation,
    );
    const label = place({ ...draft, objectId }, note, getAll());
    store.dispatch(new LabelActions.AddLabel(label, false));
    fold();
    return toAnnotationInfo(label);
  });
  const update = acknowledge((params, warn) => {
    const labelId = toId(params.annotationId);
    if (!labelId) return warn('It needs the annotationId of a label');
    const label = find(labelId);
    if (!label) return warn(describeUnknown('label', labelId));
    check(toId(params.objectId), warn);
    const { id, chapterId, offset } = label;
    const { labelOffset = offset } = readMembers(params, NOTE);
    const fields = { offset: labelOffset, ...readFields(params), ...readPlace(label, params) };
    store.dispatch(new LabelActions.SetLabel({ ...label, ...fields, id, chapterId }));
    placeAgain();
  });
  const setAllShown = (isShown: boolean) =>
    acknowledge(() => store.dispatch(new LabelActions.SetAllLabelsShown(isShown)));

  /** What is named to be hidden wins over what is named to be shown, and objects over labels. */
  const setLabelsShown = (params: Record<string, unknown>) => {
    const [annotations, objects] = [params['annotations'], params['objects']].map(
      (flags) => toFlags(flags) ?? {},
    );
    const isReplaced = params['replace'] === true;
    const labels = getAll();
    const flags = new Map(isReplaced ? labels.map(({ id }) => [id, false]) : []);
    for (const isShown of [true, false]) {
      for (const [id, flag] of Object.entries(annotations)) {
        if (flag === isShown) flags.set(id, isShown);
      }
    }
    for (const isShown of [true, false]) {
      for (const { id, objectId } of labels) {
        if (objectId && objects[objectId] === isShown) flags.set(id, isShown);
      }
    }
    for (const isShown of [true, false]) {
      const chosen = labels.filter(({ id }) => flags.get(id) === isShown);
      store.dispatch(new LabelActions.SetLabelsShown(chosen, isShown));
    }
  };

  const hidden = { hideDefinition: true };
  return [
    ...toProcedures({
      /**
       * Tells of the chapter's labels by their ids: yours, and those of the story.
       * @example viewer.send('annotations.info', console.log);
       */
      'annotations.info': () => byId(getAll(), toAnnotationInfo),
      /**
       * Fixes a label to a structure, or to a position in space.
       * @example viewer.send('annotations.create', { annotationId: 'mine', title: 'Look', objectId: trunk });
       */
      'annotations.create': create,
      /**
       * Changes a label. It takes what `annotations.create` takes.
       * @example viewer.send('annotations.update', { annotationId: 'mine', title: 'Or here' });
       */
      'annotations.update': update,
    }),
    ...toProcedures(
      { 'annotations.setTitle': update, 'annotations.setDescription': update },
      hidden,
    ),
    ...toProcedures({
      /**
       * Takes a label away.
       * @example viewer.send('annotations.destroy', 'mine');
       */
      'annotations.destroy': acknowledge(
        taking(required(toId), (id, warn) => {
          const label = find(id);
          if (label) {
            placements.delete(getLabelKey(label));
            store.dispatch(new LabelActions.RemoveLabel(label, false));
            fold();
          } else if (id) warn(describeUnknown('label', id));
        }),
      ),
      'annotations.show': setAllShown(true),
    }),
    ...toProcedures({ 'annotations.setShown': setAllShown(true) }, hidden),
    ...toProcedures({ 'annotations.hide': setAllShown(false) }),
    ...toProcedures({ 'annotations.setLabelsShown': setLabelsShown }, hidden),
  ];
}
