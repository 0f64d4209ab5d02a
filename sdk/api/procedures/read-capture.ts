/*
 * Turns an unknown record into an `ApiSceneCapture`, or throws. `readCapture` first brings a
 * record in the engine's own format into the shape of the newer one, so both pass through the same
 * `VIEW` readers. Each of those vouches for one member, and the check at the end decides whether
 * enough of them were readable to open a story with.
 */
import { CameraRecord } from '../../engine-bridge/engine-types';
import { EngineRecipe } from '../../engine-bridge/paint/engine-recipe';
import { GradientBackground } from '../../shell/colors/gradient-background';
import { StoryLabel } from '../../story/labels/story-label';
import { KeptPlacement } from '../placing/placement';
import { readFields, toOffset } from './label-fields';
import {
  Reader,
  readMembers,
  toCamera,
  toFlag,
  toGradientType,
  toId,
  toListOf,
  toMembers,
  toNumber,
  toNumbers,
  toPosition,
  toRecord,
} from '../params';

interface CapturedObject {
  objectId: string;
  selected?: boolean;
  hidden?: boolean;
  /** The layers slider has hidden it. */
  peeled?: boolean;
  /** Where it isn't that of the chapter. */
  paint?: EngineRecipe;
}

/** A view of a story, for pages to keep. */
export interface ApiSceneCapture {
  camera: { lookAt: CameraRecord; zoom?: number };
  labels: StoryLabel[];
  /** Of the structure that people have clicked. */
  nameLabel?: StoryLabel;
  /** Of the page's own labels. */
  placements?: KeptPlacement[];
  storyId: string;
  objects: CapturedObject[];
  /** People have found this one of them, and see it through all else. */
  foundId?: string;
  background: { chapterId: string; background: GradientBackground }[];
  activeChapterId?: string;
  /** Of the layers slider, from 0 to 1. */
  layersPosition?: number;
}

/** The engine's own bookmarks, which pages kept before. */
export type LegacyCapture = ReturnType<typeof Orvex.bookmarks.capture>;

const OBJECT = {
  ...{ objectId: toId, selected: toFlag, hidden: toFlag, peeled: toFlag },
  paint: toRecord as Reader<EngineRecipe>,
};
/** Null says that there was none. */
const toSpot = (value: unknown) => (value === null ? null : toRecord(value) && readFields(value));
const PLACEMENT = {
  ...{ labelKey: toId, modelScale: toNumber, isFolded: toFlag },
  wishes: toMembers({ position: toPosition, occludable: toFlag, labelOffset: toOffset }),
  ...{ spot: toSpot, seenShare: toNumber, home: toSpot },
  // Keeps the word 'now', while a record is emptied: its content isn't carried over, only that
  // there was one.
  doubt: (value: unknown) => (value === 'now' ? value : toRecord(value) && {}),
};
const BACKGROUND = {
  ...{ colors: toListOf(toNumber), gradientType: toGradientType, colorStops: toNumbers(2) },
};

function toBackground(value: unknown): GradientBackground | undefined {
  const { colors, gradientType, colorStops } = readMembers(value, BACKGROUND);
  const isWhole = colors && gradientType && colorStops;
  return isWhole && new GradientBackground(colors, gradientType, colorStops);
}

/**
 * `Object()` lets null and undefined be asked for an `id` without throwing. The other fields pass
 * unread here, and `createLabel` picks them out later.
 */
const toLabel: Reader<StoryLabel> = (value) =>
  toId(Object(value).id) ? (value as StoryLabel) : undefined;

const VIEW = {
  // 'heart.json' becomes 'heart'. `restore` compares this id with that of the load it waits for,
  // so a file name would look like another story.
  storyId: (value: unknown) => toId(value)?.replace(/\.json$/, ''),
  activeChapterId: toId,
  foundId: toId,
  layersPosition: toNumber,
  camera(value: unknown) {
    const { lookAt, zoom } = readMembers(value, { lookAt: toCamera, zoom: toNumber });
    return lookAt && { lookAt, zoom };
  },
  labels: toListOf(toLabel),
  nameLabel: toLabel,
  placements: toListOf((value) => {
    // Only `labelKey` is a must. `{ labelKey: 'a' }` gets empty `wishes`, a null `spot`,
    // `modelScale` 0 and `isFolded` false. These stand after `...state`, or an undefined
    // `modelScale` in there would win over its default.
    const { labelKey, wishes = {}, spot = null, ...state } = readMembers(value, PLACEMENT);
    const { modelScale = 0, isFolded = false } = state;
    return labelKey ? { ...state, labelKey, wishes, spot, modelScale, isFolded } : undefined;
  }),
  objects: toListOf((value) => {
    // A flag that isn't given stays undefined, which isn't the same as false: `createSteps` shows
    // only what has `hidden: false`.
    const { objectId, ...flags } = readMembers(value, OBJECT);
    return objectId ? { objectId, ...flags } : undefined;
  }),
  background: toListOf((value) => {
    const entry = readMembers(value, { chapterId: toId, background: toBackground });
    const { chapterId, background } = entry;
    return chapterId && background && { chapterId, background };
  }),
};

export const isLegacyCaptureFormat = (record: unknown): record is LegacyCapture =>
  'engineVersion' in Object(record);

/** What lacks something must not take away the open story. */
export function readCapture(record: unknown): ApiSceneCapture {
  const view = readMembers(
    isLegacyCaptureFormat(record) ? convertCaptureFormat(record) : record,
    VIEW,
  );
  const { storyId, camera, labels, objects, background } = view;
  // Empty lists are truthy and pass, so a view without labels is whole, but one that lacks the
  // list is not. An empty `storyId` fails.
  const isWhole = storyId && camera && labels && objects && background;
  if (!isWhole) throw new Error('This is no view of a story');
  return view as ApiSceneCapture;
}

function convertCaptureFormat({ timeline, camera, objects = {} }: LegacyCapture): object {
  return {
    storyId: timeline?.rootName,
    camera: { lookAt: camera },
    labels: [],
    objects: Object.entries(objects).map(([objectId, state]) => {
      // `enabled` decides where both are given: `enabled: false, shown: true` is hidden. With
      // neither, the object counts as visible.
      const { enabled, shown } = readMembers(state, { enabled: toFlag, shown: toFlag });
      return { objectId, selected: false, hidden: (enabled ?? shown) === false };
    }),
    background: [],
    activeChapterId: timeline?.scrub?.chapterId,
  };
}
