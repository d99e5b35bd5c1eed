import { ParleyEmojiText } from '@/bubbles';
import { ChatMessage } from '@/service';
import {
  CardIcon,
  CloseIcon,
  FileIcon,
  HistoryIcon,
  type IconView,
  ImageIcon,
  LocationIcon,
  VemoAssetImage,
  VemoCachedNetImage,
  VideoIcon,
} from '@/ui';
import type { NewItem } from '../sending/MassSender';
import css from './AttachmentRow.module.css';

const icons: Partial<Record<string, IconView>> = {
  image: ImageIcon,
  video: VideoIcon,
  location: LocationIcon,
  user_card: CardIcon,
  chat_history: HistoryIcon,
};

export function AttachmentRow({ item, onRemove }: { item: NewItem; onRemove: () => void }) {
  const { msgType, content, preview, file } = item;
  const Icon = icons[msgType] ?? FileIcon;
  const picture = new ChatMessage({ msgType, content }).mediaThumbUrl;
  return (
    <li className={css.row}>
      <span className={css.picture}>
        {file && msgType === 'image' ? (
          <VemoAssetImage asset={file} />
        ) : picture ? (
          <VemoCachedNetImage url={picture} width={40} height={40} />
        ) : (
          <Icon size={24} />
        )}
      </span>
      <span className={css.preview}>
        <ParleyEmojiText text={preview} emojiSize={18} />
      </span>
      <button type="button" aria-label={`移除${preview}`} onClick={onRemove}>
        <CloseIcon size={18} />
      </button>
    </li>
  );
}
