/** In pixels of the window. */
export interface Point {
  x: number;
  y: number;
}

export interface Pointer extends Point {
  id: number;
  /** Of mouse, pen or finger: "mouse", "pen" or "touch". */
  type: string;
  /** Where it was pressed, or first heard of in a window of this size. */
  start: Point;
  /** The furthest that it has been from there. */
  way: number;
  /** Since when it is down, or the hand that holds it. */
  since: number;
  /** When it was last heard of. */
  time: number;
  /** What its place is counted in. */
  windowSize: string;
}

const VELOCITY_WINDOW = 25; // ms

/** The pointers that are down, taken as one: their centre, how far it has come, how fast, and how they spread. */
export class PointerTrack {
  pointers: Pointer[] = [];
  center: Point = { x: 0, y: 0 };
  deltaX = 0;
  deltaY = 0;
  /** 2 when the pointers are twice as far apart as at first. */
  scale = 1;

  /** What counts from the last time that a pointer came or went, so that nothing jumps then. */
  private base = { x: 0, y: 0, spread: 0, scale: 1 };
  private samples: (Point & { time: number })[] = [];

  private startTime = 0;

  /** Measures from here on. */
  start(now: number): void {
    this.startTime = now;
    this.deltaX = this.deltaY = 0;
    this.scale = 1;
  }

  /** Those whose place is known: who rests while the window changes its size tells nothing. */
  get placed(): Pointer[] {
    const windowSize = getWindowSize();
    return this.pointers.filter((pointer) => pointer.windowSize === windowSize);
  }

  has(id: number): boolean {
    return this.pointers.some((pointer) => pointer.id === id);
  }

  add(event: PointerEvent, since = event.timeStamp): void {
    const { pointerId: id, pointerType: type, clientX, clientY, timeStamp: time } = event;
    const start = { x: clientX, y: clientY };
    const windowSize = getWindowSize();
    this.pointers = [
      ...this.pointers,
      { id, type, start, way: 0, since, time, windowSize, ...start },
    ];
    this.rebase(time);
  }

  remove(id: number, now: number): void {
    this.pointers = this.pointers.filter((pointer) => pointer.id !== id);
    if (this.pointers.length) this.rebase(now);
  }

  /** A busy page gets several movements in one event. */
  move(event: PointerEvent): void {
    const { id, since, windowSize } = this.pointers.find(({ id }) => id === event.pointerId)!;
    if (windowSize !== getWindowSize()) {
      // From its place in the other window, it has gone no way.
      this.remove(id, event.timeStamp);
      return this.add(event, since);
    }
    const moves = event.getCoalescedEvents?.() ?? [];
    for (const { clientX: x, clientY: y, timeStamp: time } of moves.length ? moves : [event]) {
      this.pointers = this.pointers.map((pointer) => {
        if (pointer.id !== id) return pointer;
        const { start } = pointer;
        const way = Math.max(pointer.way, Math.hypot(x - start.x, y - start.y));
        return { ...pointer, x, y, time, way };
      });
      this.center = findCenter(this.pointers);
      this.samples.push({ ...this.center, time });
    }
    const { x, y, spread, scale } = this.base;
    this.deltaX = this.center.x - x;
    this.deltaY = this.center.y - y;
    if (spread) this.scale = (scale * findSpread(this.pointers, this.center)) / spread;
  }

  /** In pixels per millisecond. A pointer that rests sends nothing, so its last place holds until now. */
  getVelocity(now: number): Point {
    const since = this.samples.findLastIndex(({ time }) => time <= now - VELOCITY_WINDOW);
    this.samples.splice(0, since);
    const { x, y } = this.samples[0];
    return {
      x: (this.center.x - x) / VELOCITY_WINDOW,
      y: (this.center.y - y) / VELOCITY_WINDOW,
    };
  }

  /** Since the start, along the axis on which they went further. */
  getOverallVelocity(now: number): number {
    const { deltaX, deltaY } = this;
    const distance = Math.abs(deltaX) > Math.abs(deltaY) ? deltaX : deltaY;
    return distance / Math.max(now - this.startTime, 1);
  }

  /** Forgets the velocity. */
  rest(now: number): void {
    this.samples = [{ ...this.center, time: now }];
  }

  private rebase(now: number): void {
    this.center = findCenter(this.pointers);
    this.base = {
      x: this.center.x - this.deltaX,
      y: this.center.y - this.deltaY,
      spread: findSpread(this.pointers, this.center),
      scale: this.scale,
    };
    this.rest(now);
  }
}

function getWindowSize(): string {
  return `${window.innerWidth} ${window.innerHeight}`;
}

function findCenter(points: Point[]): Point {
  const sum = points.reduce((a, b) => ({ x: a.x + b.x, y: a.y + b.y }), { x: 0, y: 0 });
  return { x: sum.x / points.length, y: sum.y / points.length };
}

function findSpread(points: Point[], center: Point): number {
  return Math.max(...points.map(({ x, y }) => Math.hypot(x - center.x, y - center.y)));
}
