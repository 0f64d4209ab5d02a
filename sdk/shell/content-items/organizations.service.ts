/*
 * Turns calls about teams and their collections into HTTP requests. Reading goes through
 * `getCollections`, which builds the query string and normalizes the content of each collection
 * before the caller sees it; `getCollectionContent` builds on that, takes the first collection,
 * fills in defaults and filters. The calls that write hand back the server's reply as it is. The
 * service keeps no collections, so a caller that has changed something must ask again to see the
 * result.
 */
import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { map, Observable } from 'rxjs';
import { OrganizationAttribute } from '../../account/records/account-records';
import { buildQueryString, QueryParams } from '../http/query-string';
import { ContentItem, contentItemDefaults, normalizeContentItem } from './content-item';

const COLLECTION = '/ws/organization/collection';

type Id = number | string;

/** A named, ordered list of content that a team shares. */
export interface Collection {
  collection_id: Id;
  collection_name: string;
  group_id: Id;
  collection_content?: Partial<ContentItem>[];
  collection_updatedate?: string;
  collection_createdate?: string;
}

/**
 * The sign gives the direction. A bare plus in a query string can be read as a space, so it has to
 * travel encoded, as in `%2Bcustom_sort_order`.
 */
export enum CollectionSortOrder {
  IdAsc = '+collection_id',
  IdDesc = '-collection_id',
  NameAsc = '+collection_name',
  NameDesc = '-collection_name',
  UpdateDateAsc = '+collection_updatedate',
  UpdateDateDesc = '-collection_updatedate',
  CreateDateAsc = '+collection_createdate',
  CreateDateDesc = '-collection_createdate',
  CustomAsc = '+custom_sort_order',
  CustomDesc = '-custom_sort_order',
}

export interface CollectionQuery extends QueryParams {
  group_id: Id;
  /**
   * With null, the parameter is left out of the address.
   */
  collection_id?: Id | null;
  include_content?: 0 | 1;
  sort_order?: CollectionSortOrder[];
}

interface AddedContent {
  collection_id: Id;
  content_list: { content_type: string; content_id: string }[];
}

interface RemovedContent {
  collection_id: Id;
  collection_content_id_list: Id[];
}

/** Teams and their collections. Nothing is sent until the caller subscribes. */
@Injectable({ providedIn: 'root' })
export class OrganizationsService {
  private readonly http = inject(HttpClient);

  createOrganization(organization: object): Observable<unknown> {
    return this.http.post('/ws/organization/create', organization);
  }

  updateOrganization(organization: object): Observable<unknown> {
    return this.http.post('/ws/organization/update', organization);
  }

  getPublicProfile(params: Record<string, string | number>): Observable<unknown> {
    return this.http.get('/ws/organization/public/profile', { params: { ...params } });
  }

  /**
   * Both type and name must match. The first match wins, and without one the result is undefined.
   */
  getOrganizationAttribute(
    attributes: OrganizationAttribute[],
    type: string,
    name: string,
  ): OrganizationAttribute | undefined {
    return attributes.find((attribute) => attribute.type === type && attribute.name === name);
  }

  /** Writes the default order into `params`, where none is given. */
  getCollections(params: CollectionQuery): Observable<Collection[]> {
    // An empty array counts as given and stays. The caller's object keeps the order written here,
    // so it goes out again if the object is used for another call.
    params.sort_order ??= [CollectionSortOrder.CustomAsc, CollectionSortOrder.NameDesc];
    return this.http
      .get<Collection[]>(COLLECTION + buildQueryString(params))
      .pipe(map((collections) => collections.map((item) => this.normalizeCollectionModel(item))));
  }

  /** The available items whose title has every word of the search. */
  getCollectionContent(groupId: Id, collectionId: Id, search = ''): Observable<ContentItem[]> {
    const words = search.toLowerCase().split(' ');
    // `as const` keeps the type at 1; a plain number wouldn't fit `0 | 1`. The object is made anew
    // for each call, so the default order lands in it and in nothing of the caller's.
    const query = { group_id: groupId, collection_id: collectionId, include_content: 1 as const };
    // An item without a title passes any search. An empty search gives one empty word, which every
    // title contains, so all available items pass.
    const isWanted = ({ title, unavailable }: ContentItem) =>
      !unavailable && (!title || words.every((word) => title.toLowerCase().includes(word)));
    // Ids and flags are already normalized when the items get here. A collection without content
    // gives an empty list.
    return this.getCollections(query).pipe(
      map(([{ collection_content: content = [] }]) =>
        content
          .map((item) => ({ ...contentItemDefaults, ...item }) as ContentItem)
          .filter(isWanted),
      ),
    );
  }

  addCollection(groupId: Id, name: string): Observable<unknown> {
    return this.http.post(COLLECTION, { group_id: groupId, collection_name: name });
  }

  removeCollection({ group_id, collection_id }: Collection): Observable<unknown> {
    return this.http.delete(COLLECTION, { body: { group_id, collection_id } });
  }

  /**
   * Posts to the same address as `addCollection`; the `collection_id` in the body is what sets the
   * two apart.
   */
  renameCollection({ group_id, collection_id }: Collection, name: string): Observable<unknown> {
    return this.http.post(COLLECTION, { group_id, collection_id, collection_name: name });
  }

  /**
   * The array's order is the new order, and only the ids are sent: [{ collection_id: 3 }, {
   * collection_id: 1 }] goes out as [3, 1].
   */
  reorderCollections(groupId: Id, collections: Collection[]): Observable<unknown> {
    return this.http.post(`${COLLECTION}/sort-order`, {
      group_id: groupId,
      collection_id_sort_list: collections.map(({ collection_id }) => collection_id),
    });
  }

  updateCollectionContent(
    groupId: Id,
    addContent: AddedContent[],
    removeContent: RemovedContent[],
  ): Observable<unknown> {
    return this.http.post(`${COLLECTION}/content`, {
      group_id: groupId,
      add_content: addContent,
      remove_content: removeContent,
    });
  }

  /**
   * Changes the items in place and returns the same object. Doing it twice does no harm to a
   * module's id: `Condition.content.a.b.json` becomes `a/b`, which then stays.
   */
  normalizeCollectionModel(collection: Collection): Collection {
    collection.collection_content?.forEach(normalizeContentItem);
    return collection;
  }
}
