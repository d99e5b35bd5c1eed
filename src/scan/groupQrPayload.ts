import { firstOf, textOf } from '@/base';
import { buildAppLink, leadsTo, parseAppLink, valueIn } from '@/codes';
import { jsonPayload } from './jsonPayload';
import { shareText } from './shareText';

export interface GroupQrPayload {
  groupId: string;
}

export function buildGroupQrPayload(groupId: string, name: string): string {
  return buildAppLink('group', { id: groupId.trim(), name: name.trim() });
}

/** A group's pass-code is its id. */
export function buildGroupShareInviteText(groupId: string, name: string): string {
  return shareText(groupId.trim(), name.trim() || '群聊', '邀请您加入群聊');
}

/** The group that a scanned text names, in any form that the app or its web pages write. */
export function parseGroupQrPayload(code: string): GroupQrPayload | undefined {
  const text = code.trim();
  const groupId = parseGroupIdFromShareText(text) || idInJson(text) || idInLink(text);
  return groupId ? { groupId } : undefined;
}

/** The group of the first pass-code in a text. */
export function parseGroupIdFromShareText(text: string): string | undefined {
  return /\$([0-9a-f]{32})\$/i.exec(text)?.[1];
}

function idInJson(text: string): string {
  const json = jsonPayload(text);
  const isGroup = json && (json.t === 'group' || 'group_id' in json || 'gid' in json);
  return isGroup ? textOf(firstOf(json, 'group_id', 'gid', 'id')).trim() : '';
}

function idInLink(text: string): string {
  const link = parseAppLink(text);
  if (!link) return '';
  const [place = '', id = ''] = link.segments;
  if (leadsTo(link, 'group')) {
    const given = (valueIn(link, 'id', 'group_id') ?? (place === 'group' ? id : '')).trim();
    if (given) return given;
  }
  return /^g$/i.test(place) ? id.trim() : '';
}
