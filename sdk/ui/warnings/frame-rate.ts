const WINDOW = 500; // ms
const SLOW = 10; // frames per second
const SAMPLE_COUNT = 3;

/** The latest rates, in frames per second. They outlive the measurement: a slow device stays slow. */
const samples: number[] = [];

/** Counts frames, half a second at a time. */
export class FrameRate {
  private frameCount = 0;

  constructor(private start: number) {}

  /** To be asked once a frame. */
  isSlow(now: number): boolean {
    this.frameCount++;
    const elapsed = now - this.start;
    if (elapsed < WINDOW) return false;
    samples.push(Math.floor((1000 * this.frameCount) / elapsed));
    samples.splice(0, samples.length - SAMPLE_COUNT);
    this.start = now;
    this.frameCount = 0;
    const sum = samples.reduce((a, b) => a + b, 0);
    return samples.length === SAMPLE_COUNT && sum / SAMPLE_COUNT < SLOW;
  }
}
