import { debugLog, type JsonMap, type JsonValue, Store, textOf } from '@/base';
import { type Preferences, type PreferenceValue, preferences } from '@/platform';
import { type ImApiService, imApi } from '@/service';
import { onSessionEnd, sessionController, sessionEpoch } from '@/session';

/** What counts where neither the service nor the device has a value. */
const defaults = {
  need_verify: true,
  group_invite_confirm: false,
  add_by_account: true,
  find_by_group: true,
  find_by_qr: true,
  find_by_card: true,
  find_by_other: true,
  stranger_ten_moments: false,
  moments_range: 'all',
};

type Switches = Omit<typeof defaults, 'moments_range'>;
export type PrivacySwitch = keyof Switches;

interface PrivacyFriendParts {
  api: Pick<ImApiService, 'privacyPrefs' | 'updatePrivacyPrefs'>;
  preferences: Preferences;
  myUid: () => number;
}

/**
 * Who may find and add the signed-in user. The service decides; the device keeps its answers, for each account apart,
 * for times without it.
 */
export class PrivacyFriendStore extends Store<{ values: JsonMap }> {
  private confirmed: JsonMap = {};
  private readonly wishes = new Map<PrivacySwitch, { value: boolean; turn: number }>();
  private lastTurn = 0;
  /** The turn of the newest call whose answer was taken. */
  private confirmedTurn = 0;

  constructor(private readonly parts: PrivacyFriendParts) {
    super({ values: {} });
  }

  isOn(key: PrivacySwitch): boolean {
    const value = this.state.values[key];
    return typeof value === 'boolean' ? value : defaults[key];
  }

  /** Never fails: without the service the device's values count. */
  async reload(): Promise<void> {
    const { api, myUid, preferences } = this.parts;
    const uid = myUid();
    if (uid < 1) return this.clearMemory();
    const epoch = sessionEpoch();
    const turn = ++this.lastTurn;
    try {
      const values = await api.privacyPrefs();
      if (epoch === sessionEpoch()) await this.confirm(uid, turn, values);
    } catch (error) {
      debugLog('[privacy]', 'reload failed:', error);
      await preferences.load();
      if (epoch === sessionEpoch() && turn > this.confirmedTurn) this.show(this.stored(uid));
    }
  }

  /** Shows the change at once, and takes it back when the service refuses. Fails with its error. */
  async set(key: PrivacySwitch, value: boolean): Promise<void> {
    const uid = this.parts.myUid();
    const epoch = sessionEpoch();
    const turn = ++this.lastTurn;
    this.wishes.set(key, { value, turn });
    this.show(this.confirmed);
    try {
      const values = await this.parts.api.updatePrivacyPrefs({ [key]: value });
      if (epoch !== sessionEpoch()) return;
      this.forget(key, turn);
      // An answer that a later one has overtaken still confirms its own change.
      if (turn > this.confirmedTurn) await this.confirm(uid, turn, values);
      else await this.confirm(uid, this.confirmedTurn, { ...this.confirmed, [key]: value });
    } catch (error) {
      if (epoch !== sessionEpoch()) return;
      debugLog('[privacy]', 'a change failed:', error);
      this.forget(key, turn);
      this.show(this.confirmed);
      throw error;
    }
  }

  clearMemory(): void {
    this.wishes.clear();
    this.show({});
  }

  private forget(key: PrivacySwitch, turn: number): void {
    if (this.wishes.get(key)?.turn === turn) this.wishes.delete(key);
  }

  private async confirm(uid: number, turn: number, values: JsonMap): Promise<void> {
    if (turn < this.confirmedTurn) return;
    this.confirmedTurn = turn;
    this.show(values);
    const kept = Object.entries(values).flatMap(([key, value]) =>
      value === null || value === undefined ? [] : [[keyOf(key, uid), asPreference(value)]],
    );
    await this.parts.preferences.write(Object.fromEntries(kept)).catch(() => {});
  }

  /** What the user has just wished stands over what the service has confirmed. */
  private show(confirmed: JsonMap): void {
    this.confirmed = confirmed;
    const wishes = [...this.wishes].map(([key, { value }]) => [key, value]);
    this.update({ values: { ...confirmed, ...Object.fromEntries(wishes) } });
  }

  private stored(uid: number): JsonMap {
    const { preferences } = this.parts;
    const entries = Object.entries(defaults).map(([key, otherwise]) => {
      const name = keyOf(key, uid);
      const value =
        typeof otherwise === 'boolean' ? preferences.getBoolean(name) : preferences.getString(name);
      return [key, value ?? otherwise];
    });
    return Object.fromEntries(entries);
  }
}

const keyOf = (key: string, uid: number) => `privacy_friend_${key}_${uid}`;

const asPreference = (value: JsonValue): PreferenceValue =>
  typeof value === 'boolean' ? value : textOf(value);

export const privacyFriendStore = new PrivacyFriendStore({
  api: imApi,
  preferences,
  myUid: () => sessionController.myUid,
});
onSessionEnd(() => privacyFriendStore.clearMemory());
