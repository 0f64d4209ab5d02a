/*
 * Checks the requests that OrganizationsService sends and what it makes of a reply, with Angular's
 * testing backend in place of a server. A call is subscribed first, as nothing is sent before
 * that; then `expectOne` catches the request and, where the reply matters, `flush` answers it. The
 * last block hands plain objects to `normalizeContentItem` and needs no TestBed.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { normalizeContentItem } from './content-item';
import { OrganizationsService } from './organizations.service';

describe('OrganizationsService', () => {
  let service: OrganizationsService;
  let http: HttpTestingController;

  beforeEach(() => {
    TestBed.configureTestingModule({
      providers: [provideHttpClient(), provideHttpClientTesting()],
    });
    service = TestBed.inject(OrganizationsService);
    http = TestBed.inject(HttpTestingController);
  });

  it('asks for collections in the team’s own order', () => {
    // The null `collection_id` drops out of the address, while the empty `note` stays as `note=`.
    service.getCollections({ group_id: 7, collection_id: null, note: '' }).subscribe();
    http.expectOne(
      '/ws/organization/collection?group_id=7&note=&sort_order=%2Bcustom_sort_order%2C-collection_name',
    );
  });

  it('finds the available content whose title has every word', () => {
    const collection_content = [
      { id: 'a', title: 'The beating Heart', tags: ['quiz'] },
      { id: 'b', title: 'Heart' },
      { id: 'c', title: 'A heart that beats', unavailable: true },
      { id: 'Condition.content.a.b.json', type: 'module' },
    ];
    // Of the four, `b` lacks "beat" and `c` is unavailable. The module has no title, so the search
    // can't rule it out. The two spaces in the search make an empty word, which any title
    // contains.
    let ids: string[] = [];
    service.getCollectionContent(7, 1, 'heart  BEAT').subscribe((items) => {
      ids = items.map(({ id, type }) => `${type} ${id}`);
    });
    // The service writes the query into the URL itself, so the matcher looks there and not in the
    // request's params.
    http
      .expectOne((request) => request.url.includes('include_content=1'))
      .flush([{ collection_content }]);
    expect(ids).toEqual(['bookmark a', 'module a/b']);
  });

  it('names the collection to remove in the body', () => {
    service
      .removeCollection({ collection_id: 1, collection_name: 'Hearts', group_id: 7 })
      .subscribe();
    const { request } = http.expectOne({ method: 'DELETE', url: '/ws/organization/collection' });
    expect(request.body).toEqual({ group_id: 7, collection_id: 1 });
  });
});

describe('normalizeContentItem', () => {
  // A tag counts only as a whole: `mode-quiz` sets the view mode but not `quiz`. In the second row
  // the given `viewMode` stays, whatever the tags say.
  it.each([
    [{ tags: ['mode-content', 'mode-quiz'] }, { viewMode: 'mode-quiz', quiz: false }],
    [
      { tags: ['quiz'], viewMode: 'mode-content' },
      { viewMode: 'mode-content', quiz: true },
    ],
    [{ tags: ['tour', 'low definition'] }, { viewMode: '', tour: true, lowDefinition: true }],
    [{}, { viewMode: '', tour: false }],
  ])('reads %j', (item, expected) => {
    expect(normalizeContentItem(item as object)).toMatchObject(expected);
  });
});
