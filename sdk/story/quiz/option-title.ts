import { QuizOption } from './quiz-question';

/** What the option is called: a slot on the model has its label's name. */
export function getOptionTitle({ label }: QuizOption): string {
  return `${(typeof label === 'object' ? label?.title : label) ?? ''}`;
}
