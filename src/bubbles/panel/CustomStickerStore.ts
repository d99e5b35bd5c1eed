import { type Clock, debugLog, decodeJson, encodeJson, isMap, Store, systemClock } from '@/base';
import { type Preferences, preferences } from '@/platform';
import { onSessionEnd } from '@/session';
import { CustomSticker } from './CustomSticker';

const maxStickers = 300;
const keyOf = (uid: number) => `custom_stickers_v1_${uid}`;

interface CustomStickerState {
  /** Whose stickers `items` are; null while nobody asked for any. */
  owner: number | null;
  /** Newest first. */
  items: readonly CustomSticker[];
  loading: boolean;
}

interface NewSticker {
  url: string;
  path?: string | null;
  name?: string | null;
  size?: number | null;
}

/**
 * The stickers of the account in use. Every account has its own list on the device; what comes in for another
 * account than the one on show changes that account's list and nothing else.
 */
export class CustomStickerStore extends Store<CustomStickerState> {
  private load: Promise<void> | null = null;
  private lastChange: Promise<unknown> = Promise.resolve();
  private lastIdMicros = 0;

  constructor(
    private readonly preferences: Preferences,
    private readonly clock: Clock,
  ) {
    super({ owner: null, items: [], loading: false });
  }

  async ensureLoaded(uid: number): Promise<void> {
    if (uid <= 0) {
      this.load = null;
      this.update({ owner: uid, items: [], loading: false });
    } else if (uid !== this.state.owner || this.load) {
      await this.reload(uid);
    }
  }

  /** Reads the list from the device again. Fails once when it is unreadable, and goes on with an empty one. */
  async reload(uid: number): Promise<void> {
    if (uid <= 0) return;
    if (uid !== this.state.owner || !this.load) {
      const load = this.show(uid).finally(() => {
        if (this.load !== load) return;
        this.load = null;
        this.update({ loading: false });
      });
      this.load = load;
    }
    await this.load;
  }

  /** False when there is nothing to add, or the list has the picture already. */
  async add(uid: number, { url, path, name, size }: NewSticker): Promise<boolean> {
    if (uid <= 0 || !url.trim()) return false;
    await this.ensureLoaded(uid);
    const now = this.clock.now();
    this.lastIdMicros = Math.max(now * 1000, this.lastIdMicros + 1);
    const sticker = new CustomSticker(
      `s_${this.lastIdMicros}`,
      url.trim(),
      path?.trim() || null,
      name ?? null,
      size ?? null,
      now,
    );
    return this.change(uid, (items) =>
      items.some(({ dedupeKey }) => dedupeKey === sticker.dedupeKey)
        ? items
        : [sticker, ...items].slice(0, maxStickers),
    );
  }

  async remove(uid: number, id: string): Promise<void> {
    if (uid <= 0 || !id) return;
    await this.ensureLoaded(uid);
    await this.change(uid, (items) => items.filter((sticker) => sticker.id !== id));
  }

  resetSession(): void {
    this.load = null;
    this.update({ owner: null, items: [], loading: false });
  }

  private async show(uid: number): Promise<void> {
    this.update({ loading: true, ...(uid !== this.state.owner && { owner: uid, items: [] }) });
    await this.preferences.load();
    this.put(uid, this.read(uid));
  }

  /** One change after the other, each on what the one before has left. False when the list stays as it is. */
  private change(
    uid: number,
    edit: (items: readonly CustomSticker[]) => readonly CustomSticker[],
  ): Promise<boolean> {
    const change = this.lastChange.then(async () => {
      const before = this.read(uid);
      const after = edit(before);
      if (after === before) return false;
      this.put(uid, after);
      try {
        await this.write(uid, after);
      } catch (error) {
        // The preferences keep in memory what the device has refused.
        await this.write(uid, before).catch(() => {});
        this.put(uid, before);
        throw error;
      }
      return true;
    });
    this.lastChange = change.catch(() => {});
    return change;
  }

  private put(uid: number, items: readonly CustomSticker[]): void {
    if (uid === this.state.owner) this.update({ items });
  }

  private write(uid: number, items: readonly CustomSticker[]): Promise<void> {
    return this.preferences.set(keyOf(uid), encodeJson(items.map((sticker) => sticker.toJson())));
  }

  private read(uid: number): readonly CustomSticker[] {
    const text = this.preferences.getString(keyOf(uid));
    if (!text) return [];
    try {
      const list = decodeJson(text);
      if (!Array.isArray(list)) throw new Error('not a list');
      return list
        .filter(isMap)
        .map(CustomSticker.fromJson)
        .filter(({ url }) => url);
    } catch (error) {
      debugLog('[stickers]', 'set aside an unreadable list:', error);
      this.preferences
        .write({ [keyOf(uid)]: null, [`${keyOf(uid)}_unreadable`]: text })
        .catch((failure) => debugLog('[stickers]', 'not set aside:', failure));
      throw new Error('表情列表已损坏，已重新建立');
    }
  }
}

export const customStickerStore = new CustomStickerStore(preferences, systemClock);
onSessionEnd(() => customStickerStore.resetSession());
