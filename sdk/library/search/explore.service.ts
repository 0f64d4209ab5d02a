/*
 * Looks up a single module in the library by its id, in either the short or the full form, and
 * serves as the base of LibrarySearchService.
 */
import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { map, Observable, of } from 'rxjs';
import { ContentItem, readContentItem } from '../../shell/content-items/content-item';
import { environment } from '../../shell/environment/environment';
import { buildQueryString } from '../../shell/http/query-string';
import { retryThenEmpty } from '../../shell/http/retry-then-empty';

const PREFIX = 'Condition.content';

/** Finds content in the library. */
@Injectable({ providedIn: 'root' })
export class ExploreService {
  protected readonly http = inject(HttpClient);

  /** The record of a module, if the library has one. */
  getConditionModel(id: string): Observable<ContentItem | null | undefined> {
    // Null means that nobody asked. An empty answer from the back end gives undefined instead.
    if (environment.offline) return of(null);
    const query = buildQueryString({ q: this.toDatabaseContentId(id) });
    return this.http.get<ContentItem[]>(`/search/conditions${query}`).pipe(
      retryThenEmpty(),
      map(([item]) => item && readContentItem(item)),
    );
  }

  /**
   * "a/b" and "a/b.json" both become "Condition.content.a.b.json". An id that already contains the
   * prefix is returned untouched, so converting twice does no harm.
   */
  toDatabaseContentId(id: string): string {
    if (id.includes(PREFIX)) return id;
    return `${PREFIX}.${id.replace('.json', '').replaceAll('/', '.')}.json`;
  }
}
