/*
 * Keeps files in one IndexedDB object store, with the inherited `contents` as a copy in memory.
 * Reads and changes share one connection, which is opened at first use and forgotten when it fails
 * or closes. Without a connection, `put` and `remove` still succeed in memory, whereas `find`
 * fails.
 */
import { debugLog } from '@/base';
import { MemoryFileStore } from '../MemoryFileStore';

const name = 'files';

/** Files in IndexedDB. While the device can't open it, they last as long as the page; the next caller tries again. */
export class BrowserFileStore extends MemoryFileStore {
  private opening: Promise<IDBDatabase | undefined> | undefined;

  override async put(key: string, content: Blob): Promise<void> {
    await super.put(key, content);
    await this.change((store) => store.put(content, key));
  }

  override async get(key: string): Promise<Blob | undefined> {
    const held = this.contents.get(key);
    if (held) return held;
    // A failed read looks like a missing file here; `find` is for callers who must tell the two
    // apart.
    const content = await this.read<Blob | undefined>((store) => store.get(key)).catch(() => undefined);
    if (content) this.contents.set(key, content);
    return content;
  }

  override async find(key: string): Promise<Blob | undefined> {
    // Memory isn't consulted: undefined from here means that the database was read and has no such
    // key.
    if (!(await this.open())) throw new Error('无法读取本机文件');
    return this.read<Blob | undefined>((store) => store.get(key));
  }

  override async remove(...keys: string[]): Promise<void> {
    await super.remove(...keys);
    await this.change((store) => {
      for (const key of keys) store.delete(key);
    });
  }

  override async keys(): Promise<string[]> {
    const stored = (await this.read((store) => store.getAllKeys()).catch(() => undefined)) ?? [];
    // A key that is both stored and in memory is listed once; one that never reached the database
    // is listed too.
    return [...new Set([...stored.map(String), ...this.contents.keys()])];
  }

  private async change(work: (store: IDBObjectStore) => void): Promise<void> {
    const database = await this.open();
    if (!database) return;
    const transaction = database.transaction(name, 'readwrite');
    // `work` must make its requests at once, because a transaction left without requests finishes
    // by itself.
    work(transaction.objectStore(name));
    // A request that succeeded can still be undone when its transaction aborts, so only completion
    // counts as stored.
    await new Promise<void>((resolve, reject) => {
      transaction.oncomplete = () => resolve();
      transaction.onabort = () => reject(transaction.error ?? new Error('the file was not stored'));
    });
  }

  private async read<T>(ask: (store: IDBObjectStore) => IDBRequest<T>): Promise<T | undefined> {
    const database = await this.open();
    if (!database) return undefined;
    const request = ask(database.transaction(name).objectStore(name));
    return new Promise((resolve, reject) => {
      request.onsuccess = () => resolve(request.result);
      request.onerror = () => reject(request.error);
    });
  }

  private open(): Promise<IDBDatabase | undefined> {
    // Callers that come while the database opens share this promise instead of opening a second
    // connection.
    this.opening ??= new Promise<IDBDatabase>((resolve, reject) => {
      const request = indexedDB.open(name, 1);
      // The store has no key path, which is why `put` hands the key over separately.
      request.onupgradeneeded = () => request.result.createObjectStore(name);
      request.onerror = () => reject(request.error);
      request.onsuccess = () => {
        // Phones cut a page's connection to its storage while it sleeps.
        request.result.onclose = () => {
          this.opening = undefined;
        };
        resolve(request.result);
      };
    }).catch((error) => {
      debugLog('[files]', 'working from memory:', error);
      // This runs after the assignment above even when `indexedDB.open` throws at once, so the
      // failed promise doesn't stay and the next caller opens again.
      this.opening = undefined;
      return undefined;
    });
    return this.opening;
  }
}
