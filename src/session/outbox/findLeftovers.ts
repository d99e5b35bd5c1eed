import type { FileStore } from '@/platform';
import { prefixOf } from './PostFolder';

/**
 * The files of messages that are on their way no more, such as recordings that were still being stored when they
 * arrived. `storedPreferences` has the posts of every user and every tab.
 */
export async function findLeftovers(
  files: Pick<FileStore, 'keys'>,
  storedPreferences: () => Promise<readonly string[]>,
): Promise<string[]> {
  const keys = (await files.keys()).filter((key) => key.startsWith('outbox/'));
  // Read after the files, so that none is taken for left over whose message was written in between.
  const posts = new Set(await storedPreferences());
  return keys.filter((key) => {
    const [, uid, clientMsgId] = key.split('/');
    return !posts.has(prefixOf(Number(uid)) + clientMsgId);
  });
}
