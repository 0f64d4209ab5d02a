/*
 * Starts the engine, captures the state to return to, and returns to it on request. `init` sets up
 * the renderer before the assets, and `start` takes the bookmark before it announces the start.
 * `reset` restores that whole bookmark, while `resetCamera` moves the camera alone and uses the
 * bookmark only as its last choice. Both log an error and still call back when they have nothing
 * to go back to.
 */
import { assets } from './assets/assets';
import { finishOnce } from './core/answer';
import { events } from './core/events';
import { log } from './core/log';
import type { BookmarkRecord } from './modules/bookmark-record';
import { bookmarks } from './modules/bookmarks';
import { modules } from './modules/modules';
import { fly } from './renderer/fly';
import { lights } from './renderer/lights';
import { renderer } from './renderer/renderer';
import { timeline } from './timeline/timeline';
import type { CameraRecord } from './types';

const NO_RESET_STATE = 'Bookmark for reset was not captured';

/** Brings the engine up, and takes it back to where it started. */
export const init = {
  /** What `reset` restores. */
  bookmark: null as (BookmarkRecord & { camera: CameraRecord }) | null,

  init(done?: () => void): void {
    renderer.init();
    // Without a scene the start ends here: 'loaded' isn't fired and `done` isn't called.
    if (!renderer.getScene()) return;
    assets.init();
    events.fire('loaded');
    done?.();
  },

  start(): void {
    init.saveReset();
    events.fire('started');
  },

  saveReset(): void {
    const record = bookmarks.capture();
    const activeModules = record.modules?.activeModules;
    // Only the first module stays: ['body', 'heart'] becomes ['body'].
    if (activeModules && activeModules.length > 1) {
      record.modules!.activeModules = [activeModules[0]];
    }
    const location = timeline.activeRoot?._chapters[0]?.camera.location;
    if (location) record.camera = location;
    init.bookmark = record as typeof init.bookmark;
  },

  reset(done: () => void = () => {}): void {
    if (!init.bookmark) {
      log.error('Orvex.init.reset', NO_RESET_STATE);
      return done();
    }
    lights.restoreDefaults();
    const onError = (error: unknown) => log.error('Orvex.init.reset', (error as Error).message);
    finishOnce<void>(
      (finish) => {
        const onRestored = () => {
          events.fire('init.reset');
          finish();
        };
        // A failure is logged first and then finishes too, so `done` is still called, but
        // 'init.reset' isn't fired.
        bookmarks.restore(init.bookmark!, onRestored, (error) => finish(onError(error)));
      },
      onError,
      done,
    );
  },

  /** Brings back the camera of the chapter, of the module, or of the start. */
  resetCamera(done: () => void = () => {}, move: 'flyTo' | 'jumpTo' = 'flyTo'): void {
    const chapterCamera = timeline.activeRoot && timeline.getCurrentChapterCamera();
    if (chapterCamera) return fly[move](chapterCamera, done);
    const cameras = Object.values(modules.activeModules)
      .filter((module) => module.camera && module.timeActivated > 0)
      .map((module) => module.camera!);
    // The last module in the order of the table wins. The times only decide which modules take
    // part, and aren't compared.
    const camera = cameras.at(-1) ?? init.bookmark?.camera;
    if (camera) return fly[move](camera, done);
    log.error('Orvex.init.resetCamera', NO_RESET_STATE);
    done();
  },

  reload(): void {
    location.reload();
  },
};
