import { ApplicationRef, inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { createListener } from '../../shell/store/create-listener';
import { getLabelsBreakpoint } from '../../shell/view/view.selectors';
import { LabelService } from '../../story/labels/label.service';
import { getLabelsCollapsed } from '../../story/labels/labels.selectors';
import { PictureSize } from '../../story/pictures/snapshot-options';
import {
  TakePicture,
  TakePictureFailure,
  TakePictureSuccess,
} from '../../story/pictures/story-thumbnails.actions';
import { TagPlaces } from './tag-places';

/**
 * Names that are folded on a narrow screen have room in a large picture. They are laid out as on paper, and copied for the
 * picture. Nobody sees that: before the browser draws the page, they are folded again.
 */
export function unfoldOnPictures(layer: HTMLElement): void {
  const app = inject(ApplicationRef);
  const labelService = inject(LabelService);
  const store = inject(Store);
  const { paperScale } = inject(TagPlaces);
  const { onHandled } = createListener();
  /** By the picture's own record of its size. */
  const copies = new Map<PictureSize, HTMLElement>();

  const layOut = (scale?: number) => {
    paperScale.set(scale);
    app.tick();
    Orvex.renderer.prepareFrame();
  };
  onHandled(TakePicture, ({ dimensions, includeLabels, layers }) => {
    // What is drawn around a label stays there.
    const mayUnfold = includeLabels && !layers.length && store.selectSnapshot(getLabelsCollapsed);
    const { canvas } = Orvex.renderer;
    const viewWidth = (dimensions.height / canvas.height) * canvas.width;
    const neededWidth = store.selectSnapshot(getLabelsBreakpoint);
    if (!mayUnfold || !(Math.min(viewWidth, dimensions.width) >= neededWidth)) return;
    layOut(neededWidth / canvas.width);
    const copy = layer.cloneNode(true) as HTMLElement;
    layOut();
    const cover = document.createElement('div');
    cover.inert = true;
    cover.style.cssText = 'position: absolute; inset: 0; opacity: 0';
    cover.append(copy);
    layer.after(cover);
    copies.set(dimensions, cover);
    labelService.setLabelContainer(copy);
  });
  const end = ({ dimensions }: TakePictureSuccess | TakePictureFailure) => {
    copies.get(dimensions)?.remove();
    copies.delete(dimensions);
    labelService.setLabelContainer(layer);
  };
  onHandled(TakePictureSuccess, end);
  onHandled(TakePictureFailure, end);
}
