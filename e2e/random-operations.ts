/*
 * Puts a running engine under a random load and reports the first thing that breaks. A table of
 * named operations closes over the engine's parts, and a loop draws names from it. Long operations
 * wait for one another through a shared promise, while short ones are started in between without
 * being waited for. Thrown errors, rejections, the engine's error events and camera values that
 * aren't finite end up in one function, which keeps the first failure and thereby stops the loop.
 * At the end it waits for work still going on before it takes its listeners off.
 */
import type { Tools } from './page-tools';

export interface LongRun {
  tools: Tools;
  /**
   * An upper limit: a failure ends the run sooner.
   */
  count: number;
  /** The module that the page shows. */
  moduleId: string;
}

export interface LongRunReport {
  /** What was done, the latest last. */
  operations: string[];
  failure: string | null;
}

/**
 * Does what a person and an embedding page could do, in an order that follows from the tools' seed, while the engine's
 * own frames run on. Ends early when something goes wrong. It runs in the page, so that all it needs is inside it.
 */
export async function runRandomOperations({
  tools,
  count,
  moduleId,
}: LongRun): Promise<LongRunReport> {
  const { bookmarks, events, init, modules, renderer, scene, timeline } = Orvex;
  const { camera, clip } = renderer;
  const ASSETS = ['tweens', 'reflections', 'lights', 'geometry', 'material', 'transform', 'morph'];
  const { random, between, chance, choose, nextFrame, answer, loseContext } = tools;

  const anyId = () => choose(Object.keys(scene.objects));
  // Null when the draw gives no leaf; the callers then do nothing or filter it out.
  const anyLeaf = () => {
    const leaf = scene.objects[choose(scene.getLeaves())];
    return leaf?.isLeaf() ? leaf : null;
  };
  const anyPoint = () => ({ x: between(-30, 30), y: between(-30, 30), z: between(-60, 60) });
  // Reaches one beyond both ends: with a last time of 10 it draws from -1 to 11, and without a
  // time frame from -1 to 1.
  const anyTime = () => {
    const frame = timeline.getTimeFrame();
    return between(-1, (frame ? frame.lastTime : 0) + 1);
  };
  const anyChapter = () => choose(timeline.activeRoot?._chapters ?? [])?.id ?? 'none';

  // Kept as text, so that a restore parses a fresh object and can't change what was saved.
  const saved: string[] = [];
  let loading = Promise.resolve();
  const operations: Record<string, () => unknown> = {
    show: () => scene.setEnabledObjects({ objects: { [anyId()]: true }, fetchAssets: true }),
    hide: () => scene.setEnabledObjects({ objects: { [anyId()]: false } }),
    isolate: () => scene.setEnabledObjects({ objects: { [anyId()]: true }, replace: true }),
    colour: () => anyLeaf()?.setTintColor(random(), random(), random()),
    shade: () => {
      const leaf = anyLeaf();
      leaf?.setSaturation(between(-1, 1));
      leaf?.setBrightness(between(-1, 1));
      leaf?.setContrast(between(-1, 1));
    },
    highlight: () => anyLeaf()?.setHighlight(chance()),
    fade: () => anyLeaf()?.setOpacity(chance() ? 1 : random()),
    xray: () => anyLeaf()?.setXRay(chance()),
    cut: () => {
      const clipId = Math.floor(random() * 6);
      clip.setClip({ clipId, enabled: chance(), progress: random(), fade: chance() });
    },
    mend: () => clip.reset(),
    turn: () => {
      camera.rotateY(between(-180, 180));
      camera.rotateX(between(-90, 90));
    },
    move: () => {
      camera.zoom(between(-5, 5));
      camera.pan(anyPoint());
    },
    view: () =>
      choose([camera.viewLeft, camera.viewPosterior, camera.viewSuperior, camera.viewAnterior])(),
    flyToObject: () => camera.fly.flyTo({ objectId: anyId() }),
    flyToPose: () => camera.fly.flyTo({ eye: anyPoint(), look: anyPoint() }),
    jump: () => camera.fly.jumpTo({ objectId: anyId() }),
    flyCurve: () => {
      const points = [1, 2, 3].map(() => ({ eye: anyPoint(), look: anyPoint() }));
      camera.fly.flyAlongCurvePath({ points });
    },
    // Poses without a usable direction: the eye lies on the point it looks at, or 40 away from it
    // straight along the y axis. The check of the camera at the end of a round shows whether they
    // led to NaN.
    lookOddly: () => {
      const look = anyPoint();
      const eye = choose([look, { ...look, y: look.y + 40 }]);
      choose([camera.setLookAt, camera.fly.jumpTo, camera.fly.flyTo])({ eye, look });
    },
    stopFlight: () => camera.fly.cancelAnimation(),
    scrub: () => timeline.scrub(chance() ? { time: anyTime() } : { chapterId: anyChapter() }),
    play: () =>
      timeline.play(
        choose([
          {},
          { startTime: anyTime(), finishTime: anyTime(), align: chance() },
          { startChapterId: anyChapter(), numChapters: 1 + Math.floor(random() * 3) },
          { startChapterId: anyChapter(), finishChapterId: anyChapter(), queue: chance() },
          { nextChapter: true },
          { prevChapter: true },
        ]),
      ),
    pause: () => choose([timeline.pause, timeline.unpause, timeline.stop])(),
    step: () => choose([timeline.next, timeline.prev])(),
    pick: () => {
      const [x, y] = [random() * renderer.canvas.width, random() * renderer.canvas.height];
      renderer.pick.pick(x, y, { rayPick: chance() });
    },
    label: () => {
      const id = `pin${Math.floor(random() * 5)}`;
      // Five ids, pin0 to pin4, make it likely that an id comes up again, and then its marker is
      // deleted instead of created.
      if (scene.markers.markers[id]) scene.markers.delete(id);
      else if (scene.rootObjects.length) scene.markers.create({ id, objectId: anyId() });
    },
    effects: () => {
      const effects = ['dof', 'blur', 'radialBlur', 'gammaCorrect', 'fxaa', 'sao'];
      renderer.postprocess.parse(
        effects.filter(() => random() < 0.3).map((effect) => ({ effect })),
      );
    },
    shadow: () => choose([renderer.groundShadow.init, renderer.groundShadow.destroy])(),
    resize: () => {
      document.getElementById('stage')!.style.width = choose(['0', '1px', '200px', '400px', '']);
      // A new width on an element sends no resize event by itself.
      window.dispatchEvent(new Event('resize'));
    },
    sharpen: () => renderer.setResolutionScaling(choose([1, 2])),
    transparency: () =>
      renderer.setTransparencyMode(choose(['alpha', 'improvedAlpha', 'addAlpha', 'weightedOIT'])),
    capture: () => saved.push(JSON.stringify(bookmarks.capture())),
    restore: () => {
      if (!saved.length) return undefined;
      const bookmark = JSON.parse(choose(saved));
      return answer((done, fail) => bookmarks.restore(bookmark, done, fail));
    },
    reset: () => answer((done) => init.reset(done)),
    loseContext,
    unloadSome: () => {
      const leaves = [0, 1, 2, 3].map(anyLeaf).filter((leaf) => leaf !== null);
      // Short operations also run in the middle of a reload, when the module may be gone.
      if (modules.modules[moduleId])
        modules.unload(moduleId, leaves, [choose(['geometries', 'materials', 'morphs'])]);
    },
    loadAll: () =>
      answer((done) => modules.load(moduleId, modules.modules[moduleId].rootObjects, ASSETS, done)),
    reload: async () => {
      modules.deactivate(moduleId);
      if (chance()) await nextFrame();
      modules.destroy(moduleId);
      await answer((done, fail) => modules.fetch(moduleId, done, fail));
      await answer((done) => modules.create(moduleId, modules.moduleData[moduleId], done));
      await answer((done) => modules.activate(moduleId, 0, {}, done));
      renderer.enableRender();
      // Perhaps the next reload comes in the middle of it.
      loading = operations['loadAll']() as Promise<void>;
      // Otherwise the reload counts as done while its load still goes on, and the next long
      // operation may start during it.
      if (chance()) await loading;
      else loading.catch(fail);
    },
  };
  const names = Object.keys(operations);
  /** One of these at a time; the others go on meanwhile. */
  const long = ['loseContext', 'reload', 'restore', 'reset', 'loadAll'];
  let running: Promise<unknown> = Promise.resolve();

  const report: LongRunReport = { operations: [], failure: null };
  const fail = (error: unknown) => {
    // Only the first is kept, as later ones may just follow from it.
    report.failure ??= `${error instanceof Error ? error.stack : error}`;
  };
  events.on('_log.error', fail);
  const onError = ({ message }: { message: unknown }) => fail(message);
  events.on('error', onError);
  Plexora_error.setFatalErrorHandler((record) => fail(JSON.stringify(record)));

  for (let index = 0; index < count && !report.failure; index++) {
    let name = choose(names);
    // Makes long ones rarer: 5 of the 37 names are long, with even draws about 14 in 100, and
    // drawing again in 7 of 10 such cases leaves about 5 in 100.
    if (long.includes(name) && random() < 0.7) name = choose(names);
    try {
      if (long.includes(name)) await running;
      // Noted before it starts, so that one that throws is in the report too.
      report.operations.push(`${index} ${name}`);
      // The async wrapper turns a direct throw into a rejection, which goes to fail, so running
      // itself never rejects and can be awaited freely.
      if (long.includes(name)) running = (async () => operations[name]())().catch(fail);
      else operations[name]();
      if (random() < 0.3) await nextFrame();
    } catch (error) {
      fail(error);
    }
    const { eye, look, up } = camera;
    const numbers = [eye, look, up].flatMap(({ x, y, z }) => [x, y, z]);
    numbers.push(camera.near, camera.far, ...renderer.getViewMat(), ...renderer.getProjMat());
    if (!numbers.every(Number.isFinite)) fail(`The camera is at ${numbers}`);
  }
  // In this order, because a reload sets loading while it runs. The listeners stay on until then,
  // so that late errors still count.
  await running;
  await loading;
  events.off('_log.error', fail);
  events.off('error', onError);
  document.getElementById('stage')!.style.width = '';
  window.dispatchEvent(new Event('resize'));
  return report;
}
