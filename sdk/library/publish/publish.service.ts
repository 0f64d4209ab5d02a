/*
 * Builds the address of an item and the codes that embed it, and exports many items as a CSV
 * table. getWidgetURL and getWidgetEmbed only compute; the two "generate" methods report to the
 * back end first and then use them. exportBookmarks runs the same two for each row and joins in
 * download addresses and collection names. Apart from its injected services and base addresses the
 * class holds no state, so options and language come with each call.
 */
import { formatDate } from '@angular/common';
import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { MatSnackBar } from '@angular/material/snack-bar';
import { catchError, forkJoin, map, Observable, of } from 'rxjs';
import { ContentViewService } from '../../account/messages/content-view.service';
import { CameraRecord } from '../../engine-bridge/engine-types';
import { ContentItem } from '../../shell/content-items/content-item';
import { Collection, OrganizationsService } from '../../shell/content-items/organizations.service';
import { Deploy } from '../../shell/environment/enums';
import { environment } from '../../shell/environment/environment';
import { JsonHttpOptions } from '../../shell/http/json-http-options';
import { saveFile } from '../../shell/save-file';
import { APP_BASE_URL, VIEWER_BASE_URL } from './base-urls';
import { Dimensions, EmbedPreset } from './publish.model';
import { getWidgetParameters, writeParameters } from './widget-address';
import {
  defaultWidgetOptions,
  extendWidgetOptions,
  getConfigName,
  WidgetOptions,
} from './widget-options';

/**
 * The cast widens the preset's literal type. getWidgetEmbed takes the type of its parameter from
 * here and would otherwise accept no size but 700 by 550.
 */
export const WidgetEmbedConfig = {
  id: 'embedded-orvex',
  dimensions: EmbedPreset.Desktop.dimensions as Dimensions,
  fullScreen: true,
};

/**
 * The order has to match that of the cells in exportBookmarks.
 */
const COLUMNS = [
  ...['Title', 'ID', 'Collection', 'URL', 'iFrame', 'Author'],
  ...['Thumbnail URL', 'Created Date', 'Updated Date'],
];
/**
 * Needs a whole step "widgets", a name and a closing slash: "/widgets/acme/" matches,
 * "/widgets/acme" and "/mywidgets/acme/" don't. It therefore has to be tested before the slashes
 * are trimmed.
 */
const CUSTOM_WIDGET = /(^|\/)widgets\/[^/]+\//;
/**
 * Takes at most one slash off each end: "/viewer/" gives "viewer".
 */
const trimSlashes = (path: string) => path.replace(/^\//, '').replace(/\/$/, '');
const quote = (text: string) => text.replaceAll('"', '&quot;');
/** What would end the attribute that the address stands in. */
const quoteUrl = (url: string) => url.replace(/["<>]/g, encodeURIComponent);
/**
 * Each cell is quoted and its own quotes are doubled, so commas and line breaks stay inside it.
 */
const toCsv = (rows: string[][]) =>
  rows
    .map((row) => row.map((value) => `"${value.replaceAll('"', '""')}"`).join(',') + '\r\n')
    .join('');

/** Turns an item of the library into what people publish: an address, a frame, a picture, a list. */
@Injectable({ providedIn: 'root' })
export class PublishService {
  private readonly appBaseUrl = inject(APP_BASE_URL);
  private readonly viewerBaseUrl = inject(VIEWER_BASE_URL);
  private readonly contentViewService = inject(ContentViewService);
  private readonly http = inject(HttpClient);
  private readonly organizationsService = inject(OrganizationsService);
  private readonly snackBar = inject(MatSnackBar);

  readonly extendWidgetOptions = extendWidgetOptions;
  readonly getConfigName = getConfigName;

  getWidgetConfig(options: WidgetOptions): Record<string, unknown> {
    // Only null counts as not set; false and 0 are kept.
    const entries = Object.entries(options).filter(([, value]) => value !== null);
    return Object.fromEntries(entries.map(([field, value]) => [getConfigName(field), value]));
  }
  isCustomWidget(path: string): boolean {
    return CUSTOM_WIDGET.test(path);
  }

  // Addresses

  getWidgetURL(
    item: ContentItem,
    widgetURL: string,
    options: WidgetOptions = defaultWidgetOptions,
    camera?: CameraRecord | null,
    language = 'en',
    productAccountId?: string,
  ): string {
    const { embed_url_path: ownPath = '' } = item;
    // The item's own path wins only if it names a custom widget; otherwise the given one is used.
    const path = trimSlashes(this.isCustomWidget(ownPath) ? ownPath : widgetURL);
    const parameters = getWidgetParameters(item, options, camera, language, productAccountId);
    // A small page that loads the viewer when somebody wants it.
    const isTiny = !options.autoLoad && path === 'viewer';
    return this.buildWidgetURL(isTiny ? 'tiny-viewer' : path, writeParameters(parameters));
  }
  /** Tells the back end first. */
  generateWidgetURL(
    item: ContentItem,
    widgetURL: string,
    options?: WidgetOptions,
    camera?: CameraRecord | null,
    language?: string,
    productAccountId?: string,
  ): Observable<string> {
    // The address is built once the report has succeeded; a failed report reaches the caller as an
    // error. Arguments left undefined fall back to the defaults of getWidgetURL.
    return this.contentViewService
      .trackContentPublish(item.id, item.type)
      .pipe(
        map(() => this.getWidgetURL(item, widgetURL, options, camera, language, productAccountId)),
      );
  }
  private buildWidgetURL(path: string, query: string): string {
    if (environment.deploy !== Deploy.Local) {
      // Encoded step by step, so that the slashes between them survive: "team?id=x#" becomes
      // "team%3Fid%3Dx%23".
      const steps = path.split('/').map(encodeURIComponent);
      return `${this.appBaseUrl}/${steps.join('/')}/?${query}`;
    }
    // On a local deployment only the tiny viewer has a path of its own; any other, "widgets/acme"
    // too, leads to the viewer's root.
    return `${this.viewerBaseUrl}${path === 'tiny-viewer' ? '/tiny-viewer' : ''}/?${query}`;
  }

  // Codes for other pages

  generateWidgetEmbed(
    item: ContentItem,
    widgetURL: string,
    options?: WidgetOptions,
    dimensions?: Dimensions,
    camera?: CameraRecord | null,
    language?: string,
    productAccountId?: string,
  ): Observable<string> {
    return this.generateWidgetURL(
      item,
      widgetURL,
      options,
      camera,
      language,
      productAccountId,
    ).pipe(map((url) => this.getWidgetEmbed(url, dimensions)));
  }
  getWidgetEmbed(url: string, dimensions = WidgetEmbedConfig.dimensions): string {
    // The fields are written in this order, and numbers and booleans become text.
    const attributes = {
      id: WidgetEmbedConfig.id,
      frameBorder: 0,
      width: dimensions.width,
      height: dimensions.height,
      allowFullScreen: WidgetEmbedConfig.fullScreen,
      loading: 'lazy',
      src: quoteUrl(url),
    };
    const list = Object.entries(attributes).map(([name, value]) => `${name}="${value}"`);
    return `<iframe ${list.join(' ')}></iframe>`;
  }
  getImageEmbed(title: string, url: string, imageUrl: string): string {
    // The text goes into two attributes in double quotes, so its own quotes are replaced first.
    const text = quote(`Quorvane Orvex: ${title}`);
    const image = `<img src="${quoteUrl(imageUrl)}" alt="${text}" title="${text}" />`;
    return `<a href="${quoteUrl(url)}" target="_blank">${image}</a>`;
  }
  saveUserImage(imageData: string, type = 'jpeg'): Observable<string> {
    const body = { image_src: imageData, image_type: type };
    return this.http
      .post<{ url: string }>('/ws/user/image/v1-0', body, JsonHttpOptions)
      .pipe(map(({ url }) => url));
  }

  // Lists

  /** Empty for what can't be downloaded. */
  getDownloadURLs(items: ContentItem[]): Observable<string[]> {
    // A module goes by its module_name if it has one. The request and the search for its token
    // share this function, because both have to use the same id.
    const getId = ({ type, id, module_name }: ContentItem) =>
      type === 'module' ? (module_name ?? id) : id;
    // Favorites and unavailable items are not asked for, yet the result has an entry for each
    // item, in the same order, as exportBookmarks pairs the two by index.
    const content = items
      .filter(({ favorite, unavailable }) => !favorite && !unavailable)
      .map((item) => ({ type: item.type, id: getId(item) }));
    type Reply = { tokens: { type: string; id: string; token: string }[] };
    // A failed request gives empty strings instead of an error, so a table can still be written.
    return this.http.post<Reply>('/ws/download/reserve', { content }).pipe(
      map(({ tokens }) =>
        items.map((item) => {
          // Searched by type and id rather than by position, since there may be fewer tokens than
          // items.
          const found = tokens.find(({ type, id }) => type === item.type && id === getId(item));
          return found?.token ? this.buildDownloadURL(found.token) : '';
        }),
      ),
      catchError(() => of(items.map(() => ''))),
    );
  }
  private buildDownloadURL(token: string): string {
    return `${this.appBaseUrl}/download?t=${encodeURIComponent(token)}`;
  }
  private buildThumbnailURL({ thumbnail_url = '' }: ContentItem): string {
    // Nothing is put between the two, so the thumbnail's path has to bring its own slash, as
    // "/1.jpg" does.
    return `${this.appBaseUrl}${thumbnail_url}`;
  }

  /** Hands the user a table. */
  exportBookmarks(
    items: ContentItem[],
    organizationId: number | string,
    collections: Collection[] | null | undefined,
    widgetURL: string,
    options?: WidgetOptions,
    dimensions?: Dimensions,
    language?: string,
    offlineEnabled = false,
    productAccountId = '',
  ): Observable<true> {
    // Shown at the call itself, while the file waits for a subscriber.
    this.snackBar.open(`Exporting ${items.length} models to CSV...`);
    // forkJoin needs a value from each source, hence the empty list. It isn't read, as the package
    // cells are then left out.
    const downloads = offlineEnabled ? this.getDownloadURLs(items) : of([]);
    return forkJoin([downloads, this.findCollections(organizationId, collections ?? [])]).pipe(
      map(([downloadUrls, collectionNames]): true => {
        const rows = items.map((item, index) => {
          // Rows use getWidgetURL directly, so exporting reports no publishing to the back end.
          const url = this.getWidgetURL(item, widgetURL, options, null, language, productAccountId);
          return [
            item.title ?? '',
            item.id,
            collectionNames.get(item.id) ?? '',
            url,
            this.getWidgetEmbed(url, dimensions),
            item.author ?? '',
            this.buildThumbnailURL(item),
            writeDate(item.create_date_time),
            writeDate(item.update_date_time),
            ...(offlineEnabled ? [downloadUrls[index]] : []),
          ];
        });
        // The extra label and the extra cell of each row hang on the same flag, which keeps the
        // columns aligned.
        const labels = offlineEnabled ? [...COLUMNS, 'Offline Package URL'] : COLUMNS;
        const csv = toCsv([labels, ...rows]);
        // The day is taken in UTC, in the form 2016-01-02.
        const today = new Date().toISOString().slice(0, 10);
        const file = new Blob([csv], { type: 'text/csv;charset=utf-8' });
        saveFile(file, `Quorvane-Widgets-${today}-export.csv`);
        return true;
      }),
    );
  }

  /** The names of the collections, by the ids of what they hold. */
  private findCollections(
    organizationId: number | string,
    collections: Collection[],
  ): Observable<Map<string, string>> {
    // Without this, forkJoin would complete on the empty list without a value, and the export
    // would end with no file.
    if (!collections.length) return of(new Map());
    const contents = collections.map(({ collection_id, collection_name }) =>
      this.organizationsService
        .getCollectionContent(organizationId, collection_id)
        .pipe(map((items) => items.map(({ id }) => [id, collection_name] as const))),
    );
    // Later entries overwrite earlier ones, so an item held by several collections gets the name
    // of the last of them.
    return forkJoin(contents).pipe(map((entries) => new Map(entries.flat())));
  }
}

/**
 * A missing date leaves the cell empty; "2015-06-15T12:00:00" becomes "6/15/15".
 */
const writeDate = (date: string | undefined) => (date ? formatDate(date, 'M/d/yy', 'en') : '');
