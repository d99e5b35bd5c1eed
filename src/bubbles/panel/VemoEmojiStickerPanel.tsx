import { HeartIcon } from '@/ui';
import type { CustomSticker } from './CustomSticker';
import { type EmojiPanelProps, TabbedEmojiPanel } from './EmojiPanel';
import { StickerTab } from './StickerTab';

interface VemoEmojiStickerPanelProps extends EmojiPanelProps {
  /** Whose stickers to show. */
  uid: number;
  onSticker: (sticker: CustomSticker) => void;
}

/** The composer's picker: the emoji and the user's own stickers. */
export function VemoEmojiStickerPanel({ uid, onSticker, ...props }: VemoEmojiStickerPanelProps) {
  const stickers = {
    label: '我的表情',
    icon: <HeartIcon color="var(--vemo-text-secondary)" />,
    content: <StickerTab uid={uid} onSticker={onSticker} />,
  };
  return <TabbedEmojiPanel {...props} moreTabs={[stickers]} />;
}
