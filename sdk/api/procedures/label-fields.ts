import { createState } from '../../story/labels/hotspot-reader';
import {
  Errand,
  ErrandType,
  LabelStateEntry,
  LabelTheme,
  PinType,
  SequentialType,
  StoryLabel,
} from '../../story/labels/story-label';
import { pointLabelAt } from '../../view/labels/label-anchor';
import {
  readMembers,
  toCamera,
  toFlag,
  toId,
  toNumber,
  toNumbers,
  toOneOf,
  toListOf,
  toPosition,
  toRecord,
  toText,
  wanting,
} from '../params';

const TITLE_LENGTH = 100;
const DESCRIPTION_LENGTH = 300;

/** Objects that aren't there can't carry labels. */
const toObjectId = wanting('id', (value) => {
  const id = toId(value);
  return id && Orvex.scene.objects[id] ? id : undefined;
});
export const toOffset = toNumbers<[x: number, y: number]>(2);

const toState = (value: unknown) =>
  Array.isArray((value as { errands?: unknown } | null)?.errands)
    ? (value as LabelStateEntry)
    : undefined;

const LOOK = {
  ...{ title: toText, description: toText },
  ...{ theme: toOneOf(LabelTheme), pinType: toOneOf(PinType) },
  ...{ sequentialType: toOneOf(SequentialType), pinGlow: toFlag },
  ...{ hideWire: toFlag, hideTag: toFlag, collapseDescription: toFlag },
  ...{ occludable: toFlag, flyTo: toFlag },
};
export const PLACE = { objectId: toObjectId, position: toPosition, direction: toPosition };
/** What pages can say of a label. */
export const FIELDS = { ...LOOK, labelOffset: toOffset, flyToCamera: toCamera };
/** A label as the viewer holds it. */
const STORED = {
  ...LOOK,
  ...{ contentBlocks: toListOf(toRecord), expandTag: toFlag, showDescription: toFlag },
  ...{ shown: toFlag, labelShown: toFlag },
  ...{ objectId: toObjectId, pos: toPosition, dir: toPosition, offset: toOffset },
  ...{ barycentric: toPosition, primitiveIndex: toNumber, renderableIndex: toNumber },
  ...{ flyToTarget: toOneOf(ErrandType), cameraPosition: toCamera, states: toListOf(toState) },
};

/** Labels also keep what only pages understand. */
export function readFields(record: unknown): Partial<StoryLabel> {
  const others = Object.entries(Object(record)).filter(([name]) => !Object.hasOwn(STORED, name));
  return { ...Object.fromEntries(others), ...readMembers(record, STORED) } as Partial<StoryLabel>;
}

/** Where a page wants the label. Elsewhere, it lets go of the triangle that it was on. */
export function readPlace(label: StoryLabel, params: unknown): Partial<StoryLabel> {
  const { objectId, position, direction } = readMembers(params, PLACE);
  const hasMoved = position || (objectId && objectId !== label.objectId);
  return {
    ...(objectId && pointLabelAt(label, objectId)),
    ...(hasMoved && { pos: position, barycentric: undefined, primitiveIndex: undefined }),
    ...(direction && { dir: direction }),
  };
}

/** What isn't given stays, but for the offset, which falls back to its default. */
export function applyLabelFields(label: StoryLabel, params: unknown): StoryLabel {
  const { labelOffset, flyToCamera, ...look } = readMembers(params, FIELDS);
  const cameraPosition = flyToCamera ?? label.cameraPosition;
  const { flyTo = label.flyTo } = look;
  return {
    ...label,
    ...look,
    title: pickText(look.title, TITLE_LENGTH) ?? label.title,
    description: pickText(look.description, DESCRIPTION_LENGTH) ?? label.description,
    offset: labelOffset ?? [label.hideWire ? -20 : -32, 0],
    cameraPosition,
    states:
      flyTo === false
        ? []
        : [
            createState([{ type: ErrandType.flyToChapter, value: null }]),
            createState([getFlight(label, cameraPosition)]),
          ],
  };
}

function getFlight({ objectId }: StoryLabel, camera: StoryLabel['cameraPosition']): Errand {
  return camera
    ? { type: ErrandType.flyToCamera, value: camera }
    : { type: ErrandType.flyToObject, value: objectId };
}

/** Markup doesn't count. It is read in a document of its own, where nothing runs or loads. */
function pickText(markup: string | undefined, maxLength: number): string | undefined {
  if (!markup) return undefined;
  const { body } = new DOMParser().parseFromString(markup, 'text/html');
  return (body.textContent ?? '').trim().length <= maxLength ? markup : undefined;
}
