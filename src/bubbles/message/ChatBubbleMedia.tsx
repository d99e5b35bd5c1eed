/*
 * Shows a picture in a chat, in a box whose size comes from the message, or else from the first
 * picture that loads, and is a square until then. The device's own copy stays in place when the
 * picture of `url` joins it. ImageBubble fills all this from a message and adds the upload
 * progress.
 */
import { useRef, useState } from 'react';
import { BrokenImageIcon, useImage } from '@/ui';
import css from './ChatBubbleMedia.module.css';
import { ChatMediaDisplaySize, square } from './ChatMediaDisplaySize';
import type { BubbleProps } from './messageKinds';
import { UploadVeil } from './UploadVeil';
import { useLocalPicture } from './useLocalPicture';

interface ChatBubbleMediaProps {
  url: string;
  /** A CSS length. */
  maxWidth: string;
  /** Of the picture in pixels; 0 when the message doesn't say. */
  width: number;
  height: number;
  /** The address of the device's own copy, shown until the picture of `url` is there. */
  local?: string;
  /** The picture isn't on the service yet. */
  isOnItsWay?: boolean;
}

/** A picture in a chat. */
export function ChatBubbleMedia(props: ChatBubbleMediaProps) {
  const { url, maxWidth, width, height, local, isOnItsWay = false } = props;
  const element = useRef<HTMLDivElement>(null);
  const { address, state, onError } = useImage(url, element);
  // The size is kept with the url it was measured for, so a new url makes the old size void
  // without any reset.
  const [measured, setMeasured] = useState({ url, width: 0, height: 0 });
  // Both sides must be above 0, since one alone gives no ratio.
  const size = width > 0 && height > 0 ? { width, height } : measured.url === url ? measured : unknown;
  // A failure shows only when there is nothing better: a local copy, or a picture still on its
  // way, keeps the broken icon away.
  const isBroken = state === 'failed' && !local && !isOnItsWay;
  // A picture of 400 by 200 has the ratio 2, so its box is `maxWidth` wide and half as high,
  // within 64px and 185px.
  const box =
    size.width > 0
      ? ChatMediaDisplaySize.fit(size.width, size.height, maxWidth)
      : square(`clamp(64px, ${maxWidth}, ${isBroken ? 120 : 108}px)`);
  const measure = ({ naturalWidth, naturalHeight }: HTMLImageElement) => {
    // The first picture to load settles the size. The other one then finds it known, so the box
    // doesn't change again.
    if (size.width === 0) setMeasured({ url, width: naturalWidth, height: naturalHeight });
  };
  return (
    <div ref={element} className={css.box} style={box}>
      {isBroken && <BrokenImageIcon size={28} />}
      {local && (
        <img
          src={local}
          alt={state === 'ready' ? '' : '图片'}
          draggable={false}
          onLoad={({ currentTarget }) => measure(currentTarget)}
        />
      )}
      {state === 'ready' && (
        <img
          src={address}
          alt="图片"
          draggable={false}
          onError={onError}
          onLoad={({ currentTarget }) => measure(currentTarget)}
        />
      )}
    </div>
  );
}

const unknown = { width: 0, height: 0 };

export function ImageBubble({ message }: BubbleProps) {
  const { mediaUrl, mediaWidth, mediaHeight, status } = message;
  return (
    <span className={css.frame}>
      <ChatBubbleMedia
        url={mediaUrl}
        maxWidth="min(48cqw, 280px)"
        width={mediaWidth}
        height={mediaHeight}
        local={useLocalPicture(message)}
        isOnItsWay={status === 'sending'}
      />
      <UploadVeil message={message} />
    </span>
  );
}
