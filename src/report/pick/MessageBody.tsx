import type { ReactNode } from 'react';
import { lineOf, yuan } from '@/base';
import { ParleyEmojiText } from '@/bubbles';
import type { ChatMessage } from '@/service';
import { BrokenImageIcon, FileIcon, ImageIcon, MicIcon, PlayIcon, VemoCachedNetImage } from '@/ui';
import css from './ComplaintChatPickPage.module.css';

/** What a message says, small and without anything to tap. */
export function MessageBody({ message }: { message: ChatMessage }): ReactNode {
  const picture = message.mediaThumbUrl;
  switch (message.msgType) {
    case 'image':
      if (!picture) return <NoPicture icon={<ImageIcon size={30} />} />;
      return (
        <VemoCachedNetImage
          url={picture}
          width={120}
          height={120}
          error={<NoPicture icon={<BrokenImageIcon size={30} />} />}
        />
      );
    case 'video':
      return (
        <span className={css.video}>
          {picture && <VemoCachedNetImage url={picture} width={120} height={90} />}
          <PlayIcon size={36} color="#ffffffb3" />
        </span>
      );
    case 'voice':
      return (
        <Line icon={<MicIcon size={18} />}>语音 {message.durationSec > 0 && `${message.durationSec}"`}</Line>
      );
    case 'file':
      return <Line icon={<FileIcon size={18} />}>{message.fileName}</Line>;
    case 'red_packet':
      return `[红包]${lineOf(message.content.greeting)}`;
    case 'transfer':
      return `[转账]${yuan(message.moneyFen)}`;
    default:
      return (
        <span className={css.text}>
          <ParleyEmojiText text={message.previewTextFor(0)} emojiSize={22} />
        </span>
      );
  }
}

function NoPicture({ icon }: { icon: ReactNode }) {
  return <span className={css.noPicture}>{icon}</span>;
}

function Line({ icon, children }: { icon: ReactNode; children: ReactNode }) {
  return (
    <span className={css.line}>
      {icon}
      <span>{children}</span>
    </span>
  );
}
