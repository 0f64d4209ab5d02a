/*
 * Checks the addresses that LibrarySearchService asks for and what it makes of the replies. The
 * searches compare whole addresses, so a change in escaping or in parameter order shows up at
 * once. Lookups and categories are tested with ids and tags in several spellings.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { readContentItem } from '../../shell/content-items/content-item';
import { environment } from '../../shell/environment/environment';
import { LibrarySearchService } from './library-search.service';

describe('LibrarySearchService', () => {
  let service: LibrarySearchService;
  let http: HttpTestingController;

  beforeEach(() => {
    TestBed.configureTestingModule({
      providers: [provideHttpClient(), provideHttpClientTesting()],
    });
    service = TestBed.inject(LibrarySearchService);
    http = TestBed.inject(HttpTestingController);
  });
  afterEach(() => {
    // The environment is shared, so a test that goes offline would take the later ones with it. It
    // is reset first because verify() may throw.
    environment.offline = false;
    http.verify();
  });

  // Two spaces count as one, the empty tag disappears, and quotes inside a tag are removed before
  // it is quoted. Without arguments, "live" and English remain.
  it.each<[Parameters<LibrarySearchService['search']>, string]>([
    [[], '/search?k=&t=%22live%22&il=en&ol=en&odns=true'],
    [
      ['heart  valve', ['', 'Bony Landmarks'], 'es'],
      '/search?k=heart+valve&t=%22live%22+%22Bony%20Landmarks%22&il=es&ol=es&odns=true',
    ],
    [
      ['lung & c#+', ['a"&t="b']],
      '/search?k=lung+%26+c%23%2B&t=%22live%22+%22a%26t%3Db%22&il=en&ol=en&odns=true',
    ],
  ])('searches for %j', (words, address) => {
    const found = vi.fn();
    service.search(...words).subscribe(found);
    const reply = [{ id: 'Condition.content.a.b.json', type: 'module', tags: ['quiz'] }];
    http.expectOne(address).flush(reply);
    // A call is a list of arguments, hence the double brackets around the one item.
    expect(found.mock.lastCall).toMatchObject([[{ id: 'a/b', quiz: true, favorite: false }]]);
  });

  it('looks a module up by either of its ids, and nothing without a network', () => {
    const found = vi.fn();
    // All three spellings have to lead to the same request.
    for (const id of ['a/b', 'a/b.json', 'Condition.content.a.b.json']) {
      service.getConditionModel(id).subscribe(found);
      http.expectOne('/search/conditions?q=Condition.content.a.b.json').flush([]);
    }
    expect(found.mock.calls).toEqual([[undefined], [undefined], [undefined]]);
    environment.offline = true;
    // No request is expected here, and verify() would report one.
    service.getConditionModel('a/b').subscribe(found);
    expect(found).toHaveBeenLastCalledWith(null);
    expect(service.toAppContentId('Condition.content.a.b.json')).toBe('a/b');
  });

  // Cardiology is a specialty, so only the story category finds it. Tags without a match give
  // undefined, and missing tags give null.
  it.each([
    [['x', 'REGIONAL'], 'REGIONAL', 'REGIONAL'],
    [['Cardiology'], undefined, 'Cardiology'],
    [undefined, null, null],
  ])('sorts content with the tags %j', (tags, category, storyCategory) => {
    const item = readContentItem({ id: 'a', tags });
    expect(service.getBookmarkCategory(item)).toBe(category);
    expect(service.getStoryCategory(item)).toBe(storyCategory);
  });
});
