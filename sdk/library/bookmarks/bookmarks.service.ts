/*
 * Fetches a single saved bookmark by its id and converts the reply into the app's content item.
 */
import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { map, Observable } from 'rxjs';
import { ContentItem, readContentItem } from '../../shell/content-items/content-item';
import { buildQueryString } from '../../shell/http/query-string';
import { retryThenEmpty } from '../../shell/http/retry-then-empty';

/** The back end's saved views. */
@Injectable({ providedIn: 'root' })
export class BookmarksService {
  protected readonly http = inject(HttpClient);

  getBookmarkModel(eid: string): Observable<ContentItem> {
    // Once the retries are used up the stream completes without a value, so callers see no error
    // and map doesn't run.
    return this.http
      .get<{ bookmark_info: ContentItem }>(`/ws/search/bookmarks${buildQueryString({ eid })}`)
      .pipe(
        retryThenEmpty(),
        map(({ bookmark_info }) => readContentItem(bookmark_info)),
      );
  }
}
