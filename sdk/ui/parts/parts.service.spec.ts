/*
 * Lets the network fail, answer once and fail again, and expects a single call of isThere to bring
 * the part all the same.
 */
import { TestBed } from '@angular/core/testing';
import { PartsService } from './parts.service';

it('gets a part also when the network breaks again after it has come back', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  const broken = new TypeError('Failed to fetch');
  // The three queued outcomes go first, in order; later calls get an empty response.
  vi.spyOn(window, 'fetch')
    .mockImplementation(async () => new Response())
    .mockRejectedValueOnce(broken)
    .mockResolvedValueOnce(new Response())
    .mockRejectedValueOnce(broken);
  const service = TestBed.inject(PartsService);
  expect(service.isThere('help')).toBe(false);
  await vi.advanceTimersByTimeAsync(5000);
  vi.useRealTimers();
  await expect.poll(service.loaded).toEqual(['help']);
});
