/*
 * Checks that the engine starts, captures the state it can go back to, and returns to it. All
 * tests work on the one shared engine object, and their order matters. The first starts the
 * engine, the next expects that no bookmark exists yet, and the one after it captures a bookmark
 * whose camera the following test flies to.
 */
import { Orvex } from './orvex';
import { startEngine } from './start-for-tests';

const { bookmarks, events, init, log, modules, renderer, timeline } = Orvex;
const { fly } = renderer.camera;

const camera = (z: number) => ({
  eye: { x: 0, y: 0, z },
  look: { x: 0, y: 0, z: 0 },
  up: { x: 0, y: 1, z: 0 },
});

beforeEach(() => {
  vi.spyOn(log, 'error').mockReturnValue();
  // Flights land at once, so the callbacks have run by the time `resetCamera` returns.
  vi.spyOn(fly, 'flyTo').mockImplementation((_request, done) => done?.());
});
afterEach(() => {
  // Tests put bare objects here. One left behind would make the next `resetCamera` ask for a
  // chapter's camera.
  timeline.activeRoot = null;
  vi.restoreAllMocks();
});

it('starts a lit scene, then says so, then calls back', () => {
  const heard: string[] = [];
  // Drawing from within the listener proves that the scene can already be used when 'loaded'
  // fires.
  events.on('loaded', () => {
    renderer.prepareFrame();
    renderer.getScene().addNode({ type: 'material', nodes: [{ type: 'geometry/box' }] });
    renderer.getScene().setCamera({ eye: [0, 0, -4], look: [0, 0, 0], up: [0, 1, 0] });
    const entry = { x: 32, y: 32, r: 0, g: 0, b: 0, a: 0 };
    renderer.getScene().readPixels([entry], 1);
    heard.push(`loaded, ${entry.r > 100 ? 'lit' : 'dark'}`);
  });
  // The real function has to be taken before the spy replaces it, or the mock would call itself.
  const initEngine = init.init;
  vi.spyOn(init, 'init').mockImplementation(() => initEngine(() => heard.push('done')));
  startEngine();
  expect(heard).toEqual(['loaded, lit', 'done']);
});

describe('reset', () => {
  it('has nothing to go back to before the start, but calls back', () => {
    const done = vi.fn();
    const restoreDefaults = vi.spyOn(renderer.lights, 'restoreDefaults');
    init.reset(done);
    init.resetCamera(done);
    expect(done).toHaveBeenCalledTimes(2);
    expect(restoreDefaults).not.toHaveBeenCalled();
    expect(vi.mocked(log.error).mock.calls).toEqual([
      ['Orvex.init.reset', 'Bookmark for reset was not captured'],
      ['Orvex.init.resetCamera', 'Bookmark for reset was not captured'],
    ]);
  });

  it('goes back to the first module and the first chapter', () => {
    // The capture has two modules and a camera of its own at -3, so that both changes made by
    // `saveReset` show: one module is left, and the chapter's camera at -9 wins.
    const record = { camera: camera(-3), modules: { activeModules: ['body', 'heart'] } };
    vi.spyOn(bookmarks, 'capture').mockReturnValue(record as any);
    const restore = vi.spyOn(bookmarks, 'restore').mockImplementation((_record, done) => done?.());
    timeline.activeRoot = { _chapters: [{ camera: { location: camera(-9) } }, {}] } as any;
    const heard: string[] = [];
    for (const type of ['started', 'init.reset'] as const)
      events.once(type, () => heard.push(type));
    init.start();
    // Switched off after the start, so that only the reset can have switched it on again.
    renderer.lights.setEnabled({ light1: false });
    init.reset(() => heard.push('done'));
    expect(heard).toEqual(['started', 'init.reset', 'done']);
    const expected = { camera: camera(-9), modules: { activeModules: ['body'] } };
    expect(restore.mock.calls[0][0]).toEqual(expected);
    expect(renderer.lights.lights['light1'].enabled).toBe(true);
  });

  it('flies to the camera of the chapter, of the last module, or of the start', () => {
    const done = vi.fn();
    const expectFlight = (z: number) => {
      init.resetCamera(done);
      expect(fly.flyTo).toHaveBeenLastCalledWith(camera(z), done);
    };
    expectFlight(-9);
    // `coming` drops out because its time is 0, and `plain` because it has no camera. Of the two
    // left, `heart` is listed last, hence -2.
    const active = {
      body: { camera: camera(-1), timeActivated: 5 },
      heart: { camera: camera(-2), timeActivated: 7 },
      coming: { camera: camera(-3), timeActivated: 0 },
      plain: { timeActivated: 8 },
    };
    const { activeModules } = modules;
    modules.activeModules = active as any;
    expectFlight(-2);
    vi.spyOn(timeline, 'getCurrentChapterCamera').mockReturnValue(camera(-4));
    // An empty root is enough, as the camera comes from the mock. Without a root the timeline
    // wouldn't be asked.
    timeline.activeRoot = {} as any;
    expectFlight(-4);
    expect(done).toHaveBeenCalledTimes(3);
    modules.activeModules = activeModules;
  });

  it('calls back when the first module can not be fetched any more', () => {
    // The bookmark is restored for real here, and the failed fetch has to come back through it as
    // an error.
    vi.spyOn(modules, 'fetch').mockImplementation((_id, _done, fail) => fail?.(new Error('gone')));
    init.bookmark = { camera: camera(-3), modules: { activeModules: ['body'] } } as any;
    const done = vi.fn();
    init.reset(done);
    expect(done).toHaveBeenCalledOnce();
    expect(log.error).toHaveBeenCalledWith('Orvex.init.reset', 'gone');
  });
});
