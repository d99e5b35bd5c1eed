import { decodeJson, encodeJson, isMap, type JsonMap, Store, textOf } from '@/base';
import type { Preferences, PreferenceValue } from '@/platform';

/** Newest first. Of a record the list needs its `preview` and `created_at`; one with a `todo` isn't sent yet. */
interface MassSendState {
  records: readonly JsonMap[];
}

const keyOf = (uid: number) => `mass_send_records_v1_${uid}`;

/** What the signed-in user has sent to many at once, as this device remembers it. */
export class MassSendStore extends Store<MassSendState> {
  /** Goes on with what the user's last visit has left unsent. Few find anything, so `app` loads its code for them. */
  goOn = (): void => {};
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
    if (this.state.records.some(({ todo }) => todo !== undefined)) this.goOn();
  }

  /** `more` is written in the same step. Fails when the device refuses it, and the change then ends with the page. */
  write(
    records: readonly JsonMap[],
    more: Readonly<Record<string, PreferenceValue | null>> = {},
  ): Promise<void> {
    this.update({ records });
    return this.preferences.write({ [keyOf(this.loadedUid)]: encodeJson(records), ...more });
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
      const stored = decodeJson(this.preferences.getString(keyOf(uid)) ?? '[]');
      return Array.isArray(stored) ? stored.filter(isMap) : [];
    } catch {
      return [];
    }
  }
}
