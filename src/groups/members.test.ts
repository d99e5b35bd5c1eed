/*
 * Runs one member record per case through the three naming functions and compares the four names
 * they give. The table sets the group's own nickname against the user's nickname and username,
 * with blank names and a user that isn't a map among the cases.
 */
import { expect, test } from 'vitest';
import type { JsonMap } from '@/base';
import { gridName, memberName, personName } from './members';

test.each<[JsonMap, string, string, string, string]>([
  [{ nickname: '队长', user: { nickname: '林小满' } }, '队长', '林小满', '队长', '林小满'],
  [{ nickname: ' ', user: { nickname: '林小满' } }, ' ', '林小满', '林小满', '林小满'],
  [{ user: { nickname: '', username: 'zr1' } }, '7', '7', '用户7', '用户7'],
  [{ user: { username: 'zr1' } }, 'zr1', 'zr1', 'zr1', 'zr1'],
  [{ user: 'none' }, '7', '7', '用户7', '用户7'],
])(
  '%o has a name in the grid, with and without nicknames, in lists and outside the group',
  (fields, ...names) => {
    // The id is 7 in these cases, so "7" and "用户7" in the table are what is left when no name can
    // be used.
    const member: JsonMap = { user_id: 7, ...fields };
    expect([
      gridName(member, true),
      gridName(member, false),
      memberName(member),
      personName(member.user, member.user_id),
    ]).toEqual(names);
  },
);
