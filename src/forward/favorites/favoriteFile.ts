/*
 * Works out the title, extension and size that a file's card shows.
 */
import { intOf, textOf } from '@/base';
import { contentOf, extensionIn, type Favorite, fileNameOf } from './favorite';

/** What the card of a file says. */
export function fileOf(favorite: Favorite): { title: string; ext: string; meta: string } {
  const name = fileNameOf(favorite);
  const content = contentOf(favorite);
  // An extension given by the service comes before the one in the name; `.Docx` becomes `docx`.
  const ext = textOf(content.ext).trim().toLowerCase().replace(/^\./, '') || extensionIn(name);
  const isNamed = ext && name.toLowerCase().endsWith(`.${ext}`);
  const size = sizeText(intOf(content.size));
  return {
    title: isNamed ? name.slice(0, -ext.length - 1) : name,
    ext,
    meta: [ext.toUpperCase(), size].filter(Boolean).join(' '),
  };
}

/**
 * Three digits at most: 2048 gives 2.0KB, 3 MB gives 3.00MB and 150 MB gives 150MB. An unknown
 * size gives nothing.
 */
function sizeText(bytes: number): string {
  if (bytes <= 0) return '';
  if (bytes < 1024) return `${bytes}B`;
  const isLarge = bytes >= 1024 ** 2;
  const size = bytes / (isLarge ? 1024 ** 2 : 1024);
  return `${size.toFixed(size >= 100 ? 0 : isLarge ? 2 : 1)}${isLarge ? 'MB' : 'KB'}`;
}
