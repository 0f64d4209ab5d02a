import { ChapterTransitions } from '../chapters/story-chapter';
import { TransitionService } from './transition.service';

const next = { duration: 1, onNext: true };
const previous = { duration: 2, onPrevious: true };

describe('TransitionService', () => {
  it.each<[string, string, string, Record<string, ChapterTransitions>, object | null]>([
    ['the one of the chapter that is left', 'a', 'b', { a: { post: next } }, next],
    ['the nearest on the way', 'a', 'd', { b: { post: next }, c: { post: previous } }, next],
    ['the one for going back', 'c', 'a', { b: { pre: previous } }, previous],
    ['none for the other direction', 'a', 'b', { a: { pre: previous } }, null],
    ['none that is off', 'a', 'b', { a: { post: { ...next, onNext: false } } }, null],
    ['none of the target', 'a', 'b', { b: { pre: previous, post: next } }, null],
    ['none where nothing changes', 'a', 'a', { a: { pre: previous, post: next } }, null],
    ['none to a chapter that is not there', 'a', 'x', { a: { post: next } }, null],
  ])('finds %s', (_name, from, to, transitions, expected) => {
    const chapters = ['a', 'b', 'c', 'd'].map((id) => ({ id, transitions: transitions[id] ?? {} }));
    const found = new TransitionService().searchChapterTransitions(from, to, chapters);
    expect(found).toBe(expected);
  });
});
