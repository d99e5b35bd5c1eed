import { joinConversation, privateId } from '../chats/members';
import { deliver, storeMessage } from '../chats/messages';
import { findPerson, friendship, peopleFor } from '../friends/people';
import { sharedGroups } from '../groups/addingFriends';
import { intIn, requiredText, textIn } from '../input';
import { row, rows } from '../query';
import { type Call, type Family, type JsonMap, Refusal, type Service } from '../Service';

const ringMs = 55_000;
/** The devices end a call that nobody answers; the service steps in for those that are gone. */
const graceMs = 3_000;
const forgottenMs = 60_000;

/** A call that rings or goes on. Each side is one device, named by its sign-in; the callee's is the one that answered. */
interface RunningCall {
  call_id: string;
  caller: number;
  callee: number;
  caller_sign_in: string;
  callee_sign_in: string;
  media: string;
  expires_at_ms: number;
  /** 0 until the two have found a way to each other. */
  talking_since_ms: number;
  /** When either side was last seen. */
  seen_at_ms: number;
}

type Ending = 'completed' | 'cancelled' | 'rejected' | 'busy' | 'missed' | 'failed';

export const calls: Family = {
  schema: `
    CREATE TABLE IF NOT EXISTS running_calls (
      call_id TEXT PRIMARY KEY,
      caller INTEGER NOT NULL,
      callee INTEGER NOT NULL,
      caller_sign_in TEXT NOT NULL,
      callee_sign_in TEXT NOT NULL DEFAULT '',
      media TEXT NOT NULL,
      expires_at_ms INTEGER NOT NULL,
      talking_since_ms INTEGER NOT NULL DEFAULT 0,
      seen_at_ms INTEGER NOT NULL
    );
    CREATE TABLE IF NOT EXISTS unheard_call_ends (
      uid INTEGER NOT NULL,
      call_id TEXT NOT NULL,
      type TEXT NOT NULL,
      at_ms INTEGER NOT NULL
    );`,
  operations: {
    // Calls on one machine or in one network find their way without a relay.
    'GET /api/im/call/ice_servers': () => ({ iceServers: [] }),
  },
  packets: {
    'call.invite': (call) => answerWith(call, 'call.invite.result', () => invite(call)),
    'call.accept': (call) => answerWith(call, 'call.accept.result', () => accept(call)),
    'call.signal': passOn,
    'call.reject': (call) => hangUp(call, 'call.reject', 'rejected'),
    'call.cancel': (call) => hangUp(call, 'call.cancel', 'cancelled'),
    'call.hangup': (call) => hangUp(call, 'call.hangup', 'cancelled'),
    'call.timeout': (call) => hangUp(call, 'call.timeout', 'missed'),
  },
  tick: endForgotten,
};

/** Tells a device that was away of the calls that have come and ended. */
export function ringAgain({ service, uid, reply }: Pick<Call, 'service' | 'uid' | 'reply'>): void {
  const ends = rows<{ call_id: string; type: string }>(
    service.db,
    'DELETE FROM unheard_call_ends WHERE uid = ? RETURNING call_id, type',
    [uid],
  );
  for (const { call_id, type } of ends) reply({ type, data: { call_id } });
  const waiting = rows<RunningCall>(
    service.db,
    "SELECT * FROM running_calls WHERE callee = ? AND callee_sign_in = '' AND expires_at_ms > ?",
    [uid, service.now()],
  );
  for (const call of waiting) {
    reply({ type: 'call.invite', data: invitation(service, call) });
    const data = { call_id: call.call_id, peer_online: true };
    service.push(call.caller, { type: 'call.ringing', data });
  }
}

function answerWith(call: Call, type: string, work: () => JsonMap | undefined): void {
  const call_id = textIn(call.input, 'call_id', 100);
  try {
    const result = work();
    if (result) call.reply({ type, data: { call_id, ok: true, ...result } });
  } catch (error) {
    if (!(error instanceof Refusal)) throw error;
    call.reply({ type, data: { call_id, ok: false, error: error.message } });
  }
}

function invite({ service, uid, token, input, reply, pushElsewhere }: Call): JsonMap | undefined {
  const call_id = requiredText(input, 'call_id').slice(0, 100);
  const callee = intIn(input, 'peer_uid');
  const known = findCall(service, call_id);
  // A repeated frame.
  if (known?.caller === uid) return undefined;
  if (known) throw new Refusal('通话失败');
  checkPeer(service, uid, callee);

  for (const other of callsOf(service, uid)) {
    const { call_id: otherId } = other;
    if (other.callee === uid && !other.callee_sign_in) {
      // Two calls have crossed: whoever calls hasn't heard yet that they are being called, and is busy with their own.
      end(service, other, 'busy');
      service.push(other.caller, { type: 'call.busy', data: { call_id: otherId, peer_uid: uid } });
      pushElsewhere({ type: 'call.cancel', data: { call_id: otherId, reason: 'declined_elsewhere' } });
      continue;
    }
    // Who calls from a device has no other call on it, whatever became of its goodbye.
    if (![other.caller_sign_in, other.callee_sign_in].includes(token)) throw new Refusal('当前正在通话中');
    end(service, other, 'cancelled');
    service.push(otherSide(other, uid), { type: 'call.hangup', data: { call_id: otherId } });
  }
  const now = service.now();
  const call: RunningCall = {
    call_id,
    caller: uid,
    callee,
    caller_sign_in: token,
    callee_sign_in: '',
    media: input.media === 'video' ? 'video' : 'voice',
    expires_at_ms: now + ringMs,
    talking_since_ms: 0,
    seen_at_ms: now,
  };
  if (callsOf(service, callee).length > 0) {
    reply({ type: 'call.busy', data: { call_id, peer_uid: callee } });
    writeLine(service, call, 'busy');
    return undefined;
  }
  service.db.run(
    `INSERT INTO running_calls (call_id, caller, callee, caller_sign_in, media, expires_at_ms, seen_at_ms)
     VALUES (?, ?, ?, ?, ?, ?, ?)`,
    [call_id, uid, callee, token, call.media, call.expires_at_ms, now],
  );
  const reached = service.push(callee, { type: 'call.invite', data: invitation(service, call) });
  const isOffline = reached.length === 0;
  reply({ type: 'call.invite.result', data: { call_id, ok: true, peer_offline: isOffline } });
  reply({ type: 'call.ringing', data: { call_id, peer_online: !isOffline, peer_offline: isOffline } });
  return undefined;
}

function checkPeer(service: Service, uid: number, callee: number): void {
  if (callee === uid) throw new Refusal('不能给自己打电话');
  const mine = friendship(service, uid, callee);
  const theirs = friendship(service, callee, uid);
  if (!mine || !theirs) throw new Refusal('仅支持好友私聊通话');
  if (mine.is_black) throw new Refusal('你已将对方加入黑名单，无法呼叫');
  if (theirs.is_black) throw new Refusal('对方暂时无法接听');
  const isForbidden = sharedGroups(service, uid, callee).some(
    ({ manage, my_role, their_role }) =>
      manage.forbid_voice_call === true && my_role === 'member' && their_role === 'member',
  );
  if (isForbidden) throw new Refusal('群主已禁止成员之间通话');
}

/** People see each other under the names and pictures that the service knows, whatever the caller's packet says. */
function invitation(
  service: Service,
  { call_id, caller, callee, media, expires_at_ms }: RunningCall,
): JsonMap {
  const { name, avatar } = faceFor(service, callee, caller);
  return {
    call_id,
    from_uid: caller,
    from_name: name,
    from_avatar: avatar,
    media,
    expire_at: Math.floor(expires_at_ms / 1000),
  };
}

function faceFor(service: Service, viewer: number, uid: number): { name: string; avatar: string } {
  const { nickname, username, avatar } = findPerson(service, uid);
  const [friend] = peopleFor(service, viewer, 'u.id = ?', [uid]);
  return { name: String(friend?.remark || nickname || username), avatar };
}

/** The first device that answers has the call; the others fall silent. */
function accept({ service, uid, token, input, reply, pushElsewhere }: Call): JsonMap | undefined {
  const call = findCall(service, textIn(input, 'call_id', 100));
  if (call?.callee !== uid) throw new Refusal('通话已结束');
  const { call_id, caller } = call;
  const elsewhere = { type: 'call.cancel', data: { call_id, reason: 'answered_elsewhere' } };
  if (call.callee_sign_in === token) return {};
  if (call.callee_sign_in) {
    reply(elsewhere);
    return undefined;
  }
  service.db.run('UPDATE running_calls SET callee_sign_in = ? WHERE call_id = ?', [token, call_id]);
  const { name, avatar } = faceFor(service, caller, uid);
  const data = { call_id, from_uid: caller, to_uid: uid };
  // The name may be a note, which only its writer reads.
  service.push(caller, { type: 'call.accept', data: { ...data, peer_name: name, peer_avatar: avatar } });
  reply({ type: 'call.accept', data });
  pushElsewhere(elsewhere);
  return {};
}

/** What the two devices tell each other to connect. Of a call that has ended, it is nobody's business any more. */
function passOn({ service, uid, token, input }: Call): void {
  const call = findCall(service, textIn(input, 'call_id', 100));
  if (!call?.callee_sign_in || !isDeviceOf(call, uid, token)) return;
  const [other, device] =
    uid === call.caller ? [call.callee, call.callee_sign_in] : [call.caller, call.caller_sign_in];
  service.push(other, { type: 'call.signal', data: input }, device);
  if (input.signal_type !== 'answer' || call.talking_since_ms) return;
  service.db.run('UPDATE running_calls SET talking_since_ms = ? WHERE call_id = ?', [
    service.now(),
    call.call_id,
  ]);
}

function hangUp({ service, uid, token, input, pushElsewhere }: Call, type: string, unanswered: Ending): void {
  const call = findCall(service, textIn(input, 'call_id', 100));
  if (!call || !isDeviceOf(call, uid, token)) return;
  const { call_id } = call;
  end(service, call, unanswered);
  const other = otherSide(call, uid);
  // A call goes on while the link to the service is down, and so may its end come then.
  if (service.push(other, { type, data: { call_id } }).length === 0) {
    service.db.run('INSERT INTO unheard_call_ends (uid, call_id, type, at_ms) VALUES (?, ?, ?, ?)', [
      other,
      call_id,
      type,
      service.now(),
    ]);
  }
  // The user's other devices may ring too.
  if (!call.callee_sign_in)
    pushElsewhere({ type: 'call.cancel', data: { call_id, reason: 'declined_elsewhere' } });
}

/** While it rings, every device of the callee may answer for them. */
function isDeviceOf(call: RunningCall, uid: number, token: string): boolean {
  if (uid === call.caller) return token === call.caller_sign_in;
  return uid === call.callee && (!call.callee_sign_in || token === call.callee_sign_in);
}

function endForgotten(service: Service): void {
  const now = service.now();
  service.db.run('DELETE FROM unheard_call_ends WHERE at_ms < ?', [now - forgottenMs]);
  for (const call of rows<RunningCall>(service.db, 'SELECT * FROM running_calls')) {
    const { call_id, caller, callee } = call;
    const isAnswered = call.callee_sign_in !== '';
    const isUnanswered = !isAnswered && now > call.expires_at_ms + graceMs;
    const signIns = [call.caller_sign_in, ...(isAnswered ? [call.callee_sign_in] : [])];
    const hasLeft = signIns.some(
      (id) => !row(service.db, 'SELECT 1 FROM sign_ins WHERE id = ? AND end_reason IS NULL', [id]),
    );
    if (isUnanswered || hasLeft || now - call.seen_at_ms > forgottenMs) {
      end(service, call, 'missed');
      const type = isAnswered ? 'call.hangup' : 'call.timeout';
      for (const uid of [caller, callee]) service.push(uid, { type, data: { call_id } });
    } else if (now - call.seen_at_ms > 5000 && (service.isConnected(caller) || service.isConnected(callee))) {
      service.db.run('UPDATE running_calls SET seen_at_ms = ? WHERE call_id = ?', [now, call_id]);
    }
  }
}

function end(service: Service, call: RunningCall, unanswered: Ending): void {
  service.db.run('DELETE FROM running_calls WHERE call_id = ?', [call.call_id]);
  writeLine(service, call, call.talking_since_ms ? 'completed' : call.callee_sign_in ? 'failed' : unanswered);
}

/** The call's line in the chat of the two. */
function writeLine(service: Service, call: RunningCall, status: Ending): void {
  const { caller, callee, media, talking_since_ms: since } = call;
  const conversationId = privateId(caller, callee);
  const duration = since ? Math.max(0, Math.floor((service.now() - since) / 1000)) : 0;
  const message = service.transaction(() => {
    for (const uid of [caller, callee]) joinConversation(service, uid, conversationId);
    const content = { media, status, duration };
    return storeMessage(service, { conversationId, fromUid: caller, type: 'call', content });
  });
  deliver(service, message);
}

function findCall(service: Service, callId: string): RunningCall | undefined {
  return row(service.db, 'SELECT * FROM running_calls WHERE call_id = ?', [callId.trim()]);
}

function callsOf(service: Service, uid: number): RunningCall[] {
  return rows(service.db, 'SELECT * FROM running_calls WHERE ? IN (caller, callee)', [uid]);
}

function otherSide(call: RunningCall, uid: number): number {
  return uid === call.caller ? call.callee : call.caller;
}
