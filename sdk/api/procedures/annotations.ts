import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { getSelectedChapterId } from '../../story/chapters/story-chapters.selectors';
import { LabelService } from '../../story/labels/label.service';
import * as LabelActions from '../../story/labels/labels.actions';
import { getChapterLabels, getLabels } from '../../story/labels/labels.selectors';
import { LabelTheme } from '../../story/labels/story-label';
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
import { LABEL_PLACER } from '../placing/label-placer';
import { byId, toAnnotationInfo } from '../records/label-records';
import { describeUnknown } from '../unknown-ids';
import { readFields, readPlace, toOffset } from './label-fields';

const NOTE = {
  ...{ objectId: toId, position: toPosition },
  ...{ title: toText, description: toText, annotationId: toId },
  ...{ occludable: toFlag, shown: toFlag, labelOffset: toOffset },
};

/** Labels as plain notes. */
export function createAnnotationProcedures(): ApiProcedureDescriptor[] {
  const store = inject(Store);
  const labelService = inject(LabelService);
  const placer = inject(LABEL_PLACER);
  const getAll = () => store.selectSnapshot(getChapterLabels);
  const find = (labelId: string | undefined) => getAll().find(({ id }) => id === labelId);
  /** People may have gone to another chapter since the page made it. */
  const findElsewhere = (labelId: string | undefined) =>
    store.selectSnapshot(getLabels).find((label) => label.id === labelId && placer.owns(label));

  /** Objects that aren't there can't carry labels. */
  const check = (objectId: string | undefined, warn: Warn): string | undefined => {
    const isThere = !objectId || !!Orvex.scene.objects[objectId];
    if (!isThere) warn(describeUnknown('structure', objectId));
    return isThere ? objectId : undefined;
  };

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
      { ...note, objectId, labelShown: note.shown },
      { id: store.selectSnapshot(getSelectedChapterId) ?? '' },
      LabelTheme.Annotation,
    );
    return toAnnotationInfo(placer.add(draft, note));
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
    if (fields.collapseDescription) placer.keepFolded(label);
    if (labelOffset !== offset) placer.keepOffset(label, labelOffset);
    placer.placeAgain();
  });
  const setAllShown = (isShown: boolean) =>
    acknowledge(() => store.dispatch(new LabelActions.SetAllLabelsShown(isShown)));

  /** What is said of structures wins over what is said of labels. */
  const setLabelsShown = (params: Record<string, unknown>) => {
    const [annotations, objects] = [params['annotations'], params['objects']].map(
      (flags) => new Map(Object.entries(toFlags(flags) ?? {})),
    );
    const others = params['replace'] === true ? false : undefined;
    const labels = getAll();
    for (const isShown of [true, false]) {
      const chosen = labels.filter(
        ({ id, objectId }) => (objects.get(objectId!) ?? annotations.get(id) ?? others) === isShown,
      );
      store.dispatch(new LabelActions.SetLabelsShown(chosen, isShown));
    }
  };

  const hidden = { hideDefinition: true };
  return [
    ...toProcedures({
      /**
       * Tells of the chapter's labels by their ids: yours, and those of the story. These get other ids each time it loads:
       * find them by their titles.
       * @example viewer.send('annotations.info', console.log);
       */
      'annotations.info': () => byId(getAll(), toAnnotationInfo),
      /**
       * Fixes a label to a structure, or to a position in space. Where one sees a structure at that position, the label
       * moves and hides with it. `labelOffset` says how many pixels to the right of the dot and below it the text stands. On
       * a structure that is still loading, a label may have no place yet: `position` and `canvasPosition` are null then.
       * A picture in `description` is written in HTML, as `<img src="…">`: Markdown's `![…](…)` is left out.
       * In a frame less than 480 pixels wide, labels are only dots, and the name of one that people tap stands below the
       * model.
       * A quiz hides all labels: `labels.setEnabled` with `{ enable: true }` shows yours there, but also those of the story,
       * which may give answers away.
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
       * Takes a label of the chapter away, or one that you have made in another chapter.
       * @example viewer.send('annotations.destroy', 'mine');
       */
      'annotations.destroy': acknowledge(
        taking(required(toId), (id, warn) => {
          const label = find(id) ?? findElsewhere(id);
          if (label) placer.remove(label);
          else if (id) warn(describeUnknown('label', id));
        }),
      ),
      'annotations.show': setAllShown(true),
    }),
    ...toProcedures({ 'annotations.setShown': setAllShown(true) }, hidden),
    ...toProcedures({ 'annotations.hide': setAllShown(false) }),
    ...toProcedures({ 'annotations.setLabelsShown': setLabelsShown }, hidden),
  ];
}
