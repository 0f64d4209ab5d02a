import { CameraRecord } from '../../engine-bridge/engine-types';
import { createState } from '../../story/labels/hotspot-reader';
import { Errand, ErrandType, StoryLabel } from '../../story/labels/story-label';

const TITLE_LENGTH = 100;
const DESCRIPTION_LENGTH = 300;

/** What pages can say of a label. */
type LabelFields = Partial<Omit<StoryLabel, 'cameraPosition' | 'offset'>> & {
  labelOffset?: [x: number, y: number];
  flyToCamera?: CameraRecord;
};

export function withFields(label: StoryLabel, fields: Partial<StoryLabel>): StoryLabel {
  const changed = Object.assign(new StoryLabel(label.title), label, fields);
  for (const text of [changed.title ?? '', changed.description ?? '']) {
    if (typeof text !== 'string') throw new TypeError('A label is described in texts');
  }
  return changed;
}

/** What isn't given stays, but for the offset, which falls back to its default. */
export function applyLabelFields(label: StoryLabel, fields: LabelFields): StoryLabel {
  const { hideWire, hideTag, pinGlow, collapseDescription, occludable } = fields;
  const { theme, pinType, sequentialType } = fields;
  const cameraPosition = fields.flyToCamera ?? label.cameraPosition;
  const flyTo = fields.flyTo === undefined ? label.flyTo : fields.flyTo;
  return withFields(label, {
    title: pickText(fields.title, TITLE_LENGTH) ?? label.title,
    description: pickText(fields.description, DESCRIPTION_LENGTH) ?? label.description,
    theme: theme || label.theme,
    pinType: pinType || label.pinType,
    sequentialType: sequentialType || label.sequentialType,
    offset: fields.labelOffset ?? [label.hideWire ? -20 : -32, 0],
    pinGlow: pinGlow ?? label.pinGlow,
    hideWire: hideWire ?? label.hideWire,
    hideTag: hideTag ?? label.hideTag,
    collapseDescription: collapseDescription ?? label.collapseDescription,
    occludable: occludable ?? label.occludable,
    cameraPosition,
    flyTo,
    states:
      flyTo === false
        ? []
        : [
            createState([{ type: ErrandType.flyToChapter, value: null }]),
            createState([getFlight(label, cameraPosition)]),
          ],
  });
}

function getFlight({ objectId }: StoryLabel, camera: CameraRecord | undefined): Errand {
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
