import { debugLog } from '@/base';
import { databases } from '@/platform';
import { onSessionEnd } from '@/session';
import { ChatBackgroundCache } from './ChatBackgroundCache';

const chatBackgroundCache = new ChatBackgroundCache(databases);
onSessionEnd(() => chatBackgroundCache.clearMemory());

const log = (error: unknown) => debugLog('[backgrounds]', 'the device copy failed:', error);

/** Of a background that the service refused. */
let restoring = Promise.resolve();

/** Remembers the background of a conversation. Gives what brings the former one back, unless another followed. */
export function keepBackground(uid: number, conversationId: string, value: string): () => void {
  const former = chatBackgroundCache.get(uid, conversationId);
  const change = chatBackgroundCache.set(uid, conversationId, value);
  former.catch(log);
  change.catch(log);
  return () => {
    const restore = async () => {
      const now = await chatBackgroundCache.get(uid, conversationId);
      if (now === value.trim()) await chatBackgroundCache.set(uid, conversationId, await former);
    };
    restoring = restore().catch(log);
  };
}

/** What the device remembers for a conversation, or else for all of them; empty for none. Never fails. */
export async function storedBackground(uid: number, conversationId: string): Promise<string> {
  try {
    await restoring;
    return (await chatBackgroundCache.get(uid, conversationId)) || (await chatBackgroundCache.getGlobal(uid));
  } catch (error) {
    log(error);
    return '';
  }
}
