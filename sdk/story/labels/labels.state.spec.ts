/*
 * Runs the label slice in a test store and checks it through its selectors: undo steps, ids shared
 * between chapters, markers, selection and counting. Before each test, chapter 'a' is selected and
 * holds the labels '1' and '2'. Undo isn't driven by an undo service here: the tests collect the
 * dispatched `SavePatches` and feed their patches back through `PatchLabels`.
 */
import { TestBed } from '@angular/core/testing';
import { Actions, ofActionDispatched, Store } from '@ngxs/store';
import { provideTestStore } from '../../shell/testing/test-store';
import * as UndoActions from '../../shell/undo/undo.actions';
import { PatchEntry } from '../../shell/undo/undo.model';
import { StoryChaptersStateDefaults } from '../chapters/story-chapters.model';
import * as LabelActions from './labels.actions';
import * as LabelSelectors from './labels.selectors';
import { LabelsState } from './labels.state';
import { PinType, SequentialType, StoryLabel } from './story-label';

/**
 * The id doubles as the title. Each call makes a new object, so the handlers are tested with
 * labels that equal the stored ones without being them.
 */
const createLabel = (id: string, fields: Partial<StoryLabel> = {}): StoryLabel =>
  Object.assign(new StoryLabel(id), { id, chapterId: 'a', offset: [0, 0], ...fields });

describe('the labels of a story', () => {
  let store: Store;
  const getIds = () => store.selectSnapshot(LabelSelectors.getLabels).map(({ id }) => id);

  beforeEach(() => {
    const slices = { storyChapters: { ...StoryChaptersStateDefaults, selectedChapter: 'a' } };
    TestBed.configureTestingModule({
      providers: [provideTestStore([LabelsState], slices)],
    });
    store = TestBed.inject(Store);
    store.dispatch(new LabelActions.SetLabels([createLabel('1'), createLabel('2')]));
  });

  it('are undone one by one, whatever other chapters have done meanwhile', () => {
    const steps: PatchEntry[] = [];
    TestBed.inject(Actions)
      .pipe(ofActionDispatched(UndoActions.SavePatches))
      .subscribe(({ patches }) => steps.push(...patches));
    // Applies the lists in the order given, so an undo of several steps has to name the latest
    // first.
    const apply = (...lists: PatchEntry['forward'][]) =>
      store.dispatch(lists.map((patches) => new LabelActions.PatchLabels(patches)));

    // Makes three steps in this order: 0 moves '2', 1 adds a label, 2 removes '1'.
    store.dispatch([
      new LabelActions.SetLabelOffset('2', [5, 5]),
      new LabelActions.AddLabel(createLabel('', { title: 'new' })),
      new LabelActions.RemoveLabel(createLabel('1')),
    ]);
    // The empty id was replaced by a made one that starts with 'label-'.
    expect(getIds()).toEqual(['2', expect.stringMatching(/^label-/)]);
    // Both labels left in 'a' are copied to 'b' without a step. The copies must outlast all the
    // undoing and redoing below.
    store.dispatch(new LabelActions.CopyLabels({ id: 'a' } as never, { id: 'b' } as never));
    const [, added, ...copies] = getIds();
    // The removed label has to return to its old place at the front, not to the end of the list.
    apply(steps[2].inverse);
    expect(getIds()).toEqual(['1', '2', added, ...copies]);
    apply(steps[1].inverse, steps[0].inverse);
    expect(getIds()).toEqual(['1', '2', ...copies]);
    expect(store.selectSnapshot(LabelSelectors.getLabels)[1].offset).toEqual([0, 0]);
    // Redoing runs from the oldest step to the latest and must give the same list as before, with
    // the same made id.
    apply(...steps.map(({ forward }) => forward));
    expect(getIds()).toEqual(['2', added, ...copies]);
  });

  it('go with their chapter for good, and leave no step when nobody has made them', () => {
    const save = vi.fn();
    TestBed.inject(Actions).pipe(ofActionDispatched(UndoActions.SavePatches)).subscribe(save);
    store.dispatch([
      new LabelActions.AddLabel(createLabel('3'), false),
      new LabelActions.RemoveLabel(createLabel('1'), false),
    ]);
    expect(getIds()).toEqual(['2', '3']);
    store.dispatch(new LabelActions.RemoveAllChapterLabels({ id: 'a' } as never));
    expect(getIds()).toEqual([]);
    // Neither `record = false` nor the removal of a whole chapter may announce an undo step.
    expect(save).not.toHaveBeenCalled();
  });

  it('stay apart where two chapters use the same id', () => {
    const steps: PatchEntry[] = [];
    TestBed.inject(Actions)
      .pipe(ofActionDispatched(UndoActions.SavePatches))
      .subscribe(({ patches }) => steps.push(...patches));
    // The label of the other chapter comes first in the list, so a search by id alone would hit
    // the wrong one.
    const others = createLabel('1', { chapterId: 'b' });
    const own = createLabel('1');
    store.dispatch([
      new LabelActions.SetLabels([others, own]),
      new LabelActions.SelectLabel(own),
      new LabelActions.SetLabelOffset('1', [5, 5]),
      new LabelActions.SetLabelsShown([own], false),
    ]);
    // The offset came by bare id and `shown` by the label itself; both must reach the label of the
    // selected chapter.
    const changed = { ...own, offset: [5, 5], shown: false };
    expect(store.selectSnapshot(LabelSelectors.getLabels)).toEqual([others, changed]);
    expect(store.selectSnapshot(LabelSelectors.getSelectedLabel)).toEqual(changed);
    store.dispatch(new LabelActions.RemoveLabel(own));
    expect(store.selectSnapshot(LabelSelectors.getLabels)).toEqual([others]);
    // Selecting and showing store no steps, so step 0 is the offset and step 1 the removal. Its
    // inverse restores the label with its changes.
    store.dispatch(new LabelActions.PatchLabels(steps[1].inverse));
    expect(store.selectSnapshot(LabelSelectors.getLabels)).toEqual([others, changed]);
  });

  it('take their markers along at once, where they have some', () => {
    const { markers } = Orvex.scene;
    const create = vi.spyOn(markers, 'create').mockReturnValue({} as never);
    // Label '1' has a marker and '2' has none, so just the first may be given a new one when both
    // move.
    markers.markers['1'] = {} as never;
    const [one, two] = ['1', '2'].map((id) => createLabel(id, { pos: [1, 2, 3] }));
    store.dispatch([one, two].map((label) => new LabelActions.SetLabel(label)));
    // The mocked `create` puts nothing back. Without this entry, the change of title could pass
    // for want of a marker instead of for want of a move.
    markers.markers['1'] = {} as never;
    store.dispatch(new LabelActions.SetLabel({ ...one, title: 'Here' }));
    expect(create.mock.calls).toEqual([[one]]);
    // The markers hang on the global scene, so what is left here would reach later tests.
    markers.delete('1');
    create.mockRestore();
  });

  it('change only where their id is known', () => {
    store.dispatch([
      new LabelActions.SetLabel(createLabel('3')),
      new LabelActions.SetLabelOffset('3', [1, 1]),
      new LabelActions.SelectLabel(createLabel('1')),
      new LabelActions.RemoveLabel(createLabel('1')),
    ]);
    expect(getIds()).toEqual(['2']);
    // The slice still holds the id '1', but no label answers to it, so the selector gives null.
    expect(store.selectSnapshot(LabelSelectors.getSelectedLabel)).toBeNull();
  });

  it('are not chosen because an earlier one with their id was', () => {
    const label = createLabel('1');
    // Removing another label must leave the selection alone.
    store.dispatch([
      new LabelActions.SelectLabel(label),
      new LabelActions.RemoveLabel(createLabel('2')),
    ]);
    expect(store.selectSnapshot(LabelSelectors.getSelectedLabel)).toEqual(label);
    // Both ways of losing the selected label are tried. Adding a label with the same id afterwards
    // must not revive the old selection.
    for (const remove of [new LabelActions.RemoveLabel(label), new LabelActions.SetLabels([])]) {
      store.dispatch([
        new LabelActions.SelectLabel(label),
        remove,
        new LabelActions.AddLabel(label),
      ]);
      expect(store.selectSnapshot(LabelSelectors.getSelectedLabel)).toBeNull();
    }
  });

  it('count by letters and by numbers apart', () => {
    const sequential = (id: string, sequentialType: SequentialType) =>
      createLabel(id, { pinType: PinType.Sequential, sequentialType });
    // One more than the alphabet has letters, so the label at index 26 gets an empty string.
    const letters = Array.from({ length: 27 }, (_, n) =>
      sequential(`l${n}`, SequentialType.Alphabetical),
    );
    const number = sequential('n', SequentialType.Numerical);
    // The number stands second in the list but still counts as 1, because neither the plain pin
    // before it nor the letters count with it.
    store.dispatch(new LabelActions.SetLabels([createLabel('1'), number, ...letters]));
    const getSequence = (label: StoryLabel) =>
      store.selectSnapshot(LabelSelectors.getLabelSequence(label));
    expect([number, letters[0], letters[26], createLabel('1')].map(getSequence)).toEqual([
      1,
      'A',
      '',
      null,
    ]);
  });
});
