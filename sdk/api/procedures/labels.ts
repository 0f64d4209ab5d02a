import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { EngineService } from '../../engine-bridge/engine.service';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { makeId } from '../../shell/ids/make-id';
import { getSelectedChapterId } from '../../story/chapters/story-chapters.selectors';
import { LabelService } from '../../story/labels/label.service';
import * as LabelActions from '../../story/labels/labels.actions';
import { getChapterLabels } from '../../story/labels/labels.selectors';
import { StoryLabel } from '../../story/labels/story-label';
import { acknowledge, ApiProcedureDescriptor, toProcedures } from '../api-procedure';
import { byId, toLabelInfo } from '../records/label-records';
import { toList } from '../records/points';
import { applyLabelFields, withFields } from './label-fields';

/** Labels with all that they can do. */
export function createLabelProcedures(): ApiProcedureDescriptor[] {
  const store = inject(Store);
  const engineService = inject(EngineService);
  const labelService = inject(LabelService);
  const getAll = () => store.selectSnapshot(getChapterLabels);
  const find = (labelId: unknown) => getAll().find(({ id }) => id === labelId);
  /** None, when no ids are given. */
  const pick = (ids: unknown): StoryLabel[] | null =>
    Array.isArray(ids) && ids.length ? getAll().filter(({ id }) => ids.includes(id)) : null;
  const set = (label: StoryLabel) => {
    store.dispatch(new LabelActions.SetLabel(label));
    return toLabelInfo(label);
  };

  const create = ({ labelId, objectId, position, ...fields }: Record<string, any>) => {
    if (find(labelId)) return null;
    const pos = toList(position);
    if (!objectId && !pos) {
      console.log('attempt to create a label with no objectId and position');
      return null;
    }
    const base = withFields(labelService.makeDefaultStudioLabel(), {
      id: labelId || makeId('label'),
      chapterId: store.selectSnapshot(getSelectedChapterId) ?? '',
      objectId,
      pos,
      renderableIndex: 0,
    });
    const label = applyLabelFields(base, fields);
    store.dispatch(new LabelActions.AddLabel(label));
    return toLabelInfo(label);
  };

  const moveOnCanvas = ({ labelId, canvasPosition: [x, y] }: Record<string, any>) => {
    const label = find(labelId);
    const hit = label && engineService.pickScene({ x, y, rayPick: true });
    if (!label || !hit?.objectId || !hit.worldPos) return null;
    return set(
      withFields(label, {
        objectId: hit.objectId,
        pos: Array.from(hit.worldPos),
        offset: [label.hideWire ? 20 : 32, 0],
        barycentric: hit.barycentric && Array.from(hit.barycentric),
        primitiveIndex: hit.primitiveIndex,
        renderableIndex: hit.renderableIndex ?? 0,
      }),
    );
  };

  const setShown = (isShown: boolean) =>
    acknowledge((ids) => {
      const labels = pick(ids);
      store.dispatch(
        labels
          ? new LabelActions.SetLabelsShown(labels, isShown)
          : new LabelActions.SetAllLabelsShown(isShown),
      );
    });

  return [
    ...toProcedures({
      'labels.info': (ids) => byId(pick(ids) ?? getAll(), toLabelInfo),
      'labels.create': create,
      'labels.update': ({ labelId, ...fields }) => {
        const label = find(labelId);
        return label?.objectId ? set(applyLabelFields(label, fields)) : null;
      },
      'labels.canvasUpdate': moveOnCanvas,
      'labels.destroy': (labelId) => {
        const label = find(labelId);
        if (!label) return null;
        store.dispatch(new LabelActions.RemoveLabel(label));
        return { labelId };
      },
      'labels.show': setShown(true),
      'labels.hide': setShown(false),
    }),
    {
      procName: 'labels.setEnabled',
      aliases: ['annotations.setEnabled'],
      hideDefinition: true,
      actionFn: ({ enable }) => {
        store.dispatch(new EngineActions.ToggleLabels(enable));
      },
    },
    ...toProcedures({
      'labels.setScale': ({ scale }) => {
        store.dispatch(new LabelActions.SetLabelScale(scale));
      },
    }),
  ];
}
