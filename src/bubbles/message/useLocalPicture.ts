import { useLayoutEffect, useState } from 'react';
import { smallPicture, videoCover } from '@/media';
import { imageCodec } from '@/platform';
import type { ChatMessage } from '@/service';
import { isPending, outbox } from '@/session';

const side = 640;

/**
 * What the device has to show of a picture or video that the user is sending. It stays until the row goes, so that
 * there is something to see below the service's copy while that one is decoded.
 */
export function useLocalPicture(message: ChatMessage): string | undefined {
  const [address, setAddress] = useState<string>();
  // biome-ignore lint/correctness/useExhaustiveDependencies: a message keeps its picture when its state changes.
  useLayoutEffect(() => {
    if (!isPending(message)) return;
    let isWanted = true;
    let made = '';
    const show = (content: Blob | undefined) => {
      if (!content || !isWanted) return;
      made = URL.createObjectURL(content);
      setAddress(made);
    };
    const preview = outbox.peekFile(message, 'preview');
    // In memory it shows with the first paint.
    if (preview) show(preview);
    else void previewOf(message).then(show, () => {});
    return () => {
      isWanted = false;
      URL.revokeObjectURL(made);
    };
  }, [message.clientMsgId]);
  return address;
}

async function previewOf(message: ChatMessage): Promise<Blob | undefined> {
  const preview = (await outbox.fileOf(message, 'preview')) ?? (await outbox.fileOf(message, 'thumb'));
  if (preview) return preview;
  const content = await outbox.fileOf(message, 'main');
  if (!content) return undefined;
  if (message.isVideo) return videoCover.bytesFromVideo(content);
  return (await smallPicture(imageCodec, content, side))?.blob;
}
