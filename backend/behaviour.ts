import { setTimeout } from 'node:timers/promises';

/** How the back end misbehaves when it is told to, so that one can see what the viewer makes of it. */
export class Behaviour {
  /** Milliseconds before each answer. */
  delay = 0;
  /** Ids and paths that contain this text get an error. */
  fails = '';
  /** The asset socket takes requests and never answers. */
  isSilent = false;
  /** The asset socket closes at the next request. */
  dropsSocket = false;

  set(changes: Partial<Pick<Behaviour, 'delay' | 'fails' | 'isSilent' | 'dropsSocket'>>): void {
    const { delay = 0, fails = '', isSilent = false, dropsSocket = false } = changes;
    Object.assign(this, { delay, fails, isSilent, dropsSocket });
  }

  async wait(): Promise<void> {
    if (this.delay) await setTimeout(this.delay);
  }

  failsOn(id: string): boolean {
    return this.fails !== '' && id.includes(this.fails);
  }
}
