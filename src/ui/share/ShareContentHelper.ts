import { imageStore, type LocalFile, localFile } from '@/platform';
import { MediaUrl } from '@/service';

const extensions: Record<string, string> = {
  'image/jpeg': '.jpg',
  'image/gif': '.gif',
  'image/webp': '.webp',
};

export const ShareContentHelper = {
  /** The picture behind a media value, fetched when the device doesn't have it; none when that fails. */
  async imageFileFromUrl(value: string): Promise<LocalFile | undefined> {
    const source = MediaUrl.provider(value);
    const blob = source && (await imageStore.file(source));
    return blob && localFile(blob);
  },

  /** The same file under a name that every device can store. */
  copyToShareTemp(file: LocalFile, name = ''): LocalFile {
    const usable = name.trim().replace(/[\\/:*?"<>|]/g, '_');
    return localFile(file.blob, usable || `share_${Date.now()}${extensions[file.blob.type] ?? '.png'}`);
  },
};
