import { useState } from 'react';
import { BrokenImageIcon, useImage } from '@/ui';
import css from './ChatBubbleMedia.module.css';
import { ChatMediaDisplaySize, square } from './ChatMediaDisplaySize';
import type { BubbleProps } from './messageKinds';

interface ChatBubbleMediaProps {
  url: string;
  /** A CSS length. */
  maxWidth: string;
  /** Of the picture in pixels; 0 when the message doesn't say. */
  width: number;
  height: number;
}

/** A picture in a chat. */
export function ChatBubbleMedia({ url, maxWidth, width, height }: ChatBubbleMediaProps) {
  const { address, state, onError } = useImage(url);
  const [measured, setMeasured] = useState({ width: 0, height: 0 });
  const size = width > 0 && height > 0 ? { width, height } : measured;
  const box =
    size.width > 0
      ? ChatMediaDisplaySize.fit(size.width, size.height, maxWidth)
      : square(`clamp(64px, ${maxWidth}, ${state === 'failed' ? 120 : 108}px)`);
  return (
    <div className={css.box} style={box}>
      {state === 'failed' && <BrokenImageIcon size={28} />}
      {state !== 'failed' && address && (
        <img
          src={address}
          alt="图片"
          draggable={false}
          onError={onError}
          onLoad={({ currentTarget: { naturalWidth, naturalHeight } }) =>
            setMeasured({ width: naturalWidth, height: naturalHeight })
          }
        />
      )}
    </div>
  );
}

export function ImageBubble({ message }: BubbleProps) {
  const { mediaUrl, mediaWidth, mediaHeight } = message;
  return (
    <ChatBubbleMedia url={mediaUrl} maxWidth="min(48cqw, 280px)" width={mediaWidth} height={mediaHeight} />
  );
}
