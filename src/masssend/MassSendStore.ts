import { debugLog, decodeJson, encodeJson, isMap, type JsonMap, Store, textOf } from '@/base';
import type { Preferences, PreferenceValue, Tabs } from '@/platform';

/** Newest first. Of a record the list needs its `preview` and `created_at`; one with a `todo` isn't sent yet. */
interface MassSendState {
  records: readonly JsonMap[];
}

type Changes = Readonly<Record<string, PreferenceValue | null>>;

/** What one tab tells the others: a record as it is now, and what else of the sending has changed on the device. */
interface News {
  uid: number;
  massSend?: { record?: JsonMap; changes: Changes };
}

/** Older records make room, but none that is still to be sent. */
const mostRecords = 100;

const keyOf = (uid: number) => `mass_send_records_v1_${uid}`;

/**
 * What the signed-in user has sent to many at once, as this device remembers it. All tabs write the same history: each
 * takes in what another has changed, so that the last to write leaves nothing out.
 */
export class MassSendStore extends Store<MassSendState> {
  /** Goes on with what the user's last visit has left unsent. Few find anything, so `app` loads its code for them. */
  goOn = (): void => {};
  private loadedUid = 0;

  constructor(
    private readonly preferences: Preferences,
    private readonly tabs: Pick<Tabs, 'onNews' | 'tell'>,
    private readonly myUid: () => number,
  ) {
    super({ records: [] });
    tabs.onNews((news) => void this.hear(news as News));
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

  /**
   * Adds a record, or changes it, and writes `changes` in the same step. Fails when the device refuses it, and all of it
   * then ends with the page.
   */
  put(record: JsonMap | undefined, changes: Changes = {}): Promise<void> {
    this.tell(record, changes);
    return this.keep(this.loadedUid, record, changes);
  }

  /** As `put`, for a record that other tabs can't do anything with before they are told. */
  putQuietly(record: JsonMap): Promise<void> {
    return this.keep(this.loadedUid, record, {});
  }

  tell(record: JsonMap | undefined, changes: Changes = {}): void {
    this.tabs.tell({ uid: this.loadedUid, massSend: { record, changes } } satisfies News);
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

  private async hear({ uid, massSend }: News): Promise<void> {
    if (!massSend) return;
    const { record, changes } = massSend;
    await this.preferences.load();
    this.keep(uid, record, changes).catch((error) => debugLog('[mass send]', 'not stored:', error));
    if (uid !== this.loadedUid) return;
    this.notify();
    if (record?.todo !== undefined) this.goOn();
  }

  private keep(uid: number, record: JsonMap | undefined, changes: Changes): Promise<void> {
    if (!record) return this.preferences.write(changes);
    const isLoaded = uid === this.loadedUid;
    const records = withRecord(isLoaded ? this.state.records : this.read(uid), record);
    if (isLoaded) this.update({ records });
    return this.preferences.write({ [keyOf(uid)]: encodeJson(records), ...changes });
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

function withRecord(records: readonly JsonMap[], record: JsonMap): readonly JsonMap[] {
  if (records.some(({ id }) => id === record.id))
    return records.map((other) => (other.id === record.id ? record : other));
  const isOlder = ({ created_at }: JsonMap) => textOf(created_at) <= textOf(record.created_at);
  const at = records.findIndex(isOlder);
  const all = records.toSpliced(at < 0 ? records.length : at, 0, record);
  return all.filter(({ todo }, place) => place < mostRecords || todo !== undefined);
}
