import initials from 'virtual:initials';
import { compareText } from '@/base';

const none = '#';

/** The letter that a name stands under: "A" to "Z", or "#" for whatever has none. */
export function letterOf(name: string): string {
  const text = name.trim();
  // With a mark on it, a letter is another character.
  if (/^[A-Za-z](?!\p{Mark})/u.test(text)) return text.charAt(0).toUpperCase();
  return initials[text.charCodeAt(0) - 0x4e00] ?? none;
}

export interface LetterSection<Person> {
  letter: string;
  people: readonly Person[];
}

/** People under the letters of their names, "#" last; within a letter in the order of the texts' code units. */
export function groupByLetter<Person>(
  people: readonly Person[],
  nameOf: (person: Person) => string,
): LetterSection<Person>[] {
  const groups = new Map<string, Person[]>();
  for (const person of people) {
    const letter = letterOf(nameOf(person));
    const group = groups.get(letter);
    if (group) group.push(person);
    else groups.set(letter, [person]);
  }
  return [...groups]
    .map(([letter, people]) => ({ letter, people: people.sort((a, b) => compareText(nameOf(a), nameOf(b))) }))
    .sort((a, b) => Number(a.letter === none) - Number(b.letter === none) || compareText(a.letter, b.letter));
}

/** Every letter that an index may offer, in order. */
export const allLetters: readonly string[] = [...'ABCDEFGHIJKLMNOPQRSTUVWXYZ', none];
