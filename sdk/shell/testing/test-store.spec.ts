/*
 * Checks that the test store freezes its state, except at the places shared with the engine.
 */
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { provideTestStore } from './test-store';

describe('the test store', () => {
  it('refuses changes in place, apart from what the engine may change', () => {
    const chapter = { info: { displayName: 'a' }, media: { a: { volume: 1 } } };
    TestBed.configureTestingModule({
      providers: [provideTestStore([], { storyChapters: { chapters: [chapter] } })],
    });
    const [held] = TestBed.inject(Store).snapshot().storyChapters.chapters;
    expect(() => (held.info.displayName = 'b')).toThrow(TypeError);
    // The path storyChapters.chapters.0.media is on the exempt list, and freeze goes no deeper
    // there, so the volume stays writable too.
    held.media.a.volume = 0;
    expect(held.media.a.volume).toBe(0);
  });
});
