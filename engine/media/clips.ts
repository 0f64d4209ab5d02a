/*
 * Keeps the clips of one stream type, which come and go by library, and announces every change of
 * the list as an event. Creating or destroying a library changes the tables first and then
 * rebuilds the sorted list from them. The playback methods look nothing up: they fire events named
 * after the stream type, even for an id that isn't known.
 */
import { events } from '../core/events';
import { log } from '../core/log';

export type StreamType = 'audio' | 'videos';

/** A clip as content describes it. */
export interface ClipEntry {
  clipId: string;
  type: string;
  src: string;
  displayName?: string;
  description?: string;
  time1?: number;
  time2?: number;
  alternatives?: unknown[];
  length?: number;
}

export interface ClipRecord {
  clipId: string;
  modelId: string;
  streamType: StreamType;
  /** Name of its library. */
  subasset: string;
  displayName?: string;
  description: string;
  /**
   * Null when the entry gives none. The list then sorts the clip as if it began at 0.
   */
  time1: number | null;
  time2: number | null;
  type: string;
  src: string;
  fullUrl: string;
  alternatives: unknown[];
  length: number;
  suggested: boolean;
  /**
   * Stays 'closed' here: the playback methods send their status in events and leave the record
   * alone.
   */
  status: string;
}

type ClipTable = Record<string, ClipRecord>;

/** Knows the clips of one kind, and tells whoever plays them what to do. It plays nothing itself. */
export class Clips {
  /**
   * Has no prototype, so an id such as 'constructor' isn't taken for a clip that already exists.
   */
  clips: ClipTable = Object.create(null);
  /** By the time at which they begin. */
  clipsList: ClipRecord[] = [];
  /**
   * Each library keeps its own table, which still holds a clip after another library has taken
   * over its id.
   */
  libraries: Record<string, { libraryId: string; clips: ClipTable }> = Object.create(null);
  /** In the order in which they came. Tables put ids that look like numbers first. */
  private added: ClipRecord[] = [];

  constructor(readonly streamType: StreamType) {
    this.updateList();
  }

  getClipById(clipId: string): ClipRecord | null {
    return this.clipsList.findLast((clip) => clip.clipId === clipId) ?? null;
  }

  createLibrary(libraryId: string, entries: ClipEntry[]): void {
    const tag = `Orvex.media.${this.streamType}.createLibrary`;
    if (this.libraries[libraryId]) return log.warn(tag, `Library already loaded: ${libraryId}`);
    const clips: ClipTable = Object.create(null);
    // Registered before the entries are read, so a library counts as loaded even if all of its
    // entries are rejected.
    this.libraries[libraryId] = { libraryId, clips };
    for (const entry of entries) {
      // An empty string counts as missing too, and an entry that is null is reported as lacking
      // its `clipId`.
      const missing = (['clipId', 'type', 'src'] as const).find((property) => !entry?.[property]);
      if (missing) {
        log.error(tag, `Clip property missing: ${missing}`);
        continue;
      }
      const { clipId } = entry;
      if (this.clips[clipId]) {
        const clash = `Clip 'clipId' clashes with another clip: '${clipId}'`;
        log.error(tag, `${clash} - replacing existing clip`);
      }
      const clip = this.createRecord(libraryId, entry);
      clips[clipId] = clip;
      // The later clip takes over the id. The earlier one drops out of `added` at the next
      // `updateList`.
      this.clips[clipId] = clip;
      this.added.push(clip);
    }
    this.updateList();
  }

  destroyLibrary(libraryId: string): void {
    const library = this.libraries[libraryId];
    if (!library) {
      const tag = `Orvex.media.${this.streamType}.destroyLibrary`;
      return log.warn(tag, `Library not found: ${libraryId}`);
    }
    for (const [clipId, clip] of Object.entries(library.clips)) {
      // Another library's clip may have taken the place.
      if (this.clips[clipId] === clip) delete this.clips[clipId];
      events.fire(`${this.streamType}.status`, { clipId, status: 'destroyed' });
    }
    delete this.libraries[libraryId];
    this.updateList();
  }

  reset(): void {
    // `Object.keys` makes its list before the loop starts, so libraries can be deleted on the way.
    for (const libraryId of Object.keys(this.libraries)) this.destroyLibrary(libraryId);
  }

  open(clipId: string, callback?: () => void): void {
    this.setStatus(clipId, 'open');
    // Called as soon as the event has been fired, without waiting for a player to have opened
    // anything.
    callback?.();
  }
  play(clipId: string): void {
    this.setStatus(clipId, 'playing');
  }
  pause(clipId: string): void {
    this.setStatus(clipId, 'paused');
  }
  stop(clipId: string): void {
    this.setStatus(clipId, 'stopped');
  }
  close(clipId: string): void {
    this.setStatus(clipId, 'closed');
  }
  scrub(clipId: string, time: number): void {
    events.fire(`${this.streamType}.scrubbed`, { clipId, time });
  }

  private setStatus(clipId: string, status: string): void {
    // Because of `true`, a listener that subscribes later still gets the latest status.
    events.fire(`${this.streamType}.status`, { clipId, status }, true);
  }

  private createRecord(libraryId: string, entry: ClipEntry): ClipRecord {
    // 'm/a' gives the model 'm' and the subasset 'a', and so 'm/audio/a/a.mp3' as the full URL of
    // an audio clip. Anything after a second slash is dropped.
    const [modelId, subasset] = libraryId.split('/');
    const { streamType } = this;
    return {
      clipId: entry.clipId,
      modelId,
      streamType,
      subasset,
      displayName: entry.displayName,
      description: entry.description ?? '',
      time1: entry.time1 ?? null,
      time2: entry.time2 ?? null,
      type: entry.type,
      src: entry.src,
      fullUrl: `${modelId}/${streamType}/${subasset}/${entry.src}`,
      alternatives: entry.alternatives ?? [],
      length: entry.length ?? 0,
      suggested: false,
      status: 'closed',
    };
  }

  /** Of clips that begin together, the one added last comes first. */
  private updateList(): void {
    // Compares records, not ids, so that both destroyed and replaced clips go.
    this.added = this.added.filter((clip) => this.clips[clip.clipId] === clip);
    // Sorting is stable, so the reversal decides between equals: '9', '10' and '1', all at 3, come
    // out as '1', '10', '9'. `toReversed` makes a copy, which keeps `added` in its order.
    this.clipsList = this.added.toReversed().sort((a, b) => (a.time1 ?? 0) - (b.time1 ?? 0));
    events.fire(`${this.streamType}.clips`, this.clipsList, true);
  }
}
