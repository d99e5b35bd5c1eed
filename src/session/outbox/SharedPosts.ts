import type { JsonMap } from '@/base';
import type { Preferences, Tabs } from '@/platform';
import { decodePost, encodePost, type Post } from './Post';
import { PostFolder } from './PostFolder';

/** What one tab tells the others of a message: what it is now, or why it is gone. */
interface News {
  uid: number;
  id: string;
  post?: JsonMap;
  /** As the service has stored it. */
  sent?: JsonMap;
  /** Why the service refuses it, for the user. */
  error?: string;
  /** How much of it is uploaded. Tabs of another version know it by this name. */
  share?: number;
}

interface PostsHost {
  /** Another tab has added a post or changed it. */
  changed(post: Post, isNew: boolean): void;
  /** Another tab has deleted it, or the service has stored or refused it. That is still to be done here. */
  ended(post: Post, sent: JsonMap | undefined, error: string): void;
  progressed(clientMsgId: string, fraction: number): void;
}

/** The posts of the signed-in user, which are the same in all tabs. */
export class SharedPosts {
  private folder: PostFolder | undefined;
  /** Those that the device hasn't kept yet. */
  private readonly unkept = new Set<string>();

  constructor(
    private readonly parts: { preferences: Preferences; tabs: Tabs; myUid: () => number },
    private readonly host: PostsHost,
  ) {
    parts.tabs.onNews((news) => this.hear(news as News));
  }

  /** In the order of sending. */
  all(): Post[] {
    return this.own.all();
  }

  /** Those on their way. */
  waiting(): Post[] {
    return this.all().filter(
      ({ message }) => message.status === 'sending' && !this.unkept.has(message.clientMsgId),
    );
  }

  find(clientMsgId: string): Post | undefined {
    return this.own.find(clientMsgId);
  }

  /** Shows a post whose files are still being kept. It doesn't go out before. */
  show(post: Post): void {
    this.unkept.add(post.message.clientMsgId);
    this.own.hold(post);
  }

  /** For its sender, who may have left meanwhile. */
  keep(post: Post): void {
    const { clientMsgId, fromUid } = post.message;
    this.unkept.delete(clientMsgId);
    this.folderOf(fromUid).keep(post);
    this.tell({ uid: fromUid, id: clientMsgId, post: encodePost(post) });
  }

  forget(clientMsgId: string, sent?: JsonMap, error = ''): void {
    this.own.forget(clientMsgId);
    this.unkept.delete(clientMsgId);
    this.tell({ uid: this.own.uid, id: clientMsgId, sent, error });
  }

  progress(clientMsgId: string, fraction: number): void {
    this.tell({ uid: this.own.uid, id: clientMsgId, share: fraction });
  }

  /** Read anew whenever another user has signed in. */
  private get own(): PostFolder {
    const uid = this.parts.myUid();
    if (this.folder?.uid !== uid) this.folder = new PostFolder(this.parts.preferences, uid);
    return this.folder;
  }

  private folderOf(uid: number): PostFolder {
    return uid === this.own.uid ? this.own : new PostFolder(this.parts.preferences, uid);
  }

  private tell(news: News): void {
    this.parts.tabs.tell(news);
  }

  private hear({ uid, id, post: stored, sent, error = '', share }: News): void {
    // Others have news too.
    if (!id) return;
    const isOwn = uid === this.own.uid;
    const folder = this.folderOf(uid);
    const before = folder.find(id);
    const post = decodePost(stored);
    if (share !== undefined) {
      if (isOwn) this.host.progressed(id, share);
    } else if (post) {
      folder.keep(post);
      if (isOwn) this.host.changed(post, !before);
    } else if (!isOwn) {
      folder.forget(id);
    } else if (before) {
      this.host.ended(before, sent, error);
    }
  }
}
