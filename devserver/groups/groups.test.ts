/*
 * Drives the group operations of one running test service as signed-in users and checks their
 * replies, socket events and chat rows. The service is started once and shared, and a reset before
 * each test lets a test change the group freely. Through `client`, `api` gives the data of a call
 * that should succeed, while `refused` gives the whole reply with `code` and `msg`, which may also
 * be a 200. Platform locks are written straight into the database, and time passes by moving the
 * service's clock, so that nothing waits a real minute.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest';
import { signedIn, startTestService, type TestService } from '../testing';

/**
 * Shared by all tests here, so whatever a test changes must be undone by the reset in
 * `beforeEach`.
 */
let service: TestService;
/** Owned by 1, managed by 4 too; 2, 3, 5, 6 and 8 are plain members. */
let group_id: string;
beforeAll(async () => {
  service = await startTestService();
});
beforeEach(async () => {
  await service.call('/__control/reset', {});
  // The list holds just the groups its caller is in, so the one who asks must be a member of the
  // sample group. 8 is, and the id is read anew after each reset.
  const groups = await (await client(8)).api('group/list');
  group_id = groups.find(({ name }: { name: string }) => name === '云顶徒步小队').group_id;
});
afterAll(() => service.close());

/**
 * Gives a promise, so it has to be awaited before `api`, `refused`, `connect` or `rowOf` can be
 * used.
 */
const client = (uid: number) => signedIn(service, uid);
const memberIds = (group: { members: { user_id: number }[] }) => group.members.map(({ user_id }) => user_id);

describe('rights', () => {
  // The rows are built while the tests are being collected, before `beforeEach` has set
  // `group_id`. That is why they hold just the rest of the body, and the id is put in when the
  // test runs.
  it.each([
    ['a stranger', 10, 'info', {}],
    ['a plain member', 2, 'settings', { settings: { mute_all: true } }],
    ['a plain member', 2, 'profile', { notice: 'x' }],
    ['a plain member', 2, 'members/remove', { user_id: 3 }],
    ['a plain member', 2, 'blacklist/add', { user_id: 3 }],
    ['a plain member', 2, 'profile', { name: '新群名' }],
    ['a plain member', 2, 'profile', { checkin_enabled: true }],
    ['a plain member', 2, 'members/mute', { user_id: 3, mute: true }],
    ['a plain member', 2, 'members/role', { user_id: 2, role: 'admin' }],
    ['a plain member', 2, 'blacklist/remove', { user_id: 9 }],
    ['a plain member', 2, 'transfer', { user_id: 2 }],
    ['a plain member', 2, 'dismiss', {}],
    ['a plain member', 2, 'schedule/create', { task_type: 'mute_all_off', execute_at: 9_999_999_999 }],
    ['an admin', 4, 'members/role', { user_id: 3, role: 'admin' }],
    ['an admin', 4, 'members/remove', { user_id: 1 }],
    ['an admin', 4, 'profile', { name: '新群名' }],
    ['an admin', 4, 'transfer', { user_id: 4 }],
    ['an admin', 4, 'dismiss', {}],
    ['the owner', 1, 'quit', {}],
    ['the owner', 1, 'settings', { settings: { made_up: true } }],
    ['the owner', 1, 'settings', { settings: { mute_all: 'true' } }],
  ])('%s (%i) may not: %s %j', async (_who, uid, operation, body) => {
    const { refused } = await client(uid);
    // `info` is a read with its group in the query string. The other operations take `group_id` in
    // the body, next to the fields of their row.
    const isRead = operation === 'info';
    const reply = await refused(
      isRead ? `group/info?group_id=${group_id}` : `group/${operation}`,
      isRead ? undefined : { group_id, ...body },
    );
    // Both bounds count: 200 would mean it was allowed, and 500 or more a failure of the service
    // instead of a refusal.
    expect(reply.code).toBeGreaterThan(200);
    expect(reply.code).toBeLessThan(500);
  });

  // What counts is the membership of 4, who makes the change, not the owner's. In the last row
  // `false` and 0 switch paid settings off and `forbid_export` isn't a paid one, so it goes
  // through.
  it.each([
    [{ mute_all: true }, 403],
    [{ anti_flood_sec: 5 }, 403],
    [{ mute_all: false, anti_flood_sec: 0, forbid_export: true }, 200],
  ])('take a paid membership for %j: %i', async (settings, code) => {
    expect(await (await client(4)).refused('group/settings', { group_id, settings })).toMatchObject({ code });
  });

  it('end with the membership', async () => {
    const [owner, member] = await Promise.all([client(1), client(2)]);
    // Connected before the removal, because the event is sent at that moment and the removed
    // member should still hear of it.
    const socket = await member.connect();
    await owner.api('group/members/remove', { group_id, user_id: 2 });
    expect((await socket.next('group.update')).data).toMatchObject({
      event: 'member_remove',
      user: { id: 2 },
    });
    // The chat must be gone from the member's list, and its history must be closed as well to
    // somebody who still knows the id.
    expect(await member.rowOf(`g_${group_id}`)).toBeUndefined();
    expect((await member.refused(`message/history?group_id=${group_id}`)).code).toBe(403);

    await owner.api('group/blacklist/add', { group_id, user_id: 3 });
    // Not even the owner can bring back someone who is on the blacklist.
    const again = await owner.refused('group/members/add', { group_id, member_ids: [3] });
    expect(again.msg).toContain('拉黑');
  });

  it('keep to what the platform has locked', async () => {
    // Plays the platform's part. The lock `checkin` covers all three check-in keys, as
    // `checkLocks` has it, while `mute_all` stands for itself.
    service.service.db.run(
      'UPDATE groups SET admin_locks = \'{"mute_all":true,"checkin":true}\' WHERE id = ?',
      [group_id],
    );
    const { refused, api } = await client(1);
    // The text is checked and not just the code, since a missing membership is also refused with
    // 403.
    expect((await refused('group/settings', { group_id, settings: { mute_all: true } })).msg).toContain(
      '锁定',
    );
    expect((await refused('group/profile', { group_id, checkin_enabled: true })).msg).toContain('锁定');
    // A lock holds for its own keys only, so the notice can still be changed.
    await api('group/profile', { group_id, notice: '照常' });
    // `execute_at` counts in seconds, while `Date.now()` gives milliseconds.
    const inTwoMinutes = Math.floor(Date.now() / 1000) + 120;
    // Both directions are tried: a task that would lift the mute changes the locked setting just
    // as one that sets it.
    for (const task_type of ['mute_all_on', 'mute_all_off']) {
      const task = { group_id, task_type, execute_at: inTwoMinutes };
      expect((await refused('group/schedule/create', task)).msg).toContain('锁定');
    }
  });

  it('let an admin mute and remove another, but neither the owner nor lift an own mute', async () => {
    const [owner, admin, other] = await Promise.all([client(1), client(4), client(2)]);
    // Makes 2 an admin too, so that what follows happens between two admins.
    await owner.api('group/members/role', { group_id, user_id: 2, role: 'admin' });
    await other.api('group/members/mute', { group_id, user_id: 4, mute: true });
    const unmute = { group_id, user_id: 4, mute: false };
    // The mute of 4 came from another admin, and having the right to unmute people doesn't let 4
    // lift it.
    expect((await admin.refused('group/members/mute', unmute)).code).toBe(403);
    // A mute stops 4 from speaking, not from managing: removing 2 still works.
    await admin.api('group/members/remove', { group_id, user_id: 2 });
    expect(memberIds(await admin.api(`group/info?group_id=${group_id}`))).not.toContain(2);
  });
});

describe('a mute', () => {
  // Tries to send a text and gives `sent` or the message of the refusal. It goes through `refused`
  // because either outcome can be the expected one.
  const speak = async ({ refused }: Awaited<ReturnType<typeof client>>) => {
    const { code, msg } = await refused('chat/send', {
      group_id,
      msg_type: 'text',
      content: { text: '在吗' },
    });
    return code === 200 ? 'sent' : msg;
  };

  it('of one holds for an admin, and one of all spares owner and admins', async () => {
    const [owner, admin, member] = await Promise.all([client(1), client(4), client(2)]);
    // Switching on `mute_all` takes a membership, so this relies on user 1 having one in the
    // sample data.
    await owner.api('group/settings', { group_id, settings: { mute_all: true } });
    expect(await speak(member)).toContain('全体禁言');
    expect(await speak(admin)).toBe('sent');
    // The mute of all is still on here. The admin was spared by that one, so the refusal below can
    // only come from the personal mute.
    await owner.api('group/members/mute', { group_id, user_id: 4, mute: true });
    expect([await speak(admin), await speak(owner)]).toEqual(['你已被禁言', 'sent']);
  });

  it('outlasts leaving and joining again', async () => {
    const [owner, member] = await Promise.all([client(1), client(2)]);
    // Without this, joining by code could wait for a confirmation, and the member wouldn't be back
    // in time to speak.
    await owner.api('group/settings', { group_id, settings: { join_confirm: false } });
    await owner.api('group/members/mute', { group_id, user_id: 2, mute: true });
    // The first round leaves while muted and must come back muted. The owner then lifts the mute,
    // and the second round must come back free, which fails if the mark kept for the first leaving
    // is still there.
    for (const isMuted of [true, false]) {
      await member.api('group/quit', { group_id });
      await member.api('group/join/qr', { group_id });
      expect(await speak(member)).toBe(isMuted ? '你已被禁言' : 'sent');
      if (isMuted) await owner.api('group/members/mute', { group_id, user_id: 2, mute: false });
    }
  });
});

describe('joining', () => {
  it('asks the invited friend and then a manager where the group confirms', async () => {
    const [member, friend, owner] = await Promise.all([client(2), client(9), client(1)]);
    // 2 is a plain member and 9 is not in the group yet, so 9 is reported as pending instead of
    // being added.
    const reply = await member.api('group/members/add', { group_id, member_ids: [9] });
    expect(reply).toMatchObject({ invite_pending: [9] });

    // Connects afresh and pulls, as an app does that was away when the invitation came.
    const askedAtConnection = async () => {
      const socket = await friend.connect();
      socket.send('chat.pull', {});
      return (await socket.next('group.update')).data;
    };
    const invite = await askedAtConnection();
    // An unanswered invitation comes again at the next connection, with the same id and content,
    // so reading it once doesn't use it up.
    expect(await askedAtConnection()).toEqual(invite);
    expect(invite).toMatchObject({ event: 'invite_confirm', need_owner_confirm: true, from_user: { id: 2 } });
    // Opened before the friend accepts, as the request to join is announced in that moment.
    const ownerSocket = await owner.connect();
    const answer = { invite_id: invite.invite_id, action: 'accept' };
    // Only the invited person can answer. For the member who sent the invitation it doesn't exist,
    // hence 404 and not 403.
    expect((await member.refused('group/invite/handle', answer)).code).toBe(404);
    // Accepting is just the first of two steps: 9 is in once a manager agrees too.
    expect(await friend.api('group/invite/handle', answer)).toMatchObject({ status: 'pending_owner' });

    expect((await ownerSocket.next('group.update')).data).toMatchObject({
      event: 'join_apply',
      user: { id: 9 },
    });
    const [apply] = await owner.api(`group/joinApplies?group_id=${group_id}`);
    // `from_uid` keeps who invited, so that a manager can see through whom the request came.
    expect(apply).toMatchObject({ user_id: 9, from_uid: 2, status: 'pending' });
    const decision = { group_id, apply_id: apply.id, action: 'accept' };
    // Having invited somebody gives a plain member no say in the decision.
    expect((await member.refused('group/joinApply/handle', decision)).code).toBe(403);
    await owner.api('group/joinApply/handle', decision);
    expect(memberIds(await friend.api(`group/info?group_id=${group_id}`))).toContain(9);
  });

  it('brings in whoever can come, and tells why the others can’t', async () => {
    const owner = await client(1);
    // Uses `refused` to get the whole reply, because the same call is made below with people of
    // whom some or none can come.
    const add = (...member_ids: number[]) => owner.refused('group/members/add', { group_id, member_ids });
    // 7 and 9 can come, 17 and 18 can't. The refusals are listed in the order asked for and don't
    // hold up the other two.
    const { data } = await add(7, 17, 18, 9);
    expect(data.invite_refusals).toEqual(['乔一还不是你的好友，无法邀请进群', '无法邀请魏来进群']);
    const members = memberIds(await owner.api(`group/info?group_id=${group_id}`));
    expect(members).toEqual(expect.arrayContaining([7, 9]));
    // The sample group has 7 members, and two of the four asked got in: 7 + 2 = 9.
    expect(members).toHaveLength(9);
    // With nobody left to add, the call as a whole is refused, and the single reason becomes its
    // message.
    expect(await add(17)).toMatchObject({ code: 403, msg: data.invite_refusals[0] });
  });

  it('by code shows earlier messages only where the group lets newcomers see them', async () => {
    const [owner, newcomer] = await Promise.all([client(1), client(12)]);
    await owner.api('group/settings', { group_id, settings: { join_confirm: false, history_perm: 'deny' } });
    expect(await newcomer.api('group/join/qr', { group_id })).toMatchObject({ status: 'joined' });
    // Scanning the code a second time is no error and doesn't join twice, which the single join
    // message below confirms.
    expect(await newcomer.api('group/join/qr', { group_id })).toMatchObject({ status: 'already' });
    const { list } = await newcomer.api(`message/history?group_id=${group_id}&limit=30`);
    // The newcomer sees the message about the own joining and nothing older, because `takeIn`
    // reads the last `seq` before it stores that message.
    expect(list.map(({ content }: { content: object }) => content)).toEqual([
      { event: 'group_member_join', text: '白露加入了群聊' },
    ]);
  });

  it('makes a group of friends only', async () => {
    const me = await client(1);
    expect((await me.refused('group/create', { name: '', member_ids: [2, 11] })).msg).toContain('好友');
    const group = await me.api('group/create', { name: '早餐会', member_ids: [2, 3] });
    // Three members are the creator and the two friends, who are in at once without being asked.
    expect(group).toMatchObject({ name: '早餐会', role: 'owner', owner_id: 1, member_count: 3 });
    expect((await (await client(2)).rowOf(`g_${group.group_id}`)).title).toBe('早餐会');
  });

  it('makes a group once that is asked for again because the answer was lost', async () => {
    const me = await client(1);
    // The empty name makes `create` build one from the members' names in the order given, so the
    // order of the ids matters when it looks for a repeated request.
    const make = async (member_ids: number[]) =>
      (await me.api('group/create', { name: '', member_ids })).group_id;
    const made = await make([3, 2]);
    expect(await make([3, 2])).toBe(made);
    // One more person makes it another group, even within the minute.
    expect(await make([2, 3, 4])).not.toBe(made);
    // Moves just past the 60,000 ms for which a repeated request counts as the same one.
    await service.call('/__control/clock', { offset_ms: 61_000 });
    expect(await make([3, 2])).not.toBe(made);
  });
});

it('leads newcomers on to a next group once it is full, where its owner wants that', async () => {
  const [owner, newcomer] = await Promise.all([client(1), client(12)]);
  await owner.api('group/settings', { group_id, settings: { join_confirm: false } });
  // 7 members are there already, so 993 more fill the group to its limit of 1000.
  await service.call('/__control/crowd', { count: 1000 - 7, group_id });
  expect((await newcomer.refused('group/join/qr', { group_id })).msg).toContain('上限');
  await owner.api('group/settings', { group_id, settings: { auto_new_group: true } });
  const { status, group } = await newcomer.api('group/join/qr', { group_id });
  // The reply tells of the group that was really joined, not of the full one that was asked for.
  expect([status, group.name]).toEqual(['joined', '云顶徒步小队（2）']);
  // The next group starts with the same owner, and the newcomer is the second member.
  expect(await newcomer.api(`group/info?group_id=${group.group_id}`)).toMatchObject({
    owner_id: 1,
    member_count: 2,
  });
  // Asked of the full group again, this must lead on to the group made before and not open a
  // third: its members go from 2 to 3.
  await owner.api('group/members/add', { group_id, member_ids: [9] });
  expect((await owner.api(`group/info?group_id=${group.group_id}`)).member_count).toBe(3);
});

describe('the notice', () => {
  it('travels only when it is new', async () => {
    const [owner, member] = await Promise.all([client(1), client(2)]);
    const socket = await member.connect();
    await owner.api('group/profile', { group_id, name: '新群名' });
    const renamed = (await socket.next('group.update')).data.group;
    expect(renamed).toMatchObject({ group_id, name: '新群名', member_count: 7 });
    // A rename leaves the notice out, so that members aren't shown an old one as if it had just
    // come.
    expect(renamed).not.toHaveProperty('notice');
    await owner.api('group/profile', { group_id, notice: '改到周日' });
    expect((await socket.next('group.update')).data.group).toMatchObject({ notice: '改到周日' });
  });

  it('reaches every member and begins a new check-in', async () => {
    const [admin, member] = await Promise.all([client(4), client(2)]);
    const socket = await member.connect();
    // 4 is an admin and may change neither name nor avatar here. The call passes because null
    // values are dropped before rights are checked.
    await admin.api('group/profile', {
      group_id,
      name: null,
      notice: null,
      avatar: null,
      checkin_enabled: true,
      checkin_prompt_enabled: true,
      checkin_success_prompt: '到！',
    });
    // The second check-in in the same session is answered, not refused, and says that it was there
    // already.
    expect(await member.api('group/checkin', { group_id })).toEqual({ already: false });
    expect(await member.api('group/checkin', { group_id })).toEqual({ already: true });
    // The success prompt is posted in the chat as a message of the member who checked in.
    expect((await socket.next('chat.message')).data).toMatchObject({
      from_uid: 2,
      content: { text: '到！' },
    });

    await admin.api('group/profile', { group_id, notice: '山'.repeat(36) });
    expect((await socket.next('group.update')).data.event).toBe('profile');
    const row = await member.rowOf(`g_${group_id}`);
    // The row carries the notice itself, while the preview below shows the message posted about
    // it, with its tag in front.
    expect(row).toMatchObject({ group_notice: '山'.repeat(36), group_checkin_enabled: true });
    expect(row.last_msg.preview).toBe(`[群公告]${'山'.repeat(36)}…`);
    // The check-in from above no longer counts: a notice that comes out while check-in is on
    // starts a new session.
    expect(await member.api(`group/checkin/records?group_id=${group_id}`)).toMatchObject({ total: 0 });
  });
});

describe('scheduled tasks', () => {
  it('run when they are due, and only for an owner', async () => {
    const [owner, admin] = await Promise.all([client(1), client(4)]);
    // Due in 60 seconds, so moving the clock by 61 further down makes it due without waiting.
    const execute_at = Math.floor(Date.now() / 1000) + 60;
    const task = { group_id, task_type: 'send_message', execute_at, content: '出发！', target_user_id: 0 };
    expect((await admin.refused('group/schedule/create', task)).code).toBe(403);
    const { task_id, status } = await owner.api('group/schedule/create', task);
    expect(status).toBe('pending');
    // Asked again because the answer was lost.
    expect((await owner.api('group/schedule/create', task)).task_id).toBe(task_id);
    expect(await owner.api(`group/schedule/list?group_id=${group_id}`)).toHaveLength(1);
    await service.call('/__control/clock', { offset_ms: 61_000 });
    // Polls, because the task may run only after the clock call has answered.
    await expect
      .poll(async () => (await owner.api(`group/schedule/list?group_id=${group_id}`))[0].status, {
        timeout: 5000,
      })
      .toBe('done');
    // Being done isn't enough: the message must really have arrived as the last one in the chat.
    expect((await owner.rowOf(`g_${group_id}`)).last_msg.preview).toBe('出发！');
  });

  it('fail where the platform has meanwhile locked what they change', async () => {
    const owner = await client(1);
    const execute_at = Math.floor(Date.now() / 1000) + 60;
    // Created while nothing is locked yet, so that the refusal can come only when the task runs.
    await owner.api('group/schedule/create', { group_id, task_type: 'mute_all_on', execute_at });
    service.service.db.run('UPDATE groups SET admin_locks = \'{"mute_all":true}\' WHERE id = ?', [group_id]);
    await service.call('/__control/clock', { offset_ms: 61_000 });
    // The failed task stays in the list and carries the text with which `checkLocks` refuses.
    await expect
      .poll(async () => (await owner.api(`group/schedule/list?group_id=${group_id}`))[0], { timeout: 5000 })
      .toMatchObject({ status: 'failed', error_message: '该项已被平台锁定，无法修改' });
    // The failure must also leave the setting as it was.
    expect((await owner.api(`group/info?group_id=${group_id}`)).manage.mute_all).toBe(false);
  });
});
