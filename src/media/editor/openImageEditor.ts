import { nav } from '@/nav';
import type { LocalFile } from '@/platform';
import type { ChatImageEditDocument } from './ChatImageEditDocument';
import type { ChatImageEditResult } from './ImageEditorStore';

/** Lets the user edit a picture. Gives the new one, or nothing when the editor was left without finishing. */
export function openImageEditor(
  file: LocalFile,
  initialDocument?: ChatImageEditDocument,
): Promise<ChatImageEditResult | undefined> {
  return nav.open('image-editor', { file, initialDocument }) as Promise<ChatImageEditResult | undefined>;
}
