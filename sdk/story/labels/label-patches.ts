import { StatePatch } from '../../tools/undo/undo.model';
import { StoryLabel } from './story-label';

/**
 * What leads from one list of labels to another, by the ids of labels: each chapter has its own history, so others may
 * have come and gone before a step is undone.
 */
export function diffLabels(from: StoryLabel[], to: StoryLabel[]): StatePatch[] {
  const [before, after] = [from, to].map(
    (labels) => new Map(labels.map((label) => [label.id, label])),
  );
  const removed = from
    .filter(({ id }) => !after.has(id))
    .map(({ id }): StatePatch => ({ op: 'remove', path: ['labels', id] }));
  const others = to.flatMap((label, index): StatePatch[] => {
    const earlier = before.get(label.id);
    if (earlier) return diffFields(earlier, label);
    const value = { label, after: to[index - 1]?.id };
    return [{ op: 'add', path: ['labels', label.id], value }];
  });
  return [...removed, ...others];
}

function diffFields(from: StoryLabel, to: StoryLabel): StatePatch[] {
  const fields = new Set([...Object.keys(from), ...Object.keys(to)]) as Set<keyof StoryLabel>;
  return [...fields]
    .filter((field) => from[field] !== to[field])
    .map((field) => ({ op: 'replace', path: ['labels', to.id, field], value: to[field] }));
}

/** Leaves out what concerns labels that have gone. */
export function patchLabels(labels: StoryLabel[], patches: StatePatch[]): StoryLabel[] {
  return patches.reduce((list, { op, path: [, id, field], value }) => {
    const index = list.findIndex((label) => label.id === id);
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
  const index = labels.findIndex(({ id }) => id === after);
  return index < 0 ? labels.length : index + 1;
}
