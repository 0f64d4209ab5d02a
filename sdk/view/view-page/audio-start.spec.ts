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
import { startAudioOnce } from './audio-start';

it.each([
  { what: 'starts the audio', switches: [], isPlaying: true },
  {
    what: 'leaves it to whoever has switched it by hand',
    switches: [true, false],
    isPlaying: false,
  },
])('$what once the tour is over', ({ switches, isPlaying }) => {
  TestBed.configureTestingModule({
    providers: [provideHttpClient(), provideTestStore(viewerStates)],
  });
  TestBed.overrideProvider(PendoService, { useValue: {} });
  const store = TestBed.inject(Store);
  const media = { beat: { data: { lang: 'en', streamType: 'audio' } } };
  store.dispatch([
    new ChapterActions.SetChapters([{ id: 'c1', media }] as never),
    new ChapterActions.SelectChapterById('c1'),
    new ViewActions.ToggleWindow(ViewWindow.Loader, false),
  ]);
  TestBed.runInInjectionContext(startAudioOnce);
  for (const play of switches) store.dispatch(new EngineActions.PlayAudio(play));
  for (const isOpen of [true, false]) {
    store.dispatch(new ViewActions.ToggleWindow(ViewWindow.Tutorial, isOpen));
  }
  expect(store.selectSnapshot(getPlayAudio)).toBe(isPlaying);
});
