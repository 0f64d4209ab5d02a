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
import { PinType, StoryLabel } from '../../story/labels/story-label';
import { acknowledge, ApiProcedureDescriptor, toProcedures } from '../api-procedure';
import { required, taking, toFlag, toNumber, toOneOf, toText, wanting } from '../params';
import { HotspotIdRegistry } from '../records/hotspot-id-registry';
import { toHotspotInfo } from '../records/label-records';
import { PLACE } from './label-fields';
import { createPlaceFinder } from './pin-place';

const toPinType = (type: HotspotType | undefined) =>
  type === HotspotType.CirclePlus
    ? PinType.Plus
    : type === HotspotType.CircleMinus
      ? PinType.Minus
      : PinType.Default;

const HOTSPOT = {
  ...{ id: toNumber, title: toText, shown: toFlag, chapterScope: toNumber },
  ...{ type: toOneOf(HotspotType), data: wanting('anything', (data) => data), ...PLACE },
};

/** Labels as pins with a number. */
export function createHotspotProcedures(): ApiProcedureDescriptor[] {
  const store = inject(Store);
  const registry = inject(HotspotIdRegistry);
  const findPlace = createPlaceFinder();

  const find = (number: unknown) => {
    const labelId = registry.getLabelIdByHotspotId(toNumber(number) ?? NaN);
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

  const keepData = (label: StoryLabel, { data }: { data?: unknown }) => {
    if (data !== undefined) registry.data.set(label.id, data);
  };

  const create = taking(HOTSPOT, (hotspot) => {
    const { title = '', shown = true, chapterScope = -1, type } = hotspot;
    const chapter = store.selectSnapshot(getStoryChapters)[chapterScope];
    const chapterId = chapter?.id ?? store.selectSnapshot(getSelectedChapterId) ?? '';
    const draft = { ...new StoryLabel(title), chapterId };
    const place = findPlace(draft, hotspot);
    if (!place.objectId && !place.pos) return null;
    const label: StoryLabel = {
      ...draft,
      id: makeId('hotspot'),
      description: '',
      pinType: toPinType(type),
      offset: [22, -17],
      showDescription: false,
      hideWire: true,
      hideTag: !(shown && title),
      occludable: true,
      shown,
      flyTo: false,
      flyToTarget: null,
      ...place,
      states: [createState(), createState()],
    };
    keepData(label, hotspot);
    store.dispatch(new LabelActions.AddLabel(label, false));
    return registry.getHotspotIdByLabel(label.id, true);
  });

  const update = taking({ ...HOTSPOT, id: required(toNumber) }, (hotspot) => {
    const label = find(hotspot.id);
    if (!label) return null;
    const { title = label.title, shown = label.shown, type } = hotspot;
    const pinType = type === undefined ? label.pinType : toPinType(type);
    const updated = { ...label, title, shown, pinType, ...findPlace(label, hotspot) };
    keepData(label, hotspot);
    store.dispatch(new LabelActions.SetLabel(updated));
    return updated;
  });
  const destroy = (number: unknown) => {
    const label = find(number);
    if (!label) return null;
    store.dispatch(new LabelActions.RemoveLabel(label, false));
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
