/*
 * Hands calls from outside on to the engine's timeline; only the bookmark is answered.
 */
import { timeline } from '../../engine/timeline/timeline';
import type { Procedures } from './define';

export const timelineProcedures: Procedures = {
  'timeline.getBookmark'() {
    this.setResult(timeline.getBookmark());
  },
  'timeline.setBookmark': (bookmark) => timeline.setBookmark(bookmark.timeline ?? bookmark),
  'timeline.scrub'(request) {
    const { time = 0 } = request;
    // `Number.isFinite` converts nothing, so the text '5' is refused like NaN; a missing time
    // passes as 0.
    if (!Number.isFinite(time)) return this.error(`Not a time: '${time}'`);
    timeline.scrub(request);
  },
  'timeline.stop': () => timeline.stop(),
  'timeline.prev': () => timeline.prev(),
  'timeline.next': () => timeline.next(),
  'timeline.unpause': () => timeline.unpause(),
};
