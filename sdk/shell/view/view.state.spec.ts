/*
 * Runs the real state in a store of its own for each test and looks at it through the selectors,
 * or at the raw list where the order of windows counts. Local storage is shared by the tests and
 * has to be emptied after each.
 */
import { TestBed } from '@angular/core/testing';
import { provideStore, Store } from '@ngxs/store';
import { DefaultUIConfig, UIStatus, ViewWindow } from '../elements/ui-elements';
import { StorageKey } from '../storage/storage-keys';
import * as ViewActions from './view.actions';
import * as ViewSelectors from './view.selectors';
import { ViewState } from './view.state';

const { Loader, Whiteboard, Help } = ViewWindow;

describe('ViewState', () => {
  // Injecting the store also runs ngxsOnInit, so what local storage holds must be set before.
  function start(): Store {
    TestBed.configureTestingModule({ providers: [provideStore([ViewState])] });
    return TestBed.inject(Store);
  }

  afterEach(() => localStorage.clear());

  it('shows the window that matters most, however they were opened', () => {
    const store = start();
    const openWindow = () => store.selectSnapshot(ViewSelectors.getOpenWindow);
    const openWindows = () => store.snapshot().view.openWindows;

    // The list starts as Loader alone. Help and Whiteboard each go to the front, and the second
    // Help changes nothing.
    store.dispatch([
      new ViewActions.OpenWindow(Help),
      new ViewActions.ToggleWindow(Whiteboard),
      new ViewActions.OpenWindow(Help),
    ]);
    expect(openWindows()).toEqual([Whiteboard, Help, Loader]);
    // The lowest number shows, not the window opened last.
    expect(openWindow()).toBe(Loader);

    store.dispatch(new ViewActions.CloseWindow(Loader));
    expect(openWindow()).toBe(Whiteboard);
    // Loader is closed by now. With false the toggle must not open it again.
    store.dispatch(new ViewActions.ToggleWindow(Loader, false));
    // Without a window the front one goes, here Whiteboard.
    store.dispatch(new ViewActions.CloseWindow());
    expect(openWindows()).toEqual([Help]);
    store.dispatch(new ViewActions.ToggleWindow(Help));
    expect(openWindow()).toBeNull();
  });

  it('changes the elements named and leaves the others', () => {
    const store = start();
    const search = { status: UIStatus.Show, enable: false };
    store.dispatch(new ViewActions.SetUI({ search }));
    expect(store.selectSnapshot(ViewSelectors.getUI)).toEqual({ ...DefaultUIConfig, search });
    // The starting point must not move along with the elements.
    expect(store.selectSnapshot(ViewSelectors.getInitialUI)).toEqual(DefaultUIConfig);
  });

  it('turns the pages of the tour and stays within them', () => {
    const store = start();
    const page = () => store.selectSnapshot(ViewSelectors.getTutorial).pageIndex;
    const dispatch = (...actions: object[]) => {
      store.dispatch(actions);
      return page();
    };
    const [next, previous] = [new ViewActions.TutorialNext(), new ViewActions.TutorialPrevious()];

    expect(dispatch(new ViewActions.SetTutorial({ pageSize: 2 }))).toBe(-1);
    expect(dispatch(next)).toBe(0);
    // From page 0 the first step reaches page 1, the last of two, and the second stays there.
    expect(dispatch(next, next)).toBe(1);
    // Likewise 1 goes to 0 and no further, not to the introduction at -1.
    expect(dispatch(previous, previous)).toBe(0);
    expect(dispatch(new ViewActions.StartTutorial(true))).toBe(-1);
  });

  it('remembers that the tour was seen', () => {
    const store = start();
    expect(store.selectSnapshot(ViewSelectors.getTutorialSeen)).toBe(false);
    store.dispatch(new ViewActions.StartTutorial(false));
    expect(localStorage.getItem(StorageKey.GettingStartedTutorial)).toBe('true');

    // A new store stands for a page loaded again: only local storage is left of the first one.
    TestBed.resetTestingModule();
    expect(start().selectSnapshot(ViewSelectors.getTutorialSeen)).toBe(true);
  });

  it('notices when the page fills the screen', () => {
    const store = start();
    // The getter has to answer before the event is sent, because the state asks it only then.
    vi.spyOn(document, 'fullscreenElement', 'get').mockReturnValue(document.body);
    document.body.dispatchEvent(new Event('fullscreenchange'));
    expect(store.selectSnapshot(ViewSelectors.getFullscreenActive)).toBe(true);
    vi.restoreAllMocks();
  });
});
