/*
 * Turns a story and its quiz into markdown for reading. Both exports collect small pieces per
 * chapter or question and join them without a separator, so each piece brings its own line breaks,
 * and an empty string leaves a part out.
 */
import { ColorUtils } from '../../shell/colors/color-utils';
import { ContentBlock } from '../chapters/content-block';
import { StoryChapter } from '../chapters/story-chapter';
import { StoryLabel } from '../labels/story-label';
import { getOptionTitle } from '../quiz/option-title';
import { QuestionType, QuestionTypeNames, QuizQuestion } from '../quiz/quiz-question';
import { ModuleRecord } from './module-record';

/**
 * Called as a plain function, and with undefined for a question that has no explanation.
 */
type GetText = (blocks?: ContentBlock[]) => string;

/** Each part of the texts ends with a line of so many blanks, which readers of earlier exports may count on. */
const endPart = (blanks: number) => '\n' + ' '.repeat(blanks);

/** What a story says, chapter by chapter, as markdown. */
export function exportWrittenContent(
  { displayName = '' }: ModuleRecord,
  chapters: StoryChapter[],
  labels: StoryLabel[],
): string {
  // Labels are matched by chapter id and keep their order; one whose chapter isn't in the list
  // isn't written.
  const texts = chapters.map(({ id, info, legend }, index) => {
    const ownLabels = labels.filter(({ chapterId }) => chapterId === id);
    const title = info.displayName || '-No Title-';
    const description = info.description || '-No Description-';
    return [
      `\n---\n\n# Chapter ${index + 1}: ${title}\n\n${description}${endPart(6)}`,
      legend.length ? '\n## Legend\n' : '',
      ...legend.map(({ label, colors }) => `\n* ${label} (${ColorUtils.rgbToHex(colors, true)})\n`),
      ownLabels.length ? '\n## Labels\n' : '',
      ...ownLabels.map(writeLabel),
    ];
  });
  return [`\n${displayName}${endPart(4)}`, ...texts.flat()].join('');
}

function writeLabel({ title, description }: StoryLabel): string {
  // The two blanks before the quote keep it inside the list item in markdown.
  return `\n* ${title}\n${description ? `\n  > ${description}\n` : ''}`;
}

/** The questions of a quiz with their answers, as markdown. */
export function exportQuizKey(questions: QuizQuestion[], getText: GetText): string {
  const texts = questions.map((question, index) => {
    const { type, questionPrompt, explanation } = question;
    // An empty text drops the whole section, heading included.
    const explanationText = getText(explanation);
    return [
      `\n# QUESTION ${index + 1} (${QuestionTypeNames[type]})\n`,
      `\n## PROMPT\n${getText(questionPrompt)}${endPart(6)}`,
      ...writeAnswers(question),
      explanationText && `\n  \n## EXPLANATION\n${explanationText}${endPart(8)}`,
      `\n\n${endPart(6)}`,
    ];
  });
  return texts.flat().join('');
}

function writeAnswers({ type, data = {} }: QuizQuestion): string[] {
  const { options = [], correctAnswer = [] } = data;
  // A single answer and a list are treated alike: 'q' becomes ['q'], ['x', 'y'] stays as it is,
  // and a missing answer gives an empty list.
  const correctAnswers = [correctAnswer].flat();
  switch (type) {
    case QuestionType.MultipleChoice:
      return options.map((option, index) => {
        // Compared by value, while the title is what gets printed.
        const mark = correctAnswers.includes(option.value) ? '- CORRECT' : '';
        return `\n## ANSWER ${index + 1} ${mark}\n${getOptionTitle(option)}${endPart(12)}`;
      });
    case QuestionType.SelectAnatomy:
      return [
        `\n## ANSWERS${endPart(10)}`,
        ...correctAnswers.map((objectId) => `\n${objectId}${endPart(12)}`),
      ];
    // The titles themselves are the answers here, so none is marked and correctAnswer isn't
    // consulted.
    case QuestionType.LabelAnatomy:
      return options.map((option, index) => {
        return `\n## ANSWER ${index + 1}\n${getOptionTitle(option)}${endPart(12)}`;
      });
    // Other types, such as Instructions, have a prompt but no answers.
    default:
      return [];
  }
}
