import { randomId } from '@/base';

/** A file on the device. A browser shows no paths, so this handle stands for one. */
export interface LocalFile {
  /** Stable while the page lives; two handles with the same id are the same file. */
  readonly id: string;
  readonly name: string;
  readonly size: number;
  readonly blob: Blob;
}

export function localFile(blob: Blob, name = blob instanceof File ? blob.name : ''): LocalFile {
  return { id: randomId(), name, size: blob.size, blob };
}

/** The part of the name behind its last dot, in lower case with the dot; empty without one. */
export function extensionOf(name: string): string {
  const dot = name.lastIndexOf('.');
  return dot < 0 || /[\\/]/.test(name.slice(dot)) ? '' : name.slice(dot).toLowerCase();
}
