/*
 * Checks how the service's group info becomes the state of a chat, first through the plain
 * conversions and then in an open group. The second half runs on `TestChats`, whose `replies`
 * answer requests by path, whose `push` delivers events and whose `pass` lets time go by. Tests
 * change the replies along the way and then look at the state or count the calls.
 */
import { beforeEach, describe, expect, it, test } from 'vitest';
import { ApiException, ConversationItem, GroupInfo } from '@/service';
import { time } from '@/session/testing';
import { groupFromInfo } from './ChatGroup';
import { noticeFromInfo, noticeFromRow } from './GroupNotice';
import { groupChat, message, TestChats } from './testing';

/**
 * Gives each name source its own text, so a result tells where it came from: '群2' is the group
 * nickname, '昵2' the user's own and 'u2' the username.
 */
const member = (uid: number, role = 'member', more = {}) => ({
  user_id: uid,
  role,
  nickname: `群${uid}`,
  user: { nickname: `昵${uid}`, username: `u${uid}`, avatar: `a${uid}` },
  ...more,
});
const info = (fields: object) => GroupInfo.fromJson({ group_id: '7', ...fields } as never);

// Own uid is 1 throughout. The group's own `role` of 'owner' wins over 'admin' in the member list,
// but its 'member' doesn't hide an admin entry there or a matching `owner_id`.
test.each([
  [
    'the group’s word counts before the member’s',
    { role: 'owner', members: [member(1, 'admin')] },
    true,
    true,
  ],
  ['an admin only among the members', { role: 'member', members: [member(1, 'admin')] }, false, true],
  ['the owner by id', { role: 'member', owner_id: 1, members: [member(1)] }, true, true],
  ['nobody special', { role: 'member', owner_id: 2, members: [member(1)] }, false, false],
])('own role: %s', (_what, fields, isOwner, isManager) => {
  expect(groupFromInfo(info(fields), 1, true)).toMatchObject({ isOwner, isManager });
});

// Zero and negative limits give the very long one, while a missing or unreadable limit falls back
// to 180. Digits in a string count as a number.
test.each([
  [0, 31536000],
  [-5, 31536000],
  [undefined, 180],
  ['soon', 180],
  ['300', 300],
])('a recall limit of %s gives %s seconds', (limit, seconds) => {
  const group = groupFromInfo(info({ manage: { recall_limit_sec: limit, mute_all: 1 } }), 1, true);
  // `mute_all` is sent as 1 here, and that doesn't count as muted; the open group below sends
  // `true`, which does.
  expect([group.recallLimitSec, group.muteAll]).toEqual([seconds, false]);
});

test('members go by their group nickname only where the user wants it', () => {
  // A blank group nickname and an empty user nickname are both passed over, which leaves the
  // username under either setting.
  const nameless = member(3, 'member', { nickname: ' ', user: { nickname: '', username: 'u3' } });
  // The entry with the id 'x' is dropped, so two names remain. The member count is still the 57
  // that the service states, not the length of the list.
  const group = info({ members: [member(2), nameless, { user_id: 'x' }], member_count: 57 });
  const names = (showsNick: boolean) =>
    [...groupFromInfo(group, 1, showsNick).members.values()].map(({ name }) => name);
  expect([names(true), names(false)]).toEqual([
    ['群2', 'u3'],
    ['昵2', 'u3'],
  ]);
  const { members, memberCount } = groupFromInfo(group, 1, false);
  expect([members.get(2)?.mentionNames, memberCount]).toEqual([['群2', '昵2', 'u2'], 57]);
});

// The second row cuts the 'Z' off the reading time, and the notice must still count as read.
// Without a notice time, any earlier reading is enough, unless a check-in is open and unanswered.
// A blank text shows no banner even then.
test.each([
  ['a newer notice', { notice: 'n', notice_updated_at: time(5) }, time(4), true],
  ['a read notice', { notice: 'n', notice_updated_at: time(5) }, time(6).replace('Z', ''), false],
  ['an unreadable time', { notice: 'n', notice_updated_at: time(5) }, 'soon', true],
  ['no time, never read', { notice: 'n' }, '', true],
  ['no time, read once', { notice: 'n' }, time(1), false],
  ['an open check-in', { notice: 'n', checkin_enabled: true }, time(1), true],
  ['an answered check-in', { notice: 'n', checkin_enabled: true, checkin_checked: true }, time(1), false],
  ['a blank notice', { notice: ' ', checkin_enabled: true }, '', false],
])('the banner: %s', (_what, fields, readAt, isWanted) => {
  expect(noticeFromInfo(info(fields), readAt).isWanted).toBe(isWanted);
});

test('the home list decides about the banner until the group answers', () => {
  const row = new ConversationItem({ chatType: 'group', groupNotice: 'n', groupNoticeUpdatedAt: time(5) });
  expect(noticeFromRow(row)).toMatchObject({ text: 'n', isWanted: true });
});

describe('an open group', () => {
  let app: TestChats;
  let group: object;
  beforeEach(async () => {
    app = new TestChats();
    group = { notice: 'n', checkin_enabled: true, members: [member(1), member(2)] };
    // Reads `group` at each request, so a test that assigns it anew changes the next answer.
    app.replies['/api/im/group/info'] = () => ({ group_id: '7', ...group });
    app.replies['/api/im/group/checkin'] = () => ({ already: false });
    await app.signIn();
  });

  it('follows what happens to it, and to no other', async () => {
    const chat = await app.open(groupChat);
    // The answer changes before either event. The push for group 8 must leave the old state
    // standing, and only the one for group 7 brings in the new.
    group = { members: [member(1, 'member', { mute: true })], manage: { mute_all: true } };
    await app.push('group.update', { event: 'member_mute', group_id: '8' });
    expect(chat.state.group.meMuted).toBe(false);
    await app.push('group.update', { event: 'member_mute', group_id: '7' });
    expect(chat.state.group).toMatchObject({ meMuted: true, muteAll: true });
  });

  it('says why it has ended, keeps what was written, and may go on', async () => {
    // The reply hands out this very array, so `pop` and `push` below take the group off the user's
    // list and put it back.
    const listed = [{ group_id: '7' }];
    app.replies['/api/im/group/list'] = () => listed;
    app.stored = [message(1, { conversation_id: 'g_7', group_id: '7', chat_type: 'group' })];
    await app.groupList.refresh();
    const chat = await app.open(groupChat);
    const ending = () => [chat.state.group.endedBecause, app.groupList.state.ended.has('7')];

    const answer = app.replies['/api/im/group/info']!;
    const refusal = () => {
      throw new ApiException(403, '你不在该群聊中');
    };
    app.replies['/api/im/group/info'] = refusal;
    await app.push('group.update', { event: 'settings', group_id: '7' });
    await app.pass();
    // A refusal alone doesn't end the group while the list still has it.
    expect(ending()).toEqual([undefined, false]);

    listed.pop();
    await app.push('group.update', { event: 'dismiss', group_id: '7' });
    await app.pass();
    // Now the list lacks it too, so the group has ended, with the refusal's text as the reason.
    expect(ending()).toEqual(['你不在该群聊中', true]);
    expect([chat.state.messages.length, chat.state.notice.isWanted]).toEqual([1, false]);

    listed.push({ group_id: '7' });
    app.replies['/api/im/group/info'] = answer;
    await app.groupList.refresh();
    await app.pass();
    expect(ending()).toEqual([undefined, false]);
  });

  it('is known the next time before the service answers', async () => {
    await app.open(groupChat);
    // Read straight after creation, with no await in between, so the values can't come from a new
    // answer.
    expect(app.create(groupChat).state.group).toMatchObject({ memberCount: 2, readReceipt: false });
    expect(app.create(groupChat).state.group.members.get(2)).toMatchObject({
      name: '群2',
      mentionNames: ['群2', '昵2', 'u2'],
    });
  });

  it('is asked for again after a failure, for as long as it is open', async () => {
    const answer = app.replies['/api/im/group/info']!;
    app.replies['/api/im/group/info'] = () => {
      throw new Error('no answer');
    };
    const [left, chat] = [await app.open(groupChat), await app.open(groupChat)];
    // Closed before time passes, so only the other chat may ask again.
    left.close();
    app.replies['/api/im/group/info'] = answer;
    await app.pass(2000);
    expect(chat.state.group.members.get(2)?.name).toBe('群2');
    await app.pass(60_000);
    // Two failed requests at opening and one successful retry; the minute that follows adds none.
    expect(app.calls('/api/im/group/info')).toHaveLength(3);
  });

  it('is asked for over a new link though the old one left a question open', async () => {
    app.held.set('/api/im/group/info', []);
    const chat = await app.open(groupChat);
    // The hold is lifted during the reconnect, so the names can come from a question asked over
    // the new link.
    await app.reconnect(() => app.held.delete('/api/im/group/info'));
    expect(chat.state.group.members.get(2)?.name).toBe('群2');
  });

  it('keeps name and face of whoever has left, and asks once for those it never knew', async () => {
    const fromGroup = { conversation_id: 'g_7', group_id: '7', chat_type: 'group' };
    // Uid 2 is a member at the first opening and gone at the second. Uid 8 is never in the member
    // list and is known only as the sender of two messages.
    app.stored = [2, 8, 8].map((from_uid, at) => message(at, { ...fromGroup, from_uid }));
    app.replies['/api/im/user/card'] = () => ({ id: 8, nickname: '老周', avatar: 'a8' });
    await app.open(groupChat);
    group = { members: [member(1)] };
    const chat = await app.open(groupChat);
    const faces = () => [2, 8].map((uid) => app.create(groupChat).state.group.members.get(uid));
    expect(faces()).toMatchObject([
      { name: '群2', avatar: 'a2', hasLeft: true },
      { name: '老周', avatar: 'a8', hasLeft: true },
    ]);
    // Those who have left stay in `members` for their names and faces but aren't counted.
    expect(chat.state.group.memberCount).toBe(1);
    // Two messages and two openings still make a single request for the card of uid 8.
    expect(app.calls('/api/im/user/card')).toHaveLength(1);
  });

  it('names whoever has left as soon as their card comes, though it failed at first', async () => {
    app.stored = [message(1, { conversation_id: 'g_7', group_id: '7', chat_type: 'group', from_uid: 8 })];
    app.replies['/api/im/user/card'] = () => {
      throw new Error('no answer');
    };
    const chat = await app.open(groupChat);
    expect(chat.displayNameFor(8)).not.toBe('老周');
    app.replies['/api/im/user/card'] = () => ({ id: 8, nickname: '老周' });
    await app.pass(10_000);
    expect(chat.displayNameFor(8)).toBe('老周');
  });

  it('takes one check-in for two taps', async () => {
    const chat = await app.open(groupChat);
    // The second tap comes while the first is still under way, so it must neither send a request
    // nor show a second toast.
    await Promise.all([chat.checkIn(), chat.checkIn(), app.pass()]);
    expect(app.calls('/api/im/group/checkin')).toHaveLength(1);
    expect(chat.state.notice).toMatchObject({ checkinChecked: true, checkinBusy: false, isWanted: false });
    expect(app.toasts).toEqual(['签到成功']);
  });
});
