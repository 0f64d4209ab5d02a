/*
 * Runs StorageService against the browser's real storages and a real IndexedDB, with mocks only
 * where the browser is to refuse. Both page storages are emptied after each test, while the
 * database is deleted just at the end of the last one.
 */
import { TestBed } from '@angular/core/testing';
import { deleteDB, openDB } from 'idb';
import { StorageService } from './storage.service';

describe('StorageService', () => {
  const createService = () => TestBed.inject(StorageService);

  afterEach(() => {
    vi.restoreAllMocks();
    localStorage.clear();
    sessionStorage.clear();
  });

  // Each row has the value, the text that lands in localStorage, and what reading it as JSON
  // gives. A string is stored without quotes, so 'text' doesn't parse and reads as null.
  it.each([
    [5, '5', 5],
    ['text', 'text', null],
    [true, 'true', true],
    [null, 'null', null],
    [{ a: [1] }, '{"a":[1]}', { a: [1] }],
    ['', '', null],
  ])('keeps %j for good', (value, text, json) => {
    const service = createService();
    expect(service.setLocalItem('key', value)).toBe(true);
    expect(localStorage.getItem('key')).toBe(text);
    expect(service.getLocalItem('key')).toBe(text);
    expect(service.getLocalJSON('key')).toEqual(json);
  });

  it('keeps a value for as long as the tab lives', () => {
    const service = createService();
    service.setSessionItem('seen', ['a']);
    expect(service.getSessionItem('seen')).toEqual(['a']);
    service.clearStorage();
    expect(service.getSessionItem('seen')).toBeNull();
  });

  it('says when the browser refuses a value', () => {
    // Both storages inherit setItem from this prototype, so one mock makes them both refuse.
    vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
      throw new DOMException('', 'QuotaExceededError');
    });
    const service = createService();
    expect(service.setLocalItem('key', 1)).toBe(false);
    expect(service.setSessionItem('key', 1)).toBe(false);
  });

  it('remembers for the page where the browser forbids its storage', () => {
    vi.spyOn(window, 'localStorage', 'get').mockImplementation(() => {
      throw new DOMException('', 'SecurityError');
    });
    // Must come after the mock, because the service opens its storages once, while its fields are
    // set.
    const service = createService();
    expect(service.setLocalItem('key', { a: 1 })).toBe(true);
    expect(service.getLocalJSON('key')).toEqual({ a: 1 });
    vi.restoreAllMocks();
    expect(localStorage.getItem('key')).toBeNull();
  });

  it('keeps whole stories in its database', async () => {
    const service = createService();
    await service.setDatabaseItem('previewStory', { chapters: [1] });
    expect(await service.getDatabaseItem('previewStory')).toEqual({ chapters: [1] });
    expect(await service.getDatabaseItem('nothing')).toBeUndefined();
  });

  it('lets another tab upgrade the database, and reads on', async () => {
    const service = createService();
    await service.setDatabaseItem('previewStory', 'kept');
    // Being above the service's version 2, this makes the service close its connection, without
    // which the upgrade would wait. The read below then asks for 2 again, gets a VersionError, and
    // opens the database at the version it has.
    const newer = await openDB('OrvexDatabase', 1000);
    expect(await service.getDatabaseItem('previewStory')).toBe('kept');
    newer.close();
    // The service's reopened connection gives way to the deletion through the same blocking
    // callback.
    await deleteDB('OrvexDatabase');
  });
});
