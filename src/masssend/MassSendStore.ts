import { decodeJson, isMap, type JsonMap, Store, textOf } from '@/base';
import type { Preferences } from '@/platform';

/** Newest first. Of a record the list needs its `preview` and `created_at`. */
interface MassSendState {
  records: readonly JsonMap[];
}

/** What the signed-in user has sent to many at once, as this device remembers it. */
export class MassSendStore extends Store<MassSendState> {
  private loadedUid = 0;

  constructor(
    private readonly preferences: Preferences,
    private readonly myUid: () => number,
  ) {
    super({ records: [] });
  }

  /** Loads once per user. */
  async ensureLoaded(): Promise<void> {
    await this.preferences.load();
    const uid = this.myUid();
    if (uid === this.loadedUid) return;
    this.loadedUid = uid;
    this.update({ records: uid > 0 ? this.read(uid) : [] });
  }

  /** The user is gone. */
  clear(): void {
    this.loadedUid = 0;
    this.update({ records: [] });
  }

  get listPreview(): string {
    return textOf(this.state.records[0]?.preview) || '新建群发';
  }

  get listUpdatedAt(): string {
    return textOf(this.state.records[0]?.created_at);
  }

  private read(uid: number): JsonMap[] {
    try {
      const stored = decodeJson(this.preferences.getString(`mass_send_records_v1_${uid}`) ?? '[]');
      return Array.isArray(stored) ? stored.filter(isMap) : [];
    } catch {
      return [];
    }
  }
}
