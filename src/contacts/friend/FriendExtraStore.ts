import { decodeJson, isMap, type JsonMap, textOf } from '@/base';
import { type Preferences, preferences } from '@/platform';

/** What the user keeps about a friend on this device alone. Photos are addresses of uploaded pictures. */
export interface FriendExtra {
  phones: readonly string[];
  memo: string;
  photos: readonly string[];
}

const keyOf = (friendId: number) => `friend_extra_${friendId}`;

export class FriendExtraStore {
  constructor(private readonly preferences: Preferences) {}

  /** Never fails: what can't be read counts as empty. */
  async load(friendId: number): Promise<FriendExtra> {
    await this.preferences.load();
    const map = readMap(this.preferences.getString(keyOf(friendId)));
    return { phones: textsOf(map.phones), memo: textOf(map.memo), photos: textsOf(map.photos) };
  }

  async save(friendId: number, { phones, memo, photos }: FriendExtra): Promise<void> {
    await this.preferences.load();
    await this.preferences.set(keyOf(friendId), JSON.stringify({ phones, memo, photos }));
  }
}

function readMap(text = ''): JsonMap {
  try {
    const value = decodeJson(text);
    return isMap(value) ? value : {};
  } catch {
    return {};
  }
}

const textsOf = (value: unknown) => (Array.isArray(value) ? value.map((item) => textOf(item)) : []);

export const friendExtraStore = new FriendExtraStore(preferences);
