/*
 * Keeps an account's greeting phrases as a JSON array in the device's preferences. Reading turns
 * each entry into text, and falls back to built-in phrases when nothing is stored or the stored
 * text isn't an array.
 */
import { decodeJson, textOf } from '@/base';
import { type Preferences, preferences } from '@/platform';
import { ownKey, sessionController } from '@/session';

const key = 'greeting_phrases_default';
const first = '你好，我是';

/** What the user likes to greet new people with. */
export class GreetingPhrasesStore {
  constructor(
    private readonly preferences: Preferences,
    private readonly myUid: () => number,
  ) {}

  async list(): Promise<readonly string[]> {
    await this.preferences.load();
    const stored = this.preferences.getString(this.key);
    // An empty string counts as unset, while a stored "[]" is a real choice and gives an empty
    // list.
    if (!stored) return [first, '很高兴认识你'];
    try {
      const phrases = decodeJson(stored);
      return Array.isArray(phrases) ? phrases.map((phrase) => textOf(phrase)) : [first];
    } catch {
      return [first];
    }
  }

  async save(phrases: readonly string[]): Promise<void> {
    await this.preferences.set(this.key, JSON.stringify(phrases));
  }

  private get key(): string {
    return ownKey(this.preferences, key, this.myUid());
  }
}

export const greetingPhrasesStore = new GreetingPhrasesStore(preferences, () => sessionController.myUid);
