/*
 * Keeps the thumbnails by chapter id and has new pictures taken. A request settles the options,
 * waits for a timer and then has the snapshot service deliver a blob, through the paint service if
 * a chapter is named. The result is dispatched as a success or a failure, and the success comes
 * back to this class, which stores a local address for the blob. Each change puts a new map into
 * the state, so that selectors notice it.
 */
import { inject, Injectable } from '@angular/core';
import { Action, State, StateContext, Store } from '@ngxs/store';
import { PaintService } from '../../engine-bridge/paint/paint.service';
import { DefaultBackground, GradientBackground } from '../../shell/colors/gradient-background';
import { getStoryChapters } from '../chapters/story-chapters.selectors';
import { DefaultSnapshotOptions, ImageType } from './snapshot-options';
import { SnapshotService } from './snapshot.service';
import {
  RegisterThumbnails,
  TakePicture,
  TakePictureFailure,
  TakePictureSuccess,
} from './story-thumbnails.actions';
import {
  STORY_THUMBNAILS,
  StoryThumbnailsStateDefaults,
  StoryThumbnailsStateModel,
} from './story-thumbnails.model';

type Context = StateContext<StoryThumbnailsStateModel>;

const LIGHT_LOGO = 'assets/images/powered-by-quorvane-white.svg';

/** The pictures of the chapters. */
@State({ name: STORY_THUMBNAILS, defaults: StoryThumbnailsStateDefaults })
@Injectable()
export class StoryThumbnailsState {
  private readonly paintService = inject(PaintService);
  private readonly snapshotService = inject(SnapshotService);
  private readonly store = inject(Store);

  @Action(RegisterThumbnails)
  register(ctx: Context, { thumbnails }: RegisterThumbnails): void {
    ctx.patchState({ thumbnails: new Map(thumbnails) });
  }

  /** The labels first have to draw themselves for the picture. */
  @Action(TakePicture)
  takePicture(ctx: Context, action: TakePicture): void {
    // The handler returns nothing, so the dispatch of TakePicture completes before there is a
    // picture. Callers have to wait for the success or the failure.
    const { chapterId, background, dimensions, layers, includeLabels } = action;
    const isDark = !!background && !GradientBackground.isLight(background);
    // Later entries win over the defaults. Spreading false adds no key, so without a dark
    // background the default logo stays.
    const options = {
      ...DefaultSnapshotOptions,
      imageType: action.imageType,
      imageQuality: action.imageQuality,
      crop: action.crop,
      copyrightEnabled: action.includeCopyright,
      ...(isDark && { copyrightImagePath: LIGHT_LOGO }),
    };
    const take = () => {
      this.snapshotService
        .takeSnapshot(
          dimensions.width,
          dimensions.height,
          chooseBackground(background, action.imageType),
          layers,
          includeLabels,
          options,
        )
        .subscribe({
          next: (blob) => ctx.dispatch(new TakePictureSuccess(chapterId, blob, dimensions)),
          error: (error) => ctx.dispatch(new TakePictureFailure(chapterId, error, dimensions)),
        });
    };
    // Chapters are kept without what is selected.
    setTimeout(() => (chapterId ? this.paintService.drawUnmarked(take) : take()));
  }

  /** By now the chapter may have gone with its story. */
  @Action(TakePictureSuccess)
  keepPicture(ctx: Context, { chapterId, blob }: TakePictureSuccess): void {
    // Checked before the address is made, because an object URL holds its blob in memory until it
    // is revoked or the page goes.
    if (!this.store.selectSnapshot(getStoryChapters).some(({ id }) => id === chapterId)) return;
    const thumbnails = new Map(ctx.getState().thumbnails);
    const snapshot = URL.createObjectURL(blob);
    // What is known of the chapter stays beside the snapshot. For an unknown chapter, spreading
    // undefined adds nothing.
    ctx.patchState({
      thumbnails: thumbnails.set(chapterId, { ...thumbnails.get(chapterId), snapshot }),
    });
  }
}

/** Only PNG can be transparent. A damaged story may have no colours. */
function chooseBackground(
  background: GradientBackground | null,
  type: ImageType,
): GradientBackground {
  const isUsable = type === ImageType.PNG || !GradientBackground.isTransparent(background);
  // Null or an empty list of colours leads to the default even for a PNG.
  return background?.colors.length && isUsable ? background : DefaultBackground;
}
