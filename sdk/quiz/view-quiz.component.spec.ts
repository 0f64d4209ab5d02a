/*
 * Drives the quiz screen and its service against a store with real states and a small scene, and
 * checks what people see, what the store holds and which quiz events go out. Before each test,
 * three objects, two chapters and the event listeners are set up; begin then stores the questions,
 * starts the quiz and creates the screen, in that order. The helpers act on whatever screen the
 * shared fixture holds, so a test moves the quiz to another place by destroying the fixture and
 * creating a new one. The scene and its events are global, and are cleaned up after each test.
 */
import { LiveAnnouncer } from '@angular/cdk/a11y';
import { provideHttpClient } from '@angular/common/http';
import { OverlayContainer } from '@angular/cdk/overlay';
import { ComponentFixture, TestBed } from '@angular/core/testing';
import { Actions, ofActionDispatched, Store } from '@ngxs/store';
import { filter, firstValueFrom } from 'rxjs';
import { viewerStates } from '../app/root/viewer-states';
import { SetCamera } from '../engine-bridge/camera/engine-camera.actions';
import { EngineEvent } from '../engine-bridge/engine-event';
import * as EngineActions from '../engine-bridge/engine/engine.actions';
import { EngineTool } from '../engine-bridge/engine/engine.model';
import { getActiveTool } from '../engine-bridge/engine/engine.selectors';
import { GraphUtils } from '../engine-bridge/graph/graph-utils';
import * as NodeActions from '../engine-bridge/nodes/engine-nodes.actions';
import {
  getAllNodeState,
  getCheckedNodeIds,
  getNodes,
} from '../engine-bridge/nodes/engine-nodes.selectors';
import { buildInitialNodeState } from '../engine-bridge/nodes/initial-node-state';
import { OriginalRecipe } from '../engine-bridge/paint/paint-presets';
import { PendoService } from '../shell/analytics/pendo.service';
import { UIElement, UIStatus, ViewWindow } from '../shell/elements/ui-elements';
import { provideTestStore } from '../shell/testing/test-store';
import { CloseWindow, OpenWindow, SetWhiteboardHasPaint } from '../shell/view/view.actions';
import { getScrim, getUI, shouldWindowOpen } from '../shell/view/view.selectors';
import { canRedo, canUndo } from '../shell/undo/undo.selectors';
import { ContentBlockType } from '../story/chapters/content-block';
import * as ChapterActions from '../story/chapters/story-chapters.actions';
import { getChapter, getSelectedChapterId } from '../story/chapters/story-chapters.selectors';
import * as LabelActions from '../story/labels/labels.actions';
import { getContextLabel, getSelectedLabel } from '../story/labels/labels.selectors';
import { StoryLabel } from '../story/labels/story-label';
import { QuestionType, QuizQuestion, QuizSettings } from '../story/quiz/quiz-question';
import * as QuizActions from '../story/quiz/quiz.actions';
import {
  getActiveSubmission,
  getAllSubmissions,
  getQuizModeActive,
} from '../story/quiz/quiz.selectors';
import { StructureGuide } from '../tools/menu/structure-guide.service';
import { ClipboardService } from '../ui/clipboard/clipboard.service';
import { DrawerPanel } from '../ui/view-service/drawer-panel';
import { ViewService } from '../ui/view-service/view.service';
import { QuizService } from './quiz.service';
import { ViewQuizComponent } from './view-quiz.component';

/**
 * The listeners are made from this list in its order, so an index finds the listener of its event,
 * both to add and to remove it.
 */
const EVENTS = Object.values(EngineEvent).filter((name) => name.startsWith('quiz.'));
/**
 * Only the red part differs, so that one number tells in the tests whose background a chapter has.
 */
const background = (red: number) => ({
  colors: [red, 0, 0, 1, red, 0, 0, 1],
  gradientType: 'radial' as const,
  colorStops: [0, 100],
});

/**
 * The type serves as the id, too, which is why events read like "questionLoaded multiple-choice".
 * Two questions of one type in the same quiz need ids of their own.
 */
const ask = (type: QuestionType, data?: QuizQuestion['data'], chapterId = 'c1'): QuizQuestion => ({
  id: type,
  chapterId,
  type,
  questionPrompt: [],
  data,
});
const read = ask(QuestionType.Instructions);
const choose = ask(QuestionType.MultipleChoice, {
  options: ['Two', 'Four'].map((label) => ({ value: label, label })),
  correctAnswer: 'Four',
});
/**
 * Lies in the second chapter, unlike the others: asking it changes the chapter. Tests that want to
 * stay where they are override chapterId.
 */
const pick = ask(QuestionType.SelectAnatomy, { correctAnswer: ['aorta', 'vein'] }, 'c2');
/**
 * Has two spots to name; an answer holds one value for each, in their order, and an empty string
 * for a spot without a name.
 */
const name = ask(QuestionType.LabelAnatomy, {
  options: ['a', 'b'].map((value) => ({ value, label: { title: `The ${value}` } as StoryLabel })),
  correctAnswer: ['a', 'b'],
});
const point = { x: 0, y: 0, z: 0 };
/**
 * Looks from 9 along z at the origin, with y upwards. Tests compare flights of the camera with it.
 */
const location = { eye: { ...point, z: 9 }, look: point, up: { ...point, y: 1 } };
const sceneConfig = { camera: { location } };

describe('the quiz', () => {
  let fixture: ComponentFixture<ViewQuizComponent>;
  let store: Store;
  let service: QuizService;
  let events: string[];
  const page = () => fixture.nativeElement as HTMLElement;
  // Undefined for a chapter without a background, as the second one is at first.
  const red = (id: string) => store.selectSnapshot(getChapter(id))?.background?.colors[0];
  // Collapses line breaks and runs of spaces, so that expectations don't depend on the layout.
  const text = () => page().innerText.split(/\s+/).join(' ').trim();
  // Writes an event down as its last part and what it is about: the answer if it has one, else the
  // id, else nothing, as in "entered". An answer of several parts is joined by commas, so ['',
  // 'b'] gives "answerSelected ,b".
  const listeners = EVENTS.map((event) => (payload: any) => {
    const { id, answerId, answer } = payload;
    events.push([event.split('.')[1], answerId ?? answer ?? id].filter(Boolean).join(' '));
  });

  // Submit button and summary are on unless the settings say otherwise. The quiz starts before its
  // screen exists, so the first question is already active when that is created.
  async function begin(questions: QuizQuestion[], settings: QuizSettings = {}, locked = false) {
    store.dispatch([
      new QuizActions.SetQuestions(questions),
      new QuizActions.SetQuizSettings({ showSubmit: true, showSummary: true, ...settings }),
      new QuizActions.SetQuizLocked(locked),
    ]);
    service.startQuiz();
    fixture = TestBed.createComponent(ViewQuizComponent);
    await fixture.whenStable();
  }
  // Looks among labels as well, since the options of a question are chosen by theirs. The text
  // must match as a whole; where nothing has it, the click throws and the test fails.
  async function press(label: string): Promise<void> {
    const buttons = [...page().querySelectorAll<HTMLElement>('button, label')];
    buttons.find(({ innerText }) => innerText.trim() === label)!.click();
    await fixture.whenStable();
  }
  // Stands in for the engine, which reports what was hit on the model. Null is a click beside it.
  async function click(objectId: string | null, shiftKey = false): Promise<void> {
    const node = objectId ? { id: objectId, depth: 0, boolState: {}, numState: {} } : null;
    const hit = { objectId } as never;
    store.dispatch(new EngineActions.ClickNode(node, { srcEvent: { shiftKey } }, hit));
    await fixture.whenStable();
  }
  // Setting the value from code fires no event, so the change is dispatched by hand.
  async function chooseName(slot: number, value: string): Promise<void> {
    const select = page().querySelectorAll('select')[slot];
    select.value = value;
    select.dispatchEvent(new Event('change'));
    await fixture.whenStable();
  }

  beforeEach(() => {
    // The objects must be there before the graph is made, which is read from the root objects of
    // the scene.
    for (const objectId of ['aorta', 'vein', 'heart']) Orvex.scene.createObject({ objectId });
    TestBed.configureTestingModule({
      providers: [provideHttpClient(), provideTestStore(viewerStates)],
    });
    // Has to come before the first inject, after which TestBed takes no more overrides.
    TestBed.overrideProvider(PendoService, { useValue: {} });
    store = TestBed.inject(Store);
    service = TestBed.inject(QuizService);
    const showObjects = { aorta: true, heart: true };
    const chapters = [
      { id: 'c1', background: background(1), showObjects },
      { id: 'c2', showObjects },
    ];
    const graph = GraphUtils.createGraphFromSrc(Orvex.scene.rootObjects);
    // The node state keeps an active chapter apart from the selected one. Tests in which both must
    // move together subscribe to the selection and pass it on.
    store.dispatch([
      new EngineActions.SetGraph(graph),
      new NodeActions.InitNodeState(buildInitialNodeState(graph, chapters)),
      new ChapterActions.SetChapters(chapters as never),
      new ChapterActions.SelectChapterById('c1'),
      new NodeActions.SetActiveChapter('c1'),
    ]);
    events = [];
    EVENTS.forEach((event, index) => Orvex.events.on(event, listeners[index]));
  });
  // The quiz is reset before its screen goes, and the listeners are taken off last, as both steps
  // may still send events. A test without a screen may leave no fixture, and one that is destroyed
  // already takes a second call.
  afterEach(() => {
    service.resetQuiz();
    fixture?.destroy();
    EVENTS.forEach((event, index) => Orvex.events.off(event, listeners[index]));
    for (const objectId of ['aorta', 'vein', 'heart']) Orvex.scene.destroyObject(objectId);
    vi.restoreAllMocks();
  });

  // The guide shows the heart and selects it in one step, after which the selection is cleared.
  // Restoring that step as a whole would select it again. The quiz ends once in the chapter where
  // it began and once in the other.
  it.each(['c1', 'c2'])(
    'selects nothing again that people had let go of, left in %s',
    async (end) => {
      store.select(getSelectedChapterId).subscribe((id) => {
        store.dispatch(new NodeActions.SetActiveChapter(id!));
      });
      store.dispatch(new NodeActions.UpdateNodesShown(false, ['heart']));
      TestBed.inject(StructureGuide).choose('heart'); // one step, which also brings it back
      TestBed.inject(ViewService).clearSelectedNodes();
      await begin([read, { ...pick, chapterId: end }]);
      await press('Next Question');
      expect(store.selectSnapshot(getSelectedChapterId)).toBe(end);
      service.exitQuiz();
      expect(store.selectSnapshot(getNodes)['heart'].shown).toBe(true);
      expect(store.selectSnapshot(getCheckedNodeIds)).toEqual([]);
    },
  );

  // Opens all that could compete with the quiz: a label, the search, the info on a node and the
  // whiteboard. Starting must close or outrank each of them.
  it('takes the place of whatever was described or drawn before', async () => {
    const viewService = TestBed.inject(ViewService);
    store.dispatch(new LabelActions.SelectLabel({ id: 'valve' } as StoryLabel));
    viewService.toggleSearch();
    viewService.toggleNodeInfo(true);
    store.dispatch(new OpenWindow(ViewWindow.Whiteboard));
    await begin([choose]);
    expect(store.selectSnapshot(shouldWindowOpen(ViewWindow.Whiteboard))).toBe(false);
    expect(store.selectSnapshot(getSelectedLabel)).toBeNull();
    const ui = store.selectSnapshot(getUI);
    expect([viewService.inferDrawerMode(ui), ui.search.status]).toEqual([
      DrawerPanel.Content,
      UIStatus.Hide,
    ]);
  });

  it('leaves a drawing, and the model below it, to whoever draws', async () => {
    // Three things at once: whether the whiteboard is open, which chapter is selected and whether
    // the quiz runs.
    const seen = () => [
      store.selectSnapshot(shouldWindowOpen(ViewWindow.Whiteboard)),
      store.selectSnapshot(getSelectedChapterId),
      store.selectSnapshot(getQuizModeActive),
    ];
    const draw = [new OpenWindow(ViewWindow.Whiteboard), new SetWhiteboardHasPaint(true)];
    store.dispatch([new QuizActions.SetQuestions([pick]), ...draw]);
    // The question lies in the second chapter, so a start that didn't wait would show in the
    // chapter as well. Only closing the whiteboard lets it begin; wiping the paint off is not
    // enough.
    service.startQuiz();
    expect(seen()).toEqual([true, 'c1', false]);
    store.dispatch(new SetWhiteboardHasPaint(false)); // They may draw on.
    expect(seen()).toEqual([true, 'c1', false]);
    store.dispatch(new CloseWindow(ViewWindow.Whiteboard));
    expect(seen()).toEqual([false, 'c2', true]);
    service.exitQuiz();

    // Lets a turn of the event loop pass, so that whatever the first exit has put off isn't
    // counted among the moves below.
    await new Promise((resolve) => setTimeout(resolve));
    store.dispatch(draw);
    const onMoved = vi.fn();
    TestBed.inject(Actions).pipe(ofActionDispatched(SetCamera)).subscribe(onMoved);
    // Started and left again while the drawing is there: the waiting start must be withdrawn, so
    // closing the whiteboard afterwards begins nothing and moves no camera.
    service.startQuiz();
    service.exitQuiz();
    await new Promise((resolve) => setTimeout(resolve));
    store.dispatch([new SetWhiteboardHasPaint(false), new CloseWindow(ViewWindow.Whiteboard)]);
    expect([...seen(), onMoved.mock.calls]).toEqual([false, 'c1', false, []]);
  });

  it('doesn’t begin where it is left before its script has come', async () => {
    store.dispatch(new QuizActions.SetQuestions([choose]));
    // Not awaited yet: the exit has to fall between the call and its end. The check waits for the
    // end, when a quiz that ignored the exit would have begun.
    const coming = service.takeQuiz();
    service.exitQuiz();
    await coming;
    expect(store.selectSnapshot(getQuizModeActive)).toBe(false);
  });

  // Leaving without a running quiz must not touch the camera. After a real one, the promise given
  // to holdCalls covers the way back, and the one move must have been made when it settles.
  it('turns the model back before a page that has left it flies elsewhere, and only then', async () => {
    const onMoved = vi.fn();
    TestBed.inject(Actions).pipe(ofActionDispatched(SetCamera)).subscribe(onMoved);
    const holdCalls = vi.spyOn(Orvex.rpc, 'holdCalls');
    service.exitQuiz();
    await new Promise((resolve) => setTimeout(resolve));
    expect(onMoved).not.toHaveBeenCalled();

    await begin([choose]);
    service.exitQuiz();
    // The spy calls through, so this is the very promise that the calls of the page wait for.
    await holdCalls.mock.lastCall![0];
    expect(onMoved).toHaveBeenCalledOnce();
  });

  it('gets the focus as soon as the drawer around it is open', async () => {
    await begin([choose]);
    fixture.destroy();
    fixture = TestBed.createComponent(ViewQuizComponent);
    const hasFocus = () => page().contains(document.activeElement);
    // Does what the drawer does: a closed one is inert, and nothing inside can take the focus.
    // Both are set before the screen settles, so that it finds them in agreement.
    const setOpen = async (isOpen: boolean) => {
      fixture.componentRef.setInput('isOpen', isOpen);
      page().inert = !isOpen;
      await fixture.whenStable();
    };
    await setOpen(false);
    expect(hasFocus()).toBe(false);
    await setOpen(true);
    expect(hasFocus()).toBe(true);
  });

  // A focused button in the overlay container plays the dialog. A new screen normally takes the
  // focus, but here that would pull people out of what they are answering.
  it('leaves the focus in a dialog where it moves to another place behind that', async () => {
    await begin([choose]);
    const overlays = TestBed.inject(OverlayContainer).getContainerElement();
    const control = overlays.appendChild(document.createElement('button'));
    control.focus();
    fixture.destroy();
    fixture = TestBed.createComponent(ViewQuizComponent);
    await fixture.whenStable();
    expect(document.activeElement).toBe(control);
    control.remove();
  });

  // As long as the quiz has the focus, it needs no announcement. With the focus on a button
  // outside, the next question is announced instead, and submitting its answer must not announce
  // it a second time.
  it('reads a question out where it doesn’t get the focus', async () => {
    const announce = vi.spyOn(TestBed.inject(LiveAnnouncer), 'announce').mockResolvedValue();
    const questionPrompt = [{ type: ContentBlockType.Markdown as const, markdown: 'How many?' }];
    await begin([read, { ...choose, questionPrompt }]);
    expect(announce).not.toHaveBeenCalled();
    const control = document.body.appendChild(document.createElement('button'));
    // Registered at once, so that the button goes even when an expectation below fails and doesn't
    // keep the focus for later tests.
    onTestFinished(() => control.remove());
    control.focus();
    service.nextQuestion();
    await fixture.whenStable();
    expect(document.activeElement).toBe(control);
    service.submitQuestion(choose.id, ['Two']);
    await fixture.whenStable();
    expect(announce.mock.calls).toEqual([['Quiz: How many?']]);
  });

  // The open summary must survive the change of screen, and the new one must not bring back the
  // tools of a question that is long over.
  it('keeps the results as they are when it moves to another place', async () => {
    await begin([{ ...pick, chapterId: 'c1' }]);
    await click('heart');
    await press('Submit');
    await press('See Results');
    await press('Show Summary');
    fixture.destroy();
    fixture = TestBed.createComponent(ViewQuizComponent);
    await fixture.whenStable();
    expect(text()).toContain('Hide Summary');
    expect(store.selectSnapshot(getUI).tools.status).toBe('hide');
  });

  it('tells each step of a run, and begins anew on the same screen', async () => {
    await begin([choose]);
    // As in a sandboxed frame, no form is submitted.
    const block = (event: Event) => (event.preventDefault(), event.stopPropagation());
    // In the capture phase the event is stopped before any handler inside the page gets it, so the
    // steps below have to work without a submit event.
    page().addEventListener('submit', block, true);
    await press('Four');
    await press('Submit');
    await press('See Results');
    expect(text()).toContain('You answered 1 of 1 questions correctly.');
    await press('Take Again');
    // The same question is asked again, so an input that was merely reused would still be checked.
    expect(page().querySelector(':checked')).toBeNull();
    fixture.destroy();
    // The exit is told some time after the screen has gone, hence the wait. Taking the quiz again
    // tells of the question once more, but not of another entry.
    await vi.waitFor(() => expect(events.at(-1)).toBe('exited'));
    expect(events).toEqual([
      'questionLoaded multiple-choice',
      'entered',
      'answerSelected Four',
      'answerSubmitted Four',
      'completed',
      'questionLoaded multiple-choice',
      'exited',
    ]);
  });

  // Each row gives settings, lock and the last words on the screen; an empty text stands for "Take
  // Again" alone. The third row stays at the explanation, as a locked quiz without results has
  // nowhere to go on to.
  it.each<[QuizSettings, boolean, string]>([
    [{ showExplanation: false }, true, ''],
    [{ showExplanation: false, showSummary: false }, true, 'Answers submitted'],
    [{ showExplanation: true, showSummary: false }, true, 'Two Correct: Four'],
    [{ showExplanation: false, showSummary: false }, false, 'Take Again Back to View'],
  ])('with %j, locked: %s, ends with “%s”', async (settings, locked, end) => {
    await begin([read, choose], settings, locked);
    await press('Next Question');
    await press('Four');
    await press('Submit');
    expect(text().endsWith(end || 'Take Again')).toBe(true);
    // Without an explanation, submitting the last answer ends the quiz at once. With one, the end
    // would need another step.
    expect(events.includes('completed')).toBe(settings.showExplanation === false);
    expect(!!page().querySelector('[aria-label="Exit Quiz"]')).toBe(!locked);
  });

  // The button after the last answer is called "Finish Quiz" in place of "See Results", and what
  // follows holds nothing but the title and two buttons.
  it('promises no results where it shows none', async () => {
    await begin([choose], { showSummary: false });
    await press('Four');
    await press('Submit');
    expect(text()).not.toContain('Results');
    await press('Finish Quiz');
    expect(text()).toBe('Quiz Take Again Back to View');
    expect(events.at(-1)).toBe('completed');
  });

  // The last page is a text, there are no results and the quiz is locked. Going on must take away
  // the button but leave the text, or the screen would be empty.
  it('leaves the last text in sight where no results follow', async () => {
    const prompt = { type: ContentBlockType.Markdown as const, markdown: 'Rest now' };
    const last = { ...read, questionPrompt: [prompt] };
    await begin([last], { showExplanation: true, showSummary: false }, true);
    await press('Next Question');
    expect(text()).toBe('Quiz Rest now');
  });

  // A text to read isn't a question: it shows no progress and isn't part of the total, so the
  // first real one is 1 of 2. The heart is wrong and Four is right, which makes 1 of 2 correct.
  it('counts only what it asks, and shows the results with nothing left on the model', async () => {
    await begin([read, { ...pick, chapterId: 'c1' }, choose], { showProgress: true });
    expect(text()).not.toContain('Question 1');
    await press('Next Question');
    expect(text()).toContain('Question 1 of 2');
    await click('heart');
    await press('Submit');
    await press('Next Question');
    await press('Four');
    await press('Submit');
    // Something is clicked on the model after the last answer, to see that the results clear it.
    await click('heart');
    await press('See Results');
    expect(text()).toContain('You answered 1 of 2 questions correctly.');
    expect(store.selectSnapshot(getCheckedNodeIds)).toEqual([]);
    await press('Show Summary');
    const rows = [...page().querySelectorAll<HTMLElement>('app-view-quiz-answer')];
    // The row of the text has no number and parses to NaN, which toEqual treats as equal to NaN.
    expect(rows.map((row) => parseInt(row.innerText))).toEqual([NaN, 1, 2]);
  });

  it('marks an answer where it was chosen, and begins the next question at its top', async () => {
    await begin([choose, name]);
    await press('Four');
    const panel = page();
    // The screen has no drawer around it here, so it is made a scroll box itself, low enough to
    // have something to scroll.
    Object.assign(panel.style, { display: 'block', overflow: 'auto', height: '100px' });
    panel.scrollTop = 40;
    await press('Submit');
    expect(panel.scrollTop).toBe(40);
    await press('Next Question');
    expect(panel.scrollTop).toBe(0);
  });

  // The toggle helper gives back how far the panel has scrolled by a press. Opening must not
  // scroll at all, while closing takes away what stood above the button and has to bring that back
  // to the top.
  it('opens the summary where its button was, and closes it without losing that', async () => {
    await begin([choose]);
    await press('Four');
    await press('Submit');
    await press('See Results');
    const panel = page();
    Object.assign(panel.style, { display: 'block', overflow: 'auto', height: '60px' });
    const button = panel.querySelector<HTMLElement>('[aria-expanded]')!;
    const toggle = async (label: string) => {
      button.focus();
      // The focus may scroll by itself; a frame later that is done and doesn't count as the effect
      // of the press.
      await new Promise(requestAnimationFrame);
      const { scrollTop } = panel;
      await press(label);
      await new Promise(requestAnimationFrame);
      return panel.scrollTop - scrollTop;
    };
    expect(await toggle('Show Summary')).toBe(0);
    await toggle('Hide Summary');
    const { top } = panel.getBoundingClientRect();
    // A little room above the button is allowed, up to 20 px.
    expect(Math.abs(button.getBoundingClientRect().top - top)).toBeLessThan(20);
  });

  it('shows what was right also where only the explanation has room', async () => {
    // Some 1200 characters, far more than the 60 px of the panel can show. The mark on the first
    // option must win over the explanation.
    const markdown = 'Two atria and two ventricles. '.repeat(40);
    await begin([{ ...choose, explanation: [{ type: ContentBlockType.Markdown, markdown }] }]);
    await press('Two');
    const panel = page();
    Object.assign(panel.style, { display: 'block', overflow: 'auto', height: '60px' });
    panel.scrollTop = panel.scrollHeight;
    await press('Submit');
    const mark = panel.querySelector('app-view-quiz-answer-option')!.getBoundingClientRect();
    // A precision of -1 allows a difference of less than 5 px.
    expect(mark.top).toBeCloseTo(panel.getBoundingClientRect().top, -1);
  });

  // With 260 px there is room for both, so the panel must scroll as far as the explanation needs,
  // but not so far that the first option leaves at the top.
  it('shows why an answer is right where that lies below the others', async () => {
    await begin([
      { ...choose, explanation: [{ type: ContentBlockType.Markdown, markdown: 'Two and two.' }] },
    ]);
    await press('Two');
    const panel = page();
    Object.assign(panel.style, { display: 'block', overflow: 'auto', height: '260px' });
    await press('Submit');
    const read = (selector: string) => panel.querySelector(selector)!.getBoundingClientRect();
    const onwards = read('.view-quiz__onwards').top;
    // The row of buttons may cover the lower end of the panel, so the explanation is measured
    // against its top edge, with 16 px to spare.
    expect(read('.view-quiz-answer__explanation').bottom).toBeLessThanOrEqual(onwards + 16);
    const { top } = panel.getBoundingClientRect();
    expect(read('app-view-quiz-answer-option').top).toBeGreaterThanOrEqual(top - 1);
  });

  // At 312 px, the button for the own choice and that for the correct one must still share a row:
  // both tops are equal, and the second one ends at the edge of the page.
  it('leaves room for why a choice on the model is wrong, also on a narrow phone', async () => {
    await begin([pick]);
    await click('heart');
    page().style.width = '312px';
    await press('Submit');
    const buttons = [...page().querySelectorAll('app-view-quiz-select-anatomy-answer button')];
    const [mine, correct] = buttons.map((button) => button.getBoundingClientRect());
    expect([correct.top, correct.right]).toEqual([mine.top, page().getBoundingClientRect().right]);
  });

  it('takes a double click for one step', async () => {
    await begin([choose, name, pick]);
    await press('Four');
    // The button is looked up once and clicked twice before anything is rendered. The second click
    // would otherwise count for the next step, and an explanation would be skipped unseen.
    const doubleClick = async () => {
      const button = page().querySelector<HTMLElement>('.view-quiz__onwards button')!;
      button.click();
      button.click();
      await fixture.whenStable();
    };
    events = [];
    await doubleClick();
    await doubleClick();
    expect(events).toEqual(['answerSubmitted Four', `questionLoaded ${name.id}`]);
  });

  // The page jumps to the second question first and to the first one after that. Each time the
  // next one is the third: after the second it simply follows, and after the first the second is
  // answered already.
  it('comes back to the questions that a page has passed over, and to no other', async () => {
    const first = { ...choose, id: 'first' };
    await begin([first, choose, pick]);
    for (const { id } of [choose, first]) {
      store.dispatch(new QuizActions.SetActiveQuestion(id));
      await fixture.whenStable();
      await press('Four');
      await press('Submit');
      await press('Next Question');
      expect(events.at(-1)).toBe(`questionLoaded ${pick.id}`);
    }
    await click('aorta');
    await press('Submit');
    // Nothing is left open now, so the button offers the results and no further question.
    await press('See Results');
    expect(events.at(-1)).toBe('completed');
  });

  it('comes to its end where a page goes on from question to question', async () => {
    await begin([read, choose, name]);
    const next = () => {
      service.nextQuestion();
      return fixture.whenStable();
    };
    await next();
    await next(); // Whoever goes on without an answer is asked again at the end, until there is one.
    await chooseName(0, 'a');
    await chooseName(1, 'b');
    await press('Submit');
    // Only the choice is still open. Going on twice doesn't end the quiz but stays with it until
    // it is answered.
    await next();
    await next();
    events = [];
    await press('Four');
    await press('Submit');
    await next();
    expect(events).toEqual(['answerSelected Four', 'answerSubmitted Four', 'completed']);
  });

  // Two ways back are tried after an answer was submitted: a step back where there is no earlier
  // question, and a jump to the question itself. Both must offer it empty again.
  it('asks anew where a page leads back to an answer', async () => {
    await begin([{ ...pick, chapterId: 'c1' }, name]);
    await click('heart');
    await press('Submit');
    service.ask(new QuizActions.PreviousQuestion()); // There is none before it.
    await fixture.whenStable();
    expect(page().querySelector('[type=submit][disabled]')).not.toBeNull();
    await click('aorta');
    await press('Submit');
    expect(events.slice(-2)).toEqual(['answerSelected aorta', 'answerSubmitted aorta']);
    await press('Next Question');
    await chooseName(0, 'a');
    await chooseName(1, 'b');
    await press('Submit');
    service.ask(new QuizActions.SetActiveQuestion(name.id));
    await fixture.whenStable();
    await chooseName(1, 'a');
    // The former answer was a and b. With only the second spot chosen anew, the first is empty, so
    // nothing of the old one is left.
    expect(store.selectSnapshot(getActiveSubmission)?.answer).toEqual(['', 'a']);
  });

  // Submitting, going on and coming back all happen while no screen exists. The new one sees only
  // the outcome, and must not take the old answer for a current one.
  it('asks anew on a screen that only comes once a page has submitted and led back', async () => {
    await begin([choose, read]);
    fixture.destroy();
    service.submitQuestion(choose.id, ['Four']);
    service.nextQuestion();
    service.ask(new QuizActions.PreviousQuestion());
    fixture = TestBed.createComponent(ViewQuizComponent);
    await fixture.whenStable();
    expect(page().querySelector('[type=submit][disabled]')).not.toBeNull();
  });

  // The page submits and leads on before the screen can render in between. Marking the answer on
  // the model must not be told as if people had chosen it, whether they are led to another
  // question or to the same one.
  it.each([true, false])(
    'tells nothing more of a submitted answer until it is asked anew, explained: %s',
    async (showExplanation) => {
      await begin([{ ...pick, chapterId: 'c1' }, name], { showExplanation });
      const leadTo = (id: string) => service.ask(new QuizActions.SetActiveQuestion(id));
      for (const next of [name, pick]) {
        await click('aorta');
        events = [];
        service.submitQuestion(pick.id, ['aorta']);
        leadTo(next.id);
        await fixture.whenStable();
        expect(events.filter((event) => !event.startsWith('questionLoaded'))).toEqual([
          'answerSubmitted aorta',
        ]);
        leadTo(pick.id);
        await fixture.whenStable();
      }
      await click('aorta');
      expect(events.at(-1)).toBe('answerSelected aorta');
    },
  );

  // The page submits an answer with a single entry, once for the question itself and once for
  // another. Asked afterwards, the question must still show both of its spots, and no choice may
  // be told.
  it.each([
    [pick.id, ['aorta']],
    [name.id, ['a']],
  ])('offers every spot after a page has submitted %s', async (questionId, answer) => {
    await begin([name, { ...pick, chapterId: 'c1' }]);
    events = [];
    store.dispatch(new QuizActions.SetActiveQuestion(questionId));
    service.submitQuestion(questionId, answer);
    service.ask(new QuizActions.SetActiveQuestion(name.id));
    await fixture.whenStable();
    expect(page().querySelectorAll('select')).toHaveLength(2);
    expect(events.filter((event) => event.startsWith('answerSelected'))).toEqual([]);
  });

  // People had the heart checked when the page submitted the aorta. The model has to follow the
  // page, and doing so must not be told as a choice of theirs.
  it('shows on the model what a page has submitted, in place of what was chosen there', async () => {
    await begin([{ ...pick, chapterId: 'c1' }]);
    await click('heart');
    events = [];
    service.submitQuestion(pick.id, ['aorta']);
    await fixture.whenStable();
    expect(store.selectSnapshot(getCheckedNodeIds)).toEqual(['aorta']);
    expect(events).toEqual(['answerSubmitted aorta']);
  });

  // Three calls that all end at the question already asked and not yet submitted. None may empty
  // the answer or hide the tools; only a submitted one is asked anew.
  it('leaves alone what is answered of a question that a page leads to already', async () => {
    await begin([{ ...pick, chapterId: 'c1' }]);
    await click('aorta');
    service.ask(new QuizActions.SetActiveQuestion(pick.id));
    service.ask(new QuizActions.PreviousQuestion());
    service.nextQuestion();
    expect(store.selectSnapshot(getActiveSubmission)?.answer).toEqual(['aorta']);
    expect(store.selectSnapshot(getUI).tools.status).toBe('show');
  });

  it('takes what is checked on the model for the answer, in the chapter of the question', async () => {
    // Checked before the quiz and in the other chapter, so it must not count as an answer.
    store.dispatch(new NodeActions.UpdateNodesChecked(true, ['heart']));
    await begin([pick]);
    expect(store.selectSnapshot(getSelectedChapterId)).toBe('c2');
    const isSubmitOff = () => !!page().querySelector('[type=submit][disabled]');
    expect(isSubmitOff()).toBe(true);
    // The first click checks the heart, which allows submitting; the second unchecks it, and the
    // button is off again.
    for (const isEmpty of [false, true]) {
      await click('heart');
      expect(isSubmitOff()).toBe(isEmpty);
    }
    // The second click on the heart takes it out, which leaves the aorta and the vein.
    for (const objectId of ['heart', 'aorta', 'vein', 'heart']) await click(objectId);
    expect(store.selectSnapshot(getCheckedNodeIds)).toEqual(['aorta', 'vein']);
    await click('aorta', true); // is the page's
    await click(null);
    await press('Submit');
    expect(text()).toContain('Correct! You selected:');
    // Leaves what a screen reader gets to hear, where the verdict is worded a little differently
    // from what is seen.
    page()
      .querySelectorAll('[aria-hidden="true"]')
      .forEach((unheard) => unheard.remove());
    expect(text()).toContain('Correct: You selected:');
    // After submitting, the model is no longer an input: a click must not change what is marked.
    await click('heart');
    expect(store.selectSnapshot(getCheckedNodeIds)).toEqual(['aorta', 'vein']);
  });

  // In both chapters, people hide the aorta and select the vein, while the page hides the heart
  // and makes the aorta glassy. The quiz must show neither, and give back both kinds of change
  // afterwards.
  it('asks about whole chapters, and then brings back what people and the page around it had made of them', async () => {
    store.select(getSelectedChapterId).subscribe((id) => {
      store.dispatch(new NodeActions.SetActiveChapter(id!));
    });
    for (const chapterId of ['c1', 'c2']) {
      store.dispatch(new ChapterActions.SelectChapterById(chapterId));
      store.dispatch(new NodeActions.UpdateNodesShown(false, ['aorta']));
      store.dispatch(new NodeActions.UpdateNodeSelected('vein', true));
      // The page around it.
      store.dispatch(new NodeActions.UpdateNodesShown(false, ['heart'], null, false));
      store.dispatch(new NodeActions.UpdateNodesPaint({ opacity: 25 }, ['aorta'], null, false));
    }
    const scene = () => {
      const { aorta, vein, heart } = store.selectSnapshot(getNodes);
      const isGlass = aorta.paint.opacity === 25;
      return { shown: [aorta.shown, heart.shown], isGlass, isMarked: vein.checked };
    };
    // What a question needs: everything shown, in full paint and with nothing marked.
    const whole = { shown: [true, true], isGlass: false, isMarked: false };
    await begin([read, pick]);
    expect(store.selectSnapshot(getSelectedChapterId)).toBe('c1');
    await vi.waitFor(() => expect(scene()).toEqual(whole));
    await press('Next Question');
    expect(store.selectSnapshot(getSelectedChapterId)).toBe('c2');
    await vi.waitFor(() => expect(scene()).toEqual(whole));
    service.exitQuiz();
    for (const chapterId of ['c2', 'c1']) {
      store.dispatch(new ChapterActions.SelectChapterById(chapterId));
      // The hidden parts and the glass are back in each chapter, but the selection isn't: it
      // counts as let go.
      expect(scene()).toEqual({ shown: [false, false], isGlass: true, isMarked: false });
    }
  });

  // The camera is listened to only after the question has taken its view. The highlight sends no
  // SetCamera, so the one that must come belongs to the results.
  it('goes back from the close view of an answer to that of the question for the results', async () => {
    await begin([{ ...pick, data: { correctAnswer: ['aorta'] }, sceneConfig }]);
    await click('heart');
    await press('Submit');
    const onMoved = vi.fn();
    TestBed.inject(Actions).pipe(ofActionDispatched(SetCamera)).subscribe(onMoved);
    await press('Highlight Correct Answer');
    expect(onMoved).not.toHaveBeenCalled();
    await press('See Results');
    expect(onMoved.mock.calls).toEqual([[expect.objectContaining({ camera: location })]]);
  });

  it('highlights an answer in x-ray mode, too, where only the selection keeps its colours', async () => {
    await begin([{ ...pick, data: { correctAnswer: ['aorta'] } }]);
    await click('heart');
    await press('Submit');
    store.dispatch(new EngineActions.SetXrayMode(true));
    await press('Highlight Correct Answer');
    expect(store.selectSnapshot(getCheckedNodeIds)).toEqual(['aorta']);
  });

  // The highlight has marked and repainted the first chapter, and the page then switches to the
  // second behind the quiz's back. Asking again must both lead back and clean up there.
  it('asks each question on a whole model, whatever a page has led to meanwhile', async () => {
    await begin([{ ...pick, chapterId: 'c1' }, choose]);
    await click('heart');
    await press('Submit');
    await press('Highlight Correct Answer');
    // True if any node in the first chapter is checked or painted with another opacity than the
    // original.
    const isChanged = () =>
      Object.values(store.selectSnapshot(getAllNodeState)!['c1']).some(
        ({ paint, checked }) => checked || paint.opacity !== OriginalRecipe.opacity,
      );
    expect(isChanged()).toBe(true);
    store.dispatch(new ChapterActions.SelectChapterById('c2'));
    service.ask(new QuizActions.SetActiveQuestion(pick.id));
    expect([isChanged(), store.selectSnapshot(getSelectedChapterId)]).toEqual([false, 'c1']);
  });

  it('brings back what people had hidden before, and nothing of an answer', async () => {
    store.dispatch(new NodeActions.UpdateNodesShown(false, ['heart']));
    await begin([{ ...pick, chapterId: 'c1' }, choose]);
    await click('heart');
    await press('Submit');
    await press('Highlight Correct Answer');
    await press('Next Question');
    service.exitQuiz();
    // The one step to undo is the hiding from before the quiz. Restoring must leave it in place
    // and must not leave steps of the quiz to redo.
    expect([canUndo, canRedo].map((can) => store.selectSnapshot(can))).toEqual([true, false]);
    const { heart, vein } = store.selectSnapshot(getNodes);
    expect([heart.shown, vein.paint.opacity, heart.paint.opacity]).toEqual([
      false,
      OriginalRecipe.opacity,
      OriginalRecipe.opacity,
    ]);
  });

  // The prompt is missing altogether, not just empty, and the answer has to go through all the
  // same.
  it('takes the answer to a question without words', async () => {
    await begin([{ ...choose, questionPrompt: undefined }]);
    await press('Four');
    await press('Submit');
    expect(events.at(-1)).toBe('answerSubmitted Four');
  });

  // Where several may be checked, a second click on the aorta would take it out. Here it stays,
  // and the heart gave way to it.
  it('checks one object after the other where one is asked for', async () => {
    await begin([{ ...pick, data: { ...pick.data, selectType: 'any' } }]);
    for (const objectId of ['heart', 'aorta', 'aorta']) await click(objectId);
    expect(store.selectSnapshot(getCheckedNodeIds)).toEqual(['aorta']);
  });

  // Each row answers the former question right after the next was asked, before the screen has
  // changed. The list has the same options as the next question, so a choice that leaked through
  // would show up as checked.
  it.each<[string, QuizQuestion, () => void]>([
    ['a text', read, () => {}],
    ['the model', pick, () => store.dispatch(new NodeActions.UpdateNodesChecked(true, ['aorta']))],
    [
      'a list',
      { ...structuredClone(choose), id: 'other' },
      () => page().querySelector('input')!.click(),
    ],
  ])('takes no answer to %s for one to what a page asks next', async (_, before, answer) => {
    await begin([{ ...before, chapterId: 'c1' }, choose]);
    service.ask(new QuizActions.SetActiveQuestion(choose.id));
    answer();
    await new Promise((resolve) => setTimeout(resolve));
    await fixture.whenStable();
    expect(page().querySelector(':checked')).toBeNull();
    expect(page().querySelector('[type=submit][disabled]')).not.toBeNull();
  });

  // Starts with b at the first spot, as if set on the model. Choosing b for the second must empty
  // the first.
  it('gives each name to one spot, whether it was chosen here or on the model', async () => {
    await begin([name]);
    const answer = () => store.selectSnapshot(getActiveSubmission)?.answer;
    const pins = { questionId: name.id, answer: ['b', ''] };
    store.dispatch(new QuizActions.SetActiveSubmission(pins));
    await chooseName(1, 'b');
    expect(answer()).toEqual(['', 'b']);
    // The choice itself is told first, with b at both spots for a moment, and then the answer with
    // the first one cleared.
    expect(events.slice(-2)).toEqual(['answerSelected b,b', 'answerSelected ,b']);
    expect(page().querySelector('[type=submit][disabled]')).not.toBeNull();
    // Comes from the model again, and fills both spots, so it can be submitted without touching
    // the selects.
    store.dispatch(new QuizActions.SetActiveSubmission({ ...pins, answer: ['a', 'b'] }));
    await fixture.whenStable();
    await press('Submit');
    expect(events.at(-1)).toBe('answerSubmitted a,b');
  });

  // Arrow keys fire a change for each name they pass. Passing a at the second spot takes it from
  // the first, and moving on to b has to give it back.
  it('leaves a name to its spot when the keys only pass it at another', async () => {
    await begin([name]);
    const announce = vi.spyOn(TestBed.inject(LiveAnnouncer), 'announce');
    const heard = () => announce.mock.calls.flat();
    await chooseName(0, 'a');
    await chooseName(1, 'a');
    // Polled, as the announcement comes later than the change.
    await expect.poll(heard).toEqual(['Option 1 is empty now']);
    await chooseName(1, 'b');
    expect(store.selectSnapshot(getActiveSubmission)?.answer).toEqual(['a', 'b']);
    await expect.poll(heard).toEqual(['Option 1 is empty now', 'Option 1 has its name again']);
  });

  it('leads back to the view of its question, and leaves the model as turned on another screen', async () => {
    const flights: unknown[] = [];
    const actions = TestBed.inject(Actions).pipe(ofActionDispatched(SetCamera));
    actions.subscribe(({ camera }) => flights.push(camera));
    await begin([{ ...choose, sceneConfig }]);
    await vi.waitFor(() => expect(flights).toEqual([location]));
    TestBed.inject(ViewService).resetCamera();
    expect(flights).toEqual([location, location]);

    // Moves the quiz to a new screen, after visiting the given chapters in between, and gives back
    // the last flight of the camera. Undefined means that the model stayed as people had turned
    // it.
    const showElsewhere = async (chapterIds: string[]) => {
      fixture.destroy();
      for (const id of chapterIds) store.dispatch(new ChapterActions.SelectChapterById(id));
      flights.length = 0;
      fixture = TestBed.createComponent(ViewQuizComponent);
      await fixture.whenStable();
      await new Promise((resolve) => setTimeout(resolve));
      return flights.at(-1);
    };
    expect(await showElsewhere([])).toBeUndefined();
    // Another chapter has turned it, and so has its own one.
    expect(await showElsewhere(['c2'])).toEqual(location);
    // Back in the chapter of the question, yet the model was turned on the way, so the view is
    // taken again.
    expect(await showElsewhere(['c2', 'c1'])).toEqual(location);
    expect(await showElsewhere([])).toBeUndefined();

    store.dispatch(new QuizActions.SetQuestions([choose, { ...pick, sceneConfig }]));
    flights.length = 0;
    // On and back at once: the flight to the second question must not start when that has been
    // left already.
    service.nextQuestion();
    service.ask(new QuizActions.PreviousQuestion());
    await new Promise((resolve) => setTimeout(resolve));
    expect(flights).not.toContainEqual(location); // It belongs to the question that was passed by.
  });

  it('gives chapters their backgrounds back, and the model its tool', async () => {
    const colored = (id: string, red: number, chapterId = 'c1') => ({
      ...read,
      id,
      chapterId,
      sceneConfig: { background: background(red) },
    });
    // The first chapter is coloured twice, so what is restored must be its own red of 1 and not
    // the 2 of the question before. The second had no background and must have none again.
    await begin([colored('1', 2), colored('2', 3), colored('3', 4, 'c2')]);
    await press('Next Question');
    await press('Next Question');
    expect([red('c1'), red('c2'), store.selectSnapshot(getActiveTool)]).toEqual([3, 4, 'Quiz']);
    service.exitQuiz();
    fixture.destroy();
    expect([red('c1'), red('c2'), store.selectSnapshot(getActiveTool)]).toEqual([
      1,
      undefined,
      'Select',
    ]);
  });

  // No screen is created here, so giving the tool back can't depend on one being destroyed.
  it.each<[string, () => void]>([
    ['is left', () => service.exitQuiz()],
    ['is reset', () => service.resetQuiz()],
    ['makes room for another story', () => store.dispatch(new QuizActions.ResetQuizState())],
  ])('lets people select again when it %s without having had a screen', (_, end) => {
    store.dispatch(new QuizActions.SetQuestions([read]));
    service.startQuiz();
    expect(store.selectSnapshot(getActiveTool)).toBe('Quiz');
    end();
    expect(store.selectSnapshot(getActiveTool)).toBe('Select');
  });

  it('leads back to the chapter where people were, also when it was taken again', async () => {
    const chapterId = () => store.selectSnapshot(getSelectedChapterId);
    store.dispatch(new ChapterActions.SelectChapterById('c2'));
    await begin([read]);
    await press('Next Question');
    // The second run starts from the first chapter. Remembering that as the place to return to
    // would lose the real one, c2.
    await press('Take Again');
    expect(chapterId()).toBe('c1');
    service.exitQuiz();
    expect(chapterId()).toBe('c2');

    // A quiz that was left half way has no say in the next one.
    service.startQuiz();
    await fixture.whenStable();
    expect(chapterId()).toBe('c1');
    // A reset forgets where people were. The next run starts in c1 and ends there, and not in c2.
    service.resetQuiz();
    service.startQuiz();
    service.exitQuiz();
    expect(chapterId()).toBe('c1');
  });

  // Leaving costs something only if answers were given and the results weren't seen. After a text
  // alone, and from the results, the quiz ends at once; in between it asks first.
  it('asks who leaves it with answers and without results, until a page ends it', async () => {
    const isActive = () => store.selectSnapshot(getQuizModeActive);
    const question = () => document.querySelector('[role=alertdialog]');
    const leave = () => page().querySelector<HTMLElement>('[aria-label="Exit Quiz"]')!.click();
    await begin([read, choose, pick]);
    await press('Next Question');
    leave();
    expect(isActive()).toBe(false);

    service.startQuiz();
    await fixture.whenStable();
    await press('Next Question');
    await press('Four');
    await press('Submit');
    service.submitQuestion(pick.id, ['heart']);
    leave();
    await vi.waitFor(() => expect(question()).not.toBeNull());
    expect(isActive()).toBe(true);
    // The page ends the quiz while the question is still open, which must take the dialog away
    // with it.
    service.exitQuiz();
    await vi.waitFor(() => expect(question()).toBeNull());

    service.startQuiz();
    service.submitQuestion(choose.id, ['Four']);
    service.viewSummary();
    await fixture.whenStable();
    leave();
    expect(isActive()).toBe(false);
  });

  // Starts again while an explanation is on the screen. The old submission has to be gone, and the
  // text that comes first tells its own selection, written as "-".
  it('begins anew for the next one, also from an explanation', async () => {
    await begin([read, choose]);
    await press('Next Question');
    await press('Four');
    await press('Submit');
    events = [];
    service.startQuiz();
    await vi.waitFor(() => expect(events).toHaveLength(2));
    expect(events).toEqual([`questionLoaded ${read.id}`, 'answerSelected -']);
    expect(store.selectSnapshot(getAllSubmissions)).toEqual([]);
  });

  // Both starts must fly, although the chapter and the question are the same the second time and
  // nothing in them has changed.
  it('begins with the view of the chapter, however the model was turned before', async () => {
    const point = { x: 0, y: 0, z: 0 };
    const location = { eye: { ...point, z: 9 }, look: point, up: { ...point, y: 1 } };
    store.dispatch(new ChapterActions.SetChapters([{ id: 'c1', camera: { location } }] as never));
    const flights: unknown[] = [];
    const actions = TestBed.inject(Actions).pipe(ofActionDispatched(SetCamera));
    actions.subscribe(({ camera }) => flights.push(camera));
    await begin([choose]);
    service.startQuiz();
    expect(flights).toEqual([location, location]);
  });

  // The active question doesn't change between the two starts, so showing the tools can't rely on
  // that.
  it('offers its tools to each one who takes the same question', async () => {
    await begin([pick]);
    service.startQuiz();
    await fixture.whenStable();
    expect(store.selectSnapshot(getUI).tools.status).toBe('show');
  });

  it('takes the name of what was clicked along when it ends', async () => {
    await begin([read]);
    store.dispatch(new LabelActions.SetContextLabel({ id: 'aorta' } as StoryLabel));
    service.exitQuiz();
    expect(store.selectSnapshot(getContextLabel)).toBeNull();
  });

  // The new story is set before the quiz is told to reset. The red of 1 kept for the old c1 must
  // then be dropped, or it would overwrite the 5 of the new one.
  it('leaves the chapters of the next story alone, which may have the same ids', async () => {
    const colored = { ...read, sceneConfig: { background: background(2) } };
    await begin([colored, { ...colored, id: '2', chapterId: 'c2' }]);
    await press('Next Question');
    const chapters = [{ id: 'c1', background: background(5) }];
    store.dispatch(new ChapterActions.SetChapters(chapters as never));
    store.dispatch(new QuizActions.ResetQuizState());
    fixture.destroy();
    expect(red('c1')).toBe(5);
  });

  it('goes on elsewhere while its former place still moves out', async () => {
    await begin([{ ...choose, sceneConfig: { background: background(2) } }]);
    const viewService = TestBed.inject(ViewService);
    viewService.toggleToolbar(UIElement.Tools);
    viewService.selectTool(EngineTool.Hide);
    // For a while both screens exist, as when one slides out while the other is there. The end of
    // the former must not clean up after a quiz that goes on: background, tools and chosen tool
    // stay.
    const former = fixture;
    fixture = TestBed.createComponent(ViewQuizComponent);
    await fixture.whenStable();
    former.destroy();
    expect(red('c1')).toBe(2);
    expect(store.selectSnapshot(getUI).tools.status).toBe('show');
    expect(store.selectSnapshot(getActiveTool)).toBe('Hide');
    // The second screen tells of its question again, but there is no second entry and no exit.
    expect(events.map((event) => event.split(' ')[0])).toEqual([
      'questionLoaded',
      'entered',
      'questionLoaded',
    ]);
    service.exitQuiz();
    fixture.destroy();
    expect(red('c1')).toBe(1);
    expect(store.selectSnapshot(getActiveTool)).toBe('Select');
  });

  it.each<[QuizQuestion, () => Promise<void>, string[]]>([
    [choose, () => press('Four'), ['Four']],
    [{ ...pick, chapterId: 'c1' }, () => click('aorta'), ['aorta']],
    [name, () => chooseName(0, 'b').then(() => chooseName(1, 'a')), ['b', 'a']],
  ])('keeps the answer to $type that was begun elsewhere', async (question, answer, submitted) => {
    await begin([question]);
    await answer();
    fixture.destroy();
    // Clears the marks on the model, so the new screen has to restore them from the stored answer.
    // Only a question about the model puts marks there.
    store.dispatch(new NodeActions.UpdateNodesChecked(false));
    events = [];
    fixture = TestBed.createComponent(ViewQuizComponent);
    await fixture.whenStable();
    expect(store.selectSnapshot(getCheckedNodeIds)).toEqual(
      question.type === pick.type ? submitted : [],
    );
    await press('Submit');
    expect(events).toEqual([`questionLoaded ${question.id}`, `answerSubmitted ${submitted}`]);
  });

  it('explains an answer and shows the results also after it was out of sight', async () => {
    await begin([choose]);
    await press('Four');
    // Changes the screen after each step, first at the explanation and then at the results, so
    // both must come from what is stored.
    for (const step of ['Submit', 'See Results']) {
      await press(step);
      fixture.destroy();
      fixture = TestBed.createComponent(ViewQuizComponent);
      await fixture.whenStable();
    }
    expect(text()).toContain('You answered 1 of 1 questions correctly.');
  });

  it('hands the results over as a sharp picture, stays where it was, and goes on when that fails', async () => {
    await begin([choose], { showExplanation: false });
    await press('Four');
    await press('Submit');
    store.dispatch(new QuizActions.SetQuizSettings({ showSummary: true }));
    await fixture.whenStable();
    // Resolves when the scrim is gone, which is the sign that a download is over, whether it went
    // well or not.
    const uncovered = () =>
      firstValueFrom(store.select(getScrim).pipe(filter(({ show }) => !show)));
    const clipboard = TestBed.inject(ClipboardService);
    // With a receiver the picture goes to the clipboard service as a data URL, which the test can
    // load, and no file is saved.
    vi.spyOn(clipboard, 'hasReceiver').mockReturnValue(true);
    const copy = vi.spyOn(clipboard, 'copyToClipboard');
    vi.stubGlobal('devicePixelRatio', 2);
    await press('Show Summary');
    const panel = page();
    Object.assign(panel.style, { display: 'block', overflow: 'auto', height: '230px' });
    panel.scrollTop = panel.scrollHeight;
    const { scrollTop } = panel;
    const download = panel.querySelector<HTMLElement>('.review__actions > :nth-child(2)')!;
    download.focus({ preventScroll: true });
    await press('Download Results');
    // The press comes back while the picture is still being made, so the cover must be up at this
    // point.
    expect(store.selectSnapshot(getScrim).show).toBe(true);
    await uncovered();
    const picture = new Image();
    picture.src = copy.mock.calls[0][0];
    await picture.decode();
    // The summary is laid out 595 px wide for its picture and drawn at the ratio of 2, which gives
    // 1190 pixels.
    expect(picture.width).toBe(2 * 595);
    await fixture.whenStable();
    expect(document.activeElement).toBe(download);
    expect(panel.scrollTop).toBe(scrollTop);

    await press('Hide Summary');
    vi.spyOn(console, 'error').mockReturnValue();
    // Fails at the very last step, after the summary was opened for the picture. It was closed
    // before, so it has to be closed again.
    copy.mockImplementation(() => {
      throw new Error('Too large');
    });
    await press('Download Results');
    await uncovered();
    await fixture.whenStable();
    expect(text()).toContain('Show Summary');
    expect(page().querySelector('app-view-quiz-answer')).toBeNull();

    await press('Download Results');
    // The screen goes while the picture is being made, and the scrim must still be lifted.
    fixture.destroy();
    await uncovered();
  });
});
