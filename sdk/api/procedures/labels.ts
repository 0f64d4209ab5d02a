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
import { taking, toFlag, toId, toNumber, toNumbers } from '../params';
import { byId, toLabelInfo } from '../records/label-records';
import { pointLabelAt } from '../../view/labels/label-anchor';
import { applyLabelFields, readPlace } from './label-fields';
import { pickAt } from './pick-at';

/** Labels with all that they can do. */
export function createLabelProcedures(): ApiProcedureDescriptor[] {
  const store = inject(Store);
  const engineService = inject(EngineService);
  const labelService = inject(LabelService);
  const getAll = () => store.selectSnapshot(getChapterLabels);
  const find = (labelId: unknown) => getAll().find(({ id }) => id === toId(labelId));
  /** None, when no ids are given. */
  const pick = (ids: unknown): StoryLabel[] | null =>
    Array.isArray(ids) && ids.length
      ? getAll().filter((label) => ids.some((id) => toId(id) === label.id))
      : null;
  const set = (label: StoryLabel) => {
    store.dispatch(new LabelActions.SetLabel(label));
    return toLabelInfo(label);
  };

  const create = (params: Record<string, unknown>) => {
    const labelId = toId(params['labelId']) ?? makeId('label');
    if (find(labelId)) return null;
    const place = readPlace(new StoryLabel(''), params);
    if (!place.objectId && !place.pos) {
      console.log('attempt to create a label with no objectId and position');
      return null;
    }
    const base = {
      ...labelService.makeDefaultStudioLabel(),
      ...place,
      id: labelId,
      chapterId: store.selectSnapshot(getSelectedChapterId) ?? '',
      renderableIndex: 0,
    };
    const label = applyLabelFields(base, params);
    store.dispatch(new LabelActions.AddLabel(label, false));
    return toLabelInfo(label);
  };

  const moveOnCanvas = ({ labelId, canvasPosition }: Record<string, unknown>) => {
    const label = find(labelId);
    const [x, y] = toNumbers(2)(canvasPosition) ?? [];
    const hit = label && pickAt(engineService, { x, y });
    if (!label || !hit?.objectId || !hit.worldPos) return null;
    return set({
      ...label,
      ...pointLabelAt(label, hit.objectId),
      pos: Array.from(hit.worldPos),
      offset: [label.hideWire ? 20 : 32, 0],
      barycentric: hit.barycentric && Array.from(hit.barycentric),
      primitiveIndex: hit.primitiveIndex,
      renderableIndex: hit.renderableIndex ?? 0,
    });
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
      'labels.update': (params) => {
        const label = find(params.labelId);
        return label?.objectId ? set(applyLabelFields(label, params)) : null;
      },
      'labels.canvasUpdate': moveOnCanvas,
      'labels.destroy': (labelId) => {
        const label = find(labelId);
        if (!label) return null;
        store.dispatch(new LabelActions.RemoveLabel(label, false));
        return { labelId: label.id };
      },
      'labels.show': setShown(true),
      'labels.hide': setShown(false),
    }),
    {
      procName: 'labels.setEnabled',
      aliases: ['annotations.setEnabled'],
      hideDefinition: true,
      actionFn: taking({ enable: toFlag }, ({ enable }) => {
        store.dispatch(new EngineActions.ToggleLabels(enable));
      }),
    },
    ...toProcedures({
      'labels.setScale': taking({ scale: toNumber }, ({ scale = -1 }) => {
        if (scale >= 0) store.dispatch(new LabelActions.SetLabelScale(scale));
      }),
    }),
  ];
}
