/*
 * Messages by which pictures of chapters are asked for, reported and registered. A request carries
 * all the settings of one picture, most of them with a default. Its outcome comes back as a
 * separate action, which repeats the chapter id and the size asked for, so that a listener can
 * tell which request it belongs to.
 */
import { DefaultBackground, GradientBackground } from '../../shell/colors/gradient-background';
import { ImageType, PictureSize, SnapshotCrop, SnapshotSize } from './snapshot-options';
import { ChapterThumbnail } from './story-thumbnails.model';

/** These and no others: pictures taken before go. */
export class RegisterThumbnails {
  static readonly type = '[Story Chapters] Register thumbnail URLs from story';
  constructor(readonly thumbnails: Iterable<readonly [chapterId: string, ChapterThumbnail]>) {}
}

/** `TakePictureSuccess` brings the picture, or `TakePictureFailure` tells why there is none. */
export class TakePicture {
  static readonly type = '[Story Chapters] Take picture';
  constructor(
    readonly chapterId: string,
    readonly background: GradientBackground | null = DefaultBackground,
    readonly imageType: ImageType = ImageType.JPEG,
    /** From 0 to 1. */
    readonly imageQuality = 0.92,
    readonly dimensions: PictureSize = SnapshotSize.large,
    readonly crop: SnapshotCrop = 'original',
    readonly includeLabels = false,
    readonly includeCopyright = false,
    /** Drawn over the scene. */
    readonly layers: HTMLElement[] = [],
  ) {}
}

/**
 * The state stores the blob for its chapter. The dimensions are those of the request, not measured
 * from the blob.
 */
export class TakePictureSuccess {
  static readonly type = '[Story Chapters] Take picture success';
  constructor(
    readonly chapterId: string,
    readonly blob: Blob,
    readonly dimensions: PictureSize,
  ) {}
}

export class TakePictureFailure {
  static readonly type = '[Story Chapters] Take picture failure';
  constructor(
    readonly chapterId: string,
    readonly error: unknown,
    readonly dimensions: PictureSize,
  ) {}
}
