/*
 * Drives the viewer in a browser from a web page that embeds it in an iframe on another origin,
 * and checks what it answers, tells of and shows. The setup learns the viewer's origin, serves the
 * embedding page from a small local server, waits until the viewer is ready and records its events
 * in the page's `told`. Tests then send procedures through `call` or `callSilent`, which turn the
 * callback of `api.send` into a promise, and look into the viewer itself through the page's second
 * frame. All of them share one page, so state passes from test to test: they depend on their order
 * and mostly put back what they change. The later ones navigate, which drops the recorded events
 * and their listeners.
 */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import type { Locator } from 'playwright';
import { heartChapters } from '../backend/anatomy/stories/heart-chapters';
import { HEART, openPage, waitForRest, type OpenPage } from './story-page';

/**
 * This and the next two are globals of the browser page, not of the test process. They exist only
 * inside callbacks given to `evaluate` or `waitForFunction`, which run in the page and get their
 * values as arguments.
 */
declare const api: {
  send(procedure: string, params?: unknown, callback?: (answer: any) => void): void;
  on(event: string, callback: (payload?: any) => void): void;
  once(event: string, callback: (payload?: any) => void): void;
};
declare const OrvexAPI: typeof import('../api/client/orvex-api').OrvexAPI;
/**
 * Maps an event's name to the payloads heard so far, oldest first. An event that has not been
 * heard has no key, so reading its list needs the event to have come at least once since the
 * listeners were set.
 */
declare const told: Record<string, any[]>;

const TRUNK = 'maleAdult_standard-Pulmonary_Trunk_8612_ID';
const VENTRICLE = 'maleAdult_standard-Left_Ventricle_7101_ID';
const ARTERY = 'maleAdult_standard-Right_Coronary_Artery_50039_ID';
const ATRIUM = 'maleAdult_standard-Right_Atrium_7096_ID';
const VALVE = 'maleAdult_standard-Mitral_Valve_7235_ID';
const LIVER = 'maleAdult_standard-Liver_7197_ID';
/**
 * A chapter's id is the story's id and its index, counted from 0, so `CHAPTERS[2]` ends in `_2`.
 * Tests compare these with the ids that the viewer gives back, which ties the order here to that
 * of `heartChapters`.
 */
const CHAPTERS = heartChapters.map((_, index) => `${HEART}_${index}`);
const SILENCE = 'silence';
/**
 * The frame is 900 by 600, so x = 450 lies halfway across. The heart has to be under this point,
 * since tests pick a structure here and click on it.
 */
const ON_CANVAS = { x: 450, y: 260 };
/**
 * A matcher for any point in space. It is used inside expected answers where the numbers depend on
 * the model or the camera and only their presence counts.
 */
const point = { x: expect.any(Number), y: expect.any(Number), z: expect.any(Number) };
const [text, list] = [expect.any(String), expect.any(Array)];
const pictured = CHAPTERS.map((id) => ({ id, thumbnail: expect.stringMatching(/^\/thumbs\//) }));
const label = { labelId: 'mine', objectId: TRUNK, title: 'Trunk', flyTo: true };
const note = { annotationId: 'note', title: 'Here', position: { x: 1, y: 17, z: -4 } };
/**
 * What becomes of `note` after the update among the calls: x goes from 1 to 2, the capture gives
 * the place as a `pos` array where the lesson sent `position`, and the lesson's own key `own` is
 * kept beside them.
 */
const moved = expect.objectContaining({ id: 'note', pos: [2, 17, -4], own: 5 });
const noQuiz = { error: 'quiz mode is not active' };
/**
 * A quiz that nobody has answered yet. The empty `submissions` matches only an empty list, because
 * arrays are compared with their length, so an answer left over from before makes the comparison
 * fail.
 */
const quiz = { enabled: true, questions: list, submissions: [] };

/**
 * The one page that the tests share. It is set in `beforeAll`, so nothing may read it while the
 * tests are still being declared.
 */
let lesson: OpenPage;

/** A teacher's page, on another origin than the viewer. */
const writeLesson = (viewer: string, style: string) => `
  <iframe id="body" src="${viewer}/sdk/?id=${HEART}" width="900" height="600" style="${style}"></iframe>
  <script src="${viewer}/orvex-api.min.js"></script>
  <script>
    const told = {};
    const api = new OrvexAPI({ iframeId: 'body' });
  </script>`;

/**
 * Known only once the first page is open. The server reads it at each request and not when it is
 * created, so it has to be set before the lesson is first visited.
 */
let viewerOrigin: string;
const school = createServer(({ url }, response) => {
  // One path serves the same lesson with its frame not displayed, as in a browser tab that has not
  // been opened. Every other path gets a visible frame.
  const style = url === '/closed-tab' ? 'display: none' : '';
  response.setHeader('Content-Type', 'text/html').end(writeLesson(viewerOrigin, style));
});

// The order matters here. The viewer's origin is read before the server hands out a lesson that
// names it, and the events are subscribed to only once the viewer can list them.
beforeAll(async () => {
  lesson = await openPage('/orvex-api.min.js');
  viewerOrigin = new URL(lesson.page.url()).origin;
  // Port 0 lets the system choose a free one, which is why the address is read from the server
  // afterwards.
  await new Promise<void>((resolve) => school.listen(0, '127.0.0.1', resolve));
  await lesson.page.goto(`http://127.0.0.1:${(school.address() as AddressInfo).port}`);
  await lesson.page.evaluate(() => new Promise<void>((resolve) => api.on('orvex.ready', resolve)));
  const { apiEvents } = await call('orvex.info');
  await lesson.page.evaluate((events: string[]) => {
    // The first payload of an event creates its list. The listeners belong to this document: after
    // a navigation `told` is empty again and nothing fills it.
    for (const event of events) api.on(event, (payload) => (told[event] ??= []).push(payload));
  }, apiEvents);
});
afterAll(async () => {
  school.close();
  // Without a page, because opening it failed, there is nothing to close, and the first failure
  // stays the one that is reported.
  await lesson?.close();
});

/** Whoever can't answer says nothing at all. */
const PATIENCE = 30_000; // ms

/**
 * Resolves with the first argument of the callback. Parameters and answer pass between the test
 * process and the page, so they have to be plain values and not functions or elements.
 */
const call = (procedure: string, params?: unknown): Promise<any> =>
  lesson.page.evaluate(
    ([name, value, patience]) =>
      new Promise((resolve) => {
        api.send(name as string, value, resolve);
        // Too long a wait resolves with a text and does not reject, so that a comparison shows
        // which answer is missing. After a real answer the timer still fires, but a promise that
        // is settled ignores it.
        setTimeout(() => resolve('no answer'), patience as number);
      }),
    [procedure, params, PATIENCE],
  );

/** Whoever answers at once does so before the next call is carried out. */
const callSilent = (procedure: string, params?: unknown): Promise<any> =>
  lesson.page.evaluate(
    ([name, value, silence]) =>
      new Promise((resolve) => {
        // If the procedure answers, its answer settles the promise first. Otherwise the answer to
        // `orvex.canvasInfo`, sent right behind it, does so with `SILENCE`. Nobody has to wait out
        // `PATIENCE` to learn that a procedure says nothing.
        api.send(name as string, value, resolve);
        api.send('orvex.canvasInfo', {}, () => resolve(silence));
      }),
    [procedure, params, SILENCE],
  );

/**
 * Height comes first, as most tests change only that. The whole `style` attribute is replaced, so
 * a frame that was served with `display: none` becomes visible by this too.
 */
const resizeFrame = (height: number, width = 900) =>
  lesson.page
    .locator('#body')
    .evaluate(
      (frame, style) => frame.setAttribute('style', style),
      `width: ${width}px; height: ${height}px`,
    );

/** What a lesson can ask, in an order in which each finds what it needs. */
const CALLS: [procedure: string, params: unknown, answer: unknown][] = [
  ['orvex.canvasInfo', {}, { left: 0, width: 900, height: expect.any(Number) }],
  ['native.setSdkOffline', false, true],
  ['scene.setBaseDirectory', '/', true],

  ['timeline.info', {}, { chapters: CHAPTERS, startTime: 0, time: expect.any(Number) }],
  ['timeline.query', {}, { chapters: list }],
  ['timeline.pause', {}, true],
  ['timeline.nextChapter', {}, true],
  ['timeline.previousChapter', {}, true],
  ['timeline.play', { chapterId: CHAPTERS[1] }, true],
  ['timeline.play', { time: 0, chapterId: '' }, true],
  ['timeline.play', { chapterId: 'none' }, true],
  ['timeline.set', { time: 0 }, true],

  ['camera.disableChapterCamera', {}, true],
  ['camera.enableChapterCamera', {}, true],
  ['camera.setCameraMode', 'pan', true],
  ['camera.setCameraMode', 'rotate', true],
  ['camera.orbit', { yaw: 30 }, true],
  ['camera.pan', { x: 1 }, true],
  ['camera.zoom', 0.5, true],
  ['camera.path', {}, true],
  ['camera.set', { objectId: TRUNK, animate: true }, true],
  ['camera.reset', {}, true],
  ['camera.zoom', 7, true],
  ['camera.zoom', { zoom: 0.5 }, true],
  ['camera.info', {}, { zoom: expect.closeTo(1) }],
  ['camera.set', { position: { x: 5, y: 17, z: -40 }, target: [0, 17, 0] }, true],
  ['camera.set', { position: { x: 0, y: 'up' }, target: 'there', up: {} }, true],
  [
    'camera.info',
    {},
    { position: { x: 0, y: 17, z: -40 }, target: { x: 0, y: 17, z: 0 }, up: point },
  ],

  ['scene.metadata', {}, { title: 'The heart', description: text, chapters: pictured }],
  ['scene.info', { objectId: TRUNK }, { objects: { [TRUNK]: { shown: true, children: [] } } }],
  ['scene.pick', ON_CANVAS, { objectId: text, canvasPosition: ON_CANVAS, position: point }],
  ['scene.pick', { x: 1, y: 1 }, { mode: 'query' }],
  ['ui.getWorldPosition', ON_CANVAS, point],
  ['scene.getCanvasPos', { worldPos: [0, 17, 0] }, [450, expect.any(Number)]],
  ['scene.selectObjects', { [TRUNK]: true, replace: true }, true],
  ['scene.info', { objectId: TRUNK }, { objects: { [TRUNK]: { selected: true } } }],
  ['scene.showObjects', { [TRUNK]: false }, true],
  ['scene.info', { objectId: TRUNK }, { objects: { [TRUNK]: { shown: false } } }],
  ['scene.isolateObject', [TRUNK], true],
  ['scene.transformObject', { objectId: TRUNK, translate: { x: 1 } }, true],
  ['scene.colorObject', { objectId: TRUNK, tintColor: [1, 0, 0], opacity: 0.5 }, true],
  ['scene.getColor', { objectId: TRUNK }, { tintColor: [1, 0, 0], opacity: 0.5 }],
  ['scene.uncolorObject', { objectId: TRUNK }, true],
  ['scene.getColor', { objectId: TRUNK }, { tintColor: false }],
  ['scene.disableHighlight', {}, true],
  ['scene.enableHighlight', {}, true],
  ['scene.setHighlightColor', [0, 0, 1], true],
  ['scene.setLayersSliderPosition', { position: 0.5 }, true],
  ['scene.getLayers', {}, CHAPTERS.map(() => list)],
  ['scene.setClickMode', 'hide', true],
  ['scene.getClickMode', {}, 'Hide'],
  ['scene.setClickMode', 'Hide', true],
  ['scene.getClickMode', {}, 'Select'],
  ['dissect.setEnabled', { enable: false }, true],
  ['pick.single.setEnabled', { enable: true }, true],
  ['pick.multi.setEnabled', { enable: false }, true],
  ['scene.load', {}, true],
  ['scene.pickingMode', 'single', true],
  // Pages have to bring along the modes.
  ['scene.pickingMode', 'none', SILENCE],
  ['scene.selectionMode', 'single', true],
  ['focus.focusObject', { objectId: TRUNK, select: true, xray: true }, true],
  ['scene.disableXray', {}, true],
  ['scene.enableXray', {}, true],
  ['scene.disableXray', {}, true],
  ['input.disable', {}, true],
  ['input.enable', {}, true],
  ['scene.reset', {}, true],

  ['ui.getBackground', {}, { colors: [list, list], gradientType: 'radial' }],
  ['ui.setBackground', { colors: ['#f00', 'white'] }, true],
  ['ui.setBackground', { colors: 'soon', gradientType: 'square', colorStops: 5 }, true],
  [
    'ui.getBackground',
    {},
    {
      colors: [
        [255, 0, 0, 1],
        [255, 255, 255, 1],
      ],
    },
  ],
  ['ui.presetBackground', { colors: '#00f' }, true],
  ['ui.setOndemand', { enabled: false }, true],
  ['ui.setLoadingExperience', '', true],
  ['ui.setScrollCaptureMode', 'capture', true],
  ['ui.setTutorial', { enabled: false }, true],
  ['ui.setDisplay', { all: false, help: true }, { all: false, help: true }],
  ['ui.getDisplay', {}, { help: true, fullscreen: false, nav: false, share: false }],
  ['ui.setDisplay', {}, {}],
  ['ui.resetDisplay', {}, SILENCE],

  ['annotations.create', note, { ...note, canvasPosition: { x: expect.any(Number) } }],
  ['annotations.create', note, null],
  ['annotations.create', { title: 'Nowhere' }, null],
  ['annotations.create', { title: 'Nowhere', position: 'x' }, null],
  ['annotations.create', { ...note, annotationId: 'untitled', title: {} }, { title: '' }],
  // The valve lies inside.
  ['annotations.create', { objectId: VALVE }, { objectId: VALVE, occludable: false }],
  ['annotations.update', { annotationId: 'note', position: [2, 17, -4], own: 5 }, true],
  ['scene.capture', {}, { labels: expect.arrayContaining([moved]) }],
  ['annotations.setDescription', { annotationId: 'note', description: 'A spot' }, true],
  ['annotations.setTitle', { annotationId: 'note', title: 'Elsewhere' }, true],
  ['annotations.info', {}, { note: { title: 'Elsewhere', description: 'A spot' } }],
  ['annotations.destroy', 'note', true],
  ['annotations.hide', {}, true],
  ['annotations.show', {}, true],
  ['annotations.setShown', {}, true],
  ['annotations.setLabelsShown', { objects: { [TRUNK]: true }, replace: true }, SILENCE],
  ['annotations.setEnabled', { enable: false }, SILENCE],

  ['labels.setEnabled', {}, SILENCE],
  ['labels.create', label, { ...label, pinType: 'plusMinus', occluded: true }],
  ['labels.create', label, null],
  ['labels.update', { labelId: 'mine', title: 'x'.repeat(101) }, { title: 'Trunk' }],
  ['labels.update', { labelId: 'mine', flyTo: null, labelOffset: ['x'] }, label],
  ['labels.canvasUpdate', { labelId: 'mine', canvasPosition: [450, 260] }, { objectId: text }],
  ['labels.info', ['mine'], { mine: { title: 'Trunk', labelOffset: [32, 0] } }],
  ['labels.hide', 'mine', true],
  ['labels.info', 'mine', { mine: { shown: false } }],
  ['labels.show', ['mine'], true],
  ['labels.hide', { labelId: 'mine' }, true],
  ['labels.info', 'mine', { mine: { shown: true } }],
  ['labels.destroy', 'mine', { labelId: 'mine' }],
  ['labels.setScale', { scale: 1 }, SILENCE],

  ['hotspots.types', {}, ['circle', 'circle-plus', 'circle-minus', 'label', 'circle-label']],
  ['hotspots.create', { objectId: TRUNK, type: 'circle-plus', data: 7 }, expect.any(Number)],
  ['hotspots.update', { id: 1, title: 'First' }, { title: 'First' }],
  ['hotspots.info', 1, { id: 1, title: 'First', chapterScope: 0 }],
  ['hotspots.info', {}, expect.arrayContaining([expect.objectContaining({ data: 7 })])],
  ['hotspots.hide', 1, true],
  ['hotspots.show', 1, true],
  ['hotspots.destroy', 1, { title: 'First' }],

  ['quiz.submit', {}, noQuiz],
  ['quiz.set', { startNumber: 1 }, quiz],
  ['quiz.info', {}, { ...quiz, active: false }],
  ['quiz.set', { startNumber: 1, endNumber: 2, settings: {} }, { questions: [{}, {}] }],
  ['quiz.set', { startNumber: 1 }, quiz],
  ['quiz.set', { startNumber: 1, endNumber: -3 }, { questions: [{}, {}, {}, {}] }],
  ['quiz.enter', {}, true],
  ['quiz.currentQuestion', {}, { question: { questionId: 'question-pulse' } }],
  ['quiz.next', {}, { question: { questionId: text } }],
  ['quiz.previous', {}, { question: { questionId: 'question-pulse' } }],
  ['quiz.select', 'question-pulse', { questionId: 'question-pulse' }],
  ['quiz.select', 'none', { questionId: 'question-pulse' }],
  [
    'quiz.submit',
    { questionId: 'question-chambers', answerIds: '0' },
    { submissions: [{ questionId: 'question-pulse' }, { correct: false }] },
  ],
  ['quiz.reset', {}, { active: false, submissions: [] }],
  ['quiz.exit', {}, true],
  ['ui.setQuizLock', false, true],

  ['ui.snapshot', { width: 90, height: 60 }, expect.stringMatching(/^data:image\/jpeg;base64,/)],
];

/**
 * One object with the keys that many procedures look for, each with a value of the wrong type or
 * out of range, so that it can be sent to all of them. `__proto__` as an id finds something in a
 * plain object although nobody has stored it there, and `startNumber` 99 lies behind `endNumber`
 * -3.
 */
const NONSENSE = {
  ...{ objectId: 'nowhere', labelId: '__proto__', annotationId: 'x', id: {}, questionId: 'none' },
  ...{ chapterId: 'none', time: 'soon', position: 'x', canvasPosition: [0], colors: '<b>', x: 'a' },
  ...{ title: {}, data: null, settings: 5, startNumber: 99, endNumber: -3, nowhere: true },
};
/** What is asked of these is done, whatever it is. */
const OBEDIENT = /^(scene.load|scene.setBaseDirectory|native.*|(scene|ui).snapshot)$/;

// Sends a flood of unusable parameters and then compares a few facts about the story with those
// from before. Procedures in `OBEDIENT` are left out, because they would carry out the request and
// so change or replace what is compared.
it('goes on whatever nonsense a lesson asks', async () => {
  const { apiFunctions } = await call('orvex.info');
  const readStory = async () => {
    const { storyId, activeChapterId, background } = await call('scene.capture');
    // Reduced to what must not change. The camera or the selection may well differ afterwards, so
    // the whole capture could not be compared; the number of backgrounds stands for the number of
    // chapters.
    return { storyId, activeChapterId, chapters: background.length };
  };
  const before = await readStory();
  await lesson.page.evaluate(
    ([procedures, values]) => {
      // Each procedure gets five values: null, a text, a large negative number, an array and
      // `NONSENSE`. They are sent in one go and without callbacks, so none waits for the one
      // before.
      for (const name of procedures) for (const value of values) api.send(name as string, value);
    },
    [
      apiFunctions.filter((name: string) => !OBEDIENT.test(name)),
      [null, 'nowhere', -1e9, ['nowhere', {}], NONSENSE],
    ],
  );
  // The answer to this capture also shows that the viewer has come through the flood and still
  // responds.
  expect(await readStory()).toEqual(before);
  // Waits for a frame to be drawn, so that an error that arises only while drawing has a chance to
  // be recorded before the problems are read.
  await lesson.page.evaluate(() => new Promise(requestAnimationFrame));
  const unexpected = /^(ERROR|TypeError|Uncaught)/;
  // Taking the problems out of the list leaves it empty for whoever reads it next. Only texts that
  // begin like an error count; complaints about the parameters themselves are expected and pass.
  expect(lesson.problems.splice(0).filter((text) => unexpected.test(text))).toEqual([]);
  await call('ui.setDisplay', {});
});

// Goes through `CALLS` one after another on the same viewer, so a row relies on those above it.
// For example, `labels.hide` with 'mine' makes `shown` false, `labels.show` makes it true again,
// and a later `labels.hide` with an object instead of an id leaves it true. Moving or removing a
// row can change the answers further down.
it('answers whatever a lesson asks', async () => {
  const answers: unknown[] = [];
  for (const [procedure, params, expected] of CALLS) {
    // A row that expects silence must go through `callSilent`: with `call` it would take the full
    // patience and then give another text than `SILENCE`.
    const answer = await (expected === SILENCE ? callSilent : call)(procedure, params);
    // Answers are collected first and compared all at once, so one failure shows every row that
    // differs. The name stands beside each answer to tell which row that is.
    answers.push([procedure, answer]);
  }
  // Objects are matched in part: keys that a row does not name are ignored, so `{}` accepts any
  // object. Arrays must have the same length, and plain values such as `true` or `null` must be
  // equal.
  expect(answers).toMatchObject(CALLS.map(([procedure, , expected]) => [procedure, expected]));
  const blue = { tintColor: [0, 0, 1] };
  await call('scene.colorObject', { objectId: TRUNK, ...blue });
  await call('scene.showObjects', { [LIVER]: true });
  const view = await call('scene.capture');
  // A view in another, much shorter form than a capture: it names the story, the camera and one
  // structure that is to be shown. `scene.restore` has to accept both forms.
  const bookmark = {
    ...{ engineVersion: '1', timeline: { rootName: `${HEART}.json` } },
    ...{ camera: view.camera.lookAt, objects: { [LIVER]: { enabled: true } } },
  };
  // The short form comes first and the full view last, because only the full one knows the colour
  // that is checked after the loop.
  for (const kept of [bookmark, view]) {
    expect(await call('scene.restore', kept)).toBe(true);
    const { objects } = await call('scene.info', { objectId: LIVER });
    expect(objects[LIVER].shown).toBe(true);
  }
  expect(await call('scene.getColor', { objectId: TRUNK })).toMatchObject(blue);

  const { apiFunctions } = await call('orvex.info');
  const called = ['orvex.info', 'scene.capture', 'scene.restore', 'scene.load', 'scene.snapshot'];
  // Collects every procedure that has a row in `CALLS` or is named in the list above. The viewer's
  // own list is then held against it, so a procedure that is added to the viewer without a row
  // here makes the test fail.
  const known = new Set([...called, ...CALLS.map(([procedure]) => procedure)]);
  expect(apiFunctions.filter((name: string) => !known.has(name))).toEqual([]);
});

it('shows with a kept view what people had found in it', async () => {
  // The first frame of a page is the page itself, so index 1 is the viewer in its iframe. Code
  // evaluated there sees `Orvex`, which the lesson on its other origin can't reach.
  const viewer = lesson.page.frames()[1];
  const name = viewer.locator('.context-label', { hasText: 'Mitral valve' });
  /** People see the valve only through the wall of the heart. */
  const isGlass = () =>
    viewer.evaluate((id) => {
      // The id is passed in as an argument because this runs in the viewer's frame, where the
      // test's constants don't exist. An object without `renderables` counts as not transparent.
      const wall = Orvex.scene.objects[id];
      return 'renderables' in wall && wall.renderables.every((mesh) => mesh.isTransparent());
    }, VENTRICLE);
  await call('timeline.set', { chapterId: CHAPTERS[0] });
  await viewer.getByRole('button', { name: 'View Menu' }).click();
  await viewer.getByRole('menuitem', { name: 'Search' }).click();
  await viewer.getByRole('searchbox').fill('Mitral valve');
  await viewer.locator('.tree-node__label', { hasText: 'Mitral valve' }).click();
  await name.waitFor();
  // Polled, as the name can be there before the wall has turned transparent. Capturing earlier
  // could keep a view in which the wall is still opaque.
  await expect.poll(isGlass).toBe(true);
  const view = await call('scene.capture');
  await call('scene.reset');
  // The name has to be gone before the view is restored. Otherwise the wait after that would be
  // met by the old name and prove nothing about the restored view.
  await name.waitFor({ state: 'detached' });
  await call('scene.restore', view);
  await name.waitFor();
  await expect.poll(isGlass).toBe(true);
  await call('scene.reset');
});

// First the lesson changes the scene, which must offer people no undo. Then a person hides
// something by a click and presses Reset, which must take back that click and leave the lesson's
// label, annotation and hidden trunk as they are.
it('leaves people’s undo alone, who keep what a lesson has made', async () => {
  const { page } = lesson;
  const viewer = page.frames()[1];
  const isShown = async () => (await call('scene.info', { objectId: TRUNK })).objects[TRUNK].shown;
  await call('timeline.set', { chapterId: CHAPTERS[0] });
  await call('scene.reset');
  await call('labels.create', label);
  await call('annotations.create', note);
  await call('scene.showObjects', { [TRUNK]: false });
  await call('scene.setClickMode', 'hide');
  expect(await viewer.locator('app-view-undo button').count()).toBe(0);

  // In the click mode 'hide' this hides whatever lies under the point, and gives the person
  // something to undo.
  await viewer.locator('canvas').first().click({ position: ON_CANVAS });
  // Without `exact`, the name would also match longer ones that merely contain the word.
  await viewer.getByRole('button', { name: 'Reset', exact: true }).click();
  await viewer.locator('app-view-undo button').first().waitFor({ state: 'detached' });
  // Whoever presses once too often presses nothing else, and an enlarged page stays where it is.
  expect(await viewer.locator('app-view-undo:focus').boundingBox()).toMatchObject({ width: 0 });
  // `labels.info` knows annotations by their id as well, so both are asked for together. The empty
  // objects only require that each is still there.
  expect(await call('labels.info', ['mine', 'note'])).toMatchObject({ mine: {}, note: {} });
  expect(await isShown()).toBe(false);

  // Unlike the button that people press, the lesson's own reset does bring back what the lesson
  // has hidden. The lines after it restore the click mode and remove both labels for the tests
  // that follow.
  await call('scene.reset');
  expect(await isShown()).toBe(true);
  await call('scene.setClickMode', 'select');
  await call('labels.destroy', 'mine');
  await call('annotations.destroy', 'note');
});

it('shows no structure of glass any more once the scene is reset', async () => {
  const viewer = lesson.page.frames()[1];
  const read = () => viewer.evaluate((id) => (Orvex.scene.objects[id] as any).opacity, TRUNK);
  const before = await read();
  await call('scene.enableXray');
  // Makes sure that glass changes this number at all. Without this step, the comparison after the
  // reset would hold even if `scene.enableXray` did nothing.
  expect(await read()).not.toBe(before);
  await call('scene.reset');
  expect(await read()).toBe(before);
});

// The third chapter comes with a cut from the front. The lesson closes it and cuts from the top
// instead, so the pair of front and top goes from [false, true] to [true, false] by the reset: one
// cut has to return and the other has to go.
it('cuts the chapter open as it was, and nowhere else, once the scene is reset', async () => {
  const viewer = lesson.page.frames()[1];
  const readCuts = () =>
    viewer.evaluate(() => ['front', 'top'].map((side) => Orvex.renderer.clip.isEnabled(side)));
  await call('timeline.set', { chapterId: CHAPTERS[2] });
  // Sent by `callSilent`, which comes back after the next answered call whether or not these
  // procedures answer themselves.
  await callSilent('clip.reset');
  await callSilent('clip.set', { clip: { clipId: 'top', enabled: true, progress: 0.5 } });
  expect(await readCuts()).toEqual([false, true]);
  await call('scene.reset');
  expect(await readCuts()).toEqual([true, false]);
});

// Causes the viewer's events one group at a time and at the end compares the names in `told` with
// the list that the viewer gives of its events. Events that earlier tests have caused count too,
// so what is done here is only part of what fills `told`.
it('tells of everything that happens', async () => {
  const { page } = lesson;
  const viewer = page.frames()[1];
  // Waits until each event has a list in `told`. It does not ask when the event came, and a list
  // that a test has emptied still counts as heard.
  const wasTold = (...events: string[]) =>
    page.waitForFunction((names) => names.every((name) => told[name]), events);

  await call('timeline.set', { chapterId: CHAPTERS[0] });
  await call('labels.create', { labelId: 'seen', title: 'Seen', position: note.position });
  const tag = viewer.locator('.label__tag', { hasText: 'Seen' });
  // Entering, clicking and then moving the pointer elsewhere are three separate steps, as each
  // causes an event of its own. The label is destroyed only after all of them have been heard.
  await tag.hover();
  await tag.click();
  await page.mouse.move(100, 100);
  await wasTold('labels.entered', 'labels.left', 'labels.picked', 'hotspots.picked');
  await call('labels.destroy', 'seen');

  const { endTime } = await call('timeline.info');
  // Playing from the very end completes the story at once, without waiting for its whole length.
  await call('timeline.play', { time: endTime });
  await wasTold('timeline.completed');

  await call('quiz.set', { startNumber: 1 });
  await call('quiz.enter');
  // A quiz can be left in either way. After both, the next pupil who enters must find no
  // submissions, even though the lesson enters again without waiting for the first step to be
  // answered.
  for (const end of ['quiz.exit', 'quiz.reset']) {
    const nextPupil = page.evaluate((first) => {
      // The listener is set before anything is sent, so the event can't be missed. Its payload is
      // what gets compared with an untouched quiz.
      const isEntered = new Promise((resolve) => api.on('quiz.entered', resolve));
      for (const step of [first, 'quiz.enter']) api.send(step);
      return isEntered;
    }, end);
    expect(await nextPupil).toMatchObject(quiz);
  }
  await call('quiz.select', 'question-chambers');
  // Selecting an answer by hand is what causes `quiz.answerSelected`; submitting through the API
  // follows for every question.
  await viewer.getByRole('radio').first().check();
  const { questions } = await call('quiz.info');
  for (const { questionId, answers } of questions) {
    // Submits all answers of a question together. Whether that is correct does not matter, only
    // that no question stays open, so that the quiz can be completed.
    const answerIds = answers.map(({ answerId }: { answerId: string }) => answerId);
    await call('quiz.submit', { questionId, answerIds });
  }
  await call('quiz.next');
  await call('quiz.next');
  await wasTold('quiz.answerSelected', 'quiz.answerSubmitted', 'quiz.completed');
  // Going on twice must not complete the quiz twice. The list has grown since the listeners were
  // set, so an earlier test that completed a quiz on this page would make this count higher.
  expect(await page.evaluate(() => told['quiz.completed'].length)).toBe(1);
  await call('quiz.exit');

  // Only a native app causes these.
  await viewer.evaluate(() => {
    Orvex.events.fire('native.share', { type: 'url', value: 'https://example.com' });
    Orvex.events.fire('native.debugMessage', 'Hello');
  });
  await wasTold('quiz.exited', 'native.debugMessage');

  const { apiEvents } = await call('orvex.info');
  const heard = await page.evaluate(() => Object.keys(told));
  const missing = apiEvents.filter((event: string) => !heard.includes(event));
  // Nothing goes wrong here, and pages have to bring along the modes.
  expect(missing.filter((event: string) => !/error|Mode/.test(event))).toEqual([]);
});

it('lets neither menus nor dialogs lie over what a lesson opens', async () => {
  const viewer = lesson.page.frames()[1];
  const press = (name: string) => viewer.getByRole('menuitem', { name }).click();
  // Needs the overlay to be open already and waits until it is seen, sends the procedure, then
  // waits until the overlay is gone. Without the first wait, an overlay that had not yet appeared
  // would pass as one that has closed.
  const goesFor = async (role: 'menu' | 'dialog', procedure: string, params?: unknown) => {
    const overlay = viewer.locator(`.cdk-overlay-container [role=${role}]`).first();
    await overlay.waitFor();
    await call(procedure, params);
    await overlay.waitFor({ state: 'detached' });
  };
  const menu = viewer.getByRole('button', { name: 'View Menu' });
  await menu.click();
  await press('Help');
  await goesFor('menu', 'quiz.enter');
  await call('quiz.exit');
  await menu.click();
  await viewer.getByRole('menu').waitFor();
  // The frame is 900 wide, so x = 950 lies to its right. The click lands in the other document,
  // and the viewer has to close its menu although it doesn't get the click itself.
  await lesson.page.mouse.click(950, 300); // on the lesson, beside the viewer
  await viewer.getByRole('menu').waitFor({ state: 'detached' });

  await menu.click();
  await press('Help');
  await press('Keyboard Shortcuts');
  await goesFor('dialog', 'ui.setTutorial', { enabled: true });
  await call('ui.setTutorial', { enabled: false });
});

it('lets people press and write nothing while a lesson has switched off input', async () => {
  const body = lesson.page.frameLocator('#body');
  const menu = body.getByRole('button', { name: 'View Menu' });
  const item = body.getByRole('menuitem', { name: 'Draw' });
  const drawing = body.locator('app-view-whiteboard');
  await menu.click();
  await item.waitFor();
  // Input is switched off while the menu is open, so that the item is there to be pressed and
  // nothing but the switch can hold back the press.
  await call('input.disable');
  // The box is measured from the main page's viewport, even for an element in a frame, so the
  // lesson's mouse can use it as it is. A raw mouse click does not wait until the item can be
  // clicked, which a click on the locator would do.
  const place = (await item.boundingBox())!;
  await lesson.page.mouse.click(place.x + 5, place.y + 5);
  await item.press('Enter');
  expect(await drawing.count()).toBe(0);
  await call('input.enable');
  // The same key on the same item now opens the whiteboard. This shows that the earlier press
  // failed because of the switch and not because the item was out of reach.
  await item.press('Enter');
  await drawing.waitFor({ state: 'attached' });
  await body.getByRole('button', { name: 'Close Whiteboard' }).click();
  await drawing.waitFor({ state: 'detached' });

  await menu.press('Enter'); // A click could come so soon that it counted as a second one on the button before.
  await body.getByRole('menuitem', { name: 'Search' }).click();
  const search = body.getByRole('searchbox');
  // Three pieces are typed, and the middle one falls into the time without input: 'aor', then 'ta'
  // which is dropped, then 'tic', which gives 'aortic'. Had the middle piece come through, the
  // field would hold 'aortatic'.
  await search.pressSequentially('aor');
  await call('input.disable');
  await search.pressSequentially('ta');
  await call('input.enable');
  await search.pressSequentially('tic');
  expect(await search.inputValue()).toBe('aortic');
  await search.press('Escape');
});

// Counts calls and answers while a story is being loaded. A call that gets lost in the change from
// the old story to the new one shows as a difference between the two numbers.
it('answers also while one story takes the place of another', async () => {
  const answers = await lesson.page.evaluate(
    ([story, lastChapter]) =>
      new Promise<{ asked: number; answered: number }>((resolve) => {
        const count = { asked: 0, answered: 0 };
        const ask = () => {
          // Three moments for each of two procedures make six calls a round, and a round starts
          // about every 20 ms until the new scene is ready.
          for (const moment of [{ time: 1 }, { time: 0 }, { chapterId: lastChapter }]) {
            for (const procedure of ['timeline.play', 'timeline.set']) {
              count.asked++;
              api.send(procedure, moment, () => count.answered++);
            }
          }
        };
        const asking = setInterval(ask, 20);
        // Asking stops before the last call is sent. When that one is answered, those before it
        // must have been answered too, so the numbers are read at a moment when they have to be
        // equal.
        api.once('scene.ready', () => {
          clearInterval(asking);
          api.send('timeline.set', { chapterId: lastChapter }, () => resolve(count));
        });
        api.send('scene.load', story);
      }),
    [HEART, CHAPTERS[5]],
  );
  expect(answers.answered).toBe(answers.asked);
  expect(await call('timeline.info')).toMatchObject({ chapters: CHAPTERS });
});

it('keeps a page that follows its chapters in step, whoever leads', async () => {
  const { page } = lesson;
  const readChapter = async () => {
    // Takes the transitions out of `told`, so each reading covers only what has happened since the
    // one before. The key itself stays, which later waits for this event rely on.
    const transitions = await page.evaluate(() => told['timeline.chapterTransition'].splice(0));
    const { activeChapterId } = await call('scene.capture');
    const visited = transitions.map(({ currentChapter }) => CHAPTERS[currentChapter]);
    // `told` is where a page would believe the viewer to be if it followed the events, `shown` is
    // where the viewer really is. With transitions to 3, 3 and 2, `visited` holds the chapters 3
    // and 2, and `told` is chapter 2.
    return { visited: [...new Set(visited)], told: visited.at(-1), shown: activeChapterId };
  };
  const lead = async (procedure: string, params?: unknown) => {
    await callSilent(procedure, params);
    return readChapter();
  };
  const at = (index: number) => ({ told: CHAPTERS[index], shown: CHAPTERS[index] });
  await call('timeline.set', { chapterId: CHAPTERS[2] });
  // Reads only to throw away the transitions of the preparation, so that the first lead starts
  // with an empty list.
  await readChapter();
  // From chapter 2 the steps lead to 3, back to 2 and then to 4. Each must be told and shown
  // alike, though no answer is asked of these procedures.
  expect(await lead('timeline.next')).toMatchObject(at(3));
  expect(await lead('timeline.prev')).toMatchObject(at(2));
  expect(await lead('timeline.scrub', { chapterId: CHAPTERS[4] })).toMatchObject(at(4));

  // Loads the story and waits for the event of that name. Listening starts before the load is
  // sent, so that even an event that comes at once is caught.
  const open = (event: string) =>
    page.evaluate(
      ([story, name]) =>
        new Promise<void>((resolve) => {
          api.once(name, () => resolve());
          api.send('scene.load', story);
        }),
      [HEART, event],
    );
  await open('scene.ready');
  // The chapter told last has to be the new story's first one. For all that were visited the
  // matcher is used the other way round: it requires that each of them is one of the two allowed
  // chapters, and not that both have come.
  const { visited, ...opened } = await readChapter();
  expect(opened).toEqual(at(0));
  // The old story may still have told of the chapter that it was on its way to.
  expect([CHAPTERS[4], CHAPTERS[0]]).toEqual(expect.arrayContaining(visited));
  // Here the lesson changes the chapter between `scene.ready` and `scene.loaded`. What finishes
  // loading afterwards must not lead the viewer back to the first chapter.
  await open('scene.ready');
  await call('timeline.set', { chapterId: CHAPTERS[3] });
  await page.evaluate(() => new Promise<void>((resolve) => api.once('scene.loaded', resolve)));
  expect(await readChapter()).toMatchObject(at(3));
});

it('lets two viewers that follow one another come to rest', async () => {
  const { page } = lesson;
  await waitForRest(page.frames()[1]);
  const { position, target, up } = await call('camera.info');
  // Not awaited yet, as it has to listen before the camera is set. It takes the first update and
  // no other, and that is what the check rests on.
  const next = page.evaluate(
    () => new Promise<{ position: object }>((resolve) => api.once('camera.updated', resolve)),
  );
  // Sets the camera to exactly where it is. If the viewer told of this, two viewers that pass on
  // each other's updates would go on for ever; here, that update would come first and fail the
  // comparison with `elsewhere`.
  await call('camera.set', { position, target, up });
  await waitForRest(page.frames()[1]);
  const elsewhere = { x: 5, y: 17, z: -20 };
  await call('camera.set', { position: elsewhere });
  expect((await next).position).toEqual(elsewhere);
});

// The label is created while the camera is on its way from the first chapter to the last, and has
// to end up in sight once the camera rests. Hiding it must then be told as well.
it('fixes a label to what one sees of its structure, and tells when it is hidden', async () => {
  const viewer = lesson.page.frames()[1];
  await call('timeline.set', { chapterId: CHAPTERS[0] });
  await waitForRest(viewer);
  // From there, one sees another side of it.
  await call('timeline.set', { chapterId: CHAPTERS[5] });
  await call('annotations.create', { annotationId: 'trunk', title: 'Trunk', objectId: TRUNK });
  await waitForRest(viewer);
  const hotspots: { id: number; title: string }[] = await call('hotspots.info');
  // `labels.hide` takes the lesson's own id, while the event carries the hotspot's number. The
  // title connects the two.
  const { id } = hotspots.find(({ title }) => title === 'Trunk')!;
  const waitUntil = (shown: boolean) =>
    lesson.page.waitForFunction(
      ([number, isShown]) => {
        // Looks at the latest update for this hotspot only. Older ones, and those for other
        // hotspots, stay in the list and may say something else.
        const last = told['hotspots.displayUpdated'].findLast((update) => update.id === number);
        return last?.inView && last.shown === isShown;
      },
      [id, shown],
    );
  await waitUntil(true);
  await call('labels.hide', ['trunk']);
  await waitUntil(false);
  await call('annotations.destroy', 'trunk');
});

it('sets a pin inside its structure, where it touches no neighbour', async () => {
  const viewer = lesson.page.frames()[1];
  await call('timeline.set', { chapterId: CHAPTERS[0], time: 0 });
  await waitForRest(viewer);
  const { canvasPosition } = await call('annotations.create', {
    annotationId: 'trunk',
    objectId: TRUNK,
  });
  // Picks four points around the pin, 8 pixels to the left, above, to the right and below. The pin
  // has to lie at least that far inside what one sees of its structure.
  const seen = await viewer.evaluate(
    ({ x, y }) =>
      [-8, 8].flatMap((way) =>
        [Orvex.renderer.pick.corePick(x + way, y), Orvex.renderer.pick.corePick(x, y + way)].map(
          (hit) => hit?.objectId,
        ),
      ),
    canvasPosition,
  );
  // As a set, four equal hits become one entry. A neighbour would add its id and a miss would add
  // undefined, so either makes the sets differ.
  expect(new Set(seen)).toEqual(new Set([TRUNK]));
  await call('annotations.destroy', 'trunk');
});

it('begins pins on their structure, not on what lies before its middle', async () => {
  await call('timeline.set', { chapterId: CHAPTERS[0], time: 0 });
  await waitForRest(lesson.page.frames()[1]);
  const pin = { title: 'Pin', objectId: TRUNK };
  await call('labels.create', pin);
  await call('hotspots.create', pin);
  // A pin made by `hotspots.create` is listed among the labels too, so both can be found by their
  // title, measured and destroyed in the same way.
  const labels: any[] = Object.values(await call('labels.info'));
  const pins = labels.filter(({ title }) => title === pin.title);
  const marked = [];
  for (const { labelId, position } of pins) {
    // Takes the pin's place in space to the canvas and asks what is seen there. If something lay
    // in front of the place, the pick would find that and not the trunk.
    const [x, y] = await call('scene.getCanvasPos', { worldPos: position });
    marked.push((await call('scene.pick', { x, y })).objectId);
    await call('labels.destroy', labelId);
  }
  expect(marked).toEqual([TRUNK, TRUNK]);
});

it('names what it flies to on the structure itself, also where that is bent around others', async () => {
  const viewer = lesson.page.frames()[1];
  await call('timeline.set', { chapterId: CHAPTERS[0], time: 0 });
  await call('focus.focusObject', { objectId: ARTERY, select: true });
  await viewer.locator('.label--context').waitFor();
  await waitForRest(viewer);
  const findSeen = () => {
    const spot = document.querySelector('.label-container:has(.label--context)')!;
    // The label's container is placed by a CSS transform, whose matrix holds the shift to the
    // right in `m41` and downwards in `m42`. These are the canvas coordinates that the picks start
    // from.
    const { m41: x, m42: y } = new DOMMatrix(getComputedStyle(spot).transform);
    // Five steps each way give 25 points, up to 6 pixels from the spot. One hit is enough, since
    // the artery is narrow and the spot may lie at its edge.
    const ways = [-6, -3, 0, 3, 6];
    return ways.flatMap((across) =>
      ways.map((down) => Orvex.renderer.pick.corePick(x + across, y + down)?.objectId),
    );
  };
  await expect.poll(() => viewer.evaluate(findSeen)).toContain(ARTERY);
  await call('scene.selectObjects', { [ARTERY]: false });
});

it('fixes a label to what a flight will show that begins where one sees nothing of it', async () => {
  await call('timeline.set', { chapterId: CHAPTERS[0], time: 0 });
  await waitForRest(lesson.page.frames()[1]);
  const { position, target } = await call('camera.info');
  // Eye and target go up by the same 20, so the direction of the view stays and only the model
  // leaves it. At the moment when the label is created, the trunk can't be seen.
  const [eye, aim] = [position, target].map((place) => ({ ...place, y: place.y + 20 }));
  await call('camera.set', { position: eye, target: aim });
  await waitForRest(lesson.page.frames()[1]);
  const { occludable } = await lesson.page.evaluate(
    (objectId) =>
      new Promise<any>((resolve) => {
        // Both are sent without a pause, so the label is asked for when the flight has barely
        // begun. It has to be fixed to what the end of the flight will show and not to the present
        // view.
        api.send('camera.set', { objectId, animate: true });
        api.send('annotations.create', { annotationId: 'trunk', objectId }, resolve);
      }),
    TRUNK,
  );
  expect(occludable).toBe(true);
  await call('annotations.destroy', 'trunk');
});

// The cases differ in order. In the first, the label is there before the flight that will show it.
// In the second it is made after the flight, while its structure is still isolated, and the reset
// then brings back everything that could cover it.
it.each([
  ['from where a flight to its structure ends', ATRIUM, ['annotations.create', 'camera.set']],
  ['once all else is back', ARTERY, ['camera.set', 'annotations.create', 'scene.reset']],
])('shows a label also %s', async (_, objectId, procedures) => {
  const viewer = lesson.page.frames()[1];
  await call('timeline.set', { chapterId: CHAPTERS[0], time: 0 });
  await waitForRest(viewer);
  await call('scene.isolateObject', objectId);
  for (const procedure of procedures) {
    // One set of parameters serves all the procedures. Each takes the keys that it knows: the
    // flight needs `objectId` and `animate`, the annotation its id and title.
    await call(procedure, { annotationId: 'here', title: 'Here', objectId, animate: true });
  }
  await waitForRest(viewer);
  const isHidden = async () => (await call('labels.info', ['here'])).here.occluded;
  await expect.poll(isHidden).toBe(false);
  await call('annotations.destroy', 'here');
  await call('scene.reset');
});

/**
 * This and `said` share an id, so an update with `said` turns the short label into the long one.
 * The tests below compare a label that has become `said` with one that was created as `said`.
 */
const look = { annotationId: 'trunk', title: 'Look', objectId: TRUNK };
const said = { ...look, title: 'Pulmonary trunk', description: 'Carries blood to the lungs' };
// Each case is a list of calls that ends with the same label, chapter and view. The text must then
// begin where it does when it is created there directly, whatever was hidden, shorter or turned
// away when it was first placed.
it.each<[string, [procedure: string, params?: unknown][]]>([
  [
    'all else is there again',
    [
      ['scene.isolateObject', TRUNK],
      ['camera.set', { objectId: TRUNK, animate: true }],
      ['annotations.create', said],
      ['scene.reset'],
    ],
  ],
  [
    'it has grown',
    [
      ['annotations.create', look],
      ['annotations.update', said],
    ],
  ],
  [
    'the view is as it was',
    [
      ['annotations.create', look],
      ['camera.orbit', { yaw: 120 }],
      ['annotations.update', said],
      ['camera.reset'],
    ],
  ],
])('sets a text where it would begin now, once %s', async (_, calls) => {
  await call('timeline.set', { chapterId: CHAPTERS[0], time: 0 });
  await waitForRest(lesson.page.frames()[1]);
  const readOffset = async () => (await call('labels.info', 'trunk')).trunk.labelOffset;
  // The measure for all cases: the same label, created at rest and with nothing hidden. It is
  // destroyed before the calls, because a second one with its id would be refused.
  await call('annotations.create', said);
  const [x, y] = await readOffset();
  await call('annotations.destroy', 'trunk');
  for (const [procedure, params] of calls) await call(procedure, params);
  const measureDifference = async () => {
    const offset = await readOffset();
    // The distance in pixels between the two beginnings. An offset of [130, 40] against [100, 0]
    // would be 50 apart, which is too far.
    return Math.hypot(offset[0] - x, offset[1] - y);
  };
  // The model beats, and the text begins a step higher or lower with it.
  await expect.poll(measureDifference).toBeLessThan(40);
  await call('annotations.destroy', 'trunk');
});

it('fixes the label of a page that begins at once when its structure is there', async () => {
  await lesson.page.evaluate(
    ([story, objectId, chapterId]) =>
      new Promise((resolve) => {
        const early = { annotationId: 'early', title: 'Early', objectId };
        // Everything happens in the callback of `scene.ready`, with no step through the test
        // process in between, so the label comes as early as a page can ask for it. The change of
        // chapter right behind it makes it wait for its place even longer.
        api.once('scene.ready', () => {
          api.send('annotations.create', early);
          api.send('timeline.set', { chapterId }, resolve);
        });
        api.send('scene.load', story);
      }),
    [HEART, TRUNK, CHAPTERS[5]],
  );
  await call('timeline.set', { chapterId: CHAPTERS[0] });
  // As long as the label has no position this gives NaN, which is close to no number, so the poll
  // goes on and does not fail on a missing value.
  const readHeight = async () => (await call('annotations.info')).early.position?.y ?? NaN;
  await expect.poll(readHeight, { timeout: PATIENCE }).toBeCloseTo(18, 0);
  await call('annotations.destroy', 'early');
});

// The label belongs to the chapter in which it was made. It is destroyed from the next one, and
// coming back shows whether it was removed there too or only from what was in view.
it('takes away a label of a chapter that people have left meanwhile', async () => {
  await call('annotations.create', { annotationId: 'left', objectId: TRUNK });
  await call('timeline.nextChapter');
  await call('annotations.destroy', 'left');
  await call('timeline.previousChapter');
  expect(await call('annotations.info')).not.toHaveProperty('left');
});

it('sets a text beside the model as a flight will show it that waits for its structure', async () => {
  await lesson.page.evaluate(
    ([story, objectId]) =>
      new Promise((resolve) => {
        api.once('scene.ready', () => {
          api.send('camera.set', { objectId, animate: true });
          api.send('annotations.create', { annotationId: 'early', objectId }, resolve);
        });
        api.send('scene.load', story);
      }),
    [HEART, TRUNK],
  );
  const readOffset = async (id: string) => (await call('labels.info', id))[id].labelOffset[0];
  // Both waits are needed before the second label is made: the model has to be complete and the
  // camera at rest, so that `late` is placed with everything known. `early` has to have come to
  // nearly the same offset by then.
  await lesson.page.frames()[1].waitForSelector('[data-progress="1.00"]', { state: 'attached' });
  await waitForRest(lesson.page.frames()[1]);
  await call('annotations.create', { annotationId: 'late', objectId: TRUNK });
  // The model beats. A text that lies on it is off by 100.
  expect(Math.abs((await readOffset('early')) - (await readOffset('late')))).toBeLessThan(40);
  for (const id of ['early', 'late']) await call('annotations.destroy', id);
});

it('shows after a change of its parts what address and chapter want again', async () => {
  const read = () => call('ui.getDisplay');
  // Nothing moves there.
  await call('timeline.set', { chapterId: CHAPTERS[2] });
  const before = await read();
  await call('ui.setDisplay', { all: false });
  // Confirms that switching off the parts has changed the answer, since otherwise the comparison
  // after the reset would show nothing.
  expect(await read()).not.toEqual(before);
  await callSilent('ui.resetDisplay');
  expect(await read()).toEqual(before);
});

it('gives a smaller picture where none could be as large as a lesson wants', async () => {
  // Twice as wide as the result. The height has to shrink in the same measure, from 200 to 100, so
  // that the picture keeps its shape.
  const picture = await call('ui.snapshot', { width: 16_384, height: 200 });
  const size = await lesson.page.evaluate(async (src) => {
    const image = Object.assign(new Image(), { src });
    await image.decode();
    return [image.naturalWidth, image.naturalHeight];
  }, picture);
  expect(size).toEqual([8192, 100]);
});

it('shows in each picture what the lesson has asked for until then', async () => {
  const shades = await lesson.page.evaluate(
    async (chapters) => {
      const readCorner = async (src: string) => {
        const image = Object.assign(new Image(), { src });
        await image.decode();
        const context = new OffscreenCanvas(image.width, image.height).getContext('2d')!;
        context.drawImage(image, 0, 0);
        // Reads the red value of the top left pixel, which lies on the background. Below 128
        // counts as dark, which is enough to tell the two chapters' backgrounds apart.
        return context.getImageData(0, 0, 1, 1).data[0] < 128 ? 'dark' : 'light';
      };
      const size = { width: 90, height: 60 };
      // Chapter and picture are asked for in turn without waiting, so the second chapter has been
      // requested before the first picture is awaited. Each picture must still show the chapter
      // that was set just before it: dark for the third, light for the first.
      const pictures = chapters.map((chapterId) => {
        api.send('timeline.set', { chapterId });
        return new Promise<string>((resolve) => api.send('ui.snapshot', size, resolve));
      });
      return Promise.all(pictures.map(async (picture) => readCorner(await picture)));
    },
    [CHAPTERS[2], CHAPTERS[0]],
  );
  expect(shades).toEqual(['dark', 'light']);
});

it('shows the next story also after one that was not there', async () => {
  const { page } = lesson;
  await call('scene.load', 'production/nowhere');
  await page.frameLocator('#body').locator('app-error-page').waitFor();
  // The viewer's page is a new one, and has yet to hear of the lesson.
  await page.evaluate(
    (story) =>
      new Promise<void>((resolve) => {
        // Asks every 200 ms, because what is sent before the new page listens gets no answer. The
        // first answer stops the asking; any that follow find the promise settled.
        const asking = setInterval(() => {
          api.send('scene.load', story, () => {
            clearInterval(asking);
            resolve();
          });
        }, 200);
      }),
    HEART,
  );
  await page.frameLocator('#body').locator('.label__tag').first().waitFor();
});

it('names in a large picture what a narrow frame only marks', async () => {
  const { page } = lesson;
  const frame = page.frameLocator('#body');
  /** Dark points in a part of the picture: beside the model, where names stand. */
  const countInk = async (
    width: number,
    height: number,
    part = [0, 0, width / 4, height * 0.85],
  ): Promise<number> =>
    page.evaluate(
      async ([src, [x, y, width, height]]) => {
        // The picture is drawn to a canvas of its own size, so the part is given in the pixels of
        // the picture and not of the frame. By default that is the left quarter down to 85
        // percent: 100 by 255 for a picture of 400 by 300.
        const image = Object.assign(new Image(), { src });
        await image.decode();
        const context = new OffscreenCanvas(image.width, image.height).getContext('2d')!;
        context.drawImage(image, 0, 0);
        const { data } = context.getImageData(x, y, width, height);
        // The data holds four bytes for each pixel, red first. Counting every fourth value below
        // 80 therefore counts pixels with little red, and leaves out the light background.
        return data.filter((value, at) => at % 4 === 0 && value < 80).length;
      },
      [await call('ui.snapshot', { width, height }), part] as const,
    );
  await resizeFrame(420, 320);
  await frame.locator('.label__tag--collapse').first().waitFor({ state: 'attached' });
  // A picture as small as the frame has no room for names either, so nothing may be written beside
  // the model. The same frame then has to give names in a picture four times as wide.
  expect(await countInk(400, 300)).toBe(0);
  // further out than the frame reaches
  expect(await countInk(1600, 1200, [0, 0, 250, 1000])).toBeGreaterThan(100);
  // Taking the large picture must leave the frame as it was: its names still folded away, and no
  // second set of labels left behind.
  expect(await frame.locator('.label__tag:visible').count()).toBe(0);
  expect(await frame.locator('app-labels').count()).toBe(1);

  // and not across the maker's mark
  await resizeFrame(300, 360);
  await call('timeline.set', { chapterId: CHAPTERS[5] });
  // Names may stand in the left part down to y = 740. The strip from y = 750 to the lower edge at
  // 800, between x = 140 and 300, has to stay empty for the mark.
  expect(await countInk(1200, 800, [0, 600, 300, 140])).toBeGreaterThan(100);
  expect(await countInk(1200, 800, [140, 750, 160, 50])).toBe(0);
  await call('timeline.set', { chapterId: CHAPTERS[0] });
  await resizeFrame(600);
});

it('keeps two viewers on a page apart, and serves only the first window that asks', async () => {
  const { page } = lesson;
  const { zoom } = await call('camera.info');
  const picture = await page.evaluate(
    (address) =>
      new Promise((resolve) => {
        const frame = document.createElement('iframe');
        // A frame without an origin of its own.
        frame.setAttribute('sandbox', 'allow-scripts');
        Object.assign(frame, { id: 'second', src: address });
        // Adds the second viewer first and an empty frame after it. The page's frames are then the
        // page, the first viewer, the second one and the empty one, which is how they are
        // addressed below.
        document.body.append(frame, document.createElement('iframe'));
        const second = new OrvexAPI('second').send('camera.zoom', 0.1);
        // A busy machine may not have one in time.
        const ask = () =>
          second.send('ui.snapshot', { width: 90, height: 60 }, (url) =>
            url ? resolve(url) : ask(),
          );
        ask();
      }),
    page.frames()[1].url(),
  );
  expect(picture).toMatch(/^data:image/);
  // Pictures of page elements, like the results of a quiz, read the icons' font from there.
  const canReadStyles = () => [...document.styleSheets].every(({ cssRules }) => cssRules.length);
  expect(await page.frames()[2].evaluate(canReadStyles)).toBe(true);

  const stranger = page.frames().at(-1)!;
  await stranger.evaluate(() => {
    const heard: unknown[] = [];
    Object.assign(window, { heard });
    // Listens before it sends, so that any reply would be caught. The empty frame then tries both
    // to connect and to zoom the first viewer, although the lesson's window was the first to ask.
    window.addEventListener('message', ({ data }) => heard.push(data));
    const post = (message: object) => parent.frames[0].postMessage(JSON.stringify(message), '*');
    post({ action: 'connect' });
    post({ call: 'camera.zoom', params: 0.1, id: 1 });
  });
  // Both effects are ruled out: the zoom is what it was before either frame was added, and nothing
  // was sent back to the empty one.
  expect((await call('camera.info')).zoom).toBeCloseTo(zoom);
  expect(await stranger.evaluate(() => (window as any).heard)).toEqual([]);
});

it('places a label for the frame as it is now, which was hidden at first, and smaller', async () => {
  const open = async (path: string) => {
    await lesson.page.goto(new URL(path, lesson.page.url()).href);
    await lesson.page.evaluate(
      () => new Promise<void>((resolve) => api.on('orvex.ready', resolve)),
    );
    // Time is stopped at 0 so that the model stands still. Offsets from the two pages can then be
    // compared within 10 pixels, closer than where the model beats.
    await call('timeline.pause');
    await call('timeline.set', { time: 0 });
  };
  const resizeTo = async (height: number) => {
    await resizeFrame(height);
    const readHeight = async () => (await call('orvex.canvasInfo')).height;
    // The canvas may be somewhat lower than the frame, so only a height within 100 of it is
    // awaited. From 600 to 900 that is enough to tell the new size from the old one.
    await expect.poll(readHeight).toBeGreaterThan(height - 100);
  };
  const add = () => call('annotations.create', { annotationId: 'trunk', objectId: TRUNK });
  const readOffset = async () => (await call('labels.info')).trunk.labelOffset[0];

  await open('/');
  // Keeps for each height the offset of a label that was created at that height, in the order in
  // which the heights are tried again below.
  const expected = new Map<number, number>();
  for (const height of [600, 900]) {
    await resizeTo(height);
    await add();
    expected.set(height, await readOffset());
    await call('annotations.destroy', 'trunk');
  }
  await open('/closed-tab');
  // Created while the frame is not displayed and so has no size to place a label by. It is not
  // created anew later: the same label has to move to the expected offset each time the frame
  // changes.
  await add();
  for (const [height, offset] of expected) {
    await resizeTo(height);
    const readDifference = async () => Math.abs((await readOffset()) - offset);
    await expect.poll(readDifference).toBeLessThan(10);
  }
  await call('annotations.destroy', 'trunk');
});

it('has the model in its place when a tab is opened that was to take a picture or load a story', async () => {
  const viewer = lesson.page.frames()[1];
  const readSize = () =>
    viewer.evaluate(() => {
      const { width, height } = Orvex.renderer.canvas.canvas!;
      return [width, height];
    });
  const load = () =>
    lesson.page.evaluate(
      (story) =>
        new Promise((resolve) => {
          api.once('scene.loaded', resolve);
          api.send('scene.load', story);
        }),
      HEART,
    );
  await viewer.waitForSelector('[data-progress="1.00"]', { state: 'attached' });
  await waitForRest(viewer);
  // The size that the canvas has to return to. Both kinds of work run while the frame is hidden,
  // and the picture even has other proportions than the frame, so either could leave the canvas
  // with a wrong size.
  const size = await readSize();
  for (const work of [() => call('ui.snapshot', { width: 1600, height: 400 }), load]) {
    const frame = lesson.page.locator('#body');
    await frame.evaluate((element) => element.toggleAttribute('hidden', true));
    await work();
    await frame.evaluate((element) => element.toggleAttribute('hidden', false));
    await expect.poll(readSize).toEqual(size);
  }
});

it('folds the texts of labels only as long as they have no room, and leaves alone what the lesson folds', async () => {
  // The two long texts have 240 characters each and the third only six. All three labels belong to
  // the same structure, so they compete for the same room.
  const texts = { first: 'Long. '.repeat(40), second: 'Long. '.repeat(40), own: 'Short.' };
  for (const [annotationId, description] of Object.entries(texts)) {
    await call('annotations.create', { annotationId, title: 'Here', objectId: TRUNK, description });
  }
  // This label is folded by the lesson's wish. It has to stay so at every height, while the other
  // two fold at 300 and open again at 900.
  await call('annotations.update', { annotationId: 'own', collapseDescription: true });
  const readFolded = async () => {
    const labels = await call('labels.info');
    // Lists the folded ones in the order of `texts`, which is also the order in the expected
    // lists, since arrays are compared in order.
    return Object.keys(texts).filter((id) => labels[id].collapseDescription);
  };
  for (const [height, folded] of [
    [900, ['own']],
    [300, ['first', 'second', 'own']],
    [900, ['own']],
  ] as const) {
    await resizeFrame(height);
    await expect.poll(readFolded).toEqual(folded);
  }
  for (const id of Object.keys(texts)) await call('annotations.destroy', id);
});

it.each([
  ['the line to another name run through it', 900, 394],
  ['it lie on a name that has no room to give way', 560, 420],
])('folds a text rather than have %s', async (_, width, height) => {
  await call('scene.reset');
  // The table gives the width first, while the function takes the height first. Both sizes are
  // chosen so that the open text would get in the way of another label.
  await resizeFrame(height, width);
  const description = 'Carries blood that is poor in oxygen from the heart to the lungs. '.repeat(
    4,
  );
  const [annotationId, title] = ['low', 'Pulmonary trunk'];
  await call('annotations.create', { annotationId, title, objectId: TRUNK, description });
  await expect.poll(async () => (await call('labels.info')).low.collapseDescription).toBe(true);
  await call('annotations.destroy', 'low');
  await resizeFrame(600);
});

it('opens texts again that had no room beside those of structures that are hidden now', async () => {
  await resizeFrame(394);
  // Two labels at neighbouring structures: `near` has 24 characters and `far` has 480, so it is
  // the far one that takes the room.
  for (const [annotationId, objectId] of Object.entries({ near: TRUNK, far: ATRIUM })) {
    const description = 'Long. '.repeat(annotationId === 'far' ? 80 : 4);
    await call('annotations.create', { annotationId, title: 'Here', objectId, description });
  }
  const isFolded = async () => (await call('labels.info')).near.collapseDescription;
  // The near text has to be folded exactly as long as the atrium is shown, so the same value
  // serves as the request and as the expected answer. The third round shows that it can fold again
  // after it has opened.
  for (const shown of [true, false, true]) {
    await call('scene.showObjects', { [ATRIUM]: shown });
    await expect.poll(isFolded).toBe(shown);
  }
  for (const id of ['near', 'far']) await call('annotations.destroy', id);
  await resizeFrame(600);
});

it.each(['', 'Long. '.repeat(10)])(
  'sets names to the nearer sides of a small frame that say "%s"',
  async (description) => {
    await resizeFrame(375, 500);
    const ids = ['Pulmonary_Trunk_8612', 'Aortic_Arch_3768', 'Superior_Vena_Cava_4720'].concat([
      'Left_Ventricle_7101',
      'Right_Ventricle_7098',
      'Right_Atrium_7096',
    ]);
    for (const id of ids) {
      const objectId = `maleAdult_standard-${id}_ID`;
      // Takes the number and the underscores out of the id: 'Aortic_Arch_3768' becomes 'Aortic
      // Arch'.
      const title = id.replace(/_\d+/, '').replaceAll('_', ' ');
      await call('annotations.create', { annotationId: id, title, objectId, description });
    }
    // Reads the sign of the horizontal offset for the superior vena cava, the right atrium and the
    // left ventricle. The first two have to go to one side and the third to the other.
    const readSides = async () => {
      const labels = await call('labels.info');
      // From the edges of the heart.
      return [ids[2], ids[5], ids[3]].map((id) => Math.sign(labels[id].labelOffset[0]));
    };
    await expect.poll(readSides).toEqual([-1, -1, 1]);
    for (const id of ids) await call('annotations.destroy', id);
  },
);

it('leaves a page where it is when the search opens in full view', async () => {
  const { page } = lesson;
  const viewer = page.frames()[1];
  await page.evaluate(() => {
    // Makes the page tall enough to be scrolled. The body keeps this height for the next test,
    // which scrolls further down.
    document.body.style.height = '2000px';
    scrollTo(0, 50);
  });
  // Pressed by the test, a button that is still on its way would scroll the page by itself.
  await viewer.getByRole('button', { name: 'View Menu' }).dispatchEvent('click');
  await viewer.getByRole('menuitem', { name: 'Search' }).dispatchEvent('click');
  const field = viewer.getByRole('searchbox');
  // Waits until the field has come to its place. Only then has the search really opened, and a
  // page that was going to jump would have done so.
  await expect.poll(async () => (await field.boundingBox())?.x).toBeGreaterThan(50);
  expect(await page.evaluate(() => scrollY)).toBe(50);
  await page.keyboard.press('Escape');
});

it('leads to a quiz that is begun in a large frame, and leaves a page where it is that begins it', async () => {
  const { page } = lesson;
  const viewer = page.frames()[1];
  const readPlace = () => page.evaluate(() => scrollY);
  await page.evaluate(() => {
    document.getElementById('body')!.style.cssText = 'width: 1200px; height: 1000px';
    // Takes the focus away from whatever has it, so that the page starts from a state in which
    // nothing in the frame draws it there.
    (document.activeElement as HTMLElement).blur();
    scrollTo(0, 500);
  });
  await call('quiz.enter');
  await viewer.getByRole('button', { name: 'Next Question' }).waitFor();
  await waitForRest(viewer);
  // The page itself has begun this quiz, so it stays at 500. Further down a person begins it from
  // the menu by keyboard, and then the page has to scroll up to less than 100, where the quiz is.
  expect(await readPlace()).toBe(500);
  await call('quiz.exit');

  await viewer.getByRole('button', { name: 'View Menu' }).press('Enter');
  await viewer.getByRole('menuitem', { name: 'Take Quiz' }).press('Enter');
  await expect.poll(readPlace).toBeLessThan(100);
  await call('quiz.exit');
});

it('does to the view that it restores last what the page asks right after that', async () => {
  const views: unknown[] = [];
  for (const chapterId of [CHAPTERS[3], CHAPTERS[1]]) {
    await call('timeline.set', { chapterId });
    views.push(await call('scene.capture'));
  }
  await call('timeline.set', { chapterId: CHAPTERS[0] });
  await lesson.page.evaluate(
    ([kept, objectId]) =>
      (kept as unknown[]).forEach((view, index) => {
        api.send('scene.restore', view);
        api.send('annotations.create', { annotationId: `right after ${index}`, objectId });
      }),
    [views, TRUNK],
  );
  const { activeChapterId, labels } = await call('scene.capture');
  expect(activeChapterId).toBe(CHAPTERS[1]);
  // The list has to contain exactly one such label. If the first one had been carried over into
  // the second view, the lengths would differ and the match would fail.
  expect(labels.filter(({ id }: { id: string }) => id.startsWith('right after'))).toMatchObject([
    { id: 'right after 1', chapterId: CHAPTERS[1] },
  ]);
  await call('annotations.destroy', 'right after 1');
});

it.each([
  ['next', 1, 2],
  ['previous', 2, 1],
])('does to the %s chapter what the page asks on the way there', async (side, from, to) => {
  await call('timeline.set', { chapterId: CHAPTERS[from] });
  await lesson.page.evaluate(
    ([procedure, objectId]) => {
      // The label is asked for directly after the step, while the viewer may still be moving to
      // the other chapter. For the case 'next' it starts at chapter 1, sends
      // `timeline.nextChapter` and has to end with the label in chapter 2.
      api.send(procedure);
      api.send('annotations.create', { annotationId: 'on the way', objectId });
    },
    [`timeline.${side}Chapter`, TRUNK],
  );
  const { activeChapterId, labels } = await call('scene.capture');
  expect(activeChapterId).toBe(CHAPTERS[to]);
  const label = labels.find(({ id }: { id: string }) => id === 'on the way');
  expect(label.chapterId).toBe(CHAPTERS[to]);
  await call('annotations.destroy', 'on the way');
});

it('shows with a question what the page does right after asking it', async () => {
  await call('quiz.enter');
  await lesson.page.evaluate((id) => {
    api.send('quiz.select', 'question-chambers');
    api.send('scene.showObjects', { [id]: false });
  }, VENTRICLE);
  const isShown = async () =>
    (await call('scene.info', { objectId: VENTRICLE })).objects[VENTRICLE].shown;
  // Selecting a question brings its own view of the model. Only when that has settled does the
  // check show that the ventricle was hidden after it and not shown again by it.
  await waitForRest(lesson.page.frames()[1]);
  expect(await isShown()).toBe(false);
  await call('scene.reset');
  expect(await isShown()).toBe(true);
  await call('quiz.exit');
});

it('has begun the quiz before it does what the page asks with it', async () => {
  await call('timeline.set', { chapterId: CHAPTERS[3] });
  const heard = await lesson.page.evaluate(async (objectId) => {
    const events: string[] = [];
    for (const event of ['quiz.entered', 'quiz.answerSubmitted']) {
      api.on(event, () => events.push(event));
    }
    // Only the last of these calls has a callback. They are carried out in order, so its answer
    // means that those before it are done, and the events are complete when they are returned.
    api.send('quiz.enter');
    api.send('annotations.create', { annotationId: 'at once', title: 'Here', objectId });
    api.send('quiz.next');
    api.send('scene.showObjects', { [objectId]: false });
    const answer = { questionId: 'question-chambers', answerIds: '2' };
    await new Promise((resolve) => api.send('quiz.submit', answer, resolve));
    return events;
  }, TRUNK);
  // The first question only tells something, and is read by whoever goes on.
  expect(heard).toEqual(['quiz.entered', 'quiz.answerSubmitted', 'quiz.answerSubmitted']);
  const { objects } = await call('scene.info', { objectId: TRUNK });
  expect(objects[TRUNK].shown).toBe(false);
  const { labels } = await call('scene.capture');
  const label = labels.find(({ id }: { id: string }) => id === 'at once');
  // The page was in the fourth chapter when it sent the calls. That the label belongs to the first
  // one shows that the quiz had already led there when the label was made.
  expect(label.chapterId).toBe(CHAPTERS[0]);
  await call('annotations.destroy', 'at once');
  await call('scene.reset');
  await call('quiz.exit');
});

it('leads a page of its own host to what has the focus in the frame below', async () => {
  const { page } = lesson;
  const viewer = new URL(page.frames()[1].url()).origin;
  // Opens a plain file of the viewer first, so that the page has the viewer's origin. Its content
  // is then replaced by the lesson, and page and frame share one origin, unlike in the tests
  // before.
  await page.goto(`${viewer}/orvex-api.min.js`);
  await page.setContent(`<p style="height: 2000px"></p>${writeLesson(viewer, '')}`);
  const frame = page.frameLocator('#body');
  const follow = async (control: Locator) => {
    // Starts from the top each time, so that the scrolling is caused by this control and not left
    // over from the one before. The frame lies below a paragraph of 2000 pixels, so reaching it
    // takes more than 1000.
    await page.evaluate(() => scrollTo(0, 0));
    await control.focus();
    await expect.poll(() => page.evaluate(() => scrollY)).toBeGreaterThan(1000);
  };
  await follow(frame.getByRole('button', { name: 'Left ventricle' }));
  await frame.getByRole('button', { name: 'View Menu' }).press('Enter');
  await follow(frame.getByRole('menuitem').last());
});

it('runs from a local file, as the README shows it', async () => {
  const { page } = lesson;
  const viewer = new URL(page.frames()[1].url()).origin;
  // Takes the first HTML example in the README, up to the next closing fence. If there is none,
  // the test fails here, since there is nothing to take apart.
  const [, snippet] = readFileSync('README.md', 'utf8').match(/```html\n([^]+?)```/)!;
  mkdirSync('.cache/test-artefacts', { recursive: true });
  const file = resolve('.cache/test-artefacts/lesson.html');
  // The example is used as it stands, apart from the address of the viewer, which is replaced by
  // that of the viewer under test.
  writeFileSync(file, snippet.replaceAll('http://localhost:4200', viewer));
  await page.goto(pathToFileURL(file).href);
  await page
    .frames()[1]
    .waitForFunction(
      (id) => typeof Orvex !== 'undefined' && Orvex.timeline.activeRoot?._nowBranch?.id === id,
      CHAPTERS[1],
    );
});

it('passes on to a native app what happens in its frame', async () => {
  const { page } = lesson;
  const viewer = new URL(page.frames()[1].url()).origin;
  // Has to be added before the page is opened, as it runs at the start of each document. It stays
  // with the page for every later navigation, so a test that followed would find the bridge as
  // well.
  await page.addInitScript(() => {
    const calls: Record<string, string[]> = {};
    const record = (_: object, name: string) => (value: string) => (calls[name] ??= []).push(value);
    // Answers to any method name with a function that records its argument under that name. The
    // viewer can thus call whatever it likes, and no list of names has to be kept here.
    const bridge = new Proxy({}, { get: record as never });
    Object.assign(window, { OrvexKitAndroid: bridge, calls }); // in every frame, as Android does
  });
  await page.goto(`${viewer}/viewerFrame.html`);
  await page.evaluate((id) => {
    document.querySelector('iframe')!.src = `/sdk/?id=${id}`;
  }, HEART);
  expect(await page.evaluate(() => typeof api.send)).toBe('function');
  await page.waitForFunction(() => {
    // Read in the outer page, where its own record has to show the calls, since each frame has a
    // separate one. The times arrive as texts, and one that is not a number fails the comparison
    // with 0.
    const { timelineHandler, moduleLoaded } = (window as any).calls;
    return moduleLoaded && timelineHandler?.every((time: string) => Number(time) >= 0);
  });
  const logo = page.frameLocator('iframe').locator('a.view-logo--full-color');
  expect(await logo.getAttribute('href')).toContain('utm_source=orvex_mobile');
});
