/*
 * Renders the context label on a test store and measures its tag before and after the description
 * arrives, then starts a picture and looks for the button. Sizes and visibility come from real
 * layout, so it needs a browser that renders styles.
 */
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { EngineStateDefaults } from '../../engine-bridge/engine/engine.model';
import { provideTestStore } from '../../shell/testing/test-store';
import { LabelsStateDefaults } from '../../story/labels/labels.model';
import { LabelTheme, StoryLabel } from '../../story/labels/story-label';
import { TakePicture } from '../../story/pictures/story-thumbnails.actions';
import { ViewService } from '../../ui/view-service/view.service';
import { ContextLabelComponent } from './context-label.component';

/**
 * With an `objectId` at hand, the generic label doesn't pick the model for one, so a stub for the
 * marker is enough.
 */
const LABEL = {
  id: 'context-label',
  title: 'Aorta',
  theme: LabelTheme.Context,
  objectId: 'a',
} as StoryLabel;

it('keeps its buttons under the finger while a description is on its way, and out of pictures', async () => {
  const marker = { id: 'context-label', canvasPos: [50, 50], viewPos: [0, 0, -5] };
  vi.spyOn(Orvex.scene.markers, 'create').mockReturnValue(marker as never);
  const setNode = (node: object, queryingAnatomy: boolean) => ({
    engine: { ...EngineStateDefaults, viewGraph: { nodes: { a: node } }, queryingAnatomy },
    labels: LabelsStateDefaults,
  });
  TestBed.configureTestingModule({
    providers: [provideTestStore([], setNode({}, true)), { provide: ViewService, useValue: {} }],
  });
  const fixture = TestBed.createComponent(ContextLabelComponent);
  fixture.componentRef.setInput('label', LABEL);
  fixture.componentRef.setInput('enableInfo', true);
  await fixture.whenStable();
  const tag: HTMLElement = fixture.nativeElement.querySelector('.label__tag');
  const readSize = () => [tag.offsetWidth, tag.offsetHeight];
  const awaited = readSize();

  const info = { latinLabel: 'Arteria magna cordis humani' };
  // Replaces the state without an action, so `SetNodeInfo` is never handled here: the label has to
  // notice the new graph by itself.
  TestBed.inject(Store).reset(setNode({ info }, false));
  await fixture.whenStable();
  expect(tag.textContent).toMatch(/Arteria magna cordis humani\s+Read More/);
  expect(readSize()).toEqual(awaited);

  // Nothing is awaited after this, as the generic label detects changes while it handles the
  // action.
  TestBed.inject(Store).dispatch(new TakePicture('c1'));
  expect(tag.querySelector('button')!.checkVisibility()).toBe(false);
  vi.restoreAllMocks();
});
