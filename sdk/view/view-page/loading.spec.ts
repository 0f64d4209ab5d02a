import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { ViewWindow } from '../../shell/elements/ui-elements';
import { ExportType } from '../../shell/environment/enums';
import { provideTestStore } from '../../shell/testing/test-store';
import * as ViewActions from '../../shell/view/view.actions';
import { getOpenWindow } from '../../shell/view/view.selectors';
import { ViewState } from '../../shell/view/view.state';
import * as StoryActions from '../../story/load/story.actions';
import { storyDefaults } from '../../story/load/story.model';
import { watchLoading } from './loading';

describe('watchLoading', () => {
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
    store.dispatch([
      new ViewActions.SetWindows([window]),
      new StoryActions.LoadSuccess({} as never, 'body', ExportType.Module),
    ]);
    expect(store.selectSnapshot(getOpenWindow)).toBe(remains);
  });
});
