import type { ComposerMember } from './ComposerHost';

export const everyone = '所有人';

interface Mentions {
  atAll: boolean;
  atUids: number[];
}

/** Whom a group text mentions. Names may overlap: "@AB" mentions a member "A" as well. */
export function parseMentions(
  text: string,
  members: ReadonlyMap<number, Pick<ComposerMember, 'mentionNames'>>,
  myUid: number,
): Mentions {
  const hits = [...members].flatMap(([uid, { mentionNames }]) =>
    uid === myUid
      ? []
      : mentionNames.filter((name) => name && text.includes(`@${name}`)).map((name) => ({ uid, name })),
  );
  hits.sort((a, b) => b.name.length - a.name.length);
  return { atAll: text.includes(`@${everyone}`), atUids: [...new Set(hits.map(({ uid }) => uid))] };
}

/** Where the "@" stands that asks for a member: just before the cursor, at the start or after a blank. */
export function mentionTrigger(text: string, cursor: number): number | undefined {
  const at = cursor - 1;
  return text[at] === '@' && (at === 0 || /\s/.test(text[at - 1]!)) ? at : undefined;
}
