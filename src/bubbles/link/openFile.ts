import { extensionOf, otherApps } from '@/platform';
import { type ChatMessage, MediaUrl } from '@/service';
import { VemoToast } from '@/ui';

/** Opens a message's file outside the app. One that is still on its way up has no address yet. */
export async function openFile(
  message: Pick<ChatMessage, 'mediaUrl' | 'fileName' | 'fileSize'>,
): Promise<void> {
  const url = MediaUrl.resolve(message.mediaUrl);
  if (!url) return;
  const { fileName, fileSize: size } = message;
  // Only a file from elsewhere takes time before the browser shows something of it.
  const waiting = setTimeout(() => VemoToast.show('正在打开文件'), 100);
  try {
    const name = extensionOf(fileName) ? fileName : fileName + extensionOf(new URL(url).pathname);
    await otherApps.openWebFile({ url, name, size });
  } catch {
    VemoToast.show('无法打开文件');
  } finally {
    clearTimeout(waiting);
  }
}
