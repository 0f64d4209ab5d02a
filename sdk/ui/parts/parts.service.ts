import { inject, Injectable, signal } from '@angular/core';
import { MatSnackBar } from '@angular/material/snack-bar';
import { isServerReachable, waitForServer } from '../../shell/http/server-reach';

const PARTS = {
  help: () => import('../help/help-dialog.component'),
  quiz: () => withLastSteps(import('../../quiz/view-quiz.component')),
  tour: () => import('../../tour/view-tour.component'),
  whiteboard: () => withLastSteps(import('../../tools/whiteboard/view-whiteboard.component')),
};
const NAMES = {
  help: 'the help',
  quiz: 'the quiz',
  tour: 'the tutorial',
};
/** The maker's mark for narrow and wide views, and for the pictures that people take along. */
const LOGOS = ['logo-color', 'powered-by-quorvane-color', 'powered-by-quorvane-white'].map(
  (name) => `assets/images/${name}.svg`,
);
/** A connection that comes back may soon break again, or its server be busy. */
const FIRST_PAUSE = 1000; // ms
/** Some browsers never get a script that they have missed once. */
const LONGEST_PAUSE = 60_000; // ms

type Part = keyof typeof PARTS;
type Script<P extends Part> = Awaited<ReturnType<(typeof PARTS)[P]>>;

/**
 * Also when the network has gone, their results can be taken along as pictures, and people are asked before they lose what
 * they have done.
 */
async function withLastSteps<S>(part: Promise<S>): Promise<S> {
  const [script] = await Promise.all([
    part,
    import('modern-screenshot'),
    import('../kit/confirm-dialog.component'),
  ]);
  return script;
}

/** What few people open. Its scripts come in the quiet after the first picture, or when they are first wanted. */
@Injectable({ providedIn: 'root' })
export class PartsService {
  private readonly snackBar = inject(MatSnackBar);
  readonly loaded = signal<readonly Part[]>([]);
  /** Something couldn't be had: what isn't there waits for the network. */
  readonly isCutOff = signal(false);
  private readonly coming = new Set<Part>();
  /** The last one: what people pressed before, they have given up. */
  private press: { part: Part } | null = null;
  /** Browsers show again what the page holds, also when the network has gone. */
  private readonly pictures: HTMLImageElement[] = [];

  /**
   * For whoever presses: when the part can't be had, people hear of it, and may press again. What nobody waits for any
   * more by the time it comes isn't there for them.
   */
  async load<P extends keyof typeof NAMES>(part: P): Promise<Script<P> | null> {
    const press = (this.press = { part });
    const script = await this.request(part);
    if (this.press !== press) return null;
    if (!script) {
      this.snackBar.open(`Unable to load ${NAMES[part]}, please check your connection.`);
    }
    return script;
  }

  /** For whoever closes the part, which may not have come yet. Without one, whatever is coming. */
  forget(part = this.press?.part): void {
    if (this.press?.part === part) this.press = null;
  }

  /** For what is open already, or waits for it: when the part isn't there, it comes as soon as the network lets it. */
  isThere(part: Part): boolean {
    const isThere = this.loaded().includes(part);
    if (!isThere) void this.fetch(part);
    return isThere;
  }

  async fetchAll(): Promise<void> {
    this.fetchPictures(LOGOS, 'anonymous'); // as masks and canvases ask for them
    for (const part of Object.keys(PARTS) as Part[]) await this.fetch(part);
  }

  private async fetch(part: Part): Promise<void> {
    if (this.coming.has(part)) return;
    this.coming.add(part);
    let pause = FIRST_PAUSE;
    while (!(await this.request(part)) && pause < LONGEST_PAUSE) {
      this.isCutOff.set(true);
      await waitForServer(pause);
      pause *= 2;
    }
    this.coming.delete(part);
  }

  private async request<P extends Part>(part: P): Promise<Script<P> | null> {
    const isLoaded = this.loaded().includes(part);
    // Some browsers never ask again for a script that they couldn't get.
    if (!isLoaded && !(await isServerReachable())) return null;
    try {
      const script = (await PARTS[part]()) as Script<P>;
      if (!isLoaded) {
        this.loaded.update((loaded) => [...loaded, part]);
        if ('pictures' in script) this.fetchPictures(script.pictures);
      }
      return script;
    } catch {
      return null;
    }
  }

  private fetchPictures(addresses: string[], crossOrigin: string | null = null): void {
    const pictures = addresses.map((src) => Object.assign(new Image(), { crossOrigin, src }));
    this.pictures.push(...pictures);
  }
}
