/**
 * Treats plain records as sets whose members are their own enumerable keys, with the values as
 * cargo. The key helpers decide which keys take part, and union, intersection and difference pass
 * these to a merge function that makes each value. Results are new records, so the inputs stay as
 * they are unless a callback changes them.
 */
type SetRecord<T = any> = Record<string, T>;
type Merge = (a: any, b?: any) => any;

/**
 * A null or undefined in b falls back to a, while 0, false and '' in b win. Null tells mergeKeys
 * to drop the key.
 */
const takeLatter: Merge = (a, b) => b ?? a ?? null;

/** Records taken as sets of their keys, which carry values along. */
export const sets = {
  keys(set: SetRecord, test: (key: string) => unknown = () => true): string[] {
    return Object.keys(set).filter((key) => test(key));
  },

  /** Takes a regular expression or its text. */
  filterKeys(set: SetRecord, pattern: RegExp | string): string[] {
    let expression: RegExp;
    try {
      // Text that is no valid expression throws here, and then no key matches.
      expression = new RegExp(pattern);
    } catch {
      return [];
    }
    return Object.keys(set).filter((key) => key.search(expression) >= 0);
  },

  keysWhere<T>(set: SetRecord<T>, test: (value: T) => unknown): string[] {
    return Object.keys(set).filter((key) => test(set[key]));
  },

  hasKey(set: SetRecord, key: string): boolean {
    return Object.hasOwn(set, key);
  },

  values<T>(set: SetRecord<T>): T[] {
    return Object.values(set);
  },

  /** Walks the keys that the set has now. */
  getSetIterator<T>(set: SetRecord<T>) {
    // Only the keys are fixed here: values are read at each step, so a key deleted meanwhile still
    // comes up, with undefined.
    const keys = Object.keys(set);
    let position = 0;
    return {
      hasNext: () => position < keys.length,
      next: () => {
        if (position >= keys.length) return null;
        const key = keys[position++];
        return { key, value: set[key] };
      },
      rewind: () => {
        position = 0;
        return set[keys[0]];
      },
      current: () => set[keys[position]],
    };
  },

  jointKeys(a: SetRecord, b: SetRecord): string[] {
    return [...Object.keys(a), ...sets.uniqueKeys(b, a)];
  },
  commonKeys(a: SetRecord, b: SetRecord): string[] {
    return Object.keys(a).filter((key) => sets.hasKey(b, key));
  },
  uniqueKeys(a: SetRecord, b: SetRecord): string[] {
    return Object.keys(a).filter((key) => !sets.hasKey(b, key));
  },

  union(a: SetRecord, b: SetRecord, merge = takeLatter): SetRecord {
    // Without the own-key check, a key such as "constructor" would bring in an inherited value.
    const read = (set: SetRecord, key: string) => (sets.hasKey(set, key) ? set[key] : undefined);
    return mergeKeys(sets.jointKeys(a, b), (key) => merge(read(a, key), read(b, key)));
  },
  intersection(a: SetRecord, b: SetRecord, merge = takeLatter): SetRecord {
    return mergeKeys(sets.commonKeys(a, b), (key) => merge(a[key], b[key]));
  },
  difference(a: SetRecord, b: SetRecord, merge = takeLatter): SetRecord {
    return mergeKeys(sets.uniqueKeys(a, b), (key) => merge(a[key]));
  },

  isin<T>(
    value: unknown,
    set: SetRecord<T>,
    compare: (value: unknown, key: string, entry: T) => unknown = (searched, key) =>
      searched === key,
  ): boolean {
    return Object.entries(set).some(([key, entry]) => compare(value, key, entry));
  },
};

/** Without the keys for which nothing comes out. */
function mergeKeys(keys: string[], merge: (key: string) => any): SetRecord {
  const entries = keys.map((key) => [key, merge(key)] as const);
  // Only null drops a key; an undefined from a custom merge stays.
  return Object.fromEntries(entries.filter(([, value]) => value !== null));
}
