import { decodeJson, isMap, type JsonMap, textOf } from '@/base';
import { type Preferences, preferences } from '@/platform';
import { sessionController } from '@/session';

/** What the user keeps about a friend on this device alone, unseen by its other accounts. Photos are addresses of uploaded pictures. */
export interface FriendExtra {
  phones: readonly string[];
  memo: string;
  photos: readonly string[];
}

export class FriendExtraStore {
  constructor(
    private readonly preferences: Preferences,
    private readonly myUid: () => number,
  ) {}

  /** Never fails: what can't be read counts as empty. */
  async load(friendId: number): Promise<FriendExtra> {
    await this.preferences.load();
    const map = readMap(this.preferences.getString(this.keyOf(friendId)));
    return { phones: textsOf(map.phones), memo: textOf(map.memo), photos: textsOf(map.photos) };
  }

  async save(friendId: number, { phones, memo, photos }: FriendExtra): Promise<void> {
    await this.preferences.load();
    await this.preferences.set(this.keyOf(friendId), JSON.stringify({ phones, memo, photos }));
  }

  private keyOf(friendId: number): string {
    return `friend_extra_${this.myUid()}_${friendId}`;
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

export const friendExtraStore = new FriendExtraStore(preferences, () => sessionController.myUid);
