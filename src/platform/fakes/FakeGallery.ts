/*
 * Keeps saved files with their albums in memory; `isAllowed` sets what `requestAccess` answers but
 * doesn't hold back `save`.
 */
import type { Gallery } from '../Gallery';
import type { LocalFile } from '../LocalFile';

export class FakeGallery implements Gallery {
  readonly saved: { file: LocalFile; album: string }[] = [];
  isAllowed = true;

  async requestAccess(): Promise<boolean> {
    return this.isAllowed;
  }

  async save(file: LocalFile, album: string): Promise<void> {
    this.saved.push({ file, album });
  }
}
