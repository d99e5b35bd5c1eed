import type { ComponentType } from 'react';
import { HeartIcon } from '@/ui';
import { type EmojiPanelProps, TabbedEmojiPanel } from './EmojiPanel';

/** A picture that the user keeps for sending again. */
export interface CustomSticker {
  id: string;
  url: string;
  path?: string;
  name?: string;
  size?: number;
  createdAt: number;
}

interface StickerTabProps {
  uid: number;
  onSticker: (sticker: CustomSticker) => void;
}

/** The user's stickers, for whoever keeps them. Without it the panel has only emoji. */
export const stickerSlots: { StickerTab?: ComponentType<StickerTabProps> } = {};

/** The composer's picker: the emoji and the user's own stickers. */
export function VemoEmojiStickerPanel({ uid, onSticker, ...props }: EmojiPanelProps & StickerTabProps) {
  const { StickerTab } = stickerSlots;
  const stickers = StickerTab && {
    label: '我的表情',
    icon: <HeartIcon color="var(--vemo-text-secondary)" />,
    content: <StickerTab uid={uid} onSticker={onSticker} />,
  };
  return <TabbedEmojiPanel {...props} moreTabs={stickers ? [stickers] : []} />;
}
