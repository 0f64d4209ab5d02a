import { map, Observable } from 'rxjs';
import { ExportType } from '../../shell/environment/enums';
import { storyTypeOf } from '../load/story-type-of';
import { reencodeAsJpeg } from './reencode-as-jpeg';
import { ChapterThumbnail } from './story-thumbnails.model';

/** What is read of a chapter, be it a record or a model. */
interface PicturedChapter {
  id?: string;
  thumbnails?: unknown;
}

type Urls = NonNullable<ChapterThumbnail['urls']>;

/** Finds the stored pictures of chapters. */
export const ThumbnailUrls = {
  /** Where the back end keeps the pictures of chapters that don't name them. */
  generateLegacyThumbnail(storyId: string, chapterId: string): Urls {
    const kind = storyTypeOf(storyId) === ExportType.Module ? 'modules' : 'bookmarks';
    const story = escape(storyId.replace('.json', ''));
    const getUrl = (size: string) =>
      `/thumbs/${kind}/${story}/${size}/chapters/${escape(chapterId)}.jpg`;
    return { small: getUrl('small'), large: getUrl('large') };
  },

  getChapterThumbnail({ id = '', thumbnails }: PicturedChapter, storyId: string): ChapterThumbnail {
    const urls = thumbnails
      ? { ...(thumbnails as Urls) }
      : ThumbnailUrls.generateLegacyThumbnail(storyId, id);
    return { legacy: !thumbnails, storyId, chapterId: id, urls };
  },

  /** By chapter id, in the order of the chapters. */
  getChapterThumbnails(
    storyId: string,
    chapters: readonly PicturedChapter[],
  ): Map<string, ChapterThumbnail> {
    return new Map(
      chapters.map((chapter) => [
        chapter.id ?? '',
        ThumbnailUrls.getChapterThumbnail(chapter, storyId),
      ]),
    );
  },

  /** A copy of the picture at the address, held by this page. */
  makeFreshThumbnail(
    storyId: string,
    chapterId: string,
    address: string,
  ): Observable<ChapterThumbnail> {
    return reencodeAsJpeg(address).pipe(
      map((blob) => ({ storyId, chapterId, snapshot: URL.createObjectURL(blob) })),
    );
  },
};

function escape(id: string): string {
  return id.split('/').map(encodeURIComponent).join('/');
}
