import type { ChapterRecord } from '../../../engine/timeline/chapter-record';
import type { CameraRecord } from '../../../engine/types';
import { catalog, find } from '../catalog';
import { add, mirror, moveTo, normalize, scale, subtract, type Vec } from '../shapes';
import { toEngine } from '../units';

/** The library of lights that all stories are shown in. */
export const LIGHTS = 'studio';

export const toPoint = ([x, y, z]: readonly number[]) => ({ x, y, z });

/** A camera by where it stands and what it looks at, in centimetres of the body. */
export function view(eye: Vec, look: Vec) {
  return {
    eye: toPoint(toEngine(eye)),
    look: toPoint(toEngine(look)),
    up: { x: 0, y: 1, z: 0 },
  };
}

export const show = (...ids: string[]) => Object.fromEntries(ids.map((id) => [id, true]));
export const hide = (...ids: string[]) => Object.fromEntries(ids.map((id) => [id, false]));
export const fade = (opacity: number, ...ids: string[]) =>
  Object.fromEntries(ids.map((id) => [id, opacity]));

const background = (inner: number[], outer: number[]) => ({
  colors: [...inner, 1, ...outer, 1],
  gradientType: 'radial',
  colorStops: [0, 100],
});
/** The two scenes of the viewer's theme. */
export const LIGHT = background([255, 254, 251], [235, 224, 210]);
export const DARK = background([75, 65, 61], [26, 22, 21]);

/** Animates nothing: what chapters without animation play. */
export const still = (seconds: number) => [
  {
    name: 'Still',
    start: 0,
    end: seconds,
    data: { timeline: 'dummy', start: 0, end: seconds, fit: true },
  },
];

/** What a chapter tells. All of it is its description: text blocks of chapters can't be translated. */
export const paragraphs = (...texts: string[]) => texts.join('\n\n');

const text = (markdown: string) => [{ type: 'markdown', markdown }];

/** Pictures that the text brings along, by their addresses. */
export const pictures = (...images: { src: string; alt: string; caption?: string }[]) => ({
  type: 'images',
  images: images.map(({ src, ...texts }) => ({ urls: { default: src, small: src }, ...texts })),
});

interface Pin {
  on: string;
  /** Where on the structure, if not in its middle. */
  near?: Vec;
  title: string;
  /** From the pin to the label, in pixels. */
  offset: [x: number, y: number];
}

interface LabelText extends Pin {
  description: string;
  contentBlocks?: object[];
  /** Where a click leads: to the structure, back to the chapter's own view, or to another one. */
  flyTo?: 'object' | 'chapter' | CameraRecord;
}

/**
 * Numbered labels whose pins one sees from a place: nothing may cover them when the chapter begins. The chapter keeps where
 * they lead.
 */
export function labels(
  eye: Vec,
  texts: LabelText[],
): Pick<ChapterRecord, 'hotspots' | 'customData'> {
  const customData: Record<string, unknown> = {};
  const createErrand = (place: number, { on, flyTo = 'object' }: LabelText) => {
    if (flyTo === 'chapter') return 'flyToAsync:currentChapter.flyTo';
    const key = `errand_${place}`;
    customData[key] = flyTo === 'object' ? find(on) : flyTo;
    return `${flyTo === 'object' ? 'flyToObject' : 'flyTo'}Async:currentChapter.customData.${key}`;
  };
  const hotspots = texts.map((label, place) => {
    const { on, title, description, offset, contentBlocks } = label;
    return {
      shown: true,
      objectId: find(on),
      pos: toEngine(findPin(label, eye)),
      labelOffset: offset,
      theme: 'classic-annotation',
      title,
      description,
      type: 'circle-label',
      className:
        'circle draggable sequential numerical leader-line label collapsible collapsed ' +
        (offset[0] < 0 ? 'left' : 'right'),
      actions: [createErrand(place, label)],
      ...(contentBlocks && { contentBlocks }),
    };
  });
  return { hotspots, customData };
}

/** A place on a structure, on the side that one sees from there. */
function findPin({ on, near }: Pin, eye: Vec): Vec {
  const { structure, isLeft } = catalog.find(({ objectId }) => objectId === find(on))!;
  const shape = isLeft ? mirror(structure.shape) : structure.shape;
  if (near) return moveTo(shape, near);
  const { min, max } = shape.box;
  const middle = scale(add(min, max), 0.5);
  const radius = Math.hypot(...subtract(max, min)) / 4;
  return moveTo(shape, add(middle, scale(normalize(subtract(eye, middle)), radius)));
}

interface QuestionText {
  id: string;
  prompt: string;
  explanation?: string;
}

const question = (type: string, { id, prompt, explanation }: QuestionText, data?: object) => ({
  id: `question-${id}`,
  type,
  questionPrompt: text(prompt),
  ...(explanation && { explanation: text(explanation) }),
  ...(data && { data }),
});

/** Asks nothing, and lets one read. */
export const instructions = (texts: QuestionText) => question('text-only', texts);

export function choice(texts: QuestionText, answers: string[], correct: number) {
  const options = answers.map((label, index) => ({ value: `${index}`, label }));
  return question('multiple-choice', texts, { options, correctAnswer: `${correct}` });
}

/** Whatever people have turned before, the question begins with this view. */
const seenFrom = ([eye, look]: [eye: Vec, look: Vec]) => ({
  sceneConfig: { camera: { location: view(eye, look) } },
});

export function pick(texts: QuestionText, from: [eye: Vec, look: Vec], correct: string[]) {
  const data = { correctAnswer: correct.map(find), selectType: 'all' };
  return { ...question('select-anatomy', texts, data), ...seenFrom(from) };
}

/** Asks for the names of numbered places, and shows them from where they are seen best. */
export function name(texts: QuestionText, from: [eye: Vec, look: Vec], pins: Pin[]) {
  const [eye] = from;
  const options = pins.map((pin, index) => ({
    value: `${index}`,
    label: {
      id: `label-${texts.id}-${index}`,
      title: pin.title,
      objectId: find(pin.on),
      pos: toEngine(findPin(pin, eye)),
      offset: pin.offset,
      theme: 'studioNext',
      pinType: 'sequential',
      sequentialType: 'numerical',
      expandTag: true,
      showDescription: true,
      occludable: true,
      shown: true,
      states: [],
    },
  }));
  const correctAnswer = options.map(({ value }) => value);
  return { ...question('label-anatomy', texts, { options, correctAnswer }), ...seenFrom(from) };
}
