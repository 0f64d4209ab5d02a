/*
 * Checks both markdown exports against complete strings, down to the blanks at the ends of lines.
 * Small builders supply blocks, labels and questions that belong to chapter a.
 */
import { ContentBlock, ContentBlockType } from '../chapters/content-block';
import { ContentBlocksService } from '../chapters/content-blocks.service';
import { StoryChapter } from '../chapters/story-chapter';
import { StoryLabel } from '../labels/story-label';
import { QuestionType, QuizQuestion } from '../quiz/quiz-question';
import { exportQuizKey, exportWrittenContent } from './written-content';

/**
 * The block of images adds nothing to the expected texts, which shows that only markdown is
 * written.
 */
const text = (markdown: string): ContentBlock[] => [
  { type: ContentBlockType.Markdown, markdown },
  { type: ContentBlockType.Images, images: [] },
];
const label = (title: string, description?: string) =>
  Object.assign(new StoryLabel(title), { chapterId: 'a', description });
const question = (type: QuestionType, data?: QuizQuestion['data']): QuizQuestion => ({
  id: type,
  chapterId: 'a',
  type,
  questionPrompt: text('Which?'),
  data,
});

it('writes what a story says', () => {
  // The second chapter has neither info nor legend, which brings out both placeholders and leaves
  // out the headings of empty sections.
  const chapters = [
    new StoryChapter({
      id: 'a',
      info: { displayName: 'One', description: 'First' },
      legend: [{ label: 'Blood', colors: [1, 0, 0.2] }],
    }),
    new StoryChapter({ id: 'b' }),
  ];
  const labels = [label('Aorta', 'Large'), label('Vein')];
  // The colour parts run from 0 to 1: 0.2 × 255 is 51, or 33 in hexadecimal, hence #ff0033.
  expect(exportWrittenContent({ displayName: 'Heart' }, chapters, labels)).toBe(
    '\nHeart\n    ' +
      '\n---\n\n# Chapter 1: One\n\nFirst\n      ' +
      '\n## Legend\n\n* Blood (#ff0033)\n' +
      '\n## Labels\n\n* Aorta\n\n  > Large\n\n* Vein\n' +
      '\n---\n\n# Chapter 2: -No Title-\n\n-No Description-\n      ',
  );
});

it('writes the answers of a quiz', () => {
  const options = ['p', 'q'].map((value) => ({ value, label: value.toUpperCase() }));
  // Here the label of an option is a whole StoryLabel instead of a string; its title is expected
  // in the text.
  const slots = [{ value: 's', label: label('Slot') }];
  const questions = [
    {
      ...question(QuestionType.MultipleChoice, { options, correctAnswer: 'q' }),
      explanation: text('So'),
    },
    question(QuestionType.SelectAnatomy, { correctAnswer: ['x', 'y'] }),
    question(QuestionType.LabelAnatomy, { options: slots, correctAnswer: ['s'] }),
    question(QuestionType.Instructions),
  ];
  const service = new ContentBlocksService();
  const prompt = '\n## PROMPT\nWhich?\n      ';
  const end = '\n\n\n      ';
  const rest = '\n            ';
  // The method is handed over without its service, so it has to work unbound. The blank after
  // "ANSWER 1" stays where the mark of a correct answer would stand.
  expect(exportQuizKey(questions, service.getOnlyText)).toBe(
    `\n# QUESTION 1 (Multiple Choice)\n${prompt}` +
      `\n## ANSWER 1 \nP${rest}\n## ANSWER 2 - CORRECT\nQ${rest}` +
      `\n  \n## EXPLANATION\nSo\n        ${end}` +
      `\n# QUESTION 2 (Select Anatomy in 3D)\n${prompt}` +
      `\n## ANSWERS\n          \nx${rest}\ny${rest}${end}` +
      `\n# QUESTION 3 (Label Anatomy)\n${prompt}\n## ANSWER 1\nSlot${rest}${end}` +
      `\n# QUESTION 4 (Instructions)\n${prompt}${end}`,
  );
});
