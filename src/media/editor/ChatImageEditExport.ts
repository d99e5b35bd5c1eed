import type { LocalFile } from '@/platform';
import type { ChatImageEditDocument } from './ChatImageEditDocument';
import { EditRenderer } from './EditRenderer';

export const ChatImageEditExport = {
  /** Writes the document's picture into a new PNG file. Fails with a text for the user when there is none. */
  async exportToTempFile(document: ChatImageEditDocument): Promise<LocalFile> {
    const renderer = new EditRenderer();
    try {
      return await renderer.render(document);
    } finally {
      renderer.close();
    }
  },
};
