/*
 * Reads and writes modules and states in the content database, and finds out which states the
 * loaded scene draws on. The helpers of module-paths build the module paths, encodePath makes them
 * fit for an address, and the listings are unwrapped from their replies. Requests go out on
 * subscription, once for each subscriber. The service keeps no data between calls; getUsedStates
 * reads the global scene anew each time.
 */
import { HttpClient, HttpErrorResponse } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import { catchError, defer, map, Observable, of } from 'rxjs';
import { ContentItem, contentItemDefaults } from '../../shell/content-items/content-item';
import { ExportType } from '../../shell/environment/enums';
import { encodePath } from '../../shell/http/encode-path';
import { JsonHttpOptions } from '../../shell/http/json-http-options';
import {
  formatModulePath,
  generateModulePath,
  generateSaveModule,
  JSONStringify,
  parseScenePath,
} from './module-paths';

const MODULES = '/content/modules/';

export const PrimaryContentCategories = [
  'production',
  'client',
  'preview',
  'internal_content',
  'public_preview',
  'demos',
  'social',
  'exports',
  'real_data',
];

export enum ModuleSaveResult {
  Success = 'success',
  Fail = 'fail',
}

/** What the content database has at a path. */
interface Entry {
  /**
   * The full path with its suffix, such as "/content/modules/demos/a.json".
   */
  name: string;
}

/** The content database's store of modules. */
@Injectable({ providedIn: 'root' })
export class ModulesService {
  private readonly http = inject(HttpClient);

  /**
   * None of these helpers uses "this", so they can be handed on as plain fields.
   */
  readonly formatModulePath = formatModulePath;
  readonly generateModulePath = generateModulePath;
  readonly generateSaveModule = generateSaveModule;
  readonly JSONStringify = JSONStringify;
  readonly parseScenePath = parseScenePath;

  /** Tells what became of it, and never fails. */
  saveModule(module: object, path: string): Observable<ModuleSaveResult> {
    // Inside defer, an error thrown while encoding the path or writing the JSON also reaches
    // catchError. It has no status, so the comparison is false and the result is Fail.
    return defer(() =>
      this.http.put(
        `cdb/content/modules/${encodePath(formatModulePath(path))}`,
        JSONStringify(module),
        JsonHttpOptions,
      ),
    ).pipe(
      map(() => ModuleSaveResult.Success),
      // An answer that isn't JSON counts as an error of the request.
      catchError(({ status }: HttpErrorResponse) =>
        of(status >= 200 && status <= 202 ? ModuleSaveResult.Success : ModuleSaveResult.Fail),
      ),
    );
  }
  mergeModule(mezzanPath: string, bridgePath: string, mergeOption = 'exception') {
    // Both paths are expected without their suffix, as it is added here unconditionally.
    const body = {
      mezzan: `${mezzanPath}.json`,
      bridge: `${bridgePath}.json`,
      merge_option: mergeOption,
    };
    return this.http.post<unknown>('/cdb/merge/modules', body, JsonHttpOptions);
  }
  copyState(sourceState: string, targetState: string): Observable<unknown> {
    // Copied, because other requests share these headers. The source travels as a header, just as
    // given; the target becomes part of the address and is encoded.
    const headers = { ...JsonHttpOptions.headers, 'source-state': sourceState };
    return defer(() =>
      this.http.put(`cdb/copy/content/states/${encodePath(targetState)}`, {}, { headers }),
    );
  }

  /**
   * The literal type of asItems picks the overload: true gives content items, false or nothing
   * gives the raw entries.
   */
  listContents(
    primary: string,
    secondary: string,
    file: string,
    asItems: true,
  ): Observable<ContentItem[]>;
  listContents(
    primary: string,
    secondary?: string,
    file?: string,
    asItems?: false,
  ): Observable<Entry[]>;
  listContents(
    primary: string,
    secondary = '',
    file = '',
    asItems = false,
  ): Observable<ContentItem[] | Entry[]> {
    // Empty parts drop out: "client" alone lists that folder, while "client", "a c" and "scene"
    // ask for "client/a c/scene.json".
    return this.list('modules', generateModulePath(primary, secondary, file)).pipe(
      map((entries) => (asItems ? entries.map(toContentItem) : entries)),
    );
  }
  getState(state: string): Observable<Entry[]> {
    return this.list('states', state);
  }
  /** Without a path, all of them. */
  private list(kind: 'modules' | 'states', path: string): Observable<Entry[]> {
    // An empty path skips encodePath, and the address then ends after the kind, at the top of the
    // store.
    return defer(() =>
      this.http.get<{ contents: Entry[] }>(`/cdb/ls/content/${kind}/${path && encodePath(path)}`),
    ).pipe(map(({ contents }) => contents));
  }

  getClients(): Observable<string[]> {
    return this.http
      .get<{ clients: string[] }>('/search/client')
      .pipe(map(({ clients }) => clients));
  }
  getPrimaryCategories(): Observable<string[]> {
    // Hands out the shared array itself, so subscribers must not change it.
    return of(PrimaryContentCategories);
  }
  getSecondaryCategories(primary: string): Observable<string[]> {
    // Only the clients are asked of the back end; the other categories answer at once from fixed
    // lists.
    if (primary === 'client') return this.getClients();
    return of(primary === 'production' ? ['maleAdult', 'femaleAdult'] : []);
  }

  /** Where the assets of the scene come from. */
  getUsedStates(): string[] {
    // A field that an object lacks gives '', which is filtered out below.
    const ids = Object.values(Orvex.scene.objects).flatMap((object) => [
      ...getAssets(object, ['transformId', 'morphId', 'geometryId', 'materialId']),
      ...((object as { renderables?: object[] }).renderables ?? []).flatMap((renderable) =>
        getAssets(renderable, ['morphId', 'geometryId', 'materialId']),
      ),
    ]);
    // A Set keeps the order of first appearance: m1, m3, m1, m2 becomes m1, m3, m2.
    return [...new Set(ids.filter(Boolean))];
  }
  getPropertyState(record: object, field: string): string {
    // The bare name means the function of the module, not this method, so this is no recursion.
    return getPropertyState(record, field);
  }
}

const getAssets = (record: object, fields: string[]) =>
  fields.map((field) => getPropertyState(record, field));

/** The part of an asset's id that names the state: "m1" of "m1/geo". */
function getPropertyState(record: object, field: string): string {
  const id = (record as Record<string, unknown>)[field];
  // The limit of 1 keeps just the first step; an id without a slash comes back whole.
  return id ? `${id}`.split('/', 1)[0] : '';
}

/**
 * Entry "/content/modules/demos/a.json" gets the id "demos/a" and the title "a". The defaults are
 * spread first, so that these fields win over them.
 */
function toContentItem({ name }: Entry): ContentItem {
  return {
    ...contentItemDefaults,
    id: name.replace(MODULES, '').replace('.json', ''),
    title: name.split('/').at(-1)!.replace('.json', ''),
    type: ExportType.Module,
  };
}
