/** What random runs use on their page. It works there, so that all it needs is inside it. */
export function createTools(seed: number) {
  let state = seed;
  const random = () => {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    return state / 2 ** 32;
  };
  const nextFrame = () => new Promise((resolve) => requestAnimationFrame(resolve));
  /** Whatever takes longer than this has hung, on slow machines too. In ms. */
  const LONGEST_ANSWER = 60_000;
  const answer = (ask: (done: () => void, fail: (error: unknown) => void) => void) =>
    new Promise<void>((resolve, reject) => {
      const timer = setTimeout(() => reject(new Error('Never answered')), LONGEST_ANSWER);
      const end = (settle: (value?: any) => void) => (value?: unknown) => {
        clearTimeout(timer);
        settle(value);
      };
      ask(end(resolve), end(reject));
    });

  return {
    random,
    between: (min: number, max: number) => min + random() * (max - min),
    chance: (share = 0.5) => random() < share,
    choose: <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)],
    nextFrame,
    answer,
    /** Takes the graphics card away from the engine, and gives it back. */
    async loseContext(): Promise<void> {
      const drawing = Orvex.renderer.getScene().getCanvas();
      const context = drawing.getContext('webgl') as WebGLRenderingContext;
      const extension = context.getExtension('WEBGL_lose_context')!;
      const hears = (type: string) =>
        answer((done) => drawing.addEventListener(type, () => done(), { once: true }));
      const lost = hears('webglcontextlost');
      extension.loseContext();
      await lost;
      // The browser brings it back only once the event is over.
      await nextFrame();
      const restored = hears('webglcontextrestored');
      extension.restoreContext();
      await restored;
    },
  };
}

export type Tools = ReturnType<typeof createTools>;
