import { useEffect, useRef, useState } from 'react';
import { videoCover } from '@/media';
import { MediaUrl } from '@/service';
import { addressOf, Spinner, useImage, VideoIcon } from '@/ui';
import css from './ChatVideoBubble.module.css';
import type { BubbleProps } from './messageKinds';
import { UploadVeil } from './UploadVeil';
import { useLocalPicture } from './useLocalPicture';
import { videoBox, videoLength } from './videoBox';

interface ChatVideoBubbleProps {
  url: string;
  /** May be empty. */
  thumbUrl: string;
  /** Of the video in pixels; 0 when the message doesn't say. */
  width: number;
  height: number;
  /** As the message states it; 0 when it doesn't. */
  durationSec: number;
  /** The address of a cover that the device made itself. */
  local?: string;
  /** The video isn't on the service yet, and the middle belongs to its progress. */
  isOnItsWay?: boolean;
}

/** A video in a chat. */
export function ChatVideoBubble(props: ChatVideoBubbleProps) {
  const { url, thumbUrl, width, height, durationSec, local, isOnItsWay = false } = props;
  const box = useRef<HTMLDivElement>(null);
  const cover = useImage(thumbUrl, box);
  const hasCover = MediaUrl.resolve(thumbUrl) !== '';
  const { frame, isLoading } = useFrame(hasCover || local ? '' : url);
  const seconds = useLength(url) || durationSec;
  const length = videoLength(seconds);
  const below = local ?? frame;
  return (
    <div ref={box} className={css.box} style={videoBox(width, height)}>
      {below && <img src={below} alt="" draggable={false} />}
      {cover.state === 'ready' && (
        <img src={cover.address} alt="" draggable={false} onError={cover.onError} />
      )}
      {!below &&
        cover.state !== 'ready' &&
        (isLoading ? <Spinner size={22} color="#ffffff8a" /> : !hasCover && <VideoIcon size={36} />)}
      <svg
        className={`${css.play} ${isOnItsWay ? css.away : ''}`}
        viewBox="0 0 48 48"
        role="img"
        aria-label={length ? `视频，${length}` : '视频'}
      >
        <path d="M24 4a20 20 0 1 0 0 40 20 20 0 0 0 0-40Zm-4 29V15l12 9Z" fill="currentColor" />
      </svg>
      {length && <span className={css.length}>{length}</span>}
    </div>
  );
}

/** A picture from the video itself. An answer counts for the address that asked only. */
function useFrame(url: string): { frame: string | undefined; isLoading: boolean } {
  const address = MediaUrl.resolve(url);
  const [loaded, setLoaded] = useState<{ of: string; frame?: Blob }>({ of: '' });
  useEffect(() => {
    if (!address) return;
    let isWanted = true;
    void videoCover.bytesFromVideo(address).then((frame) => {
      if (isWanted) setLoaded({ of: address, frame });
    });
    return () => {
      isWanted = false;
    };
  }, [address]);
  const isOurs = loaded.of === address;
  return {
    frame: isOurs && loaded.frame ? addressOf(loaded.frame) : undefined,
    isLoading: address !== '' && !isOurs,
  };
}

/** The length that the video itself tells; 0 until it does. */
function useLength(url: string): number {
  const address = MediaUrl.resolve(url);
  const [probed, setProbed] = useState({ of: '', seconds: 0 });
  useEffect(() => {
    if (!address) return;
    let isWanted = true;
    void videoCover.durationSec(address).then((seconds) => {
      if (isWanted && seconds > 0) setProbed({ of: address, seconds });
    });
    return () => {
      isWanted = false;
    };
  }, [address]);
  return probed.of === address ? probed.seconds : 0;
}

export function VideoBubble({ message }: BubbleProps) {
  return (
    <span className={css.frame}>
      <ChatVideoBubble
        url={message.mediaUrl}
        thumbUrl={message.mediaThumbUrl}
        width={message.mediaWidth}
        height={message.mediaHeight}
        durationSec={message.durationSec}
        local={useLocalPicture(message)}
        isOnItsWay={message.status === 'sending' && !message.mediaUrl}
      />
      <UploadVeil message={message} />
    </span>
  );
}
