/*
 * Describes two modules as plain data: the whole body in one chapter, and the heart as a story in
 * several. Small helpers turn structure names, centimetres and texts into the records for cameras,
 * visibility, labels and questions. Both modules use the same model id and build their scene graph
 * from the catalog. The heart's chapters and its blood stream are put together once, when this
 * module loads, and createHeartModule wraps them. Tweens and lights come from functions of their
 * own, and the modules refer to them by library name.
 */
import type { ModuleRecord } from '../../engine/modules/module-record';
import type { ParticleSystemConfig } from '../../engine/particles/particle-types';
import type { LightRecord } from '../../engine/renderer/lights';
import type { ChapterRecord } from '../../engine/timeline/chapter-record';
import { catalog, createSceneGraph, find, groupId, MODEL } from './catalog';
import { toEngine } from './units';

export const BODY_MODULE = 'production/maleAdult/maleAdult_standard.json';
export const HEART_MODULE = 'production/maleAdult/heart';
/** The library of tweens that the heart's story plays. */
export const TWEENS = 'heartStory';
/** The library of lights that all stories are shown in. */
export const LIGHTS = 'studio';

/**
 * Reads the first three numbers and ignores the rest. It converts no units, so places in the body
 * go through toEngine first, while directions of light come here as they are.
 */
const toPoint = ([x, y, z]: readonly number[]) => ({ x, y, z });

/** A camera by where it stands and what it looks at, in centimetres of the body. */
function view(eye: readonly number[], look: readonly number[]) {
  // Eye and look must both pass through toEngine, or the camera would look past its target. The up
  // direction is already the engine's and is not converted.
  return {
    eye: toPoint(toEngine(eye)),
    look: toPoint(toEngine(look)),
    up: { x: 0, y: 1, z: 0 },
  };
}

/**
 * Results of show and hide are spread into one object, where a later entry wins over an earlier
 * one with the same id. Keep hide after show when both may name the same object.
 */
const show = (...ids: string[]) => Object.fromEntries(ids.map((id) => [id, true]));
const hide = (...ids: string[]) => Object.fromEntries(ids.map((id) => [id, false]));
/**
 * The opacity comes first, because the ids take up all remaining arguments. One call gives its ids
 * a single value; different values need several calls spread together.
 */
const fade = (opacity: number, ...ids: string[]) =>
  Object.fromEntries(ids.map((id) => [id, opacity]));

/**
 * Each color takes three numbers from 0 to 255, and the 1 after it is its opacity. Inner and outer
 * thus fill eight places, four for each of the two stops. The legend and the lights count their
 * colors from 0 to 1 instead.
 */
const background = (inner: number[], outer: number[]) => ({
  colors: [...inner, 1, ...outer, 1],
  gradientType: 'radial',
  colorStops: [0, 100],
});
const LIGHT = background([250, 250, 252], [196, 204, 216]);
const DARK = background([58, 66, 84], [16, 19, 28]);

/** Without it, edges show steps. */
const SMOOTH = [{ effect: 'fxaa' }];

/** Animates nothing: what chapters without animation play. */
const still = (seconds: number) => [
  {
    name: 'Still',
    start: 0,
    end: seconds,
    data: { timeline: 'dummy', start: 0, end: seconds, fit: true },
  },
];

/**
 * The first part of a group's path names its system: 'Muscles/...' gives 'Muscles'. Many
 * structures share a system, so the set leaves one id for each. A new top group in the catalog
 * appears in the body without a change here.
 */
const SYSTEMS = [
  ...new Set(catalog.map(({ structure }) => groupId(structure.group.split('/')[0]))),
];
/**
 * The slash matters: a structure whose group is just 'Muscles' is not among these, nor one from a
 * group whose name merely begins alike.
 */
const MUSCLES = catalog.filter(({ structure }) => structure.group.startsWith('Muscles/'));
/**
 * Written out with the model's prefix, whereas the tween in createTweens names the skin without
 * it. A new name for the skin has to be changed in both places.
 */
const SKIN = `${MODEL}-Skin_ID`;
const HEART = groupId('Heart');
const VESSELS = groupId('Circulatory system');

/** The whole body, to begin with. */
export function createBodyModule(): ModuleRecord {
  // The only chapter plays a dummy timeline, so no tweens are listed. Whole systems are switched
  // on first, then single muscles off by their object ids. The test is for muscles not marked as
  // left, so one that lies in the middle and has no such mark is hidden along with those on the
  // right. The camera stands two metres away, at z -200, and looks slightly down, from height 102
  // to 90.
  return {
    displayName: 'Human body',
    description: 'The male body with its bones, muscles, organs, vessels and nerves.',
    stateId: MODEL,
    sceneGraph: createSceneGraph(),
    assetLibraries: { tweens: [], reflections: [], lights: [`${MODEL}/${LIGHTS}`] },
    chapters: [
      {
        displayName: 'Human body',
        description: 'Turn the body, and choose a structure to learn its name.',
        jumpTo: view([0, 102, -200], [0, 90, 0]),
        background: LIGHT,
        timelineMap: still(2),
        // Half of the body in its flesh, and half of it open.
        showObjects: {
          ...show(...SYSTEMS),
          ...hide(...MUSCLES.filter(({ isLeft }) => !isLeft).map(({ objectId }) => objectId)),
          ...hide(find('Diaphragm')),
        },
        customData: { postprocess: SMOOTH },
      },
    ],
  };
}

/**
 * The text for one label. `on` is a structure's name in the catalog, not an object id; labels
 * looks the id up.
 */
interface LabelText {
  on: string;
  title: string;
  description: string;
  /** From the structure to the label, in pixels. */
  offset: [x: number, y: number];
}

/** Labels hang on the middle of their structures. */
function labels(...texts: LabelText[]): ChapterRecord['hotspots'] {
  // The sign of the horizontal offset also picks the class for the side: -150 gives 'left', 140
  // gives 'right', and 0 counts as right. Moving a label across its structure therefore needs only
  // a new offset.
  return texts.map(({ on, title, description, offset }) => ({
    shown: true,
    objectId: find(on),
    labelOffset: offset,
    theme: 'studio-light',
    title,
    description,
    type: 'circle-label',
    className: `circle draggable plus leader-line label ${offset[0] < 0 ? 'left' : 'right'}`,
    actions: [],
  }));
}

const text = (markdown: string) => [{ type: 'text', data: { markdown } }];

/**
 * `correct` is the position in `answers`, counted from 0. In the question about where the heart
 * lies, 1 means 'Between the lungs'. Whoever reorders the answers must move this number along with
 * them.
 */
function choice(
  id: string,
  prompt: string,
  answers: string[],
  correct: number,
  explanation: string,
) {
  // Option values are positions written as strings, so the correct answer becomes a string too: 2
  // turns into '2' and matches the third option.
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

/**
 * Takes structure names and stores object ids, since the answer is given by choosing objects in
 * the model. Several names may be correct at once.
 */
function pick(id: string, prompt: string, correct: string[], explanation: string) {
  return {
    id: `question-${id}`,
    type: 'select-anatomy',
    questionPrompt: text(prompt),
    explanation: text(explanation),
    data: {
      correctAnswer: correct.map(find),
      selectType: 'all',
      showAnswerList: true,
    },
  };
}

/**
 * Passed straight to map, find also receives the position and the whole list as further arguments.
 * Giving it an optional second parameter would change what happens here and in pick.
 */
const CHAMBERS = ['Left_Ventricle', 'Right_Ventricle', 'Left_Atrium', 'Right_Atrium'].map(find);
const AORTA = ['Base_of_aorta', 'Aortic_Arch', 'Descending_Aorta'].map(find);

/** The heart beats once in a second of the model's time. */
const beating = (seconds: number) => [
  {
    name: 'Beating heart',
    start: 0,
    end: seconds,
    data: {
      timeline: MODEL,
      start: 0,
      end: 1,
      fit: false,
      onEnd: 'loop' as const,
    },
  },
];

/**
 * Shared by the chapters that show both kinds of vessels, so that their wording and colors stay
 * alike.
 */
const BLOOD_LEGEND = [
  { label: 'Blood rich in oxygen', colors: [0.82, 0.12, 0.1] },
  { label: 'Blood poor in oxygen', colors: [0.2, 0.32, 0.68] },
];

/**
 * The order here is the order of the story. The first chapter runs through the model's time from 0
 * to 6, where the skin fades; beating chapters repeat only the stretch from 0 to 1. A chapter that
 * wants particles names the system in its customData, and that name must equal the id of `blood`,
 * whose definition the module carries. This list is evaluated at load, so whatever it calls must
 * already be usable then.
 */
const chapters: ChapterRecord[] = [
  {
    displayName: 'Where the heart lies',
    description: 'The heart lies behind the breastbone, a little to the left, between the lungs.',
    flyTo: view([0, 144, -92], [0, 137, 0]),
    background: LIGHT,
    showObjects: {
      ...show(SKIN, groupId('Skeleton'), HEART, groupId('Respiratory system')),
      ...hide(find('Diaphragm')),
    },
    // The tweens of the story lie at the beginning of the model's time.
    timelineMap: [
      {
        name: 'The skin fades',
        start: 0,
        end: 6,
        data: { timeline: MODEL, start: 0, end: 6, fit: true },
      },
    ],
    hotspots: labels({
      on: 'Sternum',
      title: 'Sternum',
      description: 'The breastbone protects the heart.',
      offset: [140, -60],
    }),
    quizQuestions: [
      choice(
        'place',
        'Where does the heart lie?',
        ['In the belly', 'Between the lungs', 'In the neck'],
        1,
        'It lies between the lungs, behind the breastbone.',
      ),
    ],
  },
  {
    displayName: 'The beating heart',
    description: 'About seventy times a minute the heart draws together and drives the blood on.',
    flyTo: view([6, 139, -46], [-1.2, 137, -3]),
    background: DARK,
    loop: true,
    showObjects: show(HEART),
    timelineMap: beating(8),
    hotspots: labels(
      {
        on: 'Left_Ventricle',
        title: 'Left ventricle',
        description: 'Drives the blood through the body.',
        offset: [150, 60],
      },
      {
        on: 'Right_Atrium',
        title: 'Right atrium',
        description: 'Takes the blood that comes back.',
        offset: [-150, -40],
      },
    ),
    legend: BLOOD_LEGEND,
  },
  {
    displayName: 'Four chambers',
    description: 'Cut open, the heart shows two atria above and two ventricles below.',
    flyTo: view([2, 135, -36], [-1.2, 133.4, -3]),
    background: DARK,
    showObjects: show(groupId('Chambers'), groupId('Valves')),
    timelineMap: still(4),
    clippingPlanes: {
      clips: { front: { clipId: 'front', enabled: true, progress: 0.4 } },
      boundary: toBoundary([-10, 126, -10], [8, 140, 4]),
    },
    hotspots: labels(
      {
        on: 'Mitral_Valve',
        title: 'Mitral valve',
        description: 'Lets the blood into the left ventricle, and not back.',
        offset: [150, -70],
      },
      {
        on: 'Tricuspid_Valve',
        title: 'Tricuspid valve',
        description: 'Does the same on the right.',
        offset: [-150, 60],
      },
    ),
    quizQuestions: [
      choice(
        'chambers',
        'How many chambers has the heart?',
        ['Two', 'Three', 'Four'],
        2,
        'Two atria and two ventricles.',
      ),
      pick(
        'mitral',
        'Choose the mitral valve.',
        ['Mitral_Valve'],
        'It lies between the left atrium and the left ventricle.',
      ),
    ],
  },
  {
    displayName: 'The great vessels',
    description: 'Veins bring the blood to the heart, and arteries carry it away.',
    flyTo: view([-26, 152, -50], [0, 140, -2]),
    background: LIGHT,
    showObjects: show(HEART, VESSELS),
    opacityObjects: fade(0.45, ...CHAMBERS),
    timelineMap: beating(6),
    hotspots: labels(
      {
        on: 'Aortic_Arch',
        title: 'Aortic arch',
        description: 'The largest artery of the body.',
        offset: [150, -80],
      },
      {
        on: 'Superior_Vena_Cava',
        title: 'Superior vena cava',
        description: 'Brings the blood from the head and the arms.',
        offset: [-160, -60],
      },
    ),
    legend: BLOOD_LEGEND,
    quizQuestions: [
      pick(
        'arch',
        'Choose the aortic arch.',
        ['Aortic_Arch'],
        'It bends to the left and backwards, and the arteries of head and arms leave it.',
      ),
    ],
  },
  {
    displayName: 'Blood in the aorta',
    description:
      'From the left ventricle the blood rises into the arch and turns down into the body.',
    flyTo: view([30, 144, -44], [0, 137, 0]),
    background: DARK,
    showObjects: show(...AORTA, find('Left_Ventricle')),
    opacityObjects: fade(0.28, ...AORTA),
    timelineMap: beating(10),
    loop: true,
    customData: { particleSystems: ['blood'] },
    quizQuestions: [
      choice(
        'aorta',
        'Which chamber drives the blood into the aorta?',
        ['Right atrium', 'Left ventricle', 'Right ventricle'],
        1,
        'The left ventricle has the strongest wall.',
      ),
    ],
  },
  {
    displayName: 'Vessels of its own',
    description: 'The coronary arteries supply the muscle of the heart itself.',
    flyTo: view([-20, 134, -38], [-2, 134.6, -4]),
    background: LIGHT,
    showObjects: show(
      groupId('Chambers'),
      groupId('Coronary vessels'),
      find('Base_of_aorta'),
      find('Pulmonary_Trunk'),
    ),
    timelineMap: beating(6),
    hotspots: labels({
      on: 'Anterior_Interventricular_Artery',
      title: 'Anterior interventricular artery',
      description: 'Runs down between the ventricles.',
      offset: [150, 70],
    }),
  },
];

/**
 * Has to stay a function declaration: the chapters above call it while the module loads, and a
 * const arrow function at this place would not be initialized yet.
 */
function toBoundary(from: readonly number[], to: readonly number[]) {
  // Nothing is sorted here. The first corner must come out of toEngine with the smaller value on
  // each axis, or a minimum would exceed its maximum.
  const [xmin, ymin, zmin] = toEngine(from);
  const [xmax, ymax, zmax] = toEngine(to);
  return { xmin, ymin, zmin, xmax, ymax, zmax };
}

/** From the ventricle over the arch and down: places, and how wide the stream is there. */
const STREAM = [
  [-1.6, 135, -3.2, 0.9],
  [-0.2, 137.6, -3.9, 1],
  [0.9, 139.4, -4, 0.95],
  [1.4, 142, -3.3, 0.9],
  [0.8, 143.7, -2.5, 0.9],
  [-0.8, 144.8, -1.2, 0.85],
  [-2.5, 144, 1, 0.85],
  [-2.9, 141.6, 3, 0.8],
  [-2.5, 136, 4.2, 0.78],
  [-1.9, 128, 3.6, 0.72],
  [-1, 121, 1.8, 0.68],
  [-0.8, 113, -0.1, 0.62],
];

/**
 * Particles start at the first place of STREAM and follow its places in order as the nodes of
 * their path. A node's radius is 0.36 of the width given there, so 0.9 becomes 0.324 at the start
 * and 0.62 becomes about 0.223 at the end. That radius does not pass through toEngine, so a new
 * scale there calls for a new factor here. The sprite image is divided into 4 by 4 pictures, which
 * a replacement has to keep.
 */
const blood: ParticleSystemConfig = {
  id: 'blood',
  numParticles: 700,
  emissionAverage: 70,
  pointSize: 19,
  maxSpeed: 3,
  spriteRows: 4,
  spriteCols: 4,
  // Drawn first, so that they show through the wall of the vessel.
  properties: {
    perspectivePoints: true,
    clipping: false,
    depthMask: false,
    layer: -1,
  },
  textures: [
    { src: `${MODEL}/particles/blood.png`, applyTo: 'color' },
    { src: `${MODEL}/particles/blood-alpha.png`, applyTo: 'alpha' },
  ],
  creators: [
    {
      type: 'SpherePosition',
      translate: toEngine(STREAM[0]),
      scale: [0.2, 0.2, 0.2],
    },
    {
      type: 'DirectionalVelocity',
      directionAverage: [0.3, 1, 0],
      directionVariance: 0.2,
      forceAverage: 2,
    },
    { type: 'Lifetime', average: 14, variance: 1 },
    { type: 'RandomScale', average: 0.9, variance: 0.3 },
    { type: 'RandomRotation', average: 0, variance: 180 },
    { type: 'RandomRotationSpeed', average: 0, variance: 60 },
    { type: 'SpriteAnimationDuration', average: 2.4, variance: 0.6 },
  ],
  updaters: [
    {
      type: 'Path',
      nodes: STREAM.map((place) => ({
        position: toEngine(place),
        radius: 0.36 * place[3],
        forceAverage: 9,
      })),
    },
    { type: 'BrownianMotion', frequency: 5, forceAverage: 8 },
    { type: 'SpriteAnimation' },
  ],
  constraints: [{ type: 'PathRadius' }, { type: 'PathKill' }, { type: 'LifetimeKill' }],
};

/**
 * Each chapter is copied with smoothing put before its own customData. The blood chapter so keeps
 * its particle system and gains the smoothing, a chapter without customData gets the smoothing
 * alone, and one that set its own postprocess would override it. The copies are shallow: what lies
 * deeper, such as hotspots and questions, is shared between calls and should not be altered.
 */
export function createHeartModule(): ModuleRecord {
  return {
    displayName: 'The heart',
    description: 'How the heart is built, and how it drives the blood.',
    stateId: MODEL,
    sceneGraph: createSceneGraph(),
    assetLibraries: {
      tweens: [`${MODEL}/${TWEENS}`],
      reflections: [],
      lights: [],
    },
    customData: { particleSystems: [blood] },
    chapters: chapters.map((chapter) => ({
      ...chapter,
      customData: { postprocess: SMOOTH, ...chapter.customData },
    })),
    quizSettings: {
      enabled: true,
      showSummary: true,
      showExplanation: true,
      showSubmit: true,
      showProgress: true,
    },
  };
}

/** The tweens of the story, on the model's time axis. */
export function createTweens() {
  // Keys and targets belong together by position. Opacity holds at 1 from 0 to 1 and reaches 0 at
  // 5, one second before the first chapter's stretch ends. The hold also covers the second that
  // the beating chapters repeat, so the fade does not run during a heartbeat.
  return {
    tweens: {
      fadeSkin: {
        type: 'lerp:objectAttr',
        objectId: 'Skin_ID',
        keys: [0, 1, 5],
        targets: [{ o: { val: 1 } }, { o: { val: 1 } }, { o: { val: 0 } }],
      },
    },
  };
}

/** As in a studio: one strong light from the upper left, a weak one against it, and one from behind. */
export function createLights(): { lights: LightRecord[] } {
  // The direction is the way the light travels, measured from the camera because of the 'view'
  // space. So the lighting stays put on the screen while the viewer moves around the body. Only
  // the highlights can be switched for each light; diffuse is on for all three.
  const light = (lightId: string, color: number[], dir: number[], specular: boolean) => ({
    lightId,
    params: {
      mode: 'dir',
      color: toColor(color),
      dir: toPoint(dir),
      diffuse: true,
      specular,
      space: 'view',
    },
  });
  // The ambient light lifts what the other three do not reach. The helper's mode and space widen
  // to plain strings, hence the cast, and behind it the compiler will not notice a misspelt value.
  return {
    lights: [
      { lightId: 'room', params: { mode: 'ambient', color: toColor([0.28, 0.27, 0.29]) } },
      light('main', [0.86, 0.83, 0.78], [0.45, -0.55, -1], true),
      light('against', [0.24, 0.27, 0.32], [-1, 0.1, -0.7], false),
      light('behind', [0.4, 0.42, 0.46], [0.2, -0.5, 1], true),
    ] as LightRecord[],
  };
}

/**
 * Expects three parts from 0 to 1 and neither clamps nor rescales them, so values from 0 to 255 as
 * in `background` would not fit here.
 */
function toColor([r, g, b]: number[]) {
  return { r, g, b };
}
