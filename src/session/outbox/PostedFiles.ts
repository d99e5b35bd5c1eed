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

  keep(clientMsgId: string, files: PostFiles): void {
    for (const [role, file] of Object.entries(files) as [FileRole, LocalFile][]) {
      // An original that is the same file is kept once.
      if (role !== 'main' && file === files.main) continue;
      this.store
        .put(this.keyOf(clientMsgId, role), file.blob)
        .catch((error) => debugLog('[outbox]', 'the file ends with the page:', error));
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
      const blob = await this.get(message.clientMsgId, role);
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
