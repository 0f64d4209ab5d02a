/*
 * Renders ViewContentModeComponent against a test store and checks the order of its blocks, the
 * scroll position, the visibility of its panels and the ways to select a label. Each test starts
 * with open(), which fills the store with the chapter 'c1', shows the three elements and hands
 * back the page. Selections end in the mock selectLabel, so the store's selected label stays what
 * open() was given. The mock is shared by all tests; those that count its calls clear it after
 * open().
 */
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { UIStatus, ViewWindow } from '../../shell/elements/ui-elements';
import { provideTestStore } from '../../shell/testing/test-store';
import * as ViewActions from '../../shell/view/view.actions';
import { getUI } from '../../shell/view/view.selectors';
import { ViewState } from '../../shell/view/view.state';
import { AnimationService } from '../../story/animation/animation.service';
import { StoryChapter } from '../../story/chapters/story-chapter';
import { StoryLabel } from '../../story/labels/story-label';
import { ViewService } from '../../ui/view-service/view.service';
import { ViewContentModeComponent } from './view-content-mode.component';

const markdown = (text: string) => ({ type: 'markdown', markdown: text });
/**
 * The asterisks make the title Markdown emphasis, which a test below reads back as HTML. The
 * chapterId ties the label to a chapter: with 'c2' it is no part of the list under test.
 */
const label = (id: string, chapterId = 'c1') =>
  Object.assign(new StoryLabel(`*${id}*`), { id, chapterId });

describe('ViewContentModeComponent', () => {
  const selectLabel = vi.fn();

  // The providers have to be complete before the first inject, as TestBed takes no more
  // configuration after it. The chapter's fields are spread over the id 'c1', which is also the
  // selected one.
  async function open(chapter: object, labels: StoryLabel[] = [], selectedLabel?: string) {
    const chapters = [new StoryChapter({ id: 'c1', ...chapter })];
    TestBed.configureTestingModule({
      providers: [
        provideTestStore([ViewState], {
          engineProgress: { storyLoadProgress: 1 },
          labels: { labels, selectedLabel },
          story: { story: { lang: 'de' } },
          storyChapters: { chapters, selectedChapter: 'c1' },
        }),
        { provide: ViewService, useValue: { selectLabel } },
        { provide: AnimationService, useValue: { getChapterLocalTimerange: () => null } },
      ],
    });
    const store = TestBed.inject(Store);
    const fixture = TestBed.createComponent(ViewContentModeComponent);
    const page: HTMLElement = fixture.nativeElement;
    // Keeps the other settings of each element by spreading its present entry, and replaces just
    // enable and status. It waits until the fixture is stable, so callers can query the page right
    // after it.
    const setElements = async (status: UIStatus) => {
      const elements = ['description', 'legend', 'labelList'] as const;
      const ui = store.selectSnapshot(getUI);
      const changed = elements.map((name) => [name, { ...ui[name], enable: true, status }]);
      store.dispatch(new ViewActions.SetUI(Object.fromEntries(changed)));
      await fixture.whenStable();
    };
    store.dispatch(new ViewActions.CloseWindow(ViewWindow.Loader));
    await setElements(UIStatus.Show);
    return { page, setElements };
  }

  it('puts strips before the description and all other blocks after it', async () => {
    // The ticker comes last in contentBlocks and has to come out first, so the order on the page
    // can't be that of the array.
    const strip = { caption: 'First.', urls: { default: '#' } };
    const { page } = await open({
      info: { description: ' Second. ' },
      contentBlocks: [markdown('Third.'), { type: 'ticker', images: [strip] }],
    });
    // The pattern picks each word with its full stop, which leaves out the white space around '
    // Second. '. Without legend and labels there is one panel.
    expect(page.textContent.match(/\w+\./g)).toEqual(['First.', 'Second.', 'Third.']);
    expect(page.querySelectorAll('app-view-panel').length).toBe(1);
    const translated = [...page.querySelectorAll('[lang=de]')];
    expect(translated.map(({ textContent }) => textContent.trim())).toEqual(['Second.']);
  });

  it('begins each chapter at its top', async () => {
    const { page } = await open({ info: { description: 'It beats.\n\n'.repeat(9) } });
    // Scrolling needs layout, so the panel is attached to the document and lower than the repeated
    // text. In a detached element scrollTop would stay 0.
    const panel = document.body.appendChild(document.createElement('div'));
    panel.style.cssText = 'height: 90px; overflow: auto';
    panel.append(page);
    panel.scrollTop = 40;
    // Shows that the panel really scrolls. Without this check, the 0 expected below could hold
    // without any reset.
    expect(panel.scrollTop).toBe(40);

    const store = TestBed.inject(Store);
    // No chapter 'c2' exists, so the new id alone has to bring the page to its top. The reset
    // happens in an effect after rendering, hence the wait.
    store.reset({ ...store.snapshot(), storyChapters: { chapters: [], selectedChapter: 'c2' } });
    await vi.waitFor(() => expect(panel.scrollTop).toBe(0));
    panel.remove();
  });

  // A content block doesn't count as text of the chapter. The panel is hidden but still in the
  // DOM, unlike in the next test, where it is gone.
  it('keeps its text hidden while the chapter has neither name nor description', async () => {
    const { page } = await open({ contentBlocks: [markdown('Alone.')] });
    expect(page.querySelector<HTMLElement>('app-view-panel')!.hidden).toBe(true);
  });

  it('brings its panels back with the elements', async () => {
    const legend = [{ label: 'Blood', colors: [1, 0.5, 0] }];
    const { page, setElements } = await open({ legend });
    // Queries anew at each call, because the element found before hiding isn't the one rendered
    // afterwards. The channels run from 0 to 1: 0.5 * 255 = 127.5, rounded to 128.
    const color = () => page.querySelector<HTMLElement>('.view-legend__color')?.style.background;
    expect(color()).toBe('rgb(255, 128, 0)');
    await setElements(UIStatus.Hide);
    expect(page.querySelector('app-view-panel')).toBeNull();
    await setElements(UIStatus.Show);
    expect(color()).toBe('rgb(255, 128, 0)');
  });

  // Each row gives the selected label and the expected targets of the two buttons. The chapter's
  // list is a, b, c. From 'a' the step back wraps to 'c'; from 'c' the step on wraps to 'a'. With
  // no selection, or one from another chapter, both buttons lead to 'a'. Both clicks start from
  // the same label, since the mock doesn't move the selection.
  it.each([
    [undefined, 'a', 'a'],
    ['a', 'c', 'b'],
    ['c', 'b', 'a'],
    ['other', 'a', 'a'],
  ])('steps from label %s back to %s and on to %s', async (selected, previous, next) => {
    const labels = [label('a'), label('other', 'c2'), label('b'), label('c')];
    const { page } = await open({}, labels, selected);
    selectLabel.mockClear();
    for (const name of ['previousLabelButton', 'nextLabelButton']) {
      page.querySelector<HTMLElement>(`[data-test=${name}]`)!.click();
    }
    expect(selectLabel.mock.calls.map(([{ id }, fly]) => [id, fly])).toEqual([
      [previous, true],
      [next, true],
    ]);
  });

  it('steps when Enter is let go, or the label that gets the focus would hear that and be left', async () => {
    const { page } = await open({}, [label('a'), label('b')]);
    const button = page.querySelector('[data-test=nextLabelButton]')!;
    // dispatchEvent returns false when a listener prevents the default, which takes effect only on
    // a cancelable event. That is how the test sees that keydown is held back.
    const send = (type: string) =>
      button.dispatchEvent(new KeyboardEvent(type, { key: 'Enter', cancelable: true }));
    selectLabel.mockClear();
    expect(send('keydown')).toBe(false);
    expect(selectLabel).not.toHaveBeenCalled();
    send('keyup');
    expect(selectLabel).toHaveBeenCalledOnce();
  });

  it('needs no steps for one label, which Enter selects once', async () => {
    const { page } = await open({}, [label('a')]);
    expect(page.querySelector('[data-test]')).toBeNull();
    const button = page.querySelector('button')!;
    expect(button.querySelector('.view-labels__title')!.innerHTML).toBe('<p><em>a</em></p>');
    selectLabel.mockClear();
    // A dispatched keyup causes no click of its own, so the one call comes from the keyup
    // listener.
    button.dispatchEvent(new KeyboardEvent('keyup', { key: 'Enter' }));
    expect(selectLabel).toHaveBeenCalledOnce();
  });

  it('keeps links of titles out of the buttons, whose names they stay', async () => {
    const title = 'See [the *valves*](https://example.org/valves)';
    // The spread makes a plain object with the fields of the label, and the title after it
    // replaces the one from label().
    const { page } = await open({}, [{ ...label('a'), title }]);
    const link = page.querySelector<HTMLAnchorElement>('.view-labels a')!;
    expect([link.href, link.textContent]).toEqual(['https://example.org/valves', 'the valves']);
    expect(link.closest('button')).toBeNull();
    selectLabel.mockClear();
    // The labels property of a button lists the label elements tied to it by its id. A click on
    // such an element is passed on to the button, whose click listener then selects once.
    const name = page.querySelector('button')!.labels[0];
    name.click();
    expect(selectLabel).toHaveBeenCalledOnce();
  });
});
