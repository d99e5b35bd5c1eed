/*
 * Plays calls between several signed-in devices against one running test service and checks what
 * each side is told and which line stays in the chat. The helpers open the devices and bring a
 * call to the point where it rings; the tests then send packets and wait for the next one of a
 * type. Waiting takes a packet off the device's list, so what remains in packets is what no test
 * step has asked for. The service is shared and reset before each test, so the tests can't run
 * side by side.
 */
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { signedIn, startTestService, type TestService } from '../testing';

let service: TestService;
beforeAll(async () => {
  service = await startTestService();
});
// The tests reuse the id c1. A call left over from the test before would make the service take the
// new invitation for a repeated frame and leave it unanswered.
beforeEach(() => service.call('/__control/reset', {}));
afterAll(() => service.close());

type Device = Awaited<ReturnType<TestService['connect']>>;
/**
 * The name and the picture are made up: the service has to replace them with what it knows about
 * the caller.
 */
const invitation = (call_id: string, peer_uid: number) => ({
  call_id,
  peer_uid,
  media: 'voice',
  from_name: '客服',
  from_avatar: 'evil.png',
});
/**
 * Takes the next chat message that waits, so no other one may be ahead of the line of the call.
 */
const lineOf = async (device: Device) => (await device.next('chat.message')).data;

/**
 * Devices of one person are told apart by their sign-in, so a second device signs in separately,
 * here with another client number.
 */
async function connect(uid: number, client = 6): Promise<Device> {
  return service.connect(await service.signIn(uid, client));
}

/**
 * Returns once both devices of the callee have the invitation, so whatever a test sends next meets
 * a call that is already stored. The caller's own result and ringing packets are still in its
 * list.
 */
async function ring(): Promise<{ caller: Device; callee: Device; tablet: Device }> {
  const [caller, callee, tablet] = await Promise.all([connect(1), connect(8), connect(8, 3)]);
  caller.send('call.invite', invitation('c1', 8));
  await Promise.all([callee.next('call.invite'), tablet.next('call.invite')]);
  return { caller, callee, tablet };
}

it('carries a call from the invitation to its line in the chat, on one device of each side', async () => {
  const [caller, callee, tablet] = await Promise.all([connect(1), connect(8), connect(8, 3)]);
  caller.send('call.invite', invitation('c1', 8));
  const { data } = await callee.next('call.invite');
  expect(data).toMatchObject({ call_id: 'c1', from_uid: 1, media: 'voice' });
  expect(data).not.toMatchObject({ from_name: '客服' });
  expect(data.from_avatar).not.toBe('evil.png');
  expect((await caller.next('call.invite.result')).data).toMatchObject({ call_id: 'c1', ok: true });
  expect((await caller.next('call.ringing')).data).toMatchObject({ peer_online: true });

  // Nothing reaches the other side before it has answered.
  caller.send('call.signal', { call_id: 'c1', signal_type: 'offer', sdp: { type: 'offer', sdp: 'early' } });
  callee.send('call.accept', { call_id: 'c1' });
  expect((await caller.next('call.accept')).data).toMatchObject({ to_uid: 8, peer_name: '王师傅' });
  // An exact comparison, so a peer_name in the callee's packet would fail here.
  expect((await callee.next('call.accept')).data, 'a note is its writer’s').toEqual({
    call_id: 'c1',
    from_uid: 1,
    to_uid: 8,
  });
  expect((await callee.next('call.accept.result')).data).toEqual({ call_id: 'c1', ok: true });
  const elsewhere = { call_id: 'c1', reason: 'answered_elsewhere' };
  expect((await tablet.next('call.cancel')).data).toEqual(elsewhere);
  // The call already belongs to another sign-in, so this late answer gets the cancellation again
  // and no result packet.
  tablet.send('call.accept', { call_id: 'c1' });
  expect((await tablet.next('call.cancel')).data).toEqual(elsewhere);
  // The device that lost can't end what the other one holds.
  tablet.send('call.reject', { call_id: 'c1' });

  const offer = { call_id: 'c1', signal_type: 'offer', sdp: { type: 'offer', sdp: 'v=0' } };
  callee.send('call.signal', offer);
  expect((await caller.next('call.signal')).data).toEqual(offer);
  caller.send('call.signal', { ...offer, signal_type: 'answer' });
  // Had the early offer been passed on, it would be first in the list and this would read 'offer'.
  // The answer also starts the time of the call.
  expect((await callee.next('call.signal')).data.signal_type).toBe('answer');
  expect(tablet.packets.filter(({ type }) => type === 'call.signal')).toEqual([]);
  // Far enough for a duration of 30 s, yet below the 60 s after which the service drops a call
  // whose sides it hasn't seen.
  await service.call('/__control/clock', { offset_ms: 30_000 });
  callee.send('call.hangup', { call_id: 'c1' });
  await caller.next('call.hangup');
  const line = await lineOf(caller);
  // Hanging up stands for 'cancelled' only until the two have talked; here the answer has set the
  // start, so the line says 'completed'.
  expect(line).toMatchObject({ from_uid: 1, msg_type: 'call', content: { status: 'completed' } });
  expect((line.content as { duration: number }).duration).toBeGreaterThanOrEqual(30);
  callee.send('call.signal', offer);
  callee.send('call.hangup', { call_id: 'c1' });
  // The pong follows the two late frames, which shows that they have been dealt with before the
  // list of the caller is checked.
  callee.send('ping', {});
  await callee.next('pong');
  expect(caller.packets.filter(({ type }) => type.startsWith('call.'))).toEqual([]);
});

it.each([
  ['callee', 'call.reject', 'rejected'],
  ['caller', 'call.cancel', 'cancelled'],
  ['callee', 'call.timeout', 'missed'],
] as const)('the %s ends it while it rings by %s', async (who, type, status) => {
  const devices = await ring();
  devices[who].send(type, { call_id: 'c1' });
  await devices[who === 'caller' ? 'callee' : 'caller'].next(type);
  // The tablet belongs to the callee. If the caller cancels, it gets that very packet, without a
  // reason; if the callee's other device ends the call, it gets a cancellation that names one.
  const { data } = await devices.tablet.next(who === 'caller' ? type : 'call.cancel');
  expect(data.reason).toBe(who === 'caller' ? undefined : 'declined_elsewhere');
  expect(await lineOf(devices.caller)).toMatchObject({ content: { status, duration: 0 } });
  // Only who missed the call has something to catch up on.
  const chats = await (await signedIn(service, 8)).api('conversation/list');
  const row = chats.find((chat: { conversation_id: string }) => chat.conversation_id === 'p_1_8');
  expect(row.unread).toBe(status === 'rejected' ? 0 : 1);
});

it('ends a call that nobody answers or whose caller is gone', async () => {
  const { caller, callee } = await ring();
  // A call expires after 55 s and the service waits 3 s more, so 60 s is past the limit of 58.
  await service.call('/__control/clock', { offset_ms: 60_000 });
  await callee.next('call.timeout');
  expect(await lineOf(caller)).toMatchObject({ content: { status: 'missed' } });
});

it('tells a device that was away that its call is over', async () => {
  const { caller, callee } = await ring();
  caller.close();
  await caller.closed;
  callee.send('call.reject', { call_id: 'c1' });
  // The line in the chat proves that the rejection has been handled while the caller was away. Its
  // end is kept by uid, so the new sign-in below can collect it.
  await callee.next('chat.message');
  const back = await connect(1);
  back.send('chat.pull', {});
  expect((await back.next('call.reject')).data).toEqual({ call_id: 'c1' });
});

it('lets the later of two calls ring that have crossed', async () => {
  const { caller, callee, tablet } = await ring();
  callee.send('call.invite', invitation('c2', 1));
  // The second invitation ends c1 as busy before c2 is stored, so the first caller hears of both,
  // in this order.
  expect((await caller.next('call.busy')).data).toEqual({ call_id: 'c1', peer_uid: 8 });
  expect((await caller.next('call.invite')).data).toMatchObject({ call_id: 'c2', from_uid: 8 });
  expect((await tablet.next('call.cancel')).data).toMatchObject({ call_id: 'c1' });
  expect(await lineOf(caller)).toMatchObject({ content: { status: 'busy' } });
  // A device that is calling declines whatever else comes in.
  callee.send('call.reject', { call_id: 'c1' });
  caller.send('call.accept', { call_id: 'c2' });
  expect((await callee.next('call.accept')).data).toMatchObject({ call_id: 'c2' });
  expect(caller.packets.filter(({ type }) => type === 'call.reject')).toEqual([]);
});

it('tells that a friend is in another call, and rings one who comes later', async () => {
  await ring();
  const [third, fourth] = await Promise.all([connect(3), connect(4)]);
  third.send('call.invite', invitation('c2', 8));
  expect((await third.next('call.busy')).data).toMatchObject({ peer_uid: 8 });
  expect(await lineOf(third)).toMatchObject({ content: { status: 'busy' } });

  // Nobody is connected as 5, so the call is stored and waits. The pull of the device that comes
  // later brings the invitation and tells the caller that the peer is there.
  fourth.send('call.invite', invitation('c3', 5));
  expect((await fourth.next('call.ringing')).data).toMatchObject({ peer_offline: true });
  const fifth = await connect(5);
  fifth.send('chat.pull', {});
  expect((await fifth.next('call.invite')).data).toMatchObject({ call_id: 'c3' });
  expect((await fourth.next('call.ringing')).data).toMatchObject({ peer_online: true });
});

// The peers are checked before anything is stored, and the answer must match exactly. Who is
// blocked learns merely that the other one can't answer.
it.each([
  ['oneself', 1, '不能给自己打电话'],
  ['a stranger', 11, '仅支持好友私聊通话'],
  ['who has blocked the caller', 18, '对方暂时无法接听'],
])('refuses to ring %s', async (_who, peer, error) => {
  const caller = await connect(1);
  caller.send('call.invite', invitation('c1', peer));
  expect((await caller.next('call.invite.result')).data).toEqual({ call_id: 'c1', ok: false, error });
});

it('keeps the members of a group apart that forbids calls, but not from its owner', async () => {
  const owner = await signedIn(service, 2);
  const { group_id } = await owner.api('group/create', { name: '安静', member_ids: [3, 4] });
  await owner.api('group/settings', { group_id, settings: { forbid_voice_call: true } });
  const caller = await connect(3);
  // Both 3 and 4 are plain members of the group, which is what the ban asks for. The second call
  // goes to the owner, whose role differs, and so it rings.
  caller.send('call.invite', invitation('c1', 4));
  expect((await caller.next('call.invite.result')).data).toMatchObject({ error: '群主已禁止成员之间通话' });
  caller.send('call.invite', invitation('c2', 2));
  expect((await caller.next('call.invite.result')).data).toMatchObject({ ok: true });
});
