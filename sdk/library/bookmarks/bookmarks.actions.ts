import { ContentItem } from '../../shell/content-items/content-item';
import { ExportType } from '../../shell/environment/enums';

/** Looks up the library's record of the story. */
export class SelectBookmark {
  static readonly type = '[Bookmarks] Select Bookmark';
  constructor(
    readonly id: string,
    readonly bookmarkType: ExportType,
    readonly preview = false,
  ) {}
}

export class SelectBookmarkSuccess {
  static readonly type = '[Bookmarks] Select Bookmark Success';
  constructor(readonly bookmark?: ContentItem | null) {}
}

export class Reset {
  static readonly type = '[Bookmarks] Reset';
}
