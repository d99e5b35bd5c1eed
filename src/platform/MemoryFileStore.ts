/*
 * Keeps contents in one map that every method works on, so that a file is there for reading as
 * soon as `put` is called.
 */
import type { FileStore } from './FileStore';

/** Files that last as long as the object. */
export class MemoryFileStore implements FileStore {
  protected readonly contents = new Map<string, Blob>();

  async put(key: string, content: Blob): Promise<void> {
    this.contents.set(key, content);
  }

  async get(key: string): Promise<Blob | undefined> {
    return this.contents.get(key);
  }

  /**
   * Memory is all there is here, so there is nothing further to look through.
   */
  find(key: string): Promise<Blob | undefined> {
    return this.get(key);
  }

  peek(key: string): Blob | undefined {
    return this.contents.get(key);
  }

  async remove(...keys: string[]): Promise<void> {
    for (const key of keys) this.contents.delete(key);
  }

  async keys(): Promise<string[]> {
    return [...this.contents.keys()];
  }
}
