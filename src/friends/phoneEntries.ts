import type { PhoneBookEntry } from '@/platform';
import type { PhoneContact } from '@/service';

const mostEntries = 300;

/** What the service is asked about: each usable number once, under the first contact who has it. */
export function phoneEntries(phoneBook: readonly PhoneBookEntry[]): PhoneContact[] {
  const entries = new Map<string, PhoneContact>();
  for (const { name, phones } of phoneBook) {
    for (const phone of phones) {
      const digits = phone.replace(/\D/g, '').slice(-11);
      if (digits.length < 7 || entries.has(digits)) continue;
      entries.set(digits, { phone, name: name.trim() });
      if (entries.size === mostEntries) return [...entries.values()];
    }
  }
  return [...entries.values()];
}
