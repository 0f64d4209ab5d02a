/*
 * Tests how the info, search and structure columns stack, hand over the keyboard, animate and
 * close. The container runs against a store with real view and quiz states and fixed chapter data.
 * Tests change the state through set() or actions, or through key events, and then read the page
 * or the store. The child contents are left as bare tags, so only the frame around them is under
 * test.
 */
import { CUSTOM_ELEMENTS_SCHEMA } from '@angular/core';
import { ComponentFixture, TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { PendoService } from '../../shell/analytics/pendo.service';
import { DefaultUIConfig, LayoutMode, UIConfig, UIStatus } from '../../shell/elements/ui-elements';
import { provideTestStore } from '../../shell/testing/test-store';
import * as ViewActions from '../../shell/view/view.actions';
import { getUI } from '../../shell/view/view.selectors';
import { ViewState } from '../../shell/view/view.state';
import * as QuizActions from '../../story/quiz/quiz.actions';
import { QuizState } from '../../story/quiz/quiz.state';
import { PresentDirective } from '../../ui/kit/present.directive';
import { ViewColumnContainerComponent } from './view-column-container.component';
import { ViewColumnToggleComponent } from './view-column-toggle.component';
import { ViewColumnComponent } from './view-column.component';

type Element = 'column' | 'search' | 'nodeInfo';

describe('the columns', () => {
  let store: Store;
  let fixture: ComponentFixture<ViewColumnContainerComponent>;
  const page = () => fixture.nativeElement as HTMLElement;
  const columns = () => [...page().querySelectorAll<HTMLElement>('app-view-column')];
  // Gives the tag name of what each column's body contains, in page order, or undefined for an
  // empty body.
  const holds = () =>
    columns().map((column) => column.querySelector('[class*=body] > *')?.localName);

  async function set(status: UIStatus, ...names: Element[]): Promise<void> {
    const ui = store.selectSnapshot(getUI);
    // Spreads the current settings of each element first, so only enable and status change and its
    // other options survive.
    const changes = names.map((name) => [name, { ...ui[name], enable: true, status }]);
    store.dispatch(new ViewActions.SetUI(Object.fromEntries(changes) as Partial<UIConfig>));
    await fixture.whenStable();
  }

  beforeEach(async () => {
    TestBed.configureTestingModule({
      providers: [
        provideTestStore([QuizState, ViewState], {
          engineProgress: { storyLoadProgress: 1 },
          storyChapters: {
            chapters: [{ id: 'c1', info: { description: 'It beats.' } }],
            selectedChapter: 'c1',
          },
        }),
      ],
    });
    // An empty object keeps analytics out of the test; a method called on it would throw.
    TestBed.overrideProvider(PendoService, { useValue: {} });
    // Only the directive and the column frame stay real. The schema lets Angular accept the
    // remaining tags as unknown elements, which holds() can still recognise by name.
    TestBed.overrideComponent(ViewColumnContainerComponent, {
      set: { imports: [PresentDirective, ViewColumnComponent], schemas: [CUSTOM_ELEMENTS_SCHEMA] },
    });
    await TestBed.compileComponents(); // Parts of it load when they are wanted.
    store = TestBed.inject(Store);
    store.dispatch([
      new ViewActions.SetWindows([]),
      new ViewActions.SetLayout(LayoutMode.ColumnOnly),
      new ViewActions.SetUI(DefaultUIConfig),
    ]);
    fixture = TestBed.createComponent(ViewColumnContainerComponent);
    // Comes last because set() waits for the fixture. Each test thus starts with three open
    // columns.
    await set(UIStatus.Show, 'column', 'search', 'nodeInfo');
  });

  it('lie over one another, the description of a structure on top', async () => {
    expect(holds()).toEqual(['app-view-title', 'app-view-search', 'app-view-node-description']);

    store.dispatch(new ViewActions.ShowScrim(true, 'Downloading'));
    await fixture.whenStable();
    // The scrim's text is expected once in each of the three columns. innerText follows the
    // rendered letter case, so the match ignores it.
    expect(page().innerText.match(/downloading/gi)).toHaveLength(3);
  });

  it('leave the keys to the one on top', async () => {
    // A column takes keys when nothing inside it is inert.
    const takeKeys = () => columns().map((column) => !column.querySelector('[inert]'));
    expect(takeKeys()).toEqual([false, false, true]);
    await set(UIStatus.Hide, 'nodeInfo');
    // A closed column may still be in the page while it animates out, so only the ones below it
    // are compared.
    expect(takeKeys().slice(0, 2)).toEqual([false, true]);
    await set(UIStatus.Hide, 'search');
    expect(takeKeys()[0]).toBe(true);
  });

  it('give their place to the quiz without moving', async () => {
    const [frame] = columns();
    store.dispatch(new QuizActions.SetQuizActive(true));
    await fixture.whenStable();
    // Compares the element itself: the frame must be reused, not rebuilt, when its content
    // changes.
    expect(columns()[0]).toBe(frame);
    // The quiz may arrive after the fixture has settled, so its tag is polled for.
    await vi.waitFor(() => expect(holds()[0]).toBe('app-view-quiz'));
  });

  it('turn round on their way out, and go in the end', async () => {
    const [, search] = columns();
    // Lets the entrance finish first, so that what follows concerns the way out alone.
    await Promise.all(search.getAnimations().map(({ finished }) => finished));
    await set(UIStatus.Hide, 'search');
    // While leaving, the column is inert but still attached.
    expect([search.inert, search.isConnected]).toEqual([true, true]);
    await set(UIStatus.Show, 'search');
    // Shown again in mid-exit, the same element comes back to life; no second one is made.
    expect([search.inert, columns()[1]]).toEqual([false, search]);
    await set(UIStatus.Hide, 'search');
    // Removal follows the exit animation, so this has to wait for it.
    await vi.waitFor(() => expect(columns()).toHaveLength(2));
  });

  it('close one by one with Escape, and all with the tab at their edge', async () => {
    const status = () => {
      const { column, search, nodeInfo } = store.selectSnapshot(getUI);
      return [column, search, nodeInfo].map((element) => element.status);
    };
    const event = { key: 'Escape', bubbles: true, cancelable: true };
    // One Escape hides only the top column, the structure's description.
    page().dispatchEvent(new KeyboardEvent('keydown', event));
    expect(status()).toEqual(['show', 'show', 'hide']);

    // The tab is a component of its own, and meets the columns only through the shared store.
    const tab = TestBed.createComponent(ViewColumnToggleComponent);
    await tab.whenStable();
    const button: HTMLElement = tab.nativeElement.querySelector('[role=button]');
    expect(button.ariaLabel).toBe('Close Info Panel');
    button.dispatchEvent(new KeyboardEvent('keyup', { key: 'Enter' }));
    // The tab collapses the info column but hides search, which is still open at this point.
    expect(status()).toEqual(['collapse', 'hide', 'hide']);
    await tab.whenStable();
    expect([button.ariaLabel, button.ariaExpanded]).toEqual(['Open Info Panel', 'false']);
    button.dispatchEvent(new KeyboardEvent('keyup', { key: ' ' }));
    // Opening again with Space restores only the info column; the hidden ones stay hidden.
    expect(status()).toEqual(['show', 'hide', 'hide']);
  });
});
