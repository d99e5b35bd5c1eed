/*
 * Pins down how the models read loose data: which key wins, what fills a gap, which values are
 * dropped and which are refused. The round trips through `toJson` make sure that a model can be
 * read back from its own form without losing anything. Each case builds its own data, so the order
 * of the tests doesn't matter.
 */
import { describe, expect, it, test } from 'vitest';
import { ConversationItem } from './ConversationItem';
import { FriendUser } from './FriendUser';
import { facesFromGroupMembers, facesFromMaps } from './faces';
import { GroupInfo } from './GroupInfo';
import { UserCardMessage } from './UserCardMessage';

describe('FriendUser', () => {
  it('reads every shape of the service and its own', () => {
    // The null `id` gives way to `friend_id`, the trimmed `vemo_id` beats `username`, and the
    // number 1 isn't taken for true.
    const friend = FriendUser.fromJson({
      id: null,
      friend_id: 7,
      vemo_id: ' vip ',
      username: 'u',
      chat_only: 1,
    });
    expect(friend).toMatchObject({
      id: 7,
      username: 'vip',
      status: 'normal',
      relation: 'none',
      chatOnly: false,
    });
    expect(FriendUser.fromJson(friend.toJson())).toEqual(friend);
    // A `vemo_id` of blanks counts as missing, so the trimmed `username` is shown.
    expect(FriendUser.fromJson({ vemo_id: ' ', username: ' u ' }).displayName).toBe('u');
    // Ids have to be numbers here; a text is refused, not converted.
    expect(() => FriendUser.fromJson({ id: '7' })).toThrow();
  });

  it('changes only what is given', () => {
    const friend = new FriendUser({ remark: 'r', status: 'black' });
    // An undefined field means "leave it", the same as one not given.
    expect(friend.copyWith({ relation: 'friend', remark: undefined })).toMatchObject({
      relation: 'friend',
      remark: 'r',
      status: 'black',
    });
    // An empty text is a value, which is how a remark gets cleared.
    expect(friend.copyWith({ remark: '' }).remark).toBe('');
  });
});

describe('GroupInfo', () => {
  it('fills in defaults and survives its own JSON form', () => {
    // The owner's id loses its fraction, and the 5 is no member, so two are counted.
    const group = GroupInfo.fromJson({
      name: null,
      owner_id: 8.9,
      members: [{ user_id: 1 }, 5, { user_id: 2 }],
    });
    expect(group).toMatchObject({ name: '群聊', ownerId: 8, memberCount: 2 });
    expect(GroupInfo.fromJson(group.toJson())).toEqual(group);
    // The default name replaces null but not an empty text, and a count may come as digits in a
    // text.
    expect(GroupInfo.fromJson({ name: '', member_count: '12' })).toMatchObject({ name: '', memberCount: 12 });
  });

  it('orders members by role, then time of joining, then id', () => {
    const members = [
      { user_id: 9 },
      { user_id: 3 },
      { user_id: 4, joined_at: '2023-05-01 10:00:00' },
      { user_id: 7 },
      { user_id: 5, role: 'admin', joined_at: '2024-01-02' },
    ];
    // 7 is passed in as the owner and leads without having a role. Then come the admin 5, and 4
    // with its time of joining; 3 and 9 have no time and go by id.
    expect(GroupInfo.sortMembers(members, 7).map((member) => member.user_id)).toEqual([7, 5, 4, 3, 9]);
  });

  it('prefers the settings in "manage" to those beside it', () => {
    expect(GroupInfo.fromJson({ allow_qr_join: null }).allowQrJoin).toBe(true);
    expect(GroupInfo.fromJson({ allow_qr_join: false }).allowQrJoin).toBe(false);
    expect(GroupInfo.fromJson({ allow_qr_join: false, manage: { allow_qr_join: true } }).allowQrJoin).toBe(
      true,
    );
    const group = GroupInfo.fromJson({ manage: { recall_limit_sec: '60', anti_flood_sec: 'abc' } });
    // '60' is read as a number, while 'abc' can't be and yields the fallback 5.
    expect([group.manageInt('recall_limit_sec', 180), group.manageInt('anti_flood_sec', 5)]).toEqual([60, 5]);
  });

  it('locks the check-in settings together', () => {
    // One lock named `checkin` covers several settings, and blanks around a key don't matter. The
    // 1 isn't true, so `mute_all` stays open, and 'constructor' must not be found just because
    // plain objects inherit it.
    const group = GroupInfo.fromJson({ admin_locks: { checkin: true, mute_all: 1 } });
    const locked = [' checkin_enabled ', 'checkin_session_id', 'mute_all', 'constructor'].filter((key) =>
      group.isLocked(key),
    );
    expect(locked).toEqual([' checkin_enabled ', 'checkin_session_id']);
  });
});

describe('ConversationItem', () => {
  it('keeps the switches that are on by default, and survives its own JSON form', () => {
    // Only real booleans move a switch: 1 doesn't mute and 0 doesn't turn off the receipts.
    const row = ConversationItem.fromJson({
      muted: 1,
      read_receipt: 0,
      unread: '3',
      peer: { id: 5 },
      last_msg: { preview: 'p', from_uid: '5' },
      group: { member_avatars: Array.from({ length: 12 }, (_, index) => ({ name: index })) },
    });
    expect(row).toMatchObject({
      muted: false,
      readReceipt: true,
      showMemberNick: true,
      unread: 3,
      lastFromUid: 5,
    });
    // Twelve avatars came in; the collage keeps nine.
    expect(row.memberFaces).toHaveLength(9);
    expect(ConversationItem.fromJson(row.toJson())).toEqual(row);
    expect(() => ConversationItem.fromJson({ group: { member_avatars: 'x' } })).toThrow();
  });

  // The conversation's id stands in only when there is no peer at all; a peer without a name gives
  // an empty title.
  test.each([
    ['a nameless group', { chatType: 'group' }, '群聊'],
    ['no peer', { conversationId: 'p_1_2' }, 'p_1_2'],
    ['a nameless peer', { conversationId: 'p_1_2', peer: new FriendUser() }, ''],
  ])('title: %s', (_, fields, expected) => {
    expect(new ConversationItem(fields).displayTitle).toBe(expected);
  });

  // Times with and without the Z have to be taken as the same zone. Read as local time in UTC+8,
  // the second case's reading would fall eight hours before the change and the notice would
  // wrongly count as unread.
  test.each([
    ['never read', { groupNoticeUpdatedAt: '2024-01-01T00:00:00Z' }, true],
    [
      'read at that moment',
      { groupNoticeUpdatedAt: '2024-01-01T00:00:00Z', noticeReadAt: '2024-01-01T00:00:00' },
      false,
    ],
    [
      'changed since',
      { groupNoticeUpdatedAt: '2024-01-02T00:00:00', noticeReadAt: '2024-01-01T00:00:00Z' },
      true,
    ],
    ['only blanks', { groupNotice: ' ' }, false],
    ['read, and no time of change', { noticeReadAt: '2024-01-01T00:00:00' }, false],
  ])('unread notice: %s', (_, fields, expected) => {
    // The fields of the case come second and win over the notice 'n', which "only blanks" relies
    // on.
    const row = new ConversationItem({ chatType: 'group', groupNotice: 'n' }, fields);
    expect(row.hasUnreadNotice).toBe(expected);
  });
});

test('faces take the first name that is present, even an empty one', () => {
  // The 5 is skipped, and the empty nickname still beats 'x'.
  expect(facesFromMaps([5, { username: 'bob' }, { nickname: '', username: 'x' }])).toEqual([
    { name: 'bob', avatar: '' },
    { name: '', avatar: '' },
  ]);
  expect(facesFromGroupMembers([{ user_id: 7 }])).toEqual([{ name: '7', avatar: '' }]);
});

test('a user card travels in a text where its kind is refused', () => {
  const card = { user_id: '42', nickname: ' 乙 ', other: 1 };
  const envelope = UserCardMessage.textEnvelope(card);
  expect(envelope.text).toBe('[名片]乙');
  // The card is found again although the kind says text; its id becomes a number and the unknown
  // field is dropped.
  expect(UserCardMessage.parseFromContent(envelope, 'text')).toEqual({
    user_id: 42,
    nickname: '乙',
    username: '',
    avatar: '',
  });
  // The error must name this kind: a refused gif is no reason to resend a card as text.
  expect(UserCardMessage.isUnsupportedUserCardError(new Error('unsupported msg_type: user_card'))).toBe(true);
  expect(UserCardMessage.isUnsupportedUserCardError(new Error('unsupported msg_type: gif'))).toBe(false);
});
