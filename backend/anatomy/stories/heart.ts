import type { ModuleRecord } from '../../../engine/modules/module-record';
import type { ChapterRecord } from '../../../engine/timeline/chapter-record';
import { createSceneGraph, find, groupId, MODEL } from '../catalog';
import type { Vec } from '../shapes';
import { toEngine } from '../units';
import { blood } from './blood';
import {
  choice,
  DARK,
  fade,
  labels,
  LIGHT,
  LIGHTS,
  pick,
  show,
  still,
  text,
  view,
} from './records';

export const HEART_MODULE = 'production/maleAdult/heart';
/** The library of tweens that the story plays. */
export const TWEENS = 'heartStory';

const SKIN = `${MODEL}-Skin_ID`;
const HEART = groupId('Heart');
const CHAMBERS = ['Left_Ventricle', 'Right_Ventricle', 'Left_Atrium', 'Right_Atrium'].map(find);
const AORTA = ['Base_of_aorta', 'Aortic_Arch', 'Descending_Aorta'].map(find);

const BLOOD_LEGEND = [
  { label: 'Blood rich in oxygen', colors: [0.82, 0.12, 0.1] },
  { label: 'Blood poor in oxygen', colors: [0.2, 0.32, 0.68] },
];

/** The heart beats once in a second of the model's time. */
const beating = (seconds: number) => [
  {
    name: 'Beating heart',
    start: 0,
    end: seconds,
    data: { timeline: MODEL, start: 0, end: 1, fit: false, onEnd: 'loop' as const },
  },
];

function toBoundary(from: Vec, to: Vec) {
  const [xmin, ymin, zmin] = toEngine(from);
  const [xmax, ymax, zmax] = toEngine(to);
  return { xmin, ymin, zmin, xmax, ymax, zmax };
}

/** A chapter that is seen from a place. Its labels are pinned to what one sees from there. */
const chapter = (
  eye: Vec,
  look: Vec,
  record: ChapterRecord & { labels?: Parameters<typeof labels>[1][] },
): ChapterRecord => {
  const { labels: texts = [], ...rest } = record;
  return { ...rest, flyTo: view(eye, look), hotspots: labels(eye, ...texts) };
};

const chapters: ChapterRecord[] = [
  chapter([0, 144, -92], [0, 137, 0], {
    displayName: 'Where the heart lies',
    description: 'The heart lies behind the breastbone, a little to the left, between the lungs.',
    contentBlocks: text(
      'It is about as large as a fist and weighs some **300 grams**. Its tip points forwards, down and to the left: ' +
        'there one feels it beat.',
    ),
    background: LIGHT,
    showObjects: show(SKIN, groupId('Skeleton'), HEART, groupId('Respiratory system')),
    // The tweens of the story lie at the beginning of the model's time.
    timelineMap: [
      {
        name: 'The skin fades',
        start: 0,
        end: 6,
        data: { timeline: MODEL, start: 0, end: 6, fit: true },
      },
    ],
    labels: [
      {
        on: 'Sternum',
        title: 'Sternum',
        description: 'The breastbone protects the heart.',
        offset: [285, -150],
      },
    ],
    quizQuestions: [
      choice(
        'place',
        'Where does the heart lie?',
        ['In the belly', 'Between the lungs', 'In the neck'],
        1,
        'It lies between the lungs, behind the breastbone.',
      ),
    ],
  }),
  chapter([6, 139, -38], [-1.2, 136.8, -3], {
    displayName: 'The beating heart',
    description: 'About seventy times a minute the heart draws together and drives the blood on.',
    contentBlocks: text(
      'First the two **atria** fill the ventricles, then the two **ventricles** press the blood into the arteries. ' +
        'Between two beats the heart rests and fills again.',
    ),
    background: DARK,
    loop: true,
    showObjects: show(HEART),
    timelineMap: beating(8),
    labels: [
      {
        on: 'Left_Ventricle',
        title: 'Left ventricle',
        description: 'Drives the blood through the body.',
        offset: [230, -30],
      },
      {
        on: 'Right_Atrium',
        title: 'Right atrium',
        description: 'Takes the blood that comes back.',
        offset: [-205, -40],
      },
    ],
    legend: BLOOD_LEGEND,
  }),
  chapter([1, 135, -29], [-1.2, 133.6, -3], {
    displayName: 'Four chambers',
    description: 'Cut open, the heart shows two atria above and two ventricles below.',
    contentBlocks: text(
      'The wall of the left ventricle is the thickest: it has the longest way to serve. **Valves** between the chambers ' +
        'open one way only; fine strings keep them from turning over.',
    ),
    background: DARK,
    showObjects: show(groupId('Chambers'), groupId('Valves')),
    timelineMap: still(4),
    clippingPlanes: {
      clips: { front: { clipId: 'front', enabled: true, progress: 0.4 } },
      boundary: toBoundary([-10, 126, -10], [8, 140, 4]),
    },
    labels: [
      {
        on: 'Mitral_Valve',
        title: 'Mitral valve',
        description: 'Lets the blood into the left ventricle, and not back.',
        offset: [215, -90],
      },
      {
        on: 'Tricuspid_Valve',
        title: 'Tricuspid valve',
        description: 'Does the same on the right.',
        offset: [-203, 90],
      },
    ],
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
  }),
  chapter([-26, 152, -50], [0, 140, -2], {
    displayName: 'The great vessels',
    description: 'Veins bring the blood to the heart, and arteries carry it away.',
    background: LIGHT,
    showObjects: show(HEART, groupId('Circulatory system')),
    opacityObjects: fade(0.45, ...CHAMBERS),
    timelineMap: beating(6),
    labels: [
      {
        on: 'Aortic_Arch',
        title: 'Aortic arch',
        description: 'The largest artery of the body.',
        offset: [200, -150],
      },
      {
        on: 'Superior_Vena_Cava',
        title: 'Superior vena cava',
        description: 'Brings the blood from the head and the arms.',
        offset: [-170, -190],
      },
    ],
    legend: BLOOD_LEGEND,
    quizQuestions: [
      pick(
        'arch',
        'Choose the aortic arch.',
        ['Aortic_Arch'],
        'It bends to the left and backwards, and the arteries of head and arms leave it.',
      ),
    ],
  }),
  chapter([-27, 142, -36], [0, 136, 0], {
    displayName: 'Blood in the aorta',
    description:
      'From the left ventricle the blood rises into the arch and turns down into the body.',
    background: DARK,
    loop: true,
    showObjects: show(...AORTA, ...CHAMBERS),
    // The left ventricle alone stays solid.
    opacityObjects: { ...fade(0.4, ...AORTA), ...fade(0.3, ...CHAMBERS.slice(1)) },
    timelineMap: beating(10),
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
  }),
  chapter([-17, 134, -32], [-2, 134.6, -4], {
    displayName: 'Vessels of its own',
    description: 'The coronary arteries supply the muscle of the heart itself.',
    contentBlocks: text(
      'They leave the aorta right above its valve and run in the furrows between the chambers, bedded in fat. ' +
        'When one of them closes, the muscle behind it gets no blood: a **heart attack**.',
    ),
    background: LIGHT,
    showObjects: show(
      groupId('Chambers'),
      groupId('Coronary vessels'),
      find('Base_of_aorta'),
      find('Pulmonary_Trunk'),
    ),
    timelineMap: beating(6),
    labels: [
      {
        on: 'Anterior_Interventricular_Artery',
        title: 'Anterior interventricular artery',
        description: 'Runs down between the ventricles.',
        offset: [215, 30],
      },
    ],
  }),
];

export function createHeartModule(): ModuleRecord {
  return {
    displayName: 'The heart',
    description: 'How the heart is built, and how it drives the blood.',
    stateId: MODEL,
    sceneGraph: createSceneGraph(),
    assetLibraries: {
      tweens: [`${MODEL}/${TWEENS}`],
      reflections: [],
      lights: [`${MODEL}/${LIGHTS}`],
    },
    customData: { particleSystems: [blood] },
    chapters,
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
