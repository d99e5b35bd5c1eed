import { intOf } from '@/base';
import { leadsTo, parseAppLink, valueIn } from '@/codes';
import { AppConfig } from '@/service';

const inviteCode = /(?<![a-z0-9])ZR[-_]?([0-9A-F]{4})[-_]?([0-9A-F]{4})/i;
/**
 * Ids stay below it. An account ID may look like a code, but most of them would stand for a larger id: copying a
 * friend's account ID must make nobody an inviter.
 */
const idLimit = 2 ** 31;

/** The code by which a user invites others, such as "ZR-B7E1-5A3C"; empty for nobody. */
export function buildInviteCode(uid: number): string {
  if (uid < 1 || uid >= idLimit) return '';
  const digits = scramble(uid).toString(16).toUpperCase().padStart(8, '0');
  return `ZR-${digits.slice(0, 4)}-${digits.slice(4)}`;
}

/** Who registers by it has been brought by that user. */
export function buildInviteLink(uid: number): string {
  return `${AppConfig.apiBase}/?invite=${buildInviteCode(uid)}`;
}

/** What a user sends to people who don't have the app yet. */
export function buildInviteText(uid: number, name: string): string {
  return `${name}邀请你一起用澜朵聊天，邀请码 ${buildInviteCode(uid)}，点击加入：${buildInviteLink(uid)}`;
}

/** The inviter whom a text names by a code anywhere in it, or as an invite link. */
export function parseInviteUid(text: string): number | undefined {
  return codeIn(text) || idInLink(text) || undefined;
}

function codeIn(text: string): number {
  const [, high = '', low = ''] = inviteCode.exec(text) ?? [];
  const uid = high ? scramble(Number.parseInt(high + low, 16)) : 0;
  return uid < idLimit ? uid : 0;
}

/** A plain id binds an inviter for good, so web pages other than the service's can't name one. */
function idInLink(text: string): number {
  const link = parseAppLink(text);
  if (!link || !(link.isOwn || link.host === new URL(AppConfig.apiBase).hostname)) return 0;
  const { segments } = link;
  const given =
    (leadsTo(link, 'invite') && valueIn(link, 'id', 'uid')) ||
    (segments[0] === 'i' && segments[1]) ||
    valueIn(link, 'invite', 'i', 'inviter');
  return Math.max(0, intOf(given));
}

function scramble(value: number): number {
  return (value ^ AppConfig.codeMask) >>> 0;
}
