/*
 * Renders the spots of a running quiz's active question from hand-made store slices, with the
 * engine's marker replaced by a plain object. The tests look at the resulting page: whether names
 * are offered, whether the pin is marked and whether it is in sight. What influences the first
 * layout, such as the font size, has to be set before showQuestion is called.
 */
import { TestBed } from '@angular/core/testing';
import { EngineStateDefaults } from '../../../engine-bridge/engine/engine.model';
import { provideTestStore } from '../../../shell/testing/test-store';
import { ViewStateDefaults } from '../../../shell/view/view.model';
import { LabelsStateDefaults } from '../../../story/labels/labels.model';
import { QuestionType } from '../../../story/quiz/quiz-question';
import { QuizStateDefaults } from '../../../story/quiz/quiz.model';
import { QuizLabelsComponent } from './quiz-labels.component';

/**
 * The fields are laid over the label of the single option, so a test can change one property of it
 * and leave the rest.
 */
async function showQuestion(fields = {}): Promise<HTMLElement> {
  const marker = { id: 'a', canvasPos: [300, 300], viewPos: [0, 0, -5] };
  const create = vi.spyOn(Orvex.scene.markers, 'create').mockReturnValue(marker as never);
  onTestFinished(() => create.mockRestore());
  const options = [{ value: 'a', label: { id: 'a', title: 'Aorta', objectId: 'a', ...fields } }];
  const question = { id: 'q', type: QuestionType.LabelAnatomy, data: { options } };
  const slices = {
    engine: { ...EngineStateDefaults, enginePosition: { width: 720, height: 800 } },
    labels: LabelsStateDefaults,
    quiz: {
      ...QuizStateDefaults,
      questions: [question],
      activeQuestionId: 'q',
      quizModeActive: true,
    },
    view: ViewStateDefaults,
  };
  TestBed.configureTestingModule({ providers: [provideTestStore([], slices)] });
  const fixture = TestBed.createComponent(QuizLabelsComponent);
  await fixture.whenStable();
  return fixture.nativeElement;
}

// The canvas is 720 by 800 in both rows, so just the text scale differs. Names fold where 720 is
// less than the breakpoint times that scale: a breakpoint of 500 would give 500 and then 1000.
it.each([
  ['usual text', '16px', true],
  ['text twice as large', '32px', false],
])('offers names on the model where they leave it in sight: %s', async (_, fontSize, hasRoom) => {
  const { style } = document.documentElement;
  style.fontSize = fontSize;
  onTestFinished(() => void style.removeProperty('font-size'));
  const page = await showQuestion();
  expect(page.querySelector('.label__tag')!.checkVisibility()).toBe(hasRoom);
});

it('marks the pin for which somebody is choosing a name', async () => {
  const page = await showQuestion();
  const isMarked = () => !!page.querySelector('.label-pin--selected');
  const list = page.querySelector('select')!;
  for (const [event, marked] of [['focusin', true] as const, ['focusout', false] as const]) {
    // The component listens on an element around the list, and events made by hand do not bubble
    // unless told to.
    list.dispatchEvent(new FocusEvent(event, { bubbles: true }));
    await vi.waitFor(() => expect(isMarked()).toBe(marked));
  }
});

it('asks about a spot whose label was hidden, too', async () => {
  const page = await showQuestion({ shown: false });
  const pin = page.querySelector('.label__pin')!;
  // Without this option, checkVisibility ignores the CSS property visibility and would pass for a
  // pin hidden that way.
  expect(pin.checkVisibility({ visibilityProperty: true })).toBe(true);
});
