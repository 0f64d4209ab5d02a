/*
 * Checks that the label names join the paper text once a drawing is open over collapsed labels.
 */
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { ViewWindow } from '../../shell/elements/ui-elements';
import { provideTestStore } from '../../shell/testing/test-store';
import { ToggleWindow } from '../../shell/view/view.actions';
import { ViewState } from '../../shell/view/view.state';
import { StoryLabel } from '../../story/labels/story-label';
import { ViewService } from '../../ui/view-service/view.service';
import { ViewPaperTextComponent } from './view-paper-text.component';

it('lists names only where a drawing keeps them folded on the model', async () => {
  const labels = [Object.assign(new StoryLabel('Aorta'), { id: 'l1', chapterId: 'c1' })];
  TestBed.configureTestingModule({
    providers: [
      provideTestStore([ViewState], {
        labels: { labels, labelsCollapsed: true },
        storyChapters: { chapters: [], selectedChapter: 'c1' },
      }),
      { provide: ViewService, useValue: {} },
    ],
  });
  const fixture = TestBed.createComponent(ViewPaperTextComponent);
  // The input is required, so it has to be set before the first rendering. With true, the label
  // list can't appear on account of text missing from the screen. That leaves the way through
  // collapsed labels and an open whiteboard.
  fixture.componentRef.setInput('isTextShown', true);
  await fixture.whenStable();
  const page: HTMLElement = fixture.nativeElement;
  expect(page.textContent).not.toContain('Aorta');
  // Collapsed labels are in the store from the start, so opening the whiteboard supplies the
  // second half of the condition.
  TestBed.inject(Store).dispatch(new ToggleWindow(ViewWindow.Whiteboard, true));
  await fixture.whenStable();
  expect(page.textContent).toContain('Aorta');
});
