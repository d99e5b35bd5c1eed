const values = 'values';
const keys = 'keys';

/** The IndexedDB database behind the preferences: the values, and the key that seals some of them. */
export class PreferenceFile {
  private constructor(private readonly database: IDBDatabase) {}

  static async open(name = 'preferences'): Promise<PreferenceFile> {
    const request = indexedDB.open(name, 1);
    request.onupgradeneeded = () => {
      request.result.createObjectStore(values);
      request.result.createObjectStore(keys);
    };
    return new PreferenceFile(await resultOf(request));
  }

  close(): void {
    this.database.close();
  }

  async readAll(): Promise<[string, unknown][]> {
    const store = this.database.transaction(values).objectStore(values);
    const [names, contents] = await Promise.all([resultOf(store.getAllKeys()), resultOf(store.getAll())]);
    return names.map((name, index) => [String(name), contents[index]]);
  }

  /** Writes every entry in one transaction; undefined removes it. */
  write(entries: readonly (readonly [string, unknown])[]): Promise<void> {
    const transaction = this.database.transaction(values, 'readwrite');
    const store = transaction.objectStore(values);
    for (const [key, value] of entries) {
      if (value === undefined) store.delete(key);
      else store.put(value, key);
    }
    return new Promise((resolve, reject) => {
      transaction.oncomplete = () => resolve();
      transaction.onabort = () => reject(transaction.error ?? new Error('the preferences were not written'));
    });
  }

  /** The sealing key. Of two tabs that start together, both get the key of the first. */
  async sealingKey(): Promise<CryptoKey> {
    // It can't be taken out again: scripts may use it, but nobody reads it.
    const fresh = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, [
      'encrypt',
      'decrypt',
    ]);
    const store = this.database.transaction(keys, 'readwrite').objectStore(keys);
    const stored = await resultOf<CryptoKey | undefined>(store.get('sealing'));
    if (stored) return stored;
    await resultOf(store.put(fresh, 'sealing'));
    return fresh;
  }
}

function resultOf<T>(request: IDBRequest<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}
