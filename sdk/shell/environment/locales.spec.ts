import { storedLocaleId } from './locales';

describe('storedLocaleId', () => {
  afterEach(() => {
    vi.restoreAllMocks();
    localStorage.clear();
  });

  it.each([
    ['ja', 'ja'],
    ['pt-PT', 'pt-PT'],
    ['en', 'en-US'],
    ['ja-JP', 'en-US'],
  ])('starts %s in %s', (stored, id) => {
    localStorage.setItem('locale', stored);
    expect(storedLocaleId()).toBe(id);
  });

  it('starts in English where the browser forbids its storage', () => {
    vi.spyOn(window, 'localStorage', 'get').mockImplementation(() => {
      throw new DOMException('', 'SecurityError');
    });
    expect(storedLocaleId()).toBe('en-US');
  });
});
