import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { provideTestStore } from '../../shell/testing/test-store';
import { LabelsStateDefaults } from '../../story/labels/labels.model';
import { StoryLabel } from '../../story/labels/story-label';
import { StoryLabelComponent } from './story-label.component';

const LABEL = { id: 'l1', title: 'Aorta', objectId: 'a' } as StoryLabel;

afterEach(() => vi.restoreAllMocks());

async function show(label: StoryLabel) {
  const marker = { id: 'l1', canvasPos: [0, 0], viewPos: [0, 0, 0] };
  vi.spyOn(Orvex.scene.markers, 'create').mockReturnValue(marker as never);
  TestBed.configureTestingModule({
    providers: [provideTestStore([], { labels: { ...LabelsStateDefaults, labels: [label] } })],
  });
  const fixture = TestBed.createComponent(StoryLabelComponent);
  fixture.componentRef.setInput('label', label);
  await fixture.whenStable();
  const find = (selector: string): HTMLElement => fixture.nativeElement.querySelector(selector);
  return { fixture, find };
}

it('is selected with Enter, but not where that follows a link', async () => {
  const { find } = await show({ ...LABEL, description: '[More](/more)' });
  const dispatch = vi.spyOn(TestBed.inject(Store), 'dispatch');
  const press = (selector: string) =>
    find(selector).dispatchEvent(new KeyboardEvent('keyup', { key: 'Enter', bubbles: true }));
  press('a');
  expect(dispatch).not.toHaveBeenCalled();
  press('.label__tag');
  expect(dispatch).toHaveBeenCalledOnce();
});

it('folds as soon as the label is to', async () => {
  const { fixture, find } = await show({ ...LABEL, description: 'The largest artery' });
  const readFolds = () =>
    ['tag', 'body'].map((part) => find(`.label__${part}`).matches(`.label__${part}--collapse`));
  expect(readFolds()).toEqual([false, false]);
  const changes = { hideTag: true, collapseDescription: true };
  fixture.componentRef.setInput('label', { ...fixture.componentInstance.label(), ...changes });
  await fixture.whenStable();
  expect(readFolds()).toEqual([true, true]);
});
