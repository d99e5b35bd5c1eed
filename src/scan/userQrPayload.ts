/*
 * Writes a user's id as a link or as a scrambled pass-code, and reads it back from pass-codes,
 * JSON and links. Parsing tries these forms in that order. The inner readers give 0 for "no id",
 * which lets them be chained with ||, and the exported ones turn that into undefined.
 */
import { firstOf, intOf } from '@/base';
import { type AppLink, buildAppLink, leadsTo, parseAppLink, valueIn } from '@/codes';
import { AppConfig } from '@/service';
import { jsonPayload } from './jsonPayload';
import { shareText } from './shareText';

export interface UserQrPayload {
  userId: number;
}

/**
 * A blank account ID is replaced by the numeric id, so user 7 without one gets vemo=7.
 */
export function buildUserQrPayload(nickname: string, userId: number, accountId: string): string {
  return buildAppLink('user', {
    id: String(userId),
    vemo: accountId.trim() || String(userId),
    name: nickname.trim(),
  });
}

export function buildUserSharePasscode(userId: number): string {
  // XOR with the same mask undoes itself, which is how userIdFromSharePasscode gets the id back.
  // BigInt is needed because the ^ of plain numbers cuts them to 32 bits. Ids below 1 become 0,
  // the mark for nobody.
  const scrambled = userId < 1 ? 0n : BigInt(userId) ^ BigInt(AppConfig.codeMask);
  return scrambled.toString(16).toUpperCase().padStart(12, '0');
}

export function buildUserShareInviteText(nickname: string, userId: number, accountId: string): string {
  const name = nickname.trim() || accountId.trim() || '好友';
  return shareText(buildUserSharePasscode(userId), name, '邀请您加为好友');
}

/** The user that a scanned text names, in any form that the app or its web pages write. */
export function parseUserQrPayload(code: string): UserQrPayload | undefined {
  const text = code.trim();
  // A pass-code that names somebody wins; without one the 0 from idInJson passes control on to the
  // link.
  const userId = parseUserIdFromShareText(text) ?? (idInJson(text) || idInLink(text));
  return userId ? { userId } : undefined;
}

/** The user of the first pass-code in a text. */
export function parseUserIdFromShareText(text: string): number | undefined {
  // At most 16 digits between the dollar signs, so a group's 32-digit pass-code does not match.
  const [, passcode] = /\$([0-9a-f]{6,16})\$/i.exec(text) ?? [];
  return passcode ? userIdFromSharePasscode(passcode) : undefined;
}

export function userIdFromSharePasscode(passcode: string): number | undefined {
  const digits = passcode.trim().replaceAll('$', '');
  if (!/^[0-9a-f]+$/i.test(digits)) return undefined;
  const scrambled = BigInt(`0x${digits}`);
  // Zeros stand for nobody, and are not the scrambled form of any id.
  if (scrambled === 0n) return undefined;
  // Sixteen hex digits can exceed what a number holds exactly, so a result beyond 2 ** 53 - 1 is
  // refused rather than rounded to another user's id.
  const userId = Number(scrambled ^ BigInt(AppConfig.codeMask));
  return userId > 0 && Number.isSafeInteger(userId) ? userId : undefined;
}

function idInJson(text: string): number {
  const json = jsonPayload(text);
  const isUser = json && (json.t === 'user' || 'uid' in json || 'id' in json);
  return isUser ? positive(firstOf(json, 'uid', 'id')) : 0;
}

/**
 * The lines are searched only when the text as a whole parses as a link but names no user. A plain
 * word on the first line therefore ends the search, even with a good link below it.
 */
function idInLink(text: string): number {
  const link = parseAppLink(text);
  return link ? idOf(link) || idInLines(text) : 0;
}

/**
 * The most specific place comes first: the query of a link that leads to user, then a path such as
 * /U/7, then the query of any link. The path counts only from its first segment, so /x/user/9
 * gives nothing.
 */
function idOf(link: AppLink): number {
  const [place = '', id] = link.segments;
  return (
    (leadsTo(link, 'user') && positive(valueIn(link, 'id', 'uid'))) ||
    (/^(u|user)$/i.test(place) && positive(id)) ||
    positive(valueIn(link, 'id', 'user_id'))
  );
}

function idInLines(text: string): number {
  const lines = text.split('\n');
  // Ends the recursion: parseUserQrPayload comes back here for each line, and a single line has
  // nothing left to split.
  if (lines.length < 2) return 0;
  for (const line of lines) {
    const payload = parseUserQrPayload(line);
    if (payload) return payload.userId;
  }
  return 0;
}

/**
 * Turns a negative number into 0, so -5 counts as no id and the || chains move on.
 */
function positive(value: unknown): number {
  return Math.max(0, intOf(value));
}
