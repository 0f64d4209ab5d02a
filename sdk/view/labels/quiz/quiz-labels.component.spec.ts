import { TestBed } from '@angular/core/testing';
import { EngineStateDefaults } from '../../../engine-bridge/engine/engine.model';
import { provideTestStore } from '../../../shell/testing/test-store';
import { ViewStateDefaults } from '../../../shell/view/view.model';
import { LabelsStateDefaults } from '../../../story/labels/labels.model';
import { QuestionType } from '../../../story/quiz/quiz-question';
import { QuizStateDefaults } from '../../../story/quiz/quiz.model';
import { QuizLabelsComponent } from './quiz-labels.component';

it.each([
  ['usual text', '16px', true],
  ['text twice as large', '32px', false],
])('offers names on the model where they leave it in sight: %s', async (_, fontSize, hasRoom) => {
  const { style } = document.documentElement;
  style.fontSize = fontSize;
  onTestFinished(() => void style.removeProperty('font-size'));
  const marker = { id: 'a', canvasPos: [300, 300], viewPos: [0, 0, -5] };
  const create = vi.spyOn(Orvex.scene.markers, 'create').mockReturnValue(marker as never);
  onTestFinished(() => create.mockRestore());
  const options = [{ value: 'a', label: { id: 'a', title: 'Aorta', objectId: 'a' } }];
  const question = { id: 'q', type: QuestionType.LabelAnatomy, data: { options } };
  const slices = {
    engine: { ...EngineStateDefaults, enginePosition: { width: 720, height: 800 } },
    labels: LabelsStateDefaults,
    quiz: { ...QuizStateDefaults, questions: [question], activeQuestionId: 'q' },
    view: ViewStateDefaults,
  };
  TestBed.configureTestingModule({ providers: [provideTestStore([], slices)] });
  const fixture = TestBed.createComponent(QuizLabelsComponent);
  await fixture.whenStable();
  const tag: HTMLElement = fixture.nativeElement.querySelector('.label__tag');
  expect(tag.checkVisibility()).toBe(hasRoom);
});
