/*
 * Assembles the chapters of the heart story as one ordered list, which `createHeartModule` puts
 * into its module record. The ids of structures are looked up once, when the module loads, and the
 * chapters share them. Small helpers supply the pieces of a record: how the model's time runs,
 * sound, layers and clipping box. Each entry then passes through `chapter`, which turns an eye and
 * a look into the camera and the label texts into hotspots with their click targets. Files are
 * referred to by name alone, so `createMedia` has to produce them under the same names.
 */
import type { ChapterRecord } from '../../../engine/timeline/chapter-record';
import { contentPaths } from '../../content-paths';
import { find, groupId, MODEL } from '../catalog';
import type { Vec } from '../shapes';
import { toEngine } from '../units';
import { blood } from './blood';
import {
  choice,
  DARK,
  fade,
  instructions,
  labels,
  LIGHT,
  name,
  paragraphs,
  pick,
  pictures,
  show,
  view,
} from './records';

/** Files that the chapters play and show. */
export const CARDIOGRAM = 'cardiogram.svg';
/**
 * `createMedia` stores the synthesized sound under this name and the first chapter asks for it by
 * the same constant, so the two can't drift apart. The clip ids are built from it too.
 */
export const HEARTBEAT = 'heartbeat.wav';

/**
 * The id of a whole group, while the lists below hold single structures. Chapters can therefore
 * show the group and still treat its members apart: 'The great vessels' shows `HEART` and fades
 * just `CHAMBERS`.
 */
const HEART = groupId('Heart');
/**
 * The left ventricle has to stay first: 'Blood in the aorta' fades `CHAMBERS.slice(1)`, which
 * leaves this one solid. In another order a different chamber would stay solid, without any error.
 */
const CHAMBERS = ['Left_Ventricle', 'Right_Ventricle', 'Left_Atrium', 'Right_Atrium'].map(find);
/**
 * Ids of structures, unlike the `AORTA` that `blood.ts` imports, which holds places and radii. The
 * order counts: the layer 'Arteries' takes `slice(0, 2)`, the base and the arch, so the descending
 * part has to stay last.
 */
const AORTA = ['Base_of_aorta', 'Aortic_Arch', 'Descending_Aorta'].map(find);
/**
 * The superior vena cava comes first because 'Four chambers' drops it with `slice(1)`. What
 * remains, the inferior vena cava and the pulmonary veins, are the two that close the atria there.
 * A vein added at the end would appear in that chapter as well.
 */
const GREAT_VEINS = ['Superior_Vena_Cava', 'Inferior_Vena_Cava', 'Pulmonary_Veins'].map(find);

/** The heart from the front, as large as the page allows. Like all here, it stands high enough for a phone's buttons. */
const FRONT: [eye: Vec, look: Vec] = [
  [4.5, 137.8, -32.6],
  [-1.3, 136, -3],
];

/** Where one sees these chambers best from there, clear of all vessels. */
const PINS = {
  leftVentricle: [-4.5, 132.8, -6.5],
  rightAtrium: [4.6, 135.8, -5.1],
} satisfies Record<string, Vec>;

/**
 * Red, green and blue as shares of one, not from 0 to 255 as in the backgrounds of `records.ts`:
 * 0.82 is about 209 there. Two chapters share this legend, so a change shows in both.
 */
const BLOOD_LEGEND = [
  { label: 'Blood rich in oxygen', colors: [0.82, 0.12, 0.1] },
  { label: 'Blood poor in oxygen', colors: [0.2, 0.32, 0.68] },
];

/** When all chambers are wide, in the heart's second. */
const REST = 0.7;

/** The heart beats once in a second of the model's time. */
const beating = (seconds: number) => [
  {
    name: 'Beating heart',
    start: 0,
    end: seconds,
    data: { timeline: MODEL, start: 0, end: 1, fit: false, onEnd: 'loop' as const },
  },
];

/** The whole chapter shows the heart between two beats. */
const resting = (seconds: number) => [
  {
    name: 'Resting heart',
    start: 0,
    end: seconds,
    data: { timeline: MODEL, start: REST, end: REST, fit: true },
  },
];

/**
 * The slash in front makes the address start at the root of the site, whatever the path of the
 * page that shows the picture. The file name has to match a key of `createMedia`:
 * `artery-healthy.svg`, for instance, comes from the stage `healthy` in `drawArteries`, so
 * renaming a stage there breaks the picture here.
 */
const address = (file: string) => `/${contentPaths.media(MODEL, file)}`;

/** A sound that needs no translation. */
const sound = (file: string, seconds: number) =>
  Object.fromEntries(
    ['en', 'de'].map((lang) => {
      // The language has to be part of the id, because the ids become the keys of the result. With
      // the file name alone, the second entry would replace the first. The heartbeat yields
      // `heartbeat.wav-en` and `heartbeat.wav-de`.
      const clipId = `${file}-${lang}`;
      // The language plays no part here: both clips point to the same file. A spoken text would
      // need an address for each language instead.
      const fullUrl = contentPaths.mediaSource(MODEL, file);
      // A pair of key and value for `Object.fromEntries`. The id stands in it twice, as the key
      // and inside the clip, and the two must agree. The clip runs from 0 to `seconds`, so the
      // caller passes the chapter's own length, as the first chapter does with 8 for both
      // `beating` and `sound`.
      return [
        clipId,
        { clipId, streamType: 'audio' as const, time1: 0, time2: seconds, fullUrl, lang },
      ];
    }),
  );

/**
 * Turns two opposite corners, in centimetres of the body, into the limits of a box in the engine's
 * units. The corners are not sorted: whatever stands in `from` becomes the minimum, so it needs
 * the smaller value on each axis. 'Four chambers' passes a box 18 wide, 14 high and 14 deep. Its
 * depth runs from -10 to 4, with the middle at -3, close to the pins at -2.7 and -2.4 that are
 * meant to lie at the cut.
 */
function toBoundary(from: Vec, to: Vec) {
  const [xmin, ymin, zmin] = toEngine(from);
  const [xmax, ymax, zmax] = toEngine(to);
  return { xmin, ymin, zmin, xmax, ymax, zmax };
}

/**
 * The order of the keys becomes the order of the layers, so callers write them in the order in
 * which they should go: 'Muscles', 'Ribs', 'Lungs', 'Heart' leads from the outside inwards. The
 * text of 'The great vessels' names this order too and has to change with it. Names must not be
 * whole numbers such as '1', since JavaScript moves such keys to the front.
 */
const layers = (layersByName: Record<string, string[]>) => ({
  layers: Object.entries(layersByName).map(([layer, objectIds]) => ({ name: layer, objectIds })),
  initIndex: 0,
});

/** A chapter that is seen from a place. Its labels are pinned to what one sees from there. */
const chapter = (
  [eye, look]: [eye: Vec, look: Vec],
  record: ChapterRecord & { labels?: Parameters<typeof labels>[1] },
): ChapterRecord => {
  // `labels` holds texts, not finished hotspots, so it is taken out and doesn't end up in the
  // record through `rest`. `customData` is taken out to be merged below. Without labels, as in
  // 'Blood in the aorta', the empty default leads to an empty list of hotspots and no errands.
  const { labels: texts = [], customData, ...rest } = record;
  // The eye decides where a pin sits if its label has no `near`: on the side of the structure that
  // faces the viewer. The errands are the click targets. The action of a hotspot finds its target
  // by a path such as `currentChapter.customData.errand_0`, so both results have to go into the
  // same chapter.
  const { hotspots, customData: errands } = labels(eye, texts);
  // The order of the spreads decides who wins. The camera and the hotspots come after `rest` and
  // replace fields of the same name in the record. The errands join the chapter's own `customData`
  // instead of replacing it: 'Four chambers' ends up with `postprocess`, `errand_0` and
  // `errand_1`. Names of the form `errand_0` are therefore taken, and a chapter's own value under
  // one would be lost.
  return { ...rest, flyTo: view(eye, look), hotspots, customData: { ...customData, ...errands } };
};

/**
 * The order matters beyond the telling: the second chapter ends with a flight into the chest and a
 * fade that lead to the third, which has a fade of its own for the way back. Chapters with a
 * beating heart last whole seconds, and so whole beats, which lets them loop without a jump. The 8
 * seconds of the first also stand in its sound and in `drawCardiogram(8)` in `heart.ts`; change
 * them together. The particles of the fifth are named by id alone, and the module's `customData`
 * holds their definition.
 */
export const heartChapters: ChapterRecord[] = [
  chapter(FRONT, {
    displayName: 'The beating heart',
    description: paragraphs(
      'About seventy times a minute the heart draws together and drives the blood on.',
      'First the two **atria** fill the ventricles, then the two **ventricles** press the blood into the arteries. ' +
        'Between two beats the heart rests and fills again.',
    ),
    contentBlocks: [
      {
        ...pictures({
          src: address(CARDIOGRAM),
          alt: 'An electrocardiogram: with each beat a small wave, a spike and a broad wave',
        }),
        type: 'ticker',
        loopImage: true,
      },
    ],
    background: LIGHT,
    loop: true,
    showObjects: show(HEART),
    timelineMap: beating(8),
    media: sound(HEARTBEAT, 8),
    labels: [
      {
        on: 'Left_Ventricle',
        title: 'Left ventricle',
        near: PINS.leftVentricle,
        description: 'Drives the blood through the body.',
        offset: [150, -130],
        flyTo: 'chapter',
      },
      {
        on: 'Right_Atrium',
        title: 'Right atrium',
        near: PINS.rightAtrium,
        description: 'Takes the blood that comes back.',
        offset: [-165, -60],
      },
    ],
    legend: BLOOD_LEGEND,
    quizQuestions: [
      instructions({
        id: 'pulse',
        prompt:
          'Feel your own heart: lay two fingers on the inside of your wrist, below the thumb. ' +
          'Count the beats for **30 seconds**, and double them.',
      }),
    ],
  }),
  chapter(
    [
      [0, 141, -62],
      [0, 136.5, 0],
    ],
    {
      displayName: 'Where the heart lies',
      description: paragraphs(
        'The heart lies behind the breastbone, a little to the left, between the lungs.',
        'It is about as large as a fist and weighs some **300 grams**. Its tip points forwards, down and to the left: ' +
          'there one feels it beat. Choose **Layers** in the menu and slide them away to open the chest.',
      ),
      background: LIGHT,
      showObjects: show(
        groupId('Integument'),
        groupId('Skeleton'),
        groupId('Muscles/Muscles of the trunk'),
        groupId('Respiratory system'),
        HEART,
      ),
      pickThroughObjects: show(find('Skin')),
      // One sees through to the heart.
      opacityObjects: {
        ...fade(0.12, groupId('Muscles/Muscles of the trunk')),
        ...fade(0.4, groupId('Skeleton/Thorax'), groupId('Respiratory system')),
        ...fade(1, find('Sternum')),
      },
      transparencyMode: 'improvedAlpha',
      // The tweens of the story lie at the beginning of the model's time.
      timelineMap: [
        {
          name: 'The skin fades',
          start: 0,
          end: 6,
          data: { timeline: MODEL, start: 0, end: 6, fit: true },
        },
      ],
      visibilityLayers: layers({
        Muscles: [groupId('Muscles/Muscles of the trunk')],
        Ribs: [groupId('Skeleton/Thorax')],
        Lungs: [groupId('Respiratory system')],
        Heart: [HEART],
      }),
      transitions: {
        // Into the chest, where the next chapter begins.
        post: {
          camera: view([1, 138, -26], [-1.2, 135.5, -3]),
          fadeColor: '#1a1615',
          duration: 1.2,
          onNext: true,
        },
      },
      labels: [
        {
          on: 'Sternum',
          title: 'Sternum',
          // So high that its name stands beside the neck, on no other bone.
          near: [0, 144, -8],
          description: 'The breastbone protects the heart.',
          offset: [-150, -150],
          flyTo: view([-27, 140, -47], [0, 137, 0]),
        },
      ],
    },
  ),
  chapter(
    [
      [-0.5, 134.9, -22.6],
      [-1.56, 133.25, 0.5], // in the half that is left, which turns around it
    ],
    {
      displayName: 'Four chambers',
      description: paragraphs(
        'Cut open, the heart shows two atria above and two ventricles below.',
        'The wall of the left ventricle is the thickest: it has the longest way to serve. **Valves** between the chambers ' +
          'open one way only; fine strings keep them from turning over.',
      ),
      background: DARK,
      // Without these two, the atria would have holes.
      showObjects: show(groupId('Chambers'), groupId('Valves'), ...GREAT_VEINS.slice(1)),
      timelineMap: resting(4),
      // The edges of a cut are never smooth by themselves.
      customData: { postprocess: [{ effect: 'fxaa' }] },
      // There is nothing to play.
      ui: { play: { count: 0 }, config: { playPause: false } },
      clippingPlanes: {
        clips: { front: { clipId: 'front', enabled: true, progress: 0.5 } },
        boundary: toBoundary([-10, 126, -10], [8, 140, 4]),
      },
      transitions: { pre: { fadeColor: '#ebe0d2', duration: 0.6, onPrevious: true } },
      labels: [
        {
          on: 'Mitral_Valve',
          title: 'Mitral valve',
          // At the cut, where no other flap hides it as one turns the heart.
          near: [-3.7, 135, -2.7],
          description: 'Lets the blood into the left ventricle, and not back.',
          offset: [140, -130],
          flyTo: view([-4.6, 136, -17], [-3, 133.8, -3]),
        },
        {
          on: 'Tricuspid_Valve',
          title: 'Tricuspid valve',
          near: [2.6, 132, -2.4],
          description: 'Lets the blood into the right ventricle, and not back.',
          offset: [-120, 170],
          flyTo: view([0.5, 135, -17], [1.2, 132.6, -3]),
        },
      ],
      quizQuestions: [
        choice(
          {
            id: 'chambers',
            prompt: 'How many chambers has the heart?',
            explanation: 'Two atria and two ventricles.',
          },
          ['Two', 'Three', 'Four'],
          2,
        ),
      ],
    },
  ),
  chapter(
    [
      [-26, 152, -50],
      [0, 140, -2],
    ],
    {
      displayName: 'The great vessels',
      description: paragraphs(
        'Two great arteries carry the blood away, six great veins bring it back.',
        'Choose **Layers** in the menu and slide them away: the **muscle** fades first, then the **veins**, until only the arteries are left.',
      ),
      background: LIGHT,
      loop: true,
      showObjects: show(HEART, groupId('Circulatory system')),
      opacityObjects: fade(0.45, ...CHAMBERS),
      timelineMap: beating(6),
      visibilityLayers: layers({
        'Heart muscle': [groupId('Chambers'), groupId('Valves'), groupId('Coronary vessels')],
        Veins: [groupId('Veins'), ...GREAT_VEINS],
        Arteries: [groupId('Arteries'), ...AORTA.slice(0, 2), find('Pulmonary_Trunk')],
      }),
      labels: [
        {
          on: 'Aortic_Arch',
          title: 'Aortic arch',
          near: [-2.3, 145, -1.4],
          description: 'The largest artery of the body.',
          offset: [150, -150],
        },
        {
          on: 'Superior_Vena_Cava',
          title: 'Superior vena cava',
          near: [3.4, 143.6, -3.7],
          description: 'Brings the blood from the head and the arms.',
          offset: [-130, -190],
        },
      ],
      legend: BLOOD_LEGEND,
    },
  ),
  // Nothing to read: one watches.
  chapter(
    [
      [-21.5, 139.1, -28.3],
      [-0.6, 134.9, -1],
    ],
    {
      displayName: 'Blood in the aorta',
      description: paragraphs(
        'With each beat the left ventricle presses a small cup of blood into the aorta.',
        'It is rich in **oxygen**, and leaves the heart at the pace of a brisk walk. ' +
          'The wall of the aorta gives way and springs back, which keeps the blood flowing between two beats.',
      ),
      background: DARK,
      loop: true,
      showObjects: show(...AORTA, ...CHAMBERS),
      // The left ventricle alone stays solid.
      opacityObjects: { ...fade(0.28, ...AORTA), ...fade(0.3, ...CHAMBERS.slice(1)) },
      transparencyMode: 'improvedAlpha',
      timelineMap: beating(10),
      customData: { particleSystems: [blood.id!] },
    },
  ),
  chapter(
    [
      [-17.9, 135.6, -29.5],
      [-1.5, 135, -3],
    ],
    {
      displayName: 'Vessels of its own',
      description: paragraphs(
        'The coronary arteries supply the muscle of the heart itself.',
        'They leave the aorta right above its valve and run in the furrows between the chambers, bedded in fat. ' +
          'When one of them closes, the muscle behind it gets no blood: a **heart attack**.',
      ),
      contentBlocks: [
        pictures(
          {
            src: address('artery-healthy.svg'),
            alt: 'An artery cut across, filled with blood',
            caption: 'A healthy artery',
          },
          {
            src: address('artery-narrowed.svg'),
            alt: 'An artery cut across; deposits leave little room for the blood',
            caption: 'Deposits have narrowed it',
          },
          {
            src: address('artery-closed.svg'),
            alt: 'An artery cut across; dark blood fills the narrow room',
            caption: 'A clot closes what is left',
          },
        ),
      ],
      background: LIGHT,
      loop: true,
      showObjects: show(HEART),
      timelineMap: beating(6),
      labels: [
        {
          on: 'Anterior_Interventricular_Artery',
          title: 'Anterior interventricular artery',
          description: 'Runs down between the ventricles.',
          near: [-3.1, 133.9, -7],
          offset: [-170, 130],
          contentBlocks: [
            pictures({ src: address('artery-healthy.svg'), alt: 'An artery cut across' }),
          ],
        },
      ],
      quizQuestions: [
        name(
          {
            id: 'parts',
            prompt: 'Name the numbered parts of the heart.',
            explanation: 'The pulmonary trunk carries blood to the lungs.',
          },
          FRONT,
          [
            { on: 'Base_of_aorta', title: 'Aorta', near: [0.9, 138.9, -5.5], offset: [-150, -60] },
            {
              on: 'Pulmonary_Trunk',
              title: 'Pulmonary trunk',
              near: [-1.8, 138.2, -7.6],
              offset: [170, -70],
            },
            {
              on: 'Right_Atrium',
              title: 'Right atrium',
              near: PINS.rightAtrium,
              offset: [-150, 120],
            },
            {
              on: 'Left_Ventricle',
              title: 'Left ventricle',
              near: PINS.leftVentricle,
              offset: [190, -55],
            },
          ],
        ),
        pick(
          {
            id: 'attack',
            prompt:
              'More heart attacks begin in the artery at the front, between the ventricles, than in any other. Choose it.',
            explanation:
              'The anterior interventricular artery feeds the front of the heart and most of the wall between the ventricles.',
          },
          FRONT,
          ['Anterior_Interventricular_Artery'],
        ),
      ],
    },
  ),
];
