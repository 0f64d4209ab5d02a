import type { ChapterRecord } from '../../../engine/timeline/chapter-record';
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
export const LIGHT = background([250, 250, 252], [196, 204, 216]);
export const DARK = background([58, 66, 84], [16, 19, 28]);

/** Animates nothing: what chapters without animation play. */
export const still = (seconds: number) => [
  {
    name: 'Still',
    start: 0,
    end: seconds,
    data: { timeline: 'dummy', start: 0, end: seconds, fit: true },
  },
];

export const text = (markdown: string) => [{ type: 'markdown', markdown }];

interface LabelText {
  on: string;
  title: string;
  description: string;
  /** From the pin to the label, in pixels. */
  offset: [x: number, y: number];
}

/** Labels whose pins one sees from a place. */
export function labels(eye: Vec, ...texts: LabelText[]): ChapterRecord['hotspots'] {
  return texts.map(({ on, title, description, offset }) => ({
    shown: true,
    objectId: find(on),
    pos: toEngine(findPin(on, eye)),
    labelOffset: offset,
    theme: 'studio-light',
    title,
    description,
    type: 'circle-label',
    className: `circle draggable plus leader-line label ${offset[0] < 0 ? 'left' : 'right'}`,
    actions: [],
  }));
}

/** A place on a structure, on the side that one sees from there. */
function findPin(name: string, eye: Vec): Vec {
  const { structure, isLeft } = catalog.find(({ objectId }) => objectId === find(name))!;
  const shape = isLeft ? mirror(structure.shape) : structure.shape;
  const { min, max } = shape.box;
  const middle = scale(add(min, max), 0.5);
  const radius = Math.hypot(...subtract(max, min)) / 4;
  return moveTo(shape, add(middle, scale(normalize(subtract(eye, middle)), radius)));
}

export function choice(
  id: string,
  prompt: string,
  answers: string[],
  correct: number,
  explanation: string,
) {
  return {
    id: `question-${id}`,
    type: 'multiple-choice',
    questionPrompt: text(prompt),
    explanation: text(explanation),
    data: {
      options: answers.map((label, index) => ({ value: `${index}`, label })),
      correctAnswer: `${correct}`,
    },
  };
}

export function pick(id: string, prompt: string, correct: string[], explanation: string) {
  return {
    id: `question-${id}`,
    type: 'select-anatomy',
    questionPrompt: text(prompt),
    explanation: text(explanation),
    data: { correctAnswer: correct.map(find), selectType: 'all', showAnswerList: true },
  };
}
