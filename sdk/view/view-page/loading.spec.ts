/*
 * Checks when the loading cover and the tour close and when pages hear that the scene is loaded.
 * Each test presets the store, starts watchLoading in an injection context, and then dispatches
 * actions or resets the state. The outcome is read from the open window or from a listener on the
 * engine's own events.
 */
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { ViewWindow } from '../../shell/elements/ui-elements';
import { ExportType } from '../../shell/environment/enums';
import { provideTestStore } from '../../shell/testing/test-store';
import * as ViewActions from '../../shell/view/view.actions';
import { getOpenWindow } from '../../shell/view/view.selectors';
import { ViewState } from '../../shell/view/view.state';
import { StoryChaptersStateDefaults } from '../../story/chapters/story-chapters.model';
import * as StoryActions from '../../story/load/story.actions';
import { storyDefaults } from '../../story/load/story.model';
import { watchLoading } from './loading';

describe('watchLoading', () => {
  // LoadSuccess closes the tutorial alone, and only if a story id is set. So the whiteboard
  // outlives 'heart', the tutorial goes with it, and with null the tutorial stays.
  it.each([
    { window: ViewWindow.Whiteboard, storyId: 'heart', remains: ViewWindow.Whiteboard },
    { window: ViewWindow.Tutorial, storyId: 'heart', remains: null },
    { window: ViewWindow.Tutorial, storyId: null, remains: ViewWindow.Tutorial },
  ])('leaves $remains of $window when $storyId goes', ({ window, storyId, remains }) => {
    TestBed.configureTestingModule({
      providers: [provideTestStore([ViewState], { story: { ...storyDefaults, storyId } })],
    });
    TestBed.runInInjectionContext(() => watchLoading());
    const store = TestBed.inject(Store);
    // The window has to be open before LoadSuccess reaches the listener, so the order matters.
    store.dispatch([
      new ViewActions.SetWindows([window]),
      new StoryActions.LoadSuccess({} as never, 'body', ExportType.Module),
    ]);
    expect(store.selectSnapshot(getOpenWindow)).toBe(remains);
  });

  it('tells pages that all is there once surfaces have their pictures, too', () => {
    TestBed.configureTestingModule({
      providers: [provideTestStore([ViewState], { story: storyDefaults })],
    });
    TestBed.runInInjectionContext(() => watchLoading());
    const { assets, events } = Orvex;
    const onLoaded = vi.fn();
    events.on('scene.loaded', onLoaded);
    // One late texture holds the message back although no chunk remains. The chunk's success
    // merely notes that it is still to be told.
    assets.textures.late = 1;
    TestBed.inject(Store).dispatch(new StoryActions.LoadStoryChunkSuccess({} as never));
    expect(onLoaded).not.toHaveBeenCalled();
    assets.textures.late = 0;
    events.fire('assets.textures.finish');
    // The first finish tells pages and clears that note, so a second one stays silent.
    events.fire('assets.textures.finish');
    expect(onLoaded).toHaveBeenCalledOnce();
  });

  it('uncovers a chapter that is there when somebody goes back to it from one that still loads', () => {
    // This gives c0 with its model ready and c1 without.
    const chapters = [true, false].map((model, index) => ({
      id: `c${index}`,
      readyState: { model },
    }));
    const select = (selectedChapter: string) => ({
      storyChapters: { ...StoryChaptersStateDefaults, chapters, selectedChapter },
    });
    TestBed.configureTestingModule({ providers: [provideTestStore([ViewState], select('c1'))] });
    TestBed.runInInjectionContext(() => watchLoading());
    const store = TestBed.inject(Store);
    store.dispatch(new ViewActions.ToggleWindow(ViewWindow.Loader, true));
    // Spreading the snapshot keeps the cover open through the reset. Readiness then turns from
    // false to true with the selected chapter, and that closes it.
    store.reset({ ...store.snapshot(), ...select('c0') });
    expect(store.selectSnapshot(getOpenWindow)).toBeNull();
  });
});
