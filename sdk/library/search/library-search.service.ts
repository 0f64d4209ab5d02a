/*
 * Adds searching, showcases and categories to the module lookup it inherits. Replies that hold
 * content pass through readContentItem before anyone sees them, so callers get items of one shape
 * whichever request they came from. The category methods need no request: they compare the tags of
 * an item with the fixed lists.
 */
import { Injectable } from '@angular/core';
import { map, Observable, of } from 'rxjs';
import { ContentItem, readContentItem } from '../../shell/content-items/content-item';
import { buildQueryString } from '../../shell/http/query-string';
import { Showcase } from '../bookmarks/showcase';
import {
  ContentCategories,
  ContentCategory,
  HeroImages,
  heroQuickTags,
  HeroQuickTag,
} from './content-categories';
import { ExploreService } from './explore.service';

const DefaultSearchTags = ['live'];
/** The back end reads a plus as a space. */
const joinWords = (words: string[]) => words.map(encodeURIComponent).join('+');

/** Searches the whole library. The viewer itself only looks up what is open. */
@Injectable({ providedIn: 'root' })
export class LibrarySearchService extends ExploreService {
  search(query = '', tags: string[] = [], language = 'en'): Observable<ContentItem[]> {
    // Splitting at runs of spaces avoids empty words between two others. An empty query still
    // yields one empty word and so "k=".
    const words = joinWords(query.split(/ +/));
    const wanted = [...DefaultSearchTags, ...tags].filter((tag) => !!tag);
    // The quotes hold a tag of several words together, as in %22Bony%20Landmarks%22. Quotes within
    // the tag are removed, since they would end it early.
    const quoted = joinWords(wanted.map((tag) => `"${tag.replaceAll('"', '')}"`));
    const lang = encodeURIComponent(language);
    // The words are already encoded. Encoding them once more would turn the joining plus into %2B.
    return this.http
      .get<ContentItem[]>(`/search?k=${words}&t=${quoted}&il=${lang}&ol=${lang}&odns=true`)
      .pipe(map((items) => this.resultsToBookmarks(items)));
  }
  getAnatomyCategory(
    query: string,
    category: string,
    tags: string[] = [],
    language?: string,
  ): Observable<ContentItem[]> {
    // The category is just the first of the tags. A missing language falls back to the default of
    // search.
    return this.search(query, [category, ...tags], language);
  }
  searchInternal(query = '', directory = ''): Observable<ContentItem[]> {
    return this.http
      .get<ContentItem[]>(`/ws/search/internal${buildQueryString({ k: query, dir: directory })}`)
      .pipe(map((items) => this.resultsToBookmarks(items)));
  }

  getShowcase(): Observable<Showcase[]> {
    return this.http.get<Showcase[]>('/assets/bookmarks/showcase.json').pipe(
      map((showcases) =>
        showcases.map((showcase) => ({
          ...showcase,
          bookmarks: this.resultsToBookmarks(showcase.bookmarks),
        })),
      ),
    );
  }
  createMockShowcase(items: ContentItem[]): Showcase {
    // Every placeholder gets a list of its own, though the items in it are shared.
    return { title: ' ', description: ' ', url: '', bookmarks: [...items], loading: true };
  }
  createMockShowcases(count: number, items: ContentItem[]): Showcase[] {
    return Array.from({ length: count }, () => this.createMockShowcase(items));
  }
  resultsToBookmarks(items: ContentItem[]): ContentItem[] {
    // map also passes the index, which a second parameter of readContentItem would receive.
    return items.map(readContentItem);
  }

  getBookmarkCategory(item: ContentItem): string | null | undefined {
    return findCategory(item, ContentCategories.categories);
  }
  getStoryCategory(item: ContentItem): string | null | undefined {
    // Searches the lists together, so "all" and "public" count as categories here too.
    return findCategory(item, Object.values(ContentCategories).flat());
  }
  toAppContentId(id: string): string {
    // The ending has to go before the dots become slashes, or "a.b.json" would end in "/json".
    return id.replace('Condition.content.', '').replace('.json', '').replaceAll('.', '/');
  }

  getHeroImages(): Observable<string[]> {
    // The constant list itself is handed out, so callers should not change it.
    return of(HeroImages);
  }
  getHeroQuickTags(): Observable<HeroQuickTag[]> {
    return of(heroQuickTags);
  }
}

/** As the item spells it. */
function findCategory({ tags }: ContentItem, categories: ContentCategory[]) {
  if (!tags) return null;
  const ids = new Set(categories.map(({ id }) => id.toLowerCase()));
  // The order of the item's tags decides, not that of the categories. Undefined means that none
  // matched.
  return tags.find((tag) => ids.has(tag.toLowerCase()));
}
