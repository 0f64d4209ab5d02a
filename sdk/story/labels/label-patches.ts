import { StatePatch } from '../../shell/undo/undo.model';
import { StoryLabel } from './story-label';

/** Chapters may use the same ids. */
export const getLabelKey = ({ chapterId, id }: StoryLabel) => `${chapterId}/${id}`;

/**
 * What leads from one list of labels to another, by the keys of labels: each chapter has its own history, so others may
 * have come and gone before a step is undone.
 */
export function diffLabels(from: StoryLabel[], to: StoryLabel[]): StatePatch[] {
  const [before, after] = [from, to].map(
    (labels) => new Map(labels.map((label) => [getLabelKey(label), label])),
  );
  const removed = [...before.keys()]
    .filter((key) => !after.has(key))
    .map((key): StatePatch => ({ op: 'remove', path: ['labels', key] }));
  const others = to.flatMap((label, index): StatePatch[] => {
    const key = getLabelKey(label);
    const earlier = before.get(key);
    if (earlier) return diffFields(earlier, label);
    const value = { label, after: index > 0 ? getLabelKey(to[index - 1]) : undefined };
    return [{ op: 'add', path: ['labels', key], value }];
  });
  return [...removed, ...others];
}

function diffFields(from: StoryLabel, to: StoryLabel): StatePatch[] {
  const fields = new Set([...Object.keys(from), ...Object.keys(to)]) as Set<keyof StoryLabel>;
  return [...fields]
    .filter((field) => from[field] !== to[field])
    .map((field) => ({
      op: 'replace',
      path: ['labels', getLabelKey(to), field],
      value: to[field],
    }));
}

/** Leaves out what concerns labels that have gone. */
export function patchLabels(labels: StoryLabel[], patches: StatePatch[]): StoryLabel[] {
  return patches.reduce((list, { op, path: [, key, field], value }) => {
    const index = list.findIndex((label) => getLabelKey(label) === key);
    if (op === 'add') {
      if (index >= 0) return list;
      return list.toSpliced(findPlace(list, value.after), 0, value.label);
    }
    if (index < 0) return list;
    if (op === 'remove') return list.toSpliced(index, 1);
    return list.with(index, { ...list[index], [field]: value });
  }, labels);
}

function findPlace(labels: StoryLabel[], after: string | undefined): number {
  if (after === undefined) return 0;
  const index = labels.findIndex((label) => getLabelKey(label) === after);
  return index < 0 ? labels.length : index + 1;
}
