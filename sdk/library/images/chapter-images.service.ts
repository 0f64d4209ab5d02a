/*
 * Finds or uploads pictures of chapters. Pictures taken anew are looked up by chapter, turned into
 * JPEG and posted one by one, and each answer is joined with the id of its chapter. Older pictures
 * are instead made afresh from their large version.
 */
import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { catchError, forkJoin, map, Observable, of, switchMap } from 'rxjs';
import { reencodeAsJpeg } from '../../story/pictures/reencode-as-jpeg';
import { ChapterThumbnail } from '../../story/pictures/story-thumbnails.model';
import { ThumbnailUrls } from '../../story/pictures/thumbnail-urls';
import { ImagesService } from './images.service';

interface StoredPictures {
  uris: { small: string; large: string };
}

/** Where the back end keeps the pictures of a chapter now. */
export interface ChapterImageUpload extends StoredPictures {
  chapterId: string;
}

type Chapters = { id?: string; thumbnails?: unknown }[];

/** Brings pictures of chapters to the back end. */
@Injectable({ providedIn: 'root' })
export class ChapterImagesService extends ImagesService {
  private readonly http = inject(HttpClient);

  /** Copies of the pictures that no chapter names. */
  generateFreshChapterImages(
    chapters: Chapters,
    storyId: string,
    force = false,
  ): Observable<ChapterThumbnail[]> {
    // Only legacy pictures are made afresh, or all of them with `force`. `forkJoin` of an empty
    // list would complete without a value, hence the empty array.
    const pictures = chapters
      .map((chapter) => ThumbnailUrls.getChapterThumbnail(chapter, storyId))
      .filter(({ legacy }) => legacy || force)
      .map(({ chapterId, urls }) =>
        ThumbnailUrls.makeFreshThumbnail(storyId, chapterId!, urls!.large),
      );
    return pictures.length ? forkJoin(pictures) : of([]);
  }

  /** Of the chapters that have new ones. */
  saveChapterThumbnails(
    chapters: Chapters,
    registered: ReadonlyMap<string, ChapterThumbnail>,
    registeredIds: Record<string, string>,
  ): Observable<ChapterImageUpload | null>[] {
    return chapters.flatMap(({ id = '' }) => {
      // Two steps lead to the picture: from the chapter's id to the registered id, and from there
      // to the thumbnail. A chapter without a snapshot adds no upload, so positions in the result
      // don't match those in `chapters`.
      const snapshot = registered.get(registeredIds[id])?.snapshot;
      return snapshot ? this.saveNewChapterImage(id, snapshot) : [];
    });
  }

  /** Null when it fails: one picture doesn't spoil the others. */
  saveNewChapterImage(chapterId: string, snapshot: string): Observable<ChapterImageUpload | null> {
    return reencodeAsJpeg(snapshot).pipe(
      switchMap((blob) => this.saveImageBlob(blob)),
      map((stored) => ({ ...stored, chapterId })),
      catchError(() => of(null)),
    );
  }
  saveImageBlob(picture: Blob): Observable<StoredPictures> {
    const form = new FormData();
    // Names and labels the blob but doesn't convert it, so callers must pass a JPEG. Errors go on
    // to the caller.
    form.append('file', new File([picture], 'image.jpg', { type: 'image/jpeg' }));
    return this.http.post<StoredPictures>('/ws/media/images/upload', form);
  }
}
