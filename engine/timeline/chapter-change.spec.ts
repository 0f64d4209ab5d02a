/*
 * Checks that the scene ends up belonging to one chapter when listeners navigate in the middle of
 * a change. The set-up steps are replaced by spies that write the chapter's id into scene, and
 * _update2 by one that writes the moment, so a mixture of two chapters shows up as differing
 * letters. Every case starts from an active story of three chapters, with a clock that moves only
 * when frame is called.
 */
import { Orvex } from '../orvex';

const { events, renderer, timeline } = Orvex;
const { BranchTimeline, RootTimeline } = timeline;

const STEPS = [
  'initCamera',
  'initGraph',
  'initProperties',
  'initParticles',
  'initClippingPlanes',
  'initPostprocess',
  'initTransparencyMode',
] as const;

/** The chapter that set each part of the scene up last, and the moment that shows. */
let scene: Record<string, string>;
let now = 2_000_000;

const frame = () => {
  // Ten milliseconds are too few to show in the moment, which is rounded to a tenth of a second.
  now += 10;
  timeline.onFrame();
};

/** Three chapters of two seconds each. */
function createRoot(id: string, names = 'abc') {
  const root = new RootTimeline(id);
  // Putting the rebuild off lets one build at the end place all the chapters.
  for (const name of names) root.addChapter(new BranchTimeline({ id: name }), { rebuild: false });
  root.build();
  return root;
}

beforeEach(() => {
  scene = {};
  vi.spyOn(performance, 'now').mockImplementation(() => now);
  vi.spyOn(renderer, 'setResolutionScaling').mockReturnValue();
  for (const step of STEPS) {
    // An ordinary function, as an arrow function would not receive the chapter as this.
    vi.spyOn(BranchTimeline.prototype, step).mockImplementation(function (this: any) {
      scene[step] = this.id;
    });
  }
  vi.spyOn(BranchTimeline.prototype, '_update2').mockImplementation(function (this: any, time) {
    scene['moment'] = `${this.id}@${(time as number).toFixed(1)}`;
  });
  // Matches the replaced clock, so the first frame sees a step of 10 and not the distance to the
  // real time.
  timeline._lastWorldTime = now;
  createRoot('story').activate(0, {});
});
afterEach(() => {
  timeline.activeRoot?.deactivate();
  vi.restoreAllMocks();
});

const EVENTS = ['activate.start', 'initializing', 'activate.finish', 'activated'] as const;
/**
 * The moment is the chapter's letter and the time within it. Story time 5 lies past two chapters
 * of 2 seconds, so it is 1.0 in c, and 3.5 is 1.5 in b.
 */
const COMMANDS: [command: string, act: () => void, moment: string][] = [
  ['goes on', () => timeline.scrub({ time: 5 }), 'c@1.0'],
  ['turns back', () => timeline.scrub({ time: 1 }), 'a@1.0'],
  ['stays, at another moment', () => timeline.scrub({ time: 3.5 }), 'b@1.5'],
  ['steps', () => timeline.next(), 'c@0.0'],
  ['plays another chapter', () => timeline.play({ startTime: 5 }), 'c@1.0'],
  ['plays this chapter', () => timeline.play({ startTime: 3.5 }), 'b@1.5'],
  ['opens the story anew', () => timeline.activeRoot!.activate(5, {}), 'c@1.0'],
  [
    'goes there and back',
    () => {
      timeline.scrub({ time: 5 });
      timeline.scrub({ time: 3.5 });
    },
    'b@1.5',
  ],
];
/**
 * Each way leads from a into b, where the listener is waiting.
 */
const WAYS: [way: string, go: () => void][] = [
  ['a scrub', () => timeline.scrub({ time: 3 })],
  ['a scrub to a border', () => timeline.scrub({ time: 2, borderCondition: { which: 'both' } })],
  ['an activation', () => timeline.activeRoot!.activate(3, { camera: true, graph: true })],
];

it.each(COMMANDS)(
  'shows one chapter, whole, when someone who hears of its change %s',
  (_command, act, moment) => {
    // Takes the first letter of the moment, which is the chapter's id.
    const [chapter] = moment;
    const whole = { ...Object.fromEntries(STEPS.map((step) => [step, chapter])), moment };
    for (const [way, go] of WAYS) {
      for (const type of EVENTS) {
        // Goes back to a, so that what follows is a real change into b.
        timeline.scrub({ time: 1 });
        let isObeyed = false;
        const obey = () => {
          // The command fires the same events, so without the first test the listener would call
          // itself again. The second lets it wait for b.
          if (isObeyed || timeline.activeRoot!._nowBranch!.id !== 'b') return;
          isObeyed = true;
          act();
        };
        events.on(`timeline.chapters.${type}`, obey);
        go();
        events.off(`timeline.chapters.${type}`, obey);
        // A command that plays may leave the moment to the next frame.
        if (timeline.playing) frame();
        expect(scene, `${type} in ${way}`).toEqual(whole);
        // A chapter that was passed through must have been reset, or it would not set the scene up
        // when entered again.
        const ready = timeline.activeRoot!._chapters.filter(({ firstUpdate }) => !firstUpdate);
        expect(ready.map(({ id }) => id)).toEqual([chapter]);
      }
    }
  },
);

it.each([
  ['activated', 'chapters.updated'],
  ['activated', 'stopped'],
  ['deactivated', 'chapters.updated'],
  ['deactivated', 'stopped'],
  ['deactivated', 'chapter.deactivate.start'],
] as const)(
  'shows the module that someone activates while another is %s: at "%s"',
  (change, type) => {
    const story = timeline.activeRoot!;
    const other = createRoot('other', 'xyz');
    // The graph step is replaced by a spy, so a call here comes from clearing a chapter. If that
    // happened after the new module was shown, 'empty' would stand in place of y.
    vi.spyOn(Orvex.scene, 'setObjectProperties').mockImplementation(() => {
      scene['initGraph'] = 'empty';
    });
    // Listens once, since activating the other module can fire the same event.
    events.once(`timeline.${type}`, () => other.activate(3, {}));
    if (change === 'activated') story.activate(5, {});
    else story.deactivate();
    expect(timeline.activeRoot).toBe(other);
    const whole = Object.fromEntries(STEPS.map((step) => [step, 'y']));
    expect(scene).toEqual({ ...whole, moment: 'y@1.0' });
  },
);

it('hands out records that whoever hears of them can keep', () => {
  const times: { time: number }[] = [];
  const keep = (record: { time: number }) => times.push(record);
  events.on('timeline.scrubbed', keep);
  for (const time of [1, 3]) timeline.scrub({ time });
  events.off('timeline.scrubbed', keep);
  // If one record were reused for both events, the first entry would read 3 as well.
  expect(times).toEqual([{ time: 1 }, { time: 3 }]);
});
