/*
 * Adds the picture of a message to the user's stickers and reports in a toast whether it was new
 * or already there.
 */
import { textOf } from '@/base';
import { customStickerStore } from '@/bubbles';
import { type ChatMessage, MediaUrl } from '@/service';
import { VemoToast } from '@/ui';

/** Keeps the picture of a message among the user's stickers. */
export async function addToStickers(uid: number, { content, isImage, mediaUrl }: ChatMessage): Promise<void> {
  // Other messages, and a user without a positive uid, are passed over silently.
  if (!isImage || uid <= 0) return;
  const url = MediaUrl.resolve(mediaUrl);
  if (!url) return VemoToast.show('图片地址无效');
  const isAdded = await customStickerStore.add(uid, {
    url,
    path: textOf(content.path),
    name: textOf(content.name).trim() || null,
    size: Number.isInteger(content.size) ? Number(content.size) : null,
  });
  VemoToast.show(isAdded ? '已添加表情' : '该表情已在列表中');
}
