/*
 * Turns the group and source fields of a friend request into a label: a group's name comes first,
 * then a group without one, then the source word.
 */
import { type JsonMap, lineOf, textOf } from '@/base';

const bySearch = '通过搜索澜朵号添加';
const byScan = '通过扫一扫添加';
const byNumber = '通过手机号添加';
const byPhoneBook = '通过手机通讯录添加';

/**
 * A Map has no inherited keys, so the word 'constructor' finds nothing here.
 */
const labels = new Map([
  ['', bySearch],
  ['account', bySearch],
  ['vemo', bySearch],
  ['vemo_id', bySearch],
  ['qr', byScan],
  ['scan', byScan],
  ['card', '通过名片添加'],
  ['phone', byNumber],
  ['mobile', byNumber],
  ['contact', byPhoneBook],
  ['contacts', byPhoneBook],
]);

/** How the sender of a friend request found the other one. */
export function sourceLabel(apply: JsonMap): string {
  const groupName = lineOf(apply.group_name).trim();
  if (groupName) return `通过群聊“${groupName}”添加`;
  const source = textOf(apply.source).trim().toLowerCase();
  if (source === 'group' || textOf(apply.group_id).trim()) return '通过群聊添加';
  return labels.get(source) ?? '通过其他方式添加';
}
