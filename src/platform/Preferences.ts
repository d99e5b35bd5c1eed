export type PreferenceValue = string | number | boolean | string[];

/**
 * The key-value store of the device. It is read into memory once by `load`; from then on reads are immediate.
 * A store that can't open works from memory.
 */
export interface Preferences {
  /** Loads the store once; later calls wait for the same loading. Never fails. */
  load(): Promise<void>;
  getString(key: string): string | undefined;
  getNumber(key: string): number | undefined;
  getBoolean(key: string): boolean | undefined;
  getStringList(key: string): string[] | undefined;
  keys(): string[];
  set(key: string, value: PreferenceValue): Promise<void>;
  remove(key: string): Promise<void>;
  /** All changes in one step, or none of them; null removes a key. */
  write(changes: Readonly<Record<string, PreferenceValue | null>>): Promise<void>;
}
