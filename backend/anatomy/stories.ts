import type { ModuleRecord } from '../../engine/modules/module-record';
import type { ChapterRecord } from '../../engine/timeline/chapter-record';
import { catalog, createSceneGraph, find, groupId, MODEL } from './catalog';
import { toEngine } from './units';

export const BODY_MODULE = 'production/maleAdult/maleAdult_standard.json';
export const HEART_MODULE = 'production/maleAdult/heart';
const TWEENS = `${MODEL}/heartStory`;

const point = ([x, y, z]: readonly number[]) => ({ x, y, z });

/** A camera by where it stands and what it looks at, in centimetres of the body. */
function view(eye: readonly number[], look: readonly number[]) {
  return { eye: point(toEngine(eye)), look: point(toEngine(look)), up: { x: 0, y: 1, z: 0 } };
}

const show = (...ids: string[]) => Object.fromEntries(ids.map((id) => [id, true]));
const hide = (...ids: string[]) => Object.fromEntries(ids.map((id) => [id, false]));

const background = (inner: number[], outer: number[]) => ({
  colors: [...inner, 1, ...outer, 1],
  gradientType: 'radial',
  colorStops: [0, 100],
});
const LIGHT = background([250, 250, 252], [196, 204, 216]);
const DARK = background([58, 66, 84], [16, 19, 28]);

/** Without it, edges show steps. */
const SMOOTH = [{ effect: 'fxaa' }];

const hiddenStructures = catalog
  .filter(({ structure }) => structure.hidden)
  .map(({ objectId }) => objectId);
const SYSTEMS = [
  ...new Set(catalog.map(({ structure }) => groupId(structure.group.split('/')[0]))),
];

/** The whole body, to begin with. */
export function createBodyModule(): ModuleRecord {
  return {
    displayName: 'Human body',
    description: 'The male body with its bones, organs, vessels and muscles.',
    stateId: MODEL,
    sceneGraph: createSceneGraph(),
    assetLibraries: { tweens: [], reflections: [], lights: [] },
    chapters: [
      {
        displayName: 'Human body',
        description: 'Turn the body, and choose a structure to learn its name.',
        jumpTo: view([0, 106, -200], [0, 90, 0]),
        background: LIGHT,
        showObjects: { ...show(...SYSTEMS), ...hide(...hiddenStructures) },
        customData: { postprocess: SMOOTH },
      },
    ],
  };
}

interface LabelText {
  on: string;
  title: string;
  description: string;
  offset: [x: number, y: number];
}

/** Labels hang on the middle of their structures. */
function labels(...texts: LabelText[]): ChapterRecord['hotspots'] {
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

function choice(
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

const HEART = groupId('Heart');
const CHAMBERS = ['Left_Ventricle', 'Right_Ventricle', 'Left_Atrium', 'Right_Atrium'].map(find);
const VALVES = ['Mitral_Valve', 'Tricuspid_Valve'].map(find);
const SKIN = `${MODEL}-Skin_ID`;

/** The heart beats once in a second of the model's time. */
const beating = (seconds: number) => ({
  name: 'Beating heart',
  start: 0,
  end: seconds,
  data: { timeline: MODEL, start: 0, end: 1, fit: false, onEnd: 'loop' as const },
});

const chapters: ChapterRecord[] = [
  {
    displayName: 'Where the heart lies',
    description: 'The heart lies behind the breastbone, a little to the left, between the lungs.',
    flyTo: view([0, 134, -88], [0, 130, 0]),
    background: LIGHT,
    showObjects: {
      ...show(SKIN, groupId('Skeleton'), HEART, groupId('Respiratory system')),
      ...hide(find('Diaphragm')),
    },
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
    flyTo: view([5, 130, -36], [-1.5, 127.5, -3]),
    background: DARK,
    loop: true,
    showObjects: show(HEART),
    timelineMap: [beating(8)],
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
    legend: [
      { label: 'Blood rich in oxygen', colors: [0.82, 0.12, 0.1] },
      { label: 'Blood poor in oxygen', colors: [0.2, 0.32, 0.68] },
    ],
  },
  {
    displayName: 'Four chambers',
    description: 'Cut open, the heart shows two atria above and two ventricles below.',
    flyTo: view([-3, 128, -30], [-1.5, 125.6, -3]),
    background: DARK,
    showObjects: show(...CHAMBERS, ...VALVES),
    clippingPlanes: {
      clips: { front: { clipId: 'front', enabled: true, progress: 0.46 } },
      boundary: heartBox(),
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
      {
        id: 'question-mitral',
        type: 'select-anatomy',
        questionPrompt: text('Choose the mitral valve.'),
        explanation: text('It lies between the left atrium and the left ventricle.'),
        data: { correctAnswer: [find('Mitral_Valve')], selectType: 'all', showAnswerList: true },
      },
    ],
  },
  {
    displayName: 'The great vessels',
    description: 'Veins bring the blood to the heart, and arteries carry it away.',
    flyTo: view([-26, 142, -40], [0, 131, -2]),
    background: LIGHT,
    showObjects: { ...show(HEART, groupId('Circulatory system')) },
    opacityObjects: Object.fromEntries(CHAMBERS.map((id) => [id, 0.45])),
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
  },
  {
    displayName: 'Blood in the aorta',
    description:
      'From the left ventricle the blood rises into the arch and turns down into the body.',
    flyTo: view([34, 136, -34], [0, 130, 0]),
    background: DARK,
    showObjects: show(
      find('Base_of_aorta'),
      find('Aortic_Arch'),
      find('Descending_Aorta'),
      ...CHAMBERS.slice(0, 1),
    ),
    opacityObjects: Object.fromEntries(
      [find('Base_of_aorta'), find('Aortic_Arch'), find('Descending_Aorta')].map((id) => [
        id,
        0.28,
      ]),
    ),
    timelineMap: [beating(10)],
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
    flyTo: view([-16, 124, -36], [-2, 126, -4]),
    background: LIGHT,
    showObjects: show(
      ...CHAMBERS,
      groupId('Coronary arteries'),
      find('Base_of_aorta'),
      find('Pulmonary_Trunk'),
    ),
    hotspots: labels({
      on: 'Anterior_Interventricular_Artery',
      title: 'Anterior interventricular artery',
      description: 'Runs down between the ventricles.',
      offset: [150, 70],
    }),
  },
];

function heartBox() {
  const [xmin, ymin, zmin] = toEngine([-9, 118, -9.8]);
  const [xmax, ymax, zmax] = toEngine([6.5, 132, 3]);
  return { xmin, ymin, zmin, xmax, ymax, zmax };
}

/** From the ventricle over the arch and down. */
const AORTA = [
  [-1.2, 127, -3, 0.9],
  [0.2, 130.4, -3.9, 1],
  [1.2, 134, -3.4, 0.95],
  [0.9, 136.8, -2.3, 0.9],
  [0.2, 138.1, -1.2, 0.9],
  [-1.3, 138.4, 0.5, 0.85],
  [-2.2, 136.6, 2.3, 0.85],
  [-2.4, 130, 3.1, 0.8],
  [-2, 121, 2.4, 0.75],
  [-1, 112, 0.5, 0.7],
];

const blood = {
  id: 'blood',
  numParticles: 700,
  emissionAverage: 70,
  pointSize: 19,
  maxSpeed: 3,
  spriteRows: 4,
  spriteCols: 4,
  // Drawn first, so that they show through the wall of the vessel.
  properties: { perspectivePoints: true, clipping: false, depthMask: false, layer: -1 },
  textures: [
    { src: `${MODEL}/particles/blood.png`, applyTo: 'color' },
    { src: `${MODEL}/particles/blood-alpha.png`, applyTo: 'alpha' },
  ],
  creators: [
    { type: 'SpherePosition', translate: toEngine(AORTA[0]), scale: [0.2, 0.2, 0.2] },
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
      nodes: AORTA.map((place) => ({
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

export function createHeartModule(): ModuleRecord {
  return {
    displayName: 'The heart',
    description: 'How the heart is built, and how it drives the blood.',
    stateId: MODEL,
    sceneGraph: createSceneGraph(),
    assetLibraries: { tweens: [TWEENS], reflections: [], lights: [] },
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

/** The tweens of the story, on a time axis of their own. */
export function createTweens(): object {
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
