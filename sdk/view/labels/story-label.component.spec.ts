import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { provideTestStore } from '../../shell/testing/test-store';
import { LabelsStateDefaults } from '../../story/labels/labels.model';
import { StoryLabel } from '../../story/labels/story-label';
import { StoryLabelComponent } from './story-label.component';

it('is selected with Enter, but not where that follows a link', async () => {
  const marker = { id: 'l1', canvasPos: [0, 0], viewPos: [0, 0, 0] };
  vi.spyOn(Orvex.scene.markers, 'create').mockReturnValue(marker as never);
  const label = { id: 'l1', title: 'Aorta', objectId: 'a', description: '[More](/more)' };
  TestBed.configureTestingModule({
    providers: [provideTestStore([], { labels: { ...LabelsStateDefaults, labels: [label] } })],
  });
  const fixture = TestBed.createComponent(StoryLabelComponent);
  fixture.componentRef.setInput('label', label as StoryLabel);
  await fixture.whenStable();

  const dispatch = vi.spyOn(TestBed.inject(Store), 'dispatch');
  const press = (selector: string) =>
    fixture.nativeElement
      .querySelector(selector)
      .dispatchEvent(new KeyboardEvent('keyup', { key: 'Enter', bubbles: true }));
  press('a');
  expect(dispatch).not.toHaveBeenCalled();
  press('.label__tag');
  expect(dispatch).toHaveBeenCalledOnce();
  vi.restoreAllMocks();
});
