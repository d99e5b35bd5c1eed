import { useEffect, useState } from 'react';
import { smallPicture, videoCover } from '@/media';
import { imageCodec } from '@/platform';
import type { ChatMessage } from '@/service';
import { isPending, outbox } from '@/session';
import { addressOf } from '@/ui';

const side = 640;

/**
 * What the device has to show of a picture or video that the user is sending. It stays until the row goes, so that
 * there is something to see below the service's copy while that one is decoded.
 */
export function useLocalPicture(message: ChatMessage): string | undefined {
  // What is in memory shows with the row's first paint.
  const [picture, setPicture] = useState(() =>
    isPending(message) ? outbox.peekFile(message, 'preview') : undefined,
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: a message keeps its picture when its state changes.
  useEffect(() => {
    if (picture || !isPending(message)) return;
    let isWanted = true;
    const show = (content: Blob | undefined) => {
      if (isWanted) setPicture(content);
    };
    void previewOf(message).then(show, () => {});
    return () => {
      isWanted = false;
    };
  }, [message.clientMsgId]);
  return picture && addressOf(picture);
}

async function previewOf(message: ChatMessage): Promise<Blob | undefined> {
  const preview = (await outbox.fileOf(message, 'preview')) ?? (await outbox.fileOf(message, 'thumb'));
  if (preview) return preview;
  const content = await outbox.fileOf(message, 'main');
  if (!content) return undefined;
  if (message.isVideo) return videoCover.bytesFromVideo(content);
  return (await smallPicture(imageCodec, content, side))?.blob;
}
