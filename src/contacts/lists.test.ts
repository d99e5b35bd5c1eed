import { expect, test } from 'vitest';
import { ConversationItem, FriendUser, GroupInfo } from '@/service';
import { listedGroups } from './groups/listedGroups';
import { specialFriends } from './tab/specialFriends';
import { FriendStarUtil, friendsByTag } from './tags/tags';

const friend = (id: number, tags: string, fields = {}) =>
  new FriendUser({ id, nickname: `友${id}`, tags, ...fields });

test.each([
  ['同事, 星标,,家人', true, '星标,同事,家人'],
  ['同事, 星标,,家人', false, '同事,家人'],
  ['', true, '星标'],
  // Other separators keep their tags together.
  ['同事，星标', false, '同事，星标'],
])('the star is taken out of "%s" or put first: %s', (tags, isStarred, expected) => {
  expect(FriendStarUtil.mergeTags(tags, isStarred)).toBe(expected);
});

test('tags are listed with their friends, whatever separates them', () => {
  const friends = [
    friend(1, 'work，家人;Work'),
    friend(2, '家人、 星标'),
    friend(3, '家人', { status: 'black' }),
  ];
  expect(friendsByTag(friends).map(([tag, bearers]) => [tag, ...bearers.map(({ id }) => id)])).toEqual([
    ['Work', 1],
    ['work', 1],
    ['家人', 1, 2],
    ['星标', 2],
  ]);
});

test('a star in the name or a tag makes a friend special', () => {
  const friends = [
    friend(1, '', { remark: '⭐Amy' }),
    friend(2, '特别关心'),
    friend(3, '同事'),
    friend(4, '星标', { relation: 'file_helper' }),
    friend(5, '星标'),
  ];
  expect(specialFriends(friends, 5).map(({ id }) => id)).toEqual([1, 2]);
});

test('groups saved to the contacts leave out the others, by role and name', () => {
  const groups = [
    ['1', 'owner', 'Hiking'],
    ['2', 'admin', 'hiking 2'],
    ['3', 'owner', '家'],
  ].map(([groupId, role, name]) => new GroupInfo({ groupId, role, name }));
  const saved = ['1', '2'].map((id) => new ConversationItem({ conversationId: `g_${id}`, saved: true }));
  const ids = (...rest: [Parameters<typeof listedGroups>[1], Parameters<typeof listedGroups>[2], string]) =>
    listedGroups(groups, ...rest).map(({ groupId }) => groupId);
  expect(ids([], '全部', '')).toEqual(['1', '2', '3']);
  expect(ids(saved, '全部', ' HIK ')).toEqual(['1', '2']);
  expect(ids(saved, '群主', '')).toEqual(['1']);
  expect(ids([], '管理员', '')).toEqual(['2']);
});
