import { ApplicationRef, inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { createListener } from '../../shell/store/create-listener';
import { getLabelsBreakpoint } from '../../shell/view/view.selectors';
import { LabelService } from '../../story/labels/label.service';
import { getLabelsCollapsed } from '../../story/labels/labels.selectors';
import { getLogoRoom, PictureSize } from '../../story/pictures/snapshot-options';
import {
  TakePicture,
  TakePictureFailure,
  TakePictureSuccess,
} from '../../story/pictures/story-thumbnails.actions';
import { keepBetween } from './label-geometry';
import { TagPlaces } from './tag-places';

/**
 * In pictures, labels keep clear of the maker's mark, and have the room beside the canvas as well. Names that are folded on a
 * narrow screen have room in large ones: they are laid out as on paper. Then all are copied for the picture, without the
 * focus. Nobody sees that: before the browser draws the page, they are as they were.
 */
export function layOutForPictures(layer: HTMLElement): void {
  const app = inject(ApplicationRef);
  const labelService = inject(LabelService);
  const store = inject(Store);
  const { paperScale, pictureRoom } = inject(TagPlaces);
  const { onHandled } = createListener();
  /** By the picture's own record of its size. */
  const copies = new Map<PictureSize, HTMLElement>();

  const layOut = (room: ReturnType<typeof pictureRoom>, scale?: number) => {
    pictureRoom.set(room);
    paperScale.set(scale);
    app.tick();
    Orvex.renderer.prepareFrame();
  };
  const copyLabels = (dimensions: PictureSize) => {
    const { canvas } = Orvex.renderer;
    const scale = dimensions.height / canvas.height;
    const neededWidth = store.selectSnapshot(getLabelsBreakpoint);
    const hasRoom = Math.min(scale * canvas.width, dimensions.width) >= neededWidth;
    const isUnfolded = hasRoom && store.selectSnapshot(getLabelsCollapsed);
    // For very flat pictures, all of it would be more than browsers can draw.
    const missingWidth = dimensions.width / scale - canvas.width;
    const sideRoom = keepBetween(0, missingWidth / 2, canvas.width);
    layOut(
      { logoRoom: getLogoRoom(dimensions.width) / scale, sideRoom },
      isUnfolded ? neededWidth / canvas.width : undefined,
    );
    const copy = layer.cloneNode(true) as HTMLElement;
    layOut({});
    copy.style.cssText = `inset: 0 ${sideRoom}px; overflow: visible`;
    const picture = document.createElement('div');
    picture.style.cssText = `position: absolute; inset: 0 ${-sideRoom}px`;
    picture.append(copy);
    const cover = document.createElement('div');
    cover.inert = true;
    cover.style.cssText = 'position: absolute; inset: 0; overflow: hidden; opacity: 0';
    cover.append(picture);
    layer.after(cover);
    copies.set(dimensions, cover);
    labelService.setLabelContainer(picture);
  };
  onHandled(TakePicture, ({ dimensions, includeLabels, layers }) => {
    // What is drawn around a label stays there.
    if (!includeLabels || layers.length) return;
    // The store takes up only after this where they have just been placed for the picture.
    queueMicrotask(() => copyLabels(dimensions));
  });
  const end = ({ dimensions }: TakePictureSuccess | TakePictureFailure) => {
    copies.get(dimensions)?.remove();
    copies.delete(dimensions);
    labelService.setLabelContainer(layer);
  };
  onHandled(TakePictureSuccess, end);
  onHandled(TakePictureFailure, end);
}
