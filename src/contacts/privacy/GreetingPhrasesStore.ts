import { decodeJson, textOf } from '@/base';
import { type Preferences, preferences } from '@/platform';

/** All accounts of the device share the phrases. */
const key = 'greeting_phrases_default';
const first = '你好，我是';

/** What the user likes to greet new people with. */
export class GreetingPhrasesStore {
  constructor(private readonly preferences: Preferences) {}

  async list(): Promise<readonly string[]> {
    await this.preferences.load();
    const stored = this.preferences.getString(key);
    if (!stored) return [first, '很高兴认识你'];
    try {
      const phrases = decodeJson(stored);
      return Array.isArray(phrases) ? phrases.map((phrase) => textOf(phrase)) : [first];
    } catch {
      return [first];
    }
  }

  async save(phrases: readonly string[]): Promise<void> {
    await this.preferences.set(key, JSON.stringify(phrases));
  }
}

export const greetingPhrasesStore = new GreetingPhrasesStore(preferences);
