import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { getSelectedChapterId } from '../../story/chapters/story-chapters.selectors';
import { LabelService } from '../../story/labels/label.service';
import * as LabelActions from '../../story/labels/labels.actions';
import { getChapterLabels } from '../../story/labels/labels.selectors';
import { LabelTheme } from '../../story/labels/story-label';
import { acknowledge, ApiProcedureDescriptor, toProcedures } from '../api-procedure';
import { byId, toAnnotationInfo } from '../records/label-records';
import { toList } from '../records/points';
import { withFields } from './label-fields';

type Flags = Record<string, boolean>;

/** Labels as plain notes. */
export function createAnnotationProcedures(): ApiProcedureDescriptor[] {
  const store = inject(Store);
  const labelService = inject(LabelService);
  const getAll = () => store.selectSnapshot(getChapterLabels);
  const find = (labelId: unknown) => getAll().find(({ id }) => id === labelId);

  const create = ({ objectId: wantedId, position, ...annotation }: Record<string, any>) => {
    const object = wantedId ? Orvex.scene.objects[wantedId] : undefined;
    const pos = toList(position) ?? (object && Array.from(object.center));
    if (!pos) return null;
    const note = labelService.deserializeAnnotation(
      {
        ...annotation,
        pos,
        labelShown: annotation['shown'],
        ...(object && { objectId: object.objectId }),
      },
      { id: store.selectSnapshot(getSelectedChapterId) ?? '' },
      LabelTheme.Annotation,
    );
    const label = withFields(note, {});
    store.dispatch(new LabelActions.AddLabel(label));
    return toAnnotationInfo(label);
  };
  const update = acknowledge((fields) => {
    const label = find(fields.annotationId);
    if (label) {
      store.dispatch(new LabelActions.SetLabel(withFields(label, { ...fields, id: label.id })));
    }
  });
  const setAllShown = (isShown: boolean) =>
    acknowledge(() => store.dispatch(new LabelActions.SetAllLabelsShown(isShown)));

  /** What is named to be hidden wins over what is named to be shown, and objects over labels. */
  const setLabelsShown = (params: { annotations?: Flags; objects?: Flags; replace?: boolean }) => {
    const { annotations = {}, objects = {}, replace } = params;
    const labels = getAll();
    const flags = new Map(replace === true ? labels.map(({ id }) => [id, false]) : []);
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
      'annotations.info': () => byId(getAll(), toAnnotationInfo),
      'annotations.create': create,
      'annotations.update': update,
    }),
    ...toProcedures(
      { 'annotations.setTitle': update, 'annotations.setDescription': update },
      hidden,
    ),
    ...toProcedures({
      'annotations.destroy': acknowledge((id) => {
        const label = find(id);
        if (label) store.dispatch(new LabelActions.RemoveLabel(label));
      }),
      'annotations.show': setAllShown(true),
    }),
    ...toProcedures({ 'annotations.setShown': setAllShown(true) }, hidden),
    ...toProcedures({ 'annotations.hide': setAllShown(false) }),
    ...toProcedures({ 'annotations.setLabelsShown': setLabelsShown }, hidden),
  ];
}
