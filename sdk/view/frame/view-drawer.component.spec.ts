/*
 * Runs the drawer in a real layout and checks where it comes to rest, as told by `offsetYChange`.
 * `open` builds a store and a page of a given height, waits for the first resting place and leaves
 * the emitted offsets in `offsets`, which the tests share and sometimes clear. State is then
 * changed by actions or by `store.reset`, and window sizes by spies on `innerWidth` and
 * `innerHeight` followed by a resize event. Offsets are negative, counted upwards from the lower
 * edge, so a smaller number is a higher drawer.
 */
import { CUSTOM_ELEMENTS_SCHEMA } from '@angular/core';
import { ComponentFixture, TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { QuizService } from '../../quiz/quiz.service';
import { ViewQuizComponent } from '../../quiz/view-quiz.component';
import { PendoService } from '../../shell/analytics/pendo.service';
import { UIStatus, ViewWindow } from '../../shell/elements/ui-elements';
import { ExportType } from '../../shell/environment/enums';
import { provideTestStore } from '../../shell/testing/test-store';
import * as ViewActions from '../../shell/view/view.actions';
import { getUI } from '../../shell/view/view.selectors';
import { ViewState } from '../../shell/view/view.state';
import { LabelsStateDefaults } from '../../story/labels/labels.model';
import { LoadSuccess } from '../../story/load/story.actions';
import { QuestionType } from '../../story/quiz/quiz-question';
import { QuizLifecycle, QuizStateDefaults, QuizStateModel } from '../../story/quiz/quiz.model';
import { LayoutStateDefaults, SiteHeaderType } from '../../ui/layout/layout.model';
import { ViewContentModeComponent } from '../panels/view-content-mode.component';
import { ViewTitleComponent } from '../panels/view-title.component';
import { ViewDrawerComponent } from './view-drawer.component';

/**
 * What a test varies about the page. A field left out takes the default in `open`: 800 pixels
 * high, with a header, a description, a label called Aorta and no quiz.
 */
interface Page {
  height?: number;
  siteHeader?: SiteHeaderType;
  description?: string;
  /** Of the selected label. */
  title?: string;
  quiz?: Partial<QuizStateModel>;
}

/**
 * The closed drawer still shows a header row of 64 pixels.
 */
const LOWEST = -64;

describe('the drawer', () => {
  let fixture: ComponentFixture<ViewDrawerComponent>;
  let offsets: number[];
  const find = (selector: string) =>
    fixture.nativeElement.querySelector(selector) as HTMLElement | null;
  // Found by `aria-expanded`, so it is null while the drawer can't be opened.
  const button = () => find('[aria-expanded]');
  // Waits for the last emitted offset, then for the DOM to follow. It passes at once if that
  // offset was already the last, so a test that must prove that nothing moves clears `offsets` or
  // waits for a fixed time instead.
  const settle = async (offset: number) => {
    await vi.waitFor(() => expect(offsets.at(-1)).toBe(offset));
    await fixture.whenStable();
  };

  async function open(page: Page) {
    const { height = 800, siteHeader = 0, description = 'It beats.', title = 'Aorta', quiz } = page;
    // Must come before the component is created, because its first measurement reads the height.
    vi.spyOn(window, 'innerHeight', 'get').mockReturnValue(height);
    const chapter = { id: 'c1', info: { displayName: 'The heart', description } };
    const label = { id: 'l1', chapterId: 'c1', title, description: 'The *largest* one' };
    TestBed.configureTestingModule({
      providers: [
        provideTestStore([ViewState], {
          labels: { ...LabelsStateDefaults, labels: [label], selectedLabel: 'l1' },
          engineProgress: { storyLoadProgress: 1 },
          layout: { ...LayoutStateDefaults, siteHeader },
          quiz: { ...QuizStateDefaults, ...quiz },
          storyChapters: {
            chapters: [{ ...chapter, readyState: { model: true } }],
            selectedChapter: 'c1',
          },
        }),
      ],
    });
    TestBed.overrideProvider(PendoService, { useValue: {} });
    // Title, content and quiz become plain unknown elements, which the schema allows. The drawer
    // is tested without what they would need.
    TestBed.overrideComponent(ViewDrawerComponent, {
      remove: { imports: [ViewContentModeComponent, ViewQuizComponent, ViewTitleComponent] },
      add: { schemas: [CUSTOM_ELEMENTS_SCHEMA] },
    });
    await TestBed.compileComponents(); // Parts of it load when they are wanted.
    fixture = TestBed.createComponent(ViewDrawerComponent);
    offsets = [];
    // No offset is missed: the drawer first slides after two zero delays, and this runs in the
    // same turn as its creation.
    fixture.componentInstance.offsetYChange.subscribe((offset) => offsets.push(offset));
    // With a quiz the drawer first goes to its lowest place and opens after the quiet time of the
    // chapter's ready state. Half of 800 less the header of 56 is 372.
    await settle(quiz?.quizModeActive ? -372 : LOWEST);
  }

  // The third number is the greater of half the page and what reading needs. At 801, half is 372.5
  // and rounds away from zero to -373. At 200, half is only 72, but reading wants 192 and must
  // leave 30 percent, or 60, to the model, which makes 140.
  it.each([
    ['below a header', { height: 800 }, -372],
    ['without one', { height: 800, siteHeader: SiteHeaderType.Hide }, -400],
    ['of an odd height', { height: 801 }, -373],
    ['as low as a turned phone', { height: 390, siteHeader: SiteHeaderType.Hide }, -195],
    ['so low that half of it would hold a line', { height: 200 }, -140],
  ])('stops half-way up a page, or higher: %s', async (_, page, half) => {
    await open(page);
    fixture.componentInstance.toggleDrawer();
    fixture.componentInstance.toggleDrawer();
    fixture.componentInstance.toggleDrawer(true);
    // The first entry comes from `open`; the other three follow from the calls, which emit
    // synchronously.
    expect(offsets).toEqual([LOWEST, half, LOWEST, half]);
  });

  it('opens with its button, closes with Escape, when the device is turned or another story comes', async () => {
    await open({});
    expect([button()!.ariaExpanded, find('[role=region]')!.inert]).toEqual(['false', true]);
    button()!.click();
    await settle(-372);
    expect([button()!.ariaExpanded, find('[role=region]')!.inert]).toEqual(['true', false]);

    // Hears only what leaves the drawer. Arrow keys pressed inside it must not reach listeners on
    // the document.
    const outside = vi.fn();
    document.addEventListener('keydown', outside);
    const press = (key: string) =>
      button()!.dispatchEvent(
        new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }),
      );
    press('ArrowUp');
    press('ArrowDown');
    expect(outside).not.toHaveBeenCalled();
    document.removeEventListener('keydown', outside);
    // Focus goes into the body first, so that the check below proves that closing hands it to the
    // button and doesn't leave it in an inert part.
    find('[role=region]')!.focus();
    press('Escape');
    await settle(LOWEST);
    expect(document.activeElement).toBe(button());

    button()!.click();
    await settle(-372);
    widen();
    await settle(LOWEST);

    button()!.click();
    await settle(-372);
    TestBed.inject(Store).dispatch(new LoadSuccess({}, 'next', ExportType.Module));
    await settle(LOWEST);
  });

  it('stays open for a quiz that begins while the page still grows', async () => {
    await open({ quiz: { quizModeActive: true } });
    const drawer = fixture.componentInstance;
    drawer.toggleDrawer(false);
    // The subscription pushes to whatever array the variable holds, so a new one starts the count
    // afresh.
    offsets = [];
    widen();
    drawer.toggleDrawer(true);
    // The first -372 is from the call, the second from the resize. The resize asks whether a quiz
    // is open only after its delays, by which time the drawer is open again; asked at once, it
    // would have closed it.
    await vi.waitFor(() => expect(offsets).toEqual([-372, -372]));
  });

  it('stays open when the page is told of the size that it has', async () => {
    await open({});
    button()!.click();
    await settle(-372);
    window.dispatchEvent(new Event('resize'));
    // The same size is dropped before it reaches the drawer, so there is no event to await, only
    // time in which a wrong closing would show.
    await new Promise((resolve) => setTimeout(resolve, 50));
    expect(offsets.at(-1)).toBe(-372);
  });

  it('shows a quiz that a page begins once the drawing over it is closed', async () => {
    await open({});
    const store = TestBed.inject(Store);
    store.dispatch(new ViewActions.OpenWindow(ViewWindow.Whiteboard));
    // `reset` replaces the whole state without an action, so the rest of the snapshot has to be
    // carried over.
    store.reset({ ...store.snapshot(), quiz: { ...QuizStateDefaults, quizModeActive: true } });
    await settle(-372);
    expect(find('app-view-quiz')).toBeNull();
    store.dispatch(new ViewActions.CloseWindow(ViewWindow.Whiteboard));
    await vi.waitFor(() => expect(find('app-view-quiz')).not.toBeNull());
  });

  // Closing on resize needs a size that differs from the last one, hence the 100 pixels more.
  function widen(): void {
    vi.spyOn(window, 'innerWidth', 'get').mockReturnValue(innerWidth + 100);
    window.dispatchEvent(new Event('resize'));
  }

  it('stays shut while it holds a title alone', async () => {
    await open({ description: '' });
    fixture.componentInstance.toggleDrawer();
    expect(offsets.at(-1)).toBe(LOWEST);
    expect([find('.view-drawer--fixed'), button()]).toEqual([expect.anything(), null]);
  });

  // The input goes before what the drawer would infer, and a false counts as given: only undefined
  // falls back to the content.
  it.each([
    ['opens with a title alone', true, '', -372],
    ['stays shut with a text', false, 'It beats.', LOWEST],
  ])('%s where whoever places it wants that', async (_, expandable, description, offset) => {
    await open({ description });
    fixture.componentRef.setInput('expandable', expandable);
    fixture.componentInstance.toggleDrawer();
    await settle(offset);
    expect([!!button(), !!find('.view-drawer--fixed')]).toEqual([expandable, !expandable]);
  });

  it('closes when only a title is left in it', async () => {
    await open({ description: '' });
    await show('labelInfo');
    button()!.click();
    await settle(-372);
    // Without the label only the title remains, so the drawer loses its body while open and has to
    // close by itself.
    await show('labelInfo', UIStatus.Hide);
    await settle(LOWEST);
  });

  // The search needs 360 pixels above the open drawer. At 640 the drawer takes 292 and leaves 348,
  // too few; at 800 it takes 372 and leaves 428.
  it.each([
    ['takes turns with the search on a low page', 640, LOWEST, UIStatus.Hide],
    ['stays open beside the search on a high one', 800, -372, UIStatus.Show],
  ])('%s', async (_, height, offset, status) => {
    await open({ height });
    button()!.click();
    await show('search');
    await settle(offset);
    await show('search', UIStatus.Hide);
    // Half the page below the header again, -292 or -372: a drawer that gave way to the search
    // comes back when the search closes.
    await settle((56 - height) / 2);
    await show('search');
    await settle(offset);
    // Opening the drawer by hand works the other way round: on the low page it is the search that
    // has to go.
    fixture.componentInstance.toggleDrawer(true);
    expect(TestBed.inject(Store).selectSnapshot(getUI).search.status).toBe(status);
  });

  async function show(
    name: 'labelInfo' | 'nodeInfo' | 'search',
    status = UIStatus.Show,
  ): Promise<void> {
    const store = TestBed.inject(Store);
    // Copies the element as it stands and changes only its status, so its other settings survive.
    const element = { ...store.selectSnapshot(getUI)[name], status };
    store.dispatch(new ViewActions.SetUI({ [name]: element }));
    await fixture.whenStable();
  }

  it('keeps a long name within its header', async () => {
    await open({ title: 'Aorta '.repeat(200) });
    await show('labelInfo');
    const header = find('.view-drawer__header')!;
    expect(header.scrollHeight).toBe(header.clientHeight);
  });

  it('begins the text of each label at its top', async () => {
    await open({});
    button()!.click();
    await settle(-372);
    await show('labelInfo');
    const body = find('[role=region]')!;
    // Makes the body overflow. In one that doesn't, `scrollTop` stays 0 and the last check would
    // pass without the drawer doing anything; the check for 5 guards against that.
    body.style.cssText = 'flex: none; height: 10px';
    body.scrollTop = 5;
    expect(body.scrollTop).toBe(5);

    const store = TestBed.inject(Store);
    const label = { id: 'l2', chapterId: 'c1', title: 'Vein', description: 'Another one' };
    store.reset({
      ...store.snapshot(),
      labels: { ...LabelsStateDefaults, labels: [label], selectedLabel: 'l2' },
    });
    await vi.waitFor(() => expect(body.scrollTop).toBe(0));
  });

  it('tells that something is under way where it can be seen', async () => {
    await open({});
    TestBed.inject(Store).dispatch(new ViewActions.ShowScrim(true, 'Downloading'));
    await fixture.whenStable();
    const top = find('.view-drawer')!.getBoundingClientRect().top;
    // A closed drawer has just its top 64 pixels in sight, so the spinner must end within them.
    expect(find('app-spinner > *')!.getBoundingClientRect().bottom - top).toBeLessThanOrEqual(
      -LOWEST,
    );
  });

  it('tells of the selected label, and nothing while a structure is described', async () => {
    await open({});
    await show('labelInfo');
    expect(find('.view-drawer__title')!.textContent).toBe('Aorta');
    expect(find('[role=region] em')!.textContent).toBe('largest');
    await show('nodeInfo');
    expect(find('.view-drawer')!.textContent).toBe('');
  });

  const questions = [{ id: 'q1' }, { id: 'q2' }] as QuizStateModel['questions'];
  const answers = ['q1', 'q2'].map((questionId) => ({ questionId, answer: [] }));
  // Each row lays its changes over a quiz of two questions with q2 active, whose index 1 reads as
  // 2 of 2. The review and a setting without progress leave the bare word, and a locked quiz has
  // no exit button.
  it.each<[string, Partial<QuizStateModel>, string, boolean]>([
    ['under way', {}, 'Quiz Question 2 of 2', true],
    ['that can’t be left', { quizModeLocked: true }, 'Quiz Question 2 of 2', false],
    ['that is answered', { questionSubmissions: answers }, 'Quiz Question 2 of 2', true],
    ['that is over', { lifecycle: QuizLifecycle.Review }, 'Quiz', true],
    ['without progress', { quizSettings: { showProgress: false } as never }, 'Quiz', true],
  ])('opens for a quiz %s', async (_, quiz, title, hasExit) => {
    await open({ quiz: { quizModeActive: true, questions, activeQuestionId: 'q2', ...quiz } });
    expect(find('[role=heading]')!.innerText.split(/\s+/).join(' ')).toBe(title);
    const leaveQuiz = vi.spyOn(TestBed.inject(QuizService), 'leaveQuiz').mockResolvedValue();
    // The optional call lets the locked row pass through without a button, and the count below
    // then has to be 0.
    find('[aria-label="Exit Quiz"]')?.click();
    expect(leaveQuiz).toHaveBeenCalledTimes(hasExit ? 1 : 0);
  });

  // Either change makes the drawer open again, though it was folded by hand: a new active question
  // or a new lifecycle counts as the quiz going on.
  it.each<[string, Partial<QuizStateModel>]>([
    ['the next question', { activeQuestionId: 'q2' }],
    ['the results', { lifecycle: QuizLifecycle.Review }],
  ])('opens for %s when a page goes on while it is folded', async (_, step) => {
    await open({ quiz: { quizModeActive: true, questions, activeQuestionId: 'q1' } });
    button()!.click();
    await settle(LOWEST);
    const store = TestBed.inject(Store);
    const { quiz, ...others } = store.snapshot();
    store.reset({ ...others, quiz: { ...quiz, ...step } });
    await settle(-372);
  });

  it('stays open for a quiz that is taken again, and is as it was before when it is left', async () => {
    await open({ quiz: { quizModeActive: true, questions, activeQuestionId: 'q1' } });
    const store = TestBed.inject(Store);
    const setActive = (quizModeActive: boolean) => {
      const { quiz, ...others } = store.snapshot();
      store.reset({ ...others, quiz: { ...quiz, quizModeActive } });
    };
    offsets = [];
    // Both changes fall into one turn and are debounced into none, so the drawer never takes the
    // quiz for left.
    setActive(false);
    setActive(true);
    await settle(-372);
    expect(offsets).not.toContain(LOWEST);
    find('[aria-label="Exit Quiz"]')!.focus();
    setActive(false);
    // The drawer was shut before the quiz opened it, so leaving the quiz shuts it again.
    await settle(LOWEST);
    expect(document.activeElement).toBe(button());

    button()!.click();
    for (const isActive of [true, false]) {
      setActive(isActive);
      // The pause keeps the two changes apart, unlike above. The drawer notes that it was open
      // when the quiz began and so stays open after it.
      await new Promise((resolve) => setTimeout(resolve, 50));
    }
    expect(offsets.at(-1)).toBe(-372);
  });

  // Each offset is the greater of half the page and what the quiz needs, after the model has its
  // strip. While an answer is picked on the model, the strip is 200 but leaves the drawer 128: at
  // 256 that gives 128, at 390 it gives 190.
  it('leaves more of a low page to the model while it shows the answer, or a quiz needs less', async () => {
    const question = { id: 'q1', type: QuestionType.SelectAnatomy };
    const questions = [question] as QuizStateModel['questions'];
    await open({ quiz: { quizModeActive: true, questions, activeQuestionId: 'q1' } });
    const content = find('.view-drawer__quiz')!;
    // High enough that the content doesn't limit the drawer until the last two steps.
    content.style.height = '500px';
    const height = vi.spyOn(window, 'innerHeight', 'get').mockReturnValue(256);
    window.dispatchEvent(new Event('resize'));
    await settle(-128);
    height.mockReturnValue(390);
    window.dispatchEvent(new Event('resize'));
    await settle(-190);

    const store = TestBed.inject(Store);
    const { quiz, ...others } = store.snapshot();
    const questionSubmissions = answers.slice(0, 1);
    const turnTo = (lifecycle: QuizLifecycle) =>
      store.reset({ ...others, quiz: { ...quiz, questionSubmissions, lifecycle } });
    // The answer is in, so the strip shrinks from 200 to 144, and 390 less 144 is 246.
    turnTo(QuizLifecycle.Explanation);
    await settle(-246);
    // Where the way on stands beside the answers
    vi.spyOn(window, 'innerWidth', 'get').mockReturnValue(528);
    window.dispatchEvent(new Event('resize'));
    // From a width of 528 on, an explanation leaves the model half the view: 195 of 390.
    await settle(-195);
    turnTo(QuizLifecycle.Review);
    await settle(-246);
    content.style.height = '100px';
    // Now the content decides: the row of 64, the content of 100 and 32 of padding make 196.
    await settle(-196);
    content.style.height = '50px';
    // These would make 146, but the drawer never opens to less than half: 390 less 56, halved, is
    // 167.
    await settle(-167);
  });
});
