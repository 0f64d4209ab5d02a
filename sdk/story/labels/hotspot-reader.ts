/*
 * Turns stored hotspot and annotation records into `StoryLabel` objects. For a hotspot, the look
 * comes from its theme and from words in `className`, while its camera actions become the errands
 * of two states. What the record keeps in `label` is laid over all of that at the end. Annotations
 * have no such words or actions, so the theme passed in decides their look and errands.
 */
import { makeId } from '../../shell/ids/make-id';
import { ModuleRecord } from '../load/module-record';
import { AnnotationRecord, EngineHotspot, HotspotTheme } from './engine-hotspot';
import { convertActionToErrand, filterHotspotActions, getHotspotAction } from './errand-actions';
import { hasContent } from './has-content';
import {
  Errand,
  ErrandType,
  LabelStateEntry,
  LabelTheme,
  PinType,
  SequentialType,
  StoryLabel,
} from './story-label';

const HOTSPOT_OFFSET: [number, number] = [22, -17];
const ANNOTATION_OFFSET: [number, number] = [40, 40];
const LABEL_VERBS = ['flyTo', 'hideHotspot', 'showHotspot', 'resetHotspots'];

/**
 * Null texts leave a state without a title or description of its own; readers here fill in errands
 * alone.
 */
export const createState = (errands: Errand[] = []): LabelStateEntry => ({
  title: null,
  description: null,
  errands,
});

/** Others are kept as they are, for whoever knows what they do. */
export function isLabel(record: ModuleRecord, hotspot: EngineHotspot): boolean {
  // Prefixes are compared, so `hideHotspot` also covers `hideHotspots:…`. A hotspot without
  // actions passes as a label, since `every` holds for an empty list.
  return getHotspotAction(record, hotspot).every((action) =>
    LABEL_VERBS.some((verb) => action.startsWith(verb)),
  );
}

/** One label from the record of its selected state and, if there is one, of its other state. */
export function readHotspots(
  record: ModuleRecord,
  chapterId: string,
  chapterIndex: number,
  first: EngineHotspot,
  second?: EngineHotspot,
): StoryLabel {
  // Words are found as substrings, so `has('plus')` is also true for a class such as
  // `circle-plus`.
  const { className = '', barycentric } = first;
  const has = (word: string) => className.includes(word);
  // Hide, show and reset actions are dropped here, because only flights become errands. A flight
  // to the chapter's camera comes back as `flyToCamera` with the camera found at its path, not as
  // `flyToChapter`.
  const toErrands = (hotspot: EngineHotspot) =>
    filterHotspotActions(getHotspotAction(record, hotspot))
      .map((action) => convertActionToErrand(record, chapterIndex, action))
      .filter((errand) => errand !== null);
  const errands = toErrands(first);
  const [errand] = errands;

  // Order matters: later members win, so `first.label` must stay last to override what was derived
  // from words and theme. The selected state goes last in `states`, where the writer looks for it,
  // although its record comes first. Without `second`, the other state simply has no errands. Each
  // read makes a new id unless `label` brings one.
  return Object.assign(new StoryLabel(first.title ?? ''), {
    id: makeId('hotspot'),
    objectId: first.objectId,
    chapterId,
    description: first.description ?? '',
    pinType: readPinType(has),
    sequentialType: has(SequentialType.Numerical)
      ? SequentialType.Numerical
      : SequentialType.Alphabetical,
    pinGlow: has('pulse'),
    occludable: true,
    shown: first.shown !== false,
    offset: readOffset(first.labelOffset ?? HOTSPOT_OFFSET, has),
    ...(barycentric
      ? {
          renderableIndex: first.renderableIndex ?? 0,
          barycentric,
          primitiveIndex: first.primitiveIndex,
        }
      : { pos: first.pos }),
    dir: first.dir,
    ...readLook(first, has),
    states: [createState(second && toErrands(second)), createState(errands)],
    flyTo: !!errand,
    flyToTarget: errand?.type ?? null,
    ...(errand?.type === ErrandType.flyToCamera && { cameraPosition: errand.value }),
    ...(first.contentBlocks && { contentBlocks: structuredClone(first.contentBlocks) }),
    ...structuredClone(first.label),
  });
}

/**
 * An `Annotation` theme gives a plain pin with no states; any other theme gives a plus-minus pin
 * whose selected state flies to the object and whose other state flies back to the chapter.
 */
export function readAnnotation(
  annotation: AnnotationRecord,
  chapterId: string,
  theme: LabelTheme,
): StoryLabel {
  const { objectId, barycentric, pos, dir } = annotation;
  const isAnnotation = theme === LabelTheme.Annotation;
  // A triangle anchor needs both the object and the barycentric coordinates, and then `pos` is
  // left out. Otherwise whichever of `pos` and `objectId` exists is kept.
  const anchor =
    objectId && barycentric
      ? { objectId, primitiveIndex: annotation.primitiveIndex, barycentric }
      : { ...(pos && { pos }), ...(objectId && { objectId }) };
  return Object.assign(new StoryLabel(annotation.title ?? ''), {
    id: annotation.annotationId ?? makeId('label'),
    chapterId,
    theme: isAnnotation ? LabelTheme.Annotation : LabelTheme.StudioNext,
    pinType: isAnnotation ? PinType.Default : PinType.PlusMinus,
    flyTo: !isAnnotation,
    states: isAnnotation
      ? []
      : [
          createState([{ type: ErrandType.flyToChapter, value: null }]),
          createState([{ type: ErrandType.flyToObject, value: objectId }]),
        ],
    occludable: annotation.occludable !== false,
    renderableIndex: annotation.renderableIndex ?? 0,
    ...anchor,
    ...(dir && { dir: Array.isArray(dir) ? dir : Object.values(dir) }),
    description: annotation.description ?? '',
    offset: annotation.labelOffset ?? ANNOTATION_OFFSET,
    shown: annotation.shown !== false,
    labelShown: annotation.labelShown !== false,
  });
}

type HasWord = (word: string) => boolean;

/**
 * The first match wins: a class with both `plus` and `sequential` gives a plus-minus pin.
 */
function readPinType(has: HasWord): PinType {
  if (has('plus') || has('minus')) return PinType.PlusMinus;
  if (has('sequential')) return PinType.Sequential;
  return has('none') ? PinType.None : PinType.Default;
}

/** The tag's side stands in words, whatever the sign says. */
function readOffset([x, y]: [number, number], has: HasWord): [number, number] {
  // With `left`, an offset of [22, -17] becomes [-22, -17], while [-22, -17] stays. Without either
  // word the sign stands.
  const isOnOtherSide = (has('left') && x > 0) || (has('right') && x < 0);
  return [isOnOtherSide ? -x : x, y];
}

/**
 * A missing theme counts as the classic hotspot. An unknown one sets nothing, so the label keeps
 * the values it was constructed with.
 */
function readLook(hotspot: EngineHotspot, has: HasWord): Partial<StoryLabel> {
  const hideWire = !has('leader-line');
  switch (hotspot.theme ?? HotspotTheme.classicHotspot) {
    case HotspotTheme.classicAnnotation:
      return {
        theme: LabelTheme.Annotation,
        showDescription: true,
        collapseDescription: has('collapsible'),
        expandTag: true,
        hideTag: false,
        hideWire,
      };
    case HotspotTheme.classicHotspot: {
      const hasTag = has('label');
      return {
        theme: LabelTheme.Classic,
        showDescription: hasTag,
        expandTag: hasTag,
        hideTag: !hasTag,
        collapseDescription: false,
        hideWire,
      };
    }
    case HotspotTheme.studioNext:
      return {
        theme: LabelTheme.StudioNext,
        showDescription: hasContent(hotspot),
        collapseDescription: has('collapsible'),
        hideTag: !hotspot.title,
        hideWire,
      };
    default:
      return {};
  }
}
