/*
 * Checks the chapter title and the menu it opens: numbering, focus, pictures and selection. Each
 * test calls open(), which fills the real chapter state through its actions, creates the component
 * and returns its text with white space collapsed. The menu is looked up in the whole document, as
 * it doesn't have to lie within the component's element.
 */
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { provideTestStore } from '../../shell/testing/test-store';
import { StoryChapter } from '../../story/chapters/story-chapter';
import * as ChapterActions from '../../story/chapters/story-chapters.actions';
import { StoryChaptersState } from '../../story/chapters/story-chapters.state';
import { ViewService } from '../../ui/view-service/view.service';
import { ViewTitleComponent } from './view-title.component';

describe('ViewTitleComponent', () => {
  // Covers three cases: 'a' has no entry and gets the placeholder, 'b' has just a stored picture,
  // and 'c' also has a snapshot, which has to win over its stored one.
  const thumbnails = new Map([
    ['b', { urls: { small: '/b.jpg', large: '' } }],
    ['c', { urls: { small: '/c.jpg', large: '' }, snapshot: 'blob:c' }],
  ]);
  // The escaped ampersand shows whether the title is decoded: the tests expect a plain one there.
  const chapters = ['a', 'b', 'c'].map(
    (id) => new StoryChapter({ id, info: { displayName: `${id} &amp; co` } }),
  );
  const selectChapter = vi.fn();

  // Takes the first count chapters, so the selected id has to be among them.
  async function open(count: number, selected: string, inputs = {}) {
    TestBed.configureTestingModule({
      providers: [
        provideTestStore([StoryChaptersState], {
          story: { story: { displayName: 'Story' } },
          storyThumbnails: { thumbnails },
        }),
        { provide: ViewService, useValue: { selectChapter } },
      ],
    });
    const store = TestBed.inject(Store);
    // The chapters have to be in the state before one of them is selected.
    store.dispatch(new ChapterActions.SetChapters(chapters.slice(0, count)));
    store.dispatch(new ChapterActions.SelectChapter(chapters.find(({ id }) => id === selected)));
    const fixture = TestBed.createComponent(ViewTitleComponent);
    for (const [name, value] of Object.entries(inputs)) fixture.componentRef.setInput(name, value);
    await fixture.whenStable();
    const page: HTMLElement = fixture.nativeElement;
    return { fixture, page, text: page.textContent.replace(/\s+/g, ' ').trim() };
  }

  it('names the only chapter, and has no menu', async () => {
    const { page, text } = await open(1, 'a');
    expect(text).toBe('a & co');
    expect(page.querySelector('button, app-icon')).toBeNull();
  });

  it('opens the menu at the selected chapter, with the latest picture of each', async () => {
    const { fixture, page, text } = await open(3, 'b');
    expect(text).toBe('2. b & co');
    // An element takes the focus only while it is attached to the document, and the check of
    // activeElement depends on that.
    document.body.append(page);
    expect(page.querySelector('[role=heading] > button'), 'among the headings').not.toBeNull();
    page.querySelector('button')!.click();
    await fixture.whenStable();

    const items = [...document.querySelectorAll<HTMLElement>('.view-chapters__item')];
    // Index 1 is 'b', the selected chapter, so the focus starts there and not at the top of the
    // menu.
    expect(document.activeElement).toBe(items[1]);
    expect(items.map((item) => item.textContent.replace(/\s+/g, ' ').trim())).toEqual([
      '1. a &amp; co',
      '2. b &amp; co current',
      '3. c &amp; co',
    ]);
    const pictures = items.map((item) => {
      const { backgroundImage } = item.querySelector<HTMLElement>('.view-chapters__thumb')!.style;
      // A background can have several images, separated by commas. The first lies on top, so it is
      // the one seen.
      return backgroundImage.split(', ')[0];
    });
    expect(pictures[0]).toContain('placeholder');
    expect(pictures.slice(1)).toEqual(['url("/b.jpg")', 'url("blob:c")']);

    items[2].click();
    expect(selectChapter).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ id: 'c' }));
  });

  // With menuEnabled false, the number and the icon go, but the button stays.
  it('shows no sign of the menu in the drawer, and opens it all the same', async () => {
    const { page, text } = await open(3, 'b', { menuEnabled: false });
    expect(text).toBe('b & co');
    expect(page.querySelector('app-icon')).toBeNull();
    expect(page.querySelector('button')).not.toBeNull();
  });
});
