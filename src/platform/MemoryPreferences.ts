/*
 * Holds preferences of mixed types in one map. The getters check the type on reading, and `set`
 * and `remove` both go through `write`, which alone changes the map after construction.
 */
import type { Preferences, PreferenceValue } from './Preferences';

/** Preferences that last as long as the object. */
export class MemoryPreferences implements Preferences {
  protected readonly values = new Map<string, PreferenceValue>();

  constructor(initial: Readonly<Record<string, PreferenceValue>> = {}) {
    for (const [key, value] of Object.entries(initial)) this.values.set(key, value);
  }

  async load(): Promise<void> {}

  getString(key: string): string | undefined {
    // A value of another type counts as missing: a stored 5 gives undefined here, not "5".
    const value = this.values.get(key);
    return typeof value === 'string' ? value : undefined;
  }

  getNumber(key: string): number | undefined {
    const value = this.values.get(key);
    return typeof value === 'number' ? value : undefined;
  }

  getBoolean(key: string): boolean | undefined {
    const value = this.values.get(key);
    return typeof value === 'boolean' ? value : undefined;
  }

  getStringList(key: string): string[] | undefined {
    const value = this.values.get(key);
    // A copy, so that a caller who changes the list leaves the stored one as it was.
    return Array.isArray(value) ? [...value] : undefined;
  }

  keys(): string[] {
    return [...this.values.keys()];
  }

  set(key: string, value: PreferenceValue): Promise<void> {
    return this.write({ [key]: value });
  }

  remove(key: string): Promise<void> {
    return this.write({ [key]: null });
  }

  async write(changes: Readonly<Record<string, PreferenceValue | null>>): Promise<void> {
    for (const [key, value] of Object.entries(changes)) {
      // Null deletes the key, while false, 0 and empty text are stored like other values.
      if (value === null) this.values.delete(key);
      else this.values.set(key, Array.isArray(value) ? [...value] : value);
    }
  }
}
