/*
 * Checks when narration begins by itself, with the real states of the viewer in the store. Each
 * case opens a window over the view, may switch the sound by hand, and closes the window again.
 * What counts is whether audio plays at the end.
 */
import { provideHttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { viewerStates } from '../../app/root/viewer-states';
import * as EngineActions from '../../engine-bridge/engine/engine.actions';
import { getPlayAudio } from '../../engine-bridge/engine/engine.selectors';
import { PendoService } from '../../shell/analytics/pendo.service';
import { ViewWindow } from '../../shell/elements/ui-elements';
import { provideTestStore } from '../../shell/testing/test-store';
import * as ViewActions from '../../shell/view/view.actions';
import * as ChapterActions from '../../story/chapters/story-chapters.actions';
import * as StoryActions from '../../story/load/story.actions';
import { startAudioOnce } from './audio-start';

// A case that names no window has the tutorial, and one without isPlaying expects silence. The two
// with `later` differ only in whether somebody presses the page before the tour opens.
it.each([
  { what: 'starts the audio once the tour is over', switches: [], isPlaying: true },
  { what: 'starts the audio after a tour that a page opens', later: 'page', isPlaying: true },
  { what: 'keeps silent after a tour that people open from the help', later: 'people' },
  { what: 'leaves it to whoever has switched it by hand', switches: [true, false] },
  {
    what: 'begins a story in silence that takes the place of another, and of the tour',
    switches: [false],
  },
  {
    what: 'starts the audio of such a story once its cover is pressed',
    window: ViewWindow.Interact,
    switches: [false],
    isPlaying: true,
  },
])('$what', ({ window = ViewWindow.Tutorial, later, switches = [], isPlaying = false }) => {
  TestBed.configureTestingModule({
    providers: [provideHttpClient(), provideTestStore(viewerStates)],
  });
  TestBed.overrideProvider(PendoService, { useValue: {} });
  const store = TestBed.inject(Store);
  const media = { beat: { data: { lang: 'en', streamType: 'audio' } } };
  // Both the audio and the id matter: nothing starts in a chapter without audio, and a switch by
  // hand counts only once there is a story.
  store.dispatch([
    new ChapterActions.SetChapters([{ id: 'c1', media }] as never),
    new ChapterActions.SelectChapterById('c1'),
    new StoryActions.SetStoryId('heart'),
  ]);
  TestBed.runInInjectionContext(startAudioOnce);
  const opening = [
    new ViewActions.OpenWindow(window),
    new ViewActions.CloseWindow(ViewWindow.Loader),
  ];
  // Turned round, the loader closes before the tour opens, which leaves a moment without any
  // window. A press in that moment means that somebody has already begun, so the tour no longer
  // starts the audio. The event doesn't bubble, but the listener on the window captures it.
  for (const step of later ? opening.reverse() : opening) {
    store.dispatch(step);
    if (later === 'people') document.dispatchEvent(new Event('pointerdown'));
  }
  // These come while the window is still open. During the tutorial, even a switch to false is a
  // choice and ends the waiting. Under the cover it is ignored, so closing that still starts the
  // audio.
  for (const play of switches) store.dispatch(new EngineActions.PlayAudio(play));
  store.dispatch(new ViewActions.CloseWindow(window));
  expect(store.selectSnapshot(getPlayAudio)).toBe(isPlaying);
});
