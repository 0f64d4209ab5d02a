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
import { placeOnHit, pointLabelAt } from '../../view/labels/label-anchor';
import { acknowledge, ApiProcedureDescriptor, toProcedures } from '../api-procedure';
import {
  isNothing,
  required,
  taking,
  toFlag,
  toId,
  toNumber,
  toNumbers,
  wanting,
  Warn,
} from '../params';
import { byId, toLabelInfo } from '../records/label-records';
import { describeUnknown } from '../unknown-ids';
import { applyLabelFields, FIELDS, PLACE } from './label-fields';
import { pickAt } from './pick-at';
import { createPlaceFinder } from './pin-place';

const LABEL = { labelId: toId, ...PLACE, ...FIELDS };
const SPOT = { labelId: required(toId), canvasPosition: required(toNumbers(2)) };
/** No ids stand for all labels. What makes no sense stands for none. */
const toIds = wanting('id | [id]', (ids) => {
  if (isNothing(ids)) return [];
  return Array.isArray(ids) || toId(ids) ? [ids].flat().map((id) => toId(id) ?? '') : undefined;
});

/** Labels with all that they can do. */
export function createLabelProcedures(): ApiProcedureDescriptor[] {
  const store = inject(Store);
  const engineService = inject(EngineService);
  const labelService = inject(LabelService);
  const findPlace = createPlaceFinder();
  const getAll = () => store.selectSnapshot(getChapterLabels);
  const find = (labelId: string | undefined) => getAll().find(({ id }) => id === labelId);
  /** None, when no ids are given. */
  const pick = (ids: string[] = [], warn: Warn): StoryLabel[] | null => {
    const unknown = ids.filter((id) => !find(id));
    if (unknown.length) warn(describeUnknown('label', ...unknown));
    return ids.length ? getAll().filter(({ id }) => ids.includes(id)) : null;
  };
  const set = (label: StoryLabel) => {
    store.dispatch(new LabelActions.SetLabel(label));
    return toLabelInfo(label);
  };

  const create = taking(LABEL, ({ labelId = makeId('label'), ...fields }) => {
    if (find(labelId)) return null;
    const chapterId = store.selectSnapshot(getSelectedChapterId) ?? '';
    const place = findPlace({ ...new StoryLabel(''), chapterId }, fields);
    if (!place.objectId && !place.pos) {
      console.log('attempt to create a label with no objectId and position');
      return null;
    }
    const base = {
      ...labelService.makeDefaultStudioLabel(),
      renderableIndex: 0,
      ...place,
      id: labelId,
      chapterId,
    };
    const label = applyLabelFields(base, fields);
    store.dispatch(new LabelActions.AddLabel(label, false));
    return toLabelInfo(label);
  });

  const moveOnCanvas = taking(SPOT, ({ labelId, canvasPosition = [] }) => {
    const label = find(labelId);
    const [x, y] = canvasPosition;
    const hit = label && pickAt(engineService, { x, y });
    if (!label || !hit?.objectId || !hit.worldPos) return null;
    return set({
      ...label,
      ...pointLabelAt(label, hit.objectId),
      ...placeOnHit(hit),
      offset: [label.hideWire ? 20 : 32, 0],
    });
  });

  const setShown = (isShown: boolean) =>
    acknowledge(
      taking(toIds, (ids, warn) => {
        if (!ids) return;
        const labels = pick(ids, warn);
        store.dispatch(
          labels
            ? new LabelActions.SetLabelsShown(labels, isShown)
            : new LabelActions.SetAllLabelsShown(isShown),
        );
      }),
    );

  return [
    ...toProcedures({
      'labels.info': taking(toIds, (ids, warn) => byId(pick(ids, warn) ?? getAll(), toLabelInfo)),
      'labels.create': create,
      'labels.update': taking({ labelId: required(toId), ...FIELDS }, ({ labelId, ...fields }) => {
        const label = find(labelId);
        return label?.objectId ? set(applyLabelFields(label, fields)) : null;
      }),
      'labels.canvasUpdate': moveOnCanvas,
      'labels.destroy': taking(required(toId), (labelId) => {
        const label = find(labelId);
        if (!label) return null;
        store.dispatch(new LabelActions.RemoveLabel(label, false));
        return { labelId };
      }),
      /**
       * Shows labels of the chapter again, by their ids. Without any, and with an empty list, it shows all labels of the
       * story, and yours. People can hide all of them in the menu: `labels.setEnabled` with `{ enable: true }` brings them
       * back.
       * @example viewer.send('labels.show', ['mine']);
       */
      'labels.show': setShown(true),
      /**
       * Hides labels of the chapter, by their ids. Without any, and with an empty list, it hides all labels of the story,
       * and yours.
       * @example viewer.send('labels.hide');
       */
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
      /**
       * Makes labels larger, up to three times, or smaller.
       * @example viewer.send('labels.setScale', { scale: 1.5 });
       */
      'labels.setScale': taking({ scale: required(toNumber) }, ({ scale = -1 }) => {
        if (scale >= 0) store.dispatch(new LabelActions.SetLabelScale(scale));
      }),
    }),
  ];
}
