/*
 * Feeds made-up frame times to FrameRate, half a second per rate: after 12, the third low one of
 * 10, 10, 8 turns the answer true.
 */
import { FrameRate } from './frame-rate';

it('calls a device slow when three half seconds in a row had few frames', () => {
  const frameRate = new FrameRate(0);
  let now = 0;
  const countFrames = (rate: number) => {
    const count = rate / 2;
    const answers = Array.from({ length: count }, (_, frame) =>
      frameRate.isSlow(now + (500 * (frame + 1)) / count),
    );
    now += 500;
    return answers.at(-1);
  };
  expect([12, 10, 10, 8, 8].map(countFrames)).toEqual([false, false, false, true, true]);
});
