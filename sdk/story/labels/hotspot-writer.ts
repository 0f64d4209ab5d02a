/*
 * Writes a `StoryLabel` back as hotspot records, the counterpart of the reader. A shared base is
 * cloned for each state, then gets that state's actions, and two records are linked so that they
 * swap on a click. Members that the records can't express go into `label` on the first record. The
 * caller receives the custom data that the actions point to along with the records, and both must
 * reach the same chapter.
 */
import { EngineHotspot, HotspotTheme, HotspotType } from './engine-hotspot';
import { convertErrandToAction, ErrandData } from './errand-actions';
import { LabelTheme, PinType, StoryLabel } from './story-label';

export interface SerializedLabel {
  data: ErrandData;
  hotspots: EngineHotspot[];
}

/**
 * Themes not listed here are written as `studioNext`.
 */
const THEMES: Partial<Record<LabelTheme, HotspotTheme>> = {
  [LabelTheme.Annotation]: HotspotTheme.classicAnnotation,
  [LabelTheme.Classic]: HotspotTheme.classicHotspot,
};

/** What the records of a label have no words for, or not for every label. */
const LABEL_MEMBERS = [
  'pinType',
  'expandTag',
  'showDescription',
  'collapseDescription',
  'hideTag',
  'occludable',
  'labelShown',
] as const satisfies (keyof StoryLabel)[];

/**
 * Writes a label as the records of its states: the selected one first. `pos` is where its anchor lies in the world, and
 * `firstIndex` the place that the first record takes in the chapter.
 */
export function writeHotspots(
  label: StoryLabel,
  pos: number[] | undefined,
  chapterCamera: string,
  firstIndex: number,
): SerializedLabel {
  // Filled as a side effect of `toActions`, so it is complete only once the actions of all states
  // have been converted.
  const data: ErrandData = {};
  const toActions = (errands: StoryLabel['states'][number]['errands']) =>
    errands.map((errand) => {
      const { action, data: added } = convertErrandToAction(errand, chapterCamera);
      Object.assign(data, added);
      return action;
    });

  const base = writeBase(label, pos);
  // The last state is the selected one. A label without states still yields one record, with no
  // actions.
  const others = label.states.slice(0, -1);
  const selected = label.states.at(-1);
  const hotspots: EngineHotspot[] = [
    {
      ...structuredClone(base),
      actions: selected ? ['resetHotspots', ...toActions(selected.errands)] : [],
    },
    ...others.map(({ errands }) => ({
      ...structuredClone(base),
      className: base.className!.replace('plus', 'minus'),
      actions: toActions(errands),
    })),
  ];
  // The paths hold places in the chapter's list, so the two records must be stored side by side
  // from `firstIndex` on.
  if (hotspots.length === 2) linkStates(hotspots, firstIndex, label.collapseDescription);

  // The side is also written as a word, since the reader trusts it over the sign: x = -22 adds
  // `left`, and x = 0 adds nothing.
  const [x = 0] = label.offset ?? [];
  const side = x < 0 ? ' left' : x > 0 ? ' right' : '';
  for (const hotspot of hotspots) hotspot.className += side;
  if (label.contentBlocks) hotspots[0].contentBlocks = structuredClone(label.contentBlocks);
  hotspots[0].label = writeOthers(label);
  return { data, hotspots };
}

/** Is the label's anchor a point of a triangle? */
export function hasTriangle({ objectId, primitiveIndex, barycentric }: StoryLabel): boolean {
  return !!objectId && primitiveIndex != null && !!barycentric;
}

/**
 * `shown` is true here whatever the label says; the label's own value travels in `label`.
 */
function writeBase(label: StoryLabel, pos: number[] | undefined): EngineHotspot {
  const { objectId, renderableIndex = 0, primitiveIndex, barycentric, dir, title } = label;
  return {
    shown: true,
    ...(objectId && { objectId }),
    ...(hasTriangle(label) && { renderableIndex, primitiveIndex, barycentric }),
    ...(pos && { pos }),
    ...(Array.isArray(dir) && { dir: [...dir] }),
    labelOffset: label.offset,
    theme: THEMES[label.theme] ?? HotspotTheme.studioNext,
    ...(title && { title, description: label.description }),
    type: title ? HotspotType.CircleLabel : HotspotType.Circle,
    className: writeClassName(label),
  };
}

/**
 * Undefined members are left out, or they would overwrite derived values when read. A description
 * without a title is kept here because the base drops it, and an empty `states` is noted because
 * the reader would otherwise make two.
 */
function writeOthers(label: StoryLabel): Partial<StoryLabel> {
  const { description, states, title } = label;
  const members = LABEL_MEMBERS.filter((member) => label[member] !== undefined);
  return {
    ...Object.fromEntries(members.map((member) => [member, label[member]])),
    shown: !!label.shown,
    ...(!title && description && { description }),
    ...(!states.length && { states: [] }),
  };
}

/**
 * These words must match what the reader searches for. `linkStates` later removes ` collapsed`
 * with its leading space, so that word can't come first.
 */
function writeClassName(label: StoryLabel): string {
  const { pinType, sequentialType } = label;
  const words = [
    'circle',
    'draggable',
    label.pinGlow && 'pulse',
    pinType === PinType.PlusMinus && 'plus',
    pinType === PinType.Sequential && `sequential ${sequentialType}`,
    pinType === PinType.None && 'none',
    !label.hideWire && 'leader-line',
    !label.hideTag && 'label',
    label.collapseDescription && 'collapsible collapsed',
  ];
  return words.filter(Boolean).join(' ');
}

/** A click on one of the two records shows the other. */
function linkStates(
  [first, second]: EngineHotspot[],
  firstIndex: number,
  isCollapsible: boolean,
): void {
  const path = (index: number) => `currentChapter.hotspots[${index}]`;
  const swap = (hidden: number, shown: number) => [
    `hideHotspots:${path(hidden)}`,
    `showHotspots:${path(shown)}`,
  ];
  // With `firstIndex` 4, the first record hides 4 and shows 5, and the second does the reverse.
  // The swaps come after the flights already in the lists.
  first.actions!.push(...swap(firstIndex, firstIndex + 1));
  second.actions!.push(...swap(firstIndex + 1, firstIndex));
  second.shown = false;
  if (isCollapsible) second.className = second.className!.replace(' collapsed', '');
}
