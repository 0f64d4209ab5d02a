/*
 * Checks that a view reader waits until the canvas has the size its box will end up with. The box
 * grows from 100px to 200px after the room was filled, and five frames alone must not yield a
 * reading. Then either a new fill with more frames or the time limit settles it, and the height
 * read must be 200.
 */
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { of } from 'rxjs';
import { LONGEST_FLIGHT } from '../../engine-bridge/camera/motion-constants';
import { EngineCameraState } from '../../engine-bridge/camera/engine-camera.state';
import { EngineEvent } from '../../engine-bridge/engine-event';
import { getEnginePosition } from '../../engine-bridge/engine/engine.selectors';
import { EngineState } from '../../engine-bridge/engine/engine.state';
import { provideTestStore } from '../../shell/testing/test-store';
import { StoryChaptersStateDefaults } from '../../story/chapters/story-chapters.model';
import { ModelRoom } from '../../view/view-page/model-room';
import { createViewReader } from './view-reader';

const passFrames = () => {
  for (let frame = 0; frame < 5; frame++) Orvex.events.fire(EngineEvent.Tick);
};

// A `0s` transition never runs, so only the unfilled room delays the reading. The one of `3600s`
// is still moving when the time limit finishes it.
it.each([
  [
    'once the canvas has followed',
    '0s',
    (room: ModelRoom) => {
      room.fill();
      passFrames();
    },
  ],
  ['at last, where no frames come', '3600s', () => vi.advanceTimersByTime(LONGEST_FLIGHT)],
])('reads the view in the size that panels leave it: %s', (_, duration, settle) => {
  // RxJS timers run on `setInterval` and `Date`, so these are faked before the reader subscribes.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] });
  const box = document.body.appendChild(document.createElement('div'));
  onTestFinished(() => {
    vi.useRealTimers();
    box.remove();
  });
  // A ready chapter lets the wait for frames start at once.
  const chapters = [{ id: 'heart', readyState: { model: true } }];
  const storyChapters = { ...StoryChaptersStateDefaults, chapters, selectedChapter: 'heart' };
  TestBed.configureTestingModule({
    providers: [provideTestStore([EngineState, EngineCameraState], { storyChapters })],
  });
  const room = TestBed.inject(ModelRoom);
  room.box = box;
  box.style.height = '100px';
  room.fill();
  Object.assign(box.style, { transition: `height ${duration}`, height: '200px' });

  const heights: unknown[] = [];
  const read = () => of(TestBed.inject(Store).selectSnapshot(getEnginePosition)?.height);
  const readView = TestBed.runInInjectionContext(createViewReader);
  readView(read).subscribe((height) => heights.push(height));
  passFrames();
  expect(heights).toEqual([]);
  settle(room);
  expect(heights).toEqual([200]);
});
