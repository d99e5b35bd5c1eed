import { compareText, debugLog, encodeJson, type JsonMap } from '@/base';
import type { Preferences } from '@/platform';
import { decodeStored } from '../caches/LocalDatabase';
import { decodePost, encodePost, type Post } from './Post';

export const prefixOf = (uid: number) => `im_outbox_${uid}_`;

/** The posts of one user on the device. Each has a preference of its own, so that two tabs don't undo each other's. */
export class PostFolder {
  private readonly posts = new Map<string, Post>();

  constructor(
    private readonly preferences: Preferences,
    readonly uid: number,
    private readonly prefix = prefixOf(uid),
  ) {
    for (const key of preferences.keys().filter((name) => name.startsWith(prefix))) {
      const post = decodePost(decodeStored(preferences.getString(key) ?? ''));
      if (post) this.posts.set(key.slice(prefix.length), post);
    }
  }

  /** In the order of sending. */
  all(): Post[] {
    return [...this.posts.values()].sort((a, b) => compareText(a.message.createdAt, b.message.createdAt));
  }

  find(clientMsgId: string): Post | undefined {
    return this.posts.get(clientMsgId);
  }

  /** Until it is kept, it ends with the page. */
  hold(post: Post): void {
    this.posts.set(post.message.clientMsgId, post);
  }

  keep(post: Post): void {
    const { clientMsgId } = post.message;
    this.hold(post);
    this.write(clientMsgId, encodePost(post));
  }

  forget(clientMsgId: string): void {
    this.posts.delete(clientMsgId);
    this.write(clientMsgId, null);
  }

  /** Memory knows it at once, and the device a moment later. */
  private write(clientMsgId: string, value: JsonMap | null): void {
    if (this.uid < 1) return;
    this.preferences
      .write({ [this.prefix + clientMsgId]: value && encodeJson(value) })
      .catch((error) => debugLog('[outbox]', 'not stored:', error));
  }
}
