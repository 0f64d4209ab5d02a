import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { makeId } from '../../shell/ids/make-id';
import {
  getSelectedChapterId,
  getStoryChapters,
} from '../../story/chapters/story-chapters.selectors';
import { HotspotType } from '../../story/labels/engine-hotspot';
import { createState } from '../../story/labels/hotspot-reader';
import * as LabelActions from '../../story/labels/labels.actions';
import { getLabels } from '../../story/labels/labels.selectors';
import { PinType, SequentialType, StoryLabel } from '../../story/labels/story-label';
import { acknowledge, ApiProcedureDescriptor, toProcedures } from '../api-procedure';
import { HotspotIdRegistry } from '../records/hotspot-id-registry';
import { toHotspotInfo } from '../records/label-records';
import { toList } from '../records/points';
import { withFields } from './label-fields';

const toPinType = (type: unknown) =>
  type === HotspotType.CirclePlus
    ? PinType.Plus
    : type === HotspotType.CircleMinus
      ? PinType.Minus
      : PinType.Default;

/** Labels as pins with a number. */
export function createHotspotProcedures(): ApiProcedureDescriptor[] {
  const store = inject(Store);
  const registry = inject(HotspotIdRegistry);

  const find = (number: number) => {
    const labelId = registry.getLabelIdByHotspotId(number);
    return store.selectSnapshot(getLabels).find(({ id }) => id === labelId);
  };
  const describe = (label: StoryLabel) => {
    const chapters = store.selectSnapshot(getStoryChapters);
    return toHotspotInfo(
      label,
      registry.getHotspotIdByLabel(label.id, true)!,
      chapters.findIndex(({ id }) => id === label.chapterId),
      registry.data.get(label.id),
    );
  };
  const info = (number: unknown) => {
    if (typeof number !== 'number') return store.selectSnapshot(getLabels).map(describe);
    const label = find(number);
    if (!label) throw new Error(`There is no hotspot ${number}`);
    return describe(label);
  };

  const create = (params: Record<string, any>) => {
    const { title = '', objectId, chapterScope, type } = params;
    const pos = toList(params['position']);
    if (!objectId && !pos) return null;
    const chapter = store.selectSnapshot(getStoryChapters)[chapterScope];
    const shown = params['shown'] !== false;
    const label = withFields(new StoryLabel(''), {
      title,
      id: makeId('hotspot'),
      chapterId: chapter?.id ?? store.selectSnapshot(getSelectedChapterId) ?? '',
      objectId,
      pos,
      dir: toList(params['direction']),
      description: '',
      pinType: toPinType(type),
      offset: [22, -17],
      showDescription: false,
      hideWire: true,
      hideTag: !(shown && title),
      occludable: true,
      shown,
      sequentialType: SequentialType.Alphabetical,
      flyTo: false,
      flyToTarget: null,
      states: [createState(), createState()],
    });
    if ('data' in params) registry.data.set(label.id, params['data']);
    store.dispatch(new LabelActions.AddLabel(label));
    return registry.getHotspotIdByLabel(label.id, true);
  };

  const update = (params: Record<string, any>) => {
    const label = find(params['id']);
    if (!label) return null;
    const { title, objectId, shown, position, direction, type } = params;
    const updated = withFields(label, {
      title: title ?? label.title,
      objectId: objectId ?? label.objectId,
      shown: shown ?? label.shown,
      pos: toList(position) ?? label.pos,
      dir: toList(direction) ?? label.dir,
      pinType: type == null ? label.pinType : toPinType(type),
    });
    if ('data' in params) registry.data.set(label.id, params['data']);
    store.dispatch(new LabelActions.SetLabel(updated));
    return updated;
  };
  const destroy = (number: number) => {
    const label = find(number);
    if (!label) return null;
    store.dispatch(new LabelActions.RemoveLabel(label));
    return label;
  };
  const setShown = (isShown: boolean) =>
    acknowledge((number) => {
      const labels =
        typeof number === 'number' ? [find(number) ?? []].flat() : store.selectSnapshot(getLabels);
      store.dispatch(new LabelActions.SetLabelsShown(labels, isShown));
    });

  return toProcedures({
    'hotspots.info': info,
    'hotspots.types': () => Object.values(HotspotType),
    'hotspots.create': create,
    'hotspots.update': update,
    'hotspots.destroy': destroy,
    'hotspots.show': setShown(true),
    'hotspots.hide': setShown(false),
  });
}
