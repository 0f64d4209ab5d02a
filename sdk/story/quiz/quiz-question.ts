import { CameraRecord } from '../../engine-bridge/engine-types';
import { GradientBackground } from '../../shell/colors/gradient-background';
import { ContentBlock } from '../chapters/content-block';
import { StoryLabel } from '../labels/story-label';

export enum QuestionType {
  MultipleChoice = 'multiple-choice',
  SelectAnatomy = 'select-anatomy',
  LabelAnatomy = 'label-anatomy',
  Instructions = 'text-only',
}

export const QuestionTypeNames: Record<QuestionType, string> = {
  [QuestionType.MultipleChoice]: 'Multiple Choice',
  [QuestionType.SelectAnatomy]: 'Select Anatomy in 3D',
  [QuestionType.LabelAnatomy]: 'Label Anatomy',
  [QuestionType.Instructions]: 'Instructions',
};

export interface QuizOption {
  value: string;
  /** A text to choose, or a slot on the model whose title is the text. */
  label?: string | StoryLabel | null;
}

export interface QuizQuestion {
  id: string;
  /** Stories don't store it. */
  chapterId: string;
  type: QuestionType;
  questionPrompt?: ContentBlock[];
  /** Shown after the answer, while the quiz teaches. */
  explanation?: ContentBlock[];
  /** On the button that goes on. */
  nextLabel?: string;
  /** How the scene looks during the question. */
  sceneConfig?: { camera?: { location: CameraRecord }; background?: GradientBackground };
  /** Shows the chapter's labels, which a quiz hides. */
  showChapterLabels?: boolean;
  data?: {
    options?: QuizOption[];
    /** The values of options, for slots one a slot and in their order; or the ids of objects. */
    correctAnswer?: string | string[];
    /** Of objects. "all" unless given. */
    selectType?: 'all' | 'any' | null;
    /** Names the objects to find with the question. */
    showAnswerList?: boolean;
  };
}

export interface QuizSubmission {
  questionId: string;
  /** The values of options, or the ids of objects. */
  answer: string[];
}

/** An answer on its way, as the question's input gives it: an option, a list, or nothing yet. */
export type ComposedAnswer = string | string[] | null;

export interface QuizSettings {
  enabled?: boolean;
  showSummary?: boolean;
  showExplanation?: boolean;
  showSubmit?: boolean;
  showProgress?: boolean;
}
