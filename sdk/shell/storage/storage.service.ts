import { Injectable } from '@angular/core';
import { IDBPDatabase, openDB } from 'idb';
import { MemoryStorage } from './memory-storage';

const DATABASE = 'OrvexDatabase';
const VERSION = 2;
const TABLE = 'keyValue';

/** What the page keeps: for good, for as long as its tab lives, and, for whole stories, in a database. */
@Injectable({ providedIn: 'root' })
export class StorageService {
  private readonly local = openStorage('localStorage');
  private readonly session = openStorage('sessionStorage');
  private database?: Promise<IDBPDatabase>;

  constructor() {
    // Whoever reads from a database that can't be opened hears of it then.
    this.getDatabase().catch(() => {});
  }

  getLocalItem(key: string): string | null {
    return this.local.getItem(`${key}`);
  }

  getLocalJSON<T = any>(key: string): T | null {
    return parse(this.getLocalItem(key));
  }

  /** Returns whether the value has been stored. */
  setLocalItem(key: string, value: unknown): boolean {
    const text = typeof value === 'object' ? JSON.stringify(value) : `${value}`;
    return store(this.local, key, text);
  }

  removeLocalItem(key: string): void {
    this.local.removeItem(`${key}`);
  }

  getSessionItem<T = any>(key: string): T | null {
    return parse(this.session.getItem(`${key}`));
  }

  setSessionItem(key: string, value: unknown): boolean {
    return store(this.session, key, JSON.stringify(value));
  }

  removeSessionItem(key: string): void {
    this.session.removeItem(`${key}`);
  }

  async setDatabaseItem(key: string, value: unknown): Promise<unknown> {
    return (await this.getDatabase()).put(TABLE, value, `${key}`);
  }

  async getDatabaseItem<T = any>(key: string): Promise<T | undefined> {
    return (await this.getDatabase()).get(TABLE, `${key}`);
  }

  /** Opens it again after another tab has needed it to itself. */
  private getDatabase(): Promise<IDBPDatabase> {
    return (this.database ??= openDatabase(() => (this.database = undefined)));
  }

  clearStorage(): void {
    this.clearLocalStorage();
    this.clearSessionStorage();
  }
  clearLocalStorage(): void {
    this.local.clear();
  }
  clearSessionStorage(): void {
    this.session.clear();
  }
}

/** Even looking at a storage can throw, where the browser forbids it. */
function openStorage(name: 'localStorage' | 'sessionStorage'): Storage {
  try {
    return window[name] ?? new MemoryStorage();
  } catch {
    return new MemoryStorage();
  }
}

async function openDatabase(onClosed: () => void): Promise<IDBPDatabase> {
  const upgrade = (database: IDBPDatabase) => {
    if (database.objectStoreNames.contains(TABLE)) return;
    database.createObjectStore(TABLE).createIndex('value', 'value');
  };
  /** Another tab can't upgrade the database while this one holds it. */
  const blocking = (_from: number, _to: number | null, event: IDBVersionChangeEvent) => {
    (event.target as IDBDatabase).close();
    onClosed();
  };
  const callbacks = { upgrade, blocking, terminated: onClosed };
  try {
    return await openDB(DATABASE, VERSION, callbacks);
  } catch (error) {
    // An earlier release may have counted its versions higher.
    if ((error as DOMException).name !== 'VersionError') throw error;
    return openDB(DATABASE, undefined, callbacks);
  }
}

function store(storage: Storage, key: string, text: string): boolean {
  try {
    storage.setItem(`${key}`, text);
    return true;
  } catch {
    return false; // full, or forbidden
  }
}

/** What isn't JSON counts as nothing stored. */
function parse(text: string | null | undefined): any {
  try {
    return text ? JSON.parse(text) : null;
  } catch {
    return null;
  }
}
