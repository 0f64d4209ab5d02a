/*
 * Fetches the description of a structure by name, source and language, and turns the reply into a
 * `NodeDescription`. The request path is the key under which an answer is kept, so a repeated
 * question needs no network. A 404 counts as the answer null and is kept too; other errors reach
 * the subscriber and are not stored.
 */
import { HttpClient, HttpErrorResponse } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import {
  asyncScheduler,
  catchError,
  map,
  Observable,
  of,
  subscribeOn,
  tap,
  throwError,
} from 'rxjs';
import { environment } from '../../shell/environment/environment';
import { buildQueryString } from '../../shell/http/query-string';
import { NodeInfoSource } from '../../shell/view/view.model';
import { NodeDescription } from './node-description';

const NOT_FOUND = 404;
const PLANS: Record<NodeInfoSource, string> = {
  [NodeInfoSource.Quorvane]: 'quorvane',
  [NodeInfoSource.Wikipedia]: 'wiki',
  [NodeInfoSource.NCIT]: 'ncit',
};

interface DescriptionReply {
  latin_term: string;
  description: string;
  source: string;
  url: string;
}

/** Asks for the descriptions of structures, and remembers every answer. */
@Injectable({ providedIn: 'root' })
export class ContentInfoService {
  private readonly http = inject(HttpClient);
  /**
   * Null means that the source has no description; a missing key means that nothing has been
   * learnt yet.
   */
  private readonly answers = new Map<string, NodeDescription | null>();

  /** Emits null for a structure that the source does not describe. */
  queryNodeInfo(
    name: string,
    source: NodeInfoSource,
    lang = 'en',
    useCache = true,
  ): Observable<NodeDescription | null> {
    // Comes before the map is read, so offline even a remembered description is not given, and
    // this null is not stored.
    if (environment.offline) return of(null);
    const query = buildQueryString({ name, plan: PLANS[source], ol: lang });
    const path = `/search/descriptions${query}`;
    const known = this.answers.get(path);
    if (useCache && known !== undefined) return of(known);
    // `catchError` stands before `tap` so that the null of a 404 is stored as well. With
    // `useCache` false the new answer still replaces the old one.
    return this.http.get<DescriptionReply>(path).pipe(
      // The click that asks has enough to do.
      subscribeOn(asyncScheduler),
      map((reply) => readDescription(name, reply)),
      catchError((error: HttpErrorResponse) =>
        error.status === NOT_FOUND ? of(null) : throwError(() => error),
      ),
      tap((answer) => this.answers.set(path, answer)),
    );
  }
}

function readDescription(label: string, reply: DescriptionReply): NodeDescription {
  const { latin_term: latinLabel, description, source, url: sourceLink } = reply;
  return { label, latinLabel, description, source, sourceLink };
}
