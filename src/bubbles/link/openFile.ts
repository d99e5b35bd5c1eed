import { otherApps } from '@/platform';
import { type ChatMessage, MediaUrl } from '@/service';
import { VemoToast } from '@/ui';

/** Opens a message's file outside the app. One that is still on its way up has no address yet. */
export async function openFile(message: Pick<ChatMessage, 'mediaUrl'>): Promise<void> {
  const url = MediaUrl.resolve(message.mediaUrl);
  if (!url) return;
  try {
    await otherApps.open(url);
  } catch {
    VemoToast.show('无法打开文件');
  }
}
