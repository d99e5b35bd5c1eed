import { debugLog } from '@/base';
import { type FileStore, type LocalFile, localFile } from '@/platform';
import type { FileRole, Post, PostFiles } from './Post';

const roles: readonly FileRole[] = ['main', 'origin', 'thumb', 'preview'];

/** The files of the signed-in user's posts, kept on the device until the service has them. */
export class PostedFiles {
  constructor(
    private readonly store: FileStore,
    private readonly myUid: () => number,
  ) {}

  /** False when the device refuses one, which then ends with the page. */
  async keep(clientMsgId: string, files: PostFiles): Promise<boolean> {
    // An original that is the same file is kept once.
    const kept = (Object.entries(files) as [FileRole, LocalFile][])
      .filter(([role, file]) => role === 'main' || file !== files.main)
      .map(([role, file]) => this.store.put(this.keyOf(clientMsgId, role), file.blob));
    try {
      await Promise.all(kept);
      return true;
    } catch (error) {
      debugLog('[outbox]', 'the file ends with the page:', error);
      return false;
    }
  }

  get(clientMsgId: string, role: FileRole): Promise<Blob | undefined> {
    return this.store.get(this.keyOf(clientMsgId, role));
  }

  /** Only what this page has held already. */
  peek(clientMsgId: string, role: FileRole): Blob | undefined {
    return this.store.peek(this.keyOf(clientMsgId, role));
  }

  /** Everything that the post still needs, as far as the device has it. */
  async load({ message, files: names }: Post): Promise<PostFiles> {
    const files: PostFiles = {};
    for (const [role, name] of Object.entries(names) as [FileRole, string][]) {
      const key = this.keyOf(message.clientMsgId, role);
      // The device's own copy stays readable when the chosen file is moved or deleted.
      const blob = (await this.store.find(key).catch(() => undefined)) ?? this.store.peek(key);
      if (blob) files[role] = localFile(blob, name);
    }
    if (names.origin !== undefined) files.origin ??= files.main;
    return files;
  }

  forget(clientMsgId: string): void {
    void this.store.remove(...roles.map((role) => this.keyOf(clientMsgId, role))).catch(() => {});
  }

  private keyOf(clientMsgId: string, role: FileRole): string {
    return `outbox/${this.myUid()}/${clientMsgId}/${role}`;
  }
}
