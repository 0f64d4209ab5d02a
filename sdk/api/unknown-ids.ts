/** What pages name by its id, and the call that lists them all. */
const LISTS = {
  structure: 'scene.info',
  chapter: 'timeline.info',
  label: 'annotations.info',
  question: 'quiz.info',
  answer: 'quiz.info',
};

export function describeUnknown(kind: keyof typeof LISTS, ...ids: string[]): string {
  return `There is no ${kind} "${ids.join('", "')}". ${LISTS[kind]} lists all that are there`;
}
