/*
 * Gives two announcements at once to the queue that stands in for `LiveAnnouncer`, and reads the
 * live region as each is said. The second waits its turn, so each reading finds its own text.
 */
import { LiveAnnouncer } from '@angular/cdk/a11y';
import { TestBed } from '@angular/core/testing';
import { QueuedAnnouncer } from './queued-announcer';

it('says all announcements, one after the other', async () => {
  TestBed.configureTestingModule({
    providers: [{ provide: LiveAnnouncer, useClass: QueuedAnnouncer }],
  });
  const announcer = TestBed.inject(LiveAnnouncer);
  const heard: (string | null)[] = [];
  const listen = () => heard.push(document.querySelector('[aria-live]')!.textContent);
  await Promise.all(
    ['Object shown', 'zoom in complete'].map((text) => announcer.announce(text).then(listen)),
  );
  expect(heard).toEqual(['Object shown', 'zoom in complete']);
});
