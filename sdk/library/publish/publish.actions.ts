/*
 * Defines the messages by which publishing is asked for and answered. NGXS picks the handlers by
 * the static type, and the constructor's fields are the payload. An address, a frame, a saved
 * image and an image code each have a request, a success that carries the result, and a failure.
 */
import { CameraRecord } from '../../engine-bridge/engine-types';
import { ContentItem } from '../../shell/content-items/content-item';
import type { Dimensions } from './publish.model';
import { WidgetOptions } from './widget-options';

/**
 * The address may be missing or null here, while the state holds a plain string, so a handler has
 * to deal with both.
 */
export class SetWidgetURL {
  /**
   * Has to differ from the type of every other action, or their handlers would run too.
   */
  static readonly type = '[Publish] Set Widget URL';
  constructor(readonly widgetURL?: string | null) {}
}

export class SetDimensions {
  static readonly type = '[Publish] Set Dimensions';
  constructor(readonly dimensions: Dimensions) {}
}

export class GetURL {
  static readonly type = '[Publish] Get URL';
  constructor(
    readonly model: ContentItem,
    readonly widgetOptions?: WidgetOptions,
    readonly camera?: CameraRecord | null,
  ) {}
}

/**
 * Names the item beside its address, so that a receiver can tell which request was answered.
 */
export class GetURLSuccess {
  static readonly type = '[Publish] Get URL Success';
  constructor(
    readonly model: ContentItem,
    readonly url: string,
  ) {}
}

export class GetURLFail {
  static readonly type = '[Publish] Get URL Fail';
  constructor(readonly model: ContentItem) {}
}

/**
 * The size of the frame is not part of the request; SetDimensions carries it separately.
 */
export class GetIFrame {
  static readonly type = '[Publish] Get iFrame';
  constructor(
    readonly model: ContentItem,
    readonly widgetOptions?: WidgetOptions,
    readonly camera?: CameraRecord | null,
  ) {}
}

export class GetIFrameSuccess {
  static readonly type = '[Publish] Get iFrame Success';
  constructor(readonly embed: string) {}
}

export class GetIFrameFail {
  static readonly type = '[Publish] Get iFrame Fail';
}

/**
 * A picture in another format has to name it, as the type falls back to "jpeg".
 */
export class SavePublishImage {
  static readonly type = '[Publish] Save Publish Image';
  constructor(
    readonly imageData: string,
    readonly imageType = 'jpeg',
  ) {}
}

export class SavePublishImageSuccess {
  static readonly type = '[Publish] Save Publish Image Success';
  constructor(readonly imageURL: string) {}
}

export class SavePublishImageFail {
  static readonly type = '[Publish] Save Publish Image Fail';
}

/**
 * Joins the input of SavePublishImage and GetURL. The file type has no default here and may arrive
 * undefined.
 */
export class GetPublishImageCode {
  static readonly type = '[Publish] Get Publish Image Code';
  constructor(
    readonly model: ContentItem,
    readonly imageData: string,
    readonly fileType?: string,
    readonly widgetOptions?: WidgetOptions,
    readonly camera?: CameraRecord | null,
  ) {}
}

export class GetPublishImageCodeSuccess {
  static readonly type = '[Publish] Get Publish Image Code Success';
  constructor(readonly embed: string) {}
}

export class GetPublishImageCodeFail {
  static readonly type = '[Publish] Get Publish Image Code Fail';
}

export class SetPublishing {
  static readonly type = '[Publish] Set Publishing';
  constructor(readonly publishing: boolean) {}
}

export class ResetPublishing {
  static readonly type = '[Publish] Reset Publishing';
}
