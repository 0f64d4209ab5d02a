/*
 * Passes calls about bookmarks, modules, clips and resets on to the engine. Where the engine takes
 * callbacks, the answer waits for them; calls such as `reload` or a clip's `play` set no result
 * here. The clip procedures are made twice from one pattern, for videos and for audio.
 */
import { init } from '../../engine/init';
import type { Clips, StreamType } from '../../engine/media/clips';
import { media } from '../../engine/media/media';
import { bookmarks } from '../../engine/modules/bookmarks';
import { modules } from '../../engine/modules/modules';
import { renderer } from '../../engine/renderer/renderer';
import type { Procedures } from './define';

export const contentProcedures: Procedures = {
  'bookmarks.capture'() {
    this.setResult(bookmarks.capture());
  },
  'bookmarks.restore'(bookmark) {
    const answer = (isRestored: boolean) => {
      // A module that was brought in has stopped the drawing.
      renderer.enableRender();
      this.setResult(isRestored);
    };
    bookmarks.restore(
      bookmark,
      () => answer(true),
      (error) => {
        // The error gives the reason, and the answer of false still follows, so a page that waits
        // for its callback gets one.
        this.error(`${error}`);
        answer(false);
      },
    );
  },
  reset() {
    init.reset(() => this.setResult(true));
  },
  reload: () => init.reload(),

  'modules.getModules'() {
    this.setResult(modules.query());
  },
  'modules.activate'(choice) {
    modules.activateModules(
      choice,
      () => this.setResult(true),
      () => this.setResult(false),
    );
  },
  'modules.deactivate': (choice) => modules.deactivateModules(choice),

  ...createClipProcedures('videos'),
  ...createClipProcedures('audio'),
};

function createClipProcedures(type: StreamType): Procedures {
  // Looked up at each call, so that clips which `media` gets after the procedures were defined are
  // found.
  const clips = (): Clips => media[type];
  return {
    [`${type}.getClips`]() {
      this.setResult(clips().clipsList);
    },
    [`${type}.open`]({ clipId }) {
      clips().open(clipId, () => this.setResult(true));
    },
    [`${type}.play`]: ({ clipId }) => clips().play(clipId),
    [`${type}.scrub`]: ({ clipId, time }) => clips().scrub(clipId, time),
    [`${type}.pause`]: ({ clipId }) => clips().pause(clipId),
    [`${type}.stop`]: ({ clipId }) => clips().stop(clipId),
    [`${type}.close`]: ({ clipId }) => clips().close(clipId),
  };
}
