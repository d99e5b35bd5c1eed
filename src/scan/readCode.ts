/*
 * Sorts a scanned text into one tagged meaning, with plain text as the last resort. Control passes
 * through a chain of readers that each give undefined when the text is not theirs, so their order
 * decides every ambiguous case. readCode picks that order by first judging whether the text is
 * surely the app's own; readLink closes the chain because it has an answer for whatever reaches
 * it.
 */
import { ChatLinkOpener } from '@/browser';
import {
  leadsTo,
  type PaymentQrPayload,
  type PcLoginQrPayload,
  parseAppLink,
  parsePaymentQrPayload,
  parsePcLoginQrPayload,
} from '@/codes';
import { parseInviteUid } from '@/membership';
import { type GroupQrPayload, parseGroupQrPayload } from './groupQrPayload';
import { parseUserQrPayload, type UserQrPayload } from './userQrPayload';

type AppCode =
  | ({ kind: 'pc-login' } & PcLoginQrPayload)
  | ({ kind: 'payment' } & PaymentQrPayload)
  | ({ kind: 'group' } & GroupQrPayload)
  | ({ kind: 'user' } & UserQrPayload);

export type CodeMeaning =
  | AppCode
  | { kind: 'invite'; inviterId: number }
  | { kind: 'link'; url: string }
  | { kind: 'text'; text: string };

const places = ['pc_login', 'pay', 'group', 'user'];

/**
 * What a trimmed text from a code stands for. Codes that surely are the app's own come first: the account ID in a
 * user's code may look like an invite code.
 */
export function readCode(text: string): CodeMeaning {
  const link = parseAppLink(text);
  // The range spans both kinds of pass-code: 6 to 16 digits for users and 32 for groups. A length
  // in between merely gives the app's parsers the first look, and they may still find nothing.
  const hasPayload = text.startsWith('{') || /\$[0-9a-f]{6,32}\$/i.test(text);
  const isOwn = hasPayload || (link?.isOwn && places.some((place) => leadsTo(link, place)));
  // An own link that leads to none of the places is tried as an invite first and as an app code
  // after that. A link that is not the app's own, in a text without a payload, skips readAppCode
  // altogether.
  return (
    (isOwn && readAppCode(text)) || readInvite(text) || (link?.isOwn && readAppCode(text)) || readLink(text)
  );
}

/**
 * Group must come before user: {"t":"group","id":"12"} would also pass as user 12, since the user
 * parser accepts any JSON object with an id.
 */
function readAppCode(text: string): AppCode | undefined {
  const login = parsePcLoginQrPayload(text);
  if (login) return { kind: 'pc-login', ...login };
  const payment = parsePaymentQrPayload(text);
  if (payment) return { kind: 'payment', ...payment };
  const group = parseGroupQrPayload(text);
  if (group) return { kind: 'group', ...group };
  const user = parseUserQrPayload(text);
  return user && { kind: 'user', ...user };
}

function readInvite(text: string): CodeMeaning | undefined {
  const inviterId = parseInviteUid(text);
  return inviterId ? { kind: 'invite', inviterId } : undefined;
}

function readLink(text: string): CodeMeaning {
  // Takes the first web address up to the next white space, so words around it do no harm. Without
  // a match the whole text is the candidate.
  const [candidate = text] = /https?:\/\/\S+/i.exec(text) ?? [];
  if (!ChatLinkOpener.isHttpUrl(candidate)) return { kind: 'text', text };
  const url = ChatLinkOpener.normalizeHttpUrl(candidate);
  // The address is tried as an invite again, because the earlier attempt saw it with the text
  // around it and before it was normalized.
  return readInvite(url) ?? { kind: 'link', url };
}
