import { strFromU8, unzipSync } from 'fflate';
import { decodeJson, isMap, type JsonMap } from '@/base';

const names = ['features.json', 'config.json', 'manifest.json'] as const;
type PatchFile = (typeof names)[number];

const maxEntries = 2000;
const maxFileBytes = 2 * 1024 * 1024;

/**
 * The files of a package that the app reads; nothing else is unpacked. One that is no JSON object is left out. Fails
 * when the package itself can't be read.
 */
export function readPatch(zip: Uint8Array): Partial<Record<PatchFile, JsonMap>> {
  let entries = 0;
  const unpacked = unzipSync(zip, {
    filter: ({ name, originalSize }) => {
      if (++entries > maxEntries) throw new Error('too many entries');
      if (!names.includes(name as PatchFile)) return false;
      if (originalSize > maxFileBytes) throw new Error(`${name} is too large`);
      return true;
    },
  });
  const patch: Partial<Record<PatchFile, JsonMap>> = {};
  for (const name of names) {
    try {
      const value = unpacked[name] && decodeJson(strFromU8(unpacked[name]));
      if (isMap(value)) patch[name] = value;
    } catch {
      // The other files still count.
    }
  }
  return patch;
}
