/*
 * Drives a CallController from the outside and checks what it sends, shows, plays and tells the
 * user. Device stands in for everything around it: tests play the other side with `hear`, the
 * media with `events` and the user with `closePage` and `place`, then read what was recorded.
 * `reach` first takes a call to the phase that a test starts from. Time passes on a FakeClock,
 * which the tests advance themselves, and a new Device before each test keeps their calls apart.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import type { JsonMap } from '@/base';
import { FakeClock, settle } from '@/base/testing';
import { CallController } from './CallController';
import type { CallMedia, CallMediaEvents } from './CallMedia';

/** By the note that the user gave them. */
const peer = { uid: 2, name: '屿', avatar: 'a.png' };

/** A device whose sound, picture and link are pretended. */
class Device {
  readonly clock = new FakeClock();
  sent: [type: string, data: JsonMap][] = [];
  told: string[] = [];
  /** What its media were asked for, of all calls. */
  media: string[] = [];
  events!: CallMediaEvents;
  openPages = 0;
  isRinging = false;
  link = { isUp: true, connecting: false };
  permission: Promise<string> = Promise.resolve('');
  closePage = () => {};
  /** Where the user is. Changes when they go on or back. */
  place = 0;
  readonly call: CallController;

  constructor() {
    // The getters below read this one object at each access, so a test may change `link.isUp`
    // during a call, but a new object put in `link` would go unseen.
    const { link } = this;
    this.call = new CallController({
      clock: this.clock,
      im: {
        get isUp() {
          return link.isUp;
        },
        get state() {
          return { connected: link.isUp, connecting: link.connecting, inBackground: false };
        },
        // push gives the new length, so sending succeeds here even when the link is down; tests
        // look at `sent` to see that nothing went out too early.
        send: (type, data) => this.sent.push([type, data]) > 0,
        reconnectNow: () => {},
        subscribe: () => () => {},
      },
      me: () => ({ name: '小满', avatar: '' }),
      publicName: () => '陈屿',
      ensurePerms: () => this.permission,
      // Keeps the events of the media opened last, so a test can report a connection as the media
      // would. Until a call opens its media there is nothing to report through.
      openMedia: (_call, events) => {
        this.events = events;
        const note = (what: string) => () => void this.media.push(what);
        return {
          preview: note('preview'),
          startOffer: note('offer'),
          awaitOffer: note('await'),
          resendOffer: note('resend'),
          // An incoming signal is noted by its type, so a received offer reads `offer` in `media`,
          // just like one that startOffer makes.
          receive: ({ type }) => void this.media.push(type),
          setMuted: () => {},
          setCameraOff: () => {},
          switchCamera: async () => {},
          close: note('close'),
        } satisfies CallMedia;
      },
      ringer: {
        ringIncoming: async () => this.ring(true),
        ringBack: async () => this.ring(true),
        stop: () => this.ring(false),
        routeAudio: async () => {},
      },
      notifier: { showIncoming: async () => {}, cancel: async () => {} },
      openPage: () => {
        this.openPages++;
        this.place++;
        let leave = (_: unknown) => {};
        const left = new Promise<unknown>((resolve) => {
          leave = resolve;
        });
        let isOpen = true;
        // Both the controller and a test may close the page. `isOpen` makes the counts fall once
        // for each page, however often it is closed.
        this.closePage = () => {
          if (isOpen) this.openPages--;
          if (isOpen) this.place--;
          isOpen = false;
          leave(undefined);
        };
        return { left, close: this.closePage };
      },
      // Remembers the place at the time of asking. Opening a page or raising `place` in a test
      // makes the answer false, and closing that page makes it true again.
      watchTop: () => {
        const { place } = this;
        return () => place === this.place;
      },
      tell: (text) => this.told.push(text),
    });
  }

  /**
   * Packets belong to the current call unless `data` brings its own call_id, which wins because it
   * is spread last.
   */
  hear(type: string, data: JsonMap = {}): void {
    this.call.onPacket({ type, data: { call_id: this.call.state.callId, ...data } });
  }

  invited(call_id = 'c1', more: JsonMap = {}): void {
    this.hear('call.invite', { call_id, from_uid: 2, from_name: '陈屿', media: 'voice', ...more });
  }

  async reach(
    phase: 'outgoing' | 'incoming' | 'connecting' | 'connected' | 'callee connected',
  ): Promise<void> {
    if (phase === 'incoming' || phase === 'callee connected') this.invited();
    else await this.call.startCall(peer, false);
    if (phase === 'callee connected') await this.call.accept();
    if (phase === 'connecting' || phase === 'connected') this.hear('call.accept', { from_uid: 1, to_uid: 2 });
    if (phase.endsWith('connected')) this.events.connected();
    // Drops what was sent on the way, so a test sees just what follows. `media` and `told` keep
    // their entries.
    this.sent = [];
  }

  private ring(isRinging: boolean): void {
    this.isRinging = isRinging;
  }

  get types(): string[] {
    return this.sent.map(([type]) => type);
  }
}

let device: Device;
beforeEach(() => {
  device = new Device();
});

const epochSec = () => device.clock.now() / 1000;

describe('a call ends', () => {
  // The reason `constructor` is a name that plain objects inherit: a bare lookup by reason would
  // find a function there instead of falling back to the general text.
  it.each([
    ['outgoing', 'call.reject', {}, '对方已拒绝'],
    ['outgoing', 'call.busy', { peer_uid: 2 }, '对方忙线中'],
    ['outgoing', 'call.invite.result', { ok: false, error: '仅支持好友私聊通话' }, '仅支持好友私聊通话'],
    ['outgoing', 'call.timeout', {}, '对方无应答'],
    ['outgoing', 'call.ended', { reason: 'offline' }, '对方不在线'],
    ['incoming', 'call.cancel', {}, '对方已取消'],
    ['incoming', 'call.cancel', { reason: 'answered_elsewhere' }, '他人已接听'],
    ['incoming', 'call.accept', { from_uid: 2, to_uid: 1 }, '他人已接听'],
    ['incoming', 'call.timeout', {}, '未接听'],
    ['connected', 'call.hangup', {}, '通话结束'],
    ['connected', 'call.ended', { reason: 'constructor' }, '通话结束'],
  ] as const)('%s by %s %j: %s', async (phase, type, data, text) => {
    await device.reach(phase);
    device.hear(type, data);
    expect(device.call.state).toMatchObject({ phase: 'ended', statusText: text });
    expect(device.told).toEqual([text]);
    expect(device.isRinging).toBe(false);
    expect(device.openPages).toBe(0);
    // An unanswered incoming call has opened no media, so there is nothing to close.
    expect(device.media.at(-1)).toBe(phase === 'incoming' ? undefined : 'close');
    expect(device.sent).toEqual([]);
    // Within a second the ended call becomes idle, without its callId but with the text still
    // there, and no timer may outlive it.
    await device.clock.advance(1000);
    expect(device.call.state).toMatchObject({ phase: 'idle', callId: '', statusText: text });
    expect(device.clock.pendingTimers).toBe(0);
  });

  it.each([
    ['outgoing', 'call.cancel', '已取消'],
    ['incoming', 'call.reject', '已取消'],
    ['connecting', 'call.hangup', '已取消'],
    ['connected', 'call.hangup', '通话结束'],
  ] as const)('%s when its user leaves, which says %s', async (phase, type, text) => {
    await device.reach(phase);
    // Resolves `left`, which the controller takes as the user leaving. The other side hears of it
    // once, and the user isn't told what they did themselves.
    device.closePage();
    await settle();
    expect(device.types).toEqual([type]);
    expect(device.call.state.statusText).toBe(text);
    expect(device.told).toEqual([]);
  });

  it.each([
    ['outgoing', 55, 'call.timeout', '对方无应答'],
    ['incoming', 55, 'call.timeout', '未接听'],
    ['connecting', 28, 'call.hangup', '连接超时，请检查网络后重试'],
  ] as const)('%s after %d s, which says %s', async (phase, seconds, type, told) => {
    await device.reach(phase);
    // One millisecond short of the limit nothing may have been sent: for 55 s that is 54,999 ms,
    // and the next one ends the call.
    await device.clock.advance(seconds * 1000 - 1);
    expect(device.sent).toEqual([]);
    await device.clock.advance(1);
    expect(device.types).toEqual([type]);
    expect(device.told).toEqual([told]);
  });
});

// Packets for another call or peer, and ones that don't suit the phase, must change neither state
// nor media and get no answer.
it.each([
  ['outgoing', 'call.hangup', { call_id: 'other' }],
  ['outgoing', 'call.busy', { peer_uid: 3 }],
  ['connected', 'call.invite.result', { call_id: 'other', ok: false, error: '对方忙线中' }],
  ['connected', 'call.accept', { from_uid: 1, to_uid: 2 }],
  ['connected', 'call.ringing', { peer_online: true }],
  ['connecting', 'call.ringing', { peer_online: true }],
  ['incoming', 'call.signal', { signal_type: 'offer', sdp: { type: 'offer', sdp: 'v=0' } }],
  ['incoming', 'call.accept.result', { ok: true }],
  ['incoming', 'call.invite', { call_id: 'c1', from_uid: 2 }],
] as const)('%s takes no notice of %s %j', async (phase, type, data) => {
  await device.reach(phase);
  const { state } = device.call;
  const asked = [...device.media];
  device.hear(type, data);
  expect(device.call.state).toEqual(state);
  expect(device.media).toEqual(asked);
  expect(device.sent).toEqual([]);
});

describe('an invitation', () => {
  // The ring time follows from expire_at within bounds: 30 s stays 30, 100 is cut to 55 and 3 is
  // raised to 5. Around zero, as with -1 and 0.5, the full 55 applies, while 3 s past is too late
  // to ring.
  it.each([
    [-3, 0],
    [-1, 55],
    [0.5, 55],
    [3, 5],
    [30, 30],
    [100, 55],
  ])('that expires in %d s rings for %d s', async (left, seconds) => {
    device.invited('c1', { expire_at: Math.floor(epochSec() + left) });
    expect(device.isRinging).toBe(seconds > 0);
    await device.clock.advance(Math.max(0, seconds * 1000 - 1));
    expect(device.call.isLive).toBe(seconds > 0);
    await device.clock.advance(1);
    expect(device.call.isLive).toBe(false);
  });

  it('during a call is declined, and one to a call that is over does not ring again', async () => {
    await device.reach('incoming');
    device.invited('c2');
    expect(device.sent).toEqual([['call.reject', { call_id: 'c2' }]]);
    device.call.reject();
    device.invited('c1');
    expect(device.call.isLive).toBe(false);
    // While the page of the last call is still leaving.
    device.invited('c3');
    // This second covers the moment when c1 would turn from ended to idle; that step must not
    // sweep away c3.
    await device.clock.advance(1000);
    expect(device.call.state).toMatchObject({ phase: 'incoming', callId: 'c3', peerName: '陈屿' });
  });

  it('is answered only once the link is up and the microphone allowed', async () => {
    device.invited();
    device.link.isUp = false;
    const accepting = device.call.accept();
    await device.clock.advance(1000);
    expect(device.sent).toEqual([]);
    device.link.isUp = true;
    // The returned link is noticed within 250 ms, and then the side that answers makes the offer.
    await device.clock.advance(250);
    await accepting;
    expect(device.sent).toEqual([['call.accept', { call_id: 'c1' }]]);
    expect(device.media).toEqual(['offer']);
  });

  it.each([
    ['is withdrawn while the user is asked for the microphone', '', ['call.cancel'], []],
    ['is declined without the microphone', '需要麦克风权限才能通话', [], ['call.reject']],
  ])('%s', async (_what, refusal, heard, sent) => {
    device.invited();
    let answer = (_: string) => {};
    device.permission = new Promise((resolve) => {
      answer = resolve;
    });
    // The accept now hangs on the permission until `answer` is called, which leaves room for a
    // cancel in between.
    const accepting = device.call.accept();
    await settle();
    for (const type of heard) device.hear(type);
    answer(refusal);
    await accepting;
    expect(device.types).toEqual(sent);
    expect(device.media).toEqual([]);
    expect(device.told).toEqual([refusal || '对方已取消']);
  });
});

describe('placing a call', () => {
  it('sends one invitation for two taps, and refuses a second call', async () => {
    await Promise.all([device.call.startCall(peer, true), device.call.startCall(peer, true)]);
    // The packet carries the public name 陈屿; the note 屿 that startCall was given stays out of it.
    expect(device.sent).toEqual([
      [
        'call.invite',
        {
          call_id: expect.stringMatching(/^c[\da-f]+$/),
          peer_uid: 2,
          media: 'video',
          from_name: '小满',
          from_avatar: '',
          peer_name: '陈屿',
          peer_avatar: 'a.png',
        },
      ],
    ]);
    const { callId } = device.call.state;
    await device.call.startCall({ ...peer, uid: 3 }, false);
    expect(device.call.state).toMatchObject({ callId, peerUid: 2, errorText: '当前正在通话中' });
    expect(device.sent).toHaveLength(1);
  });

  it('gives way to a call that arrives while the user is asked for the microphone', async () => {
    let allow = (_: string) => {};
    device.permission = new Promise((resolve) => {
      allow = resolve;
    });
    const starting = device.call.startCall(peer, false);
    await settle();
    device.invited();
    allow('');
    await starting;
    expect(device.call.state).toMatchObject({ phase: 'incoming', callId: 'c1', errorText: '' });
    device.hear('call.cancel');
    expect(device.told).toEqual(['对方已取消']);
    expect(device.sent).toEqual([]);
  });

  it('is given up with the page it was begun on, and leaves the way free for another', async () => {
    device.link.isUp = false;
    const givenUp = device.call.startCall(peer, false);
    await device.clock.advance(100);
    device.place++;
    const wanted = device.call.startCall({ ...peer, uid: 3 }, false);
    // The link comes back when the one given up has just looked for it, so that it hears of the other's call.
    await device.clock.advance(200);
    // The first call began at 0 ms and the second at 100, and the link returns at 300. By 550 one
    // invitation has gone out, to the second peer.
    device.link.isUp = true;
    await device.clock.advance(250);
    await Promise.all([givenUp, wanted]);
    expect(device.sent).toEqual([['call.invite', expect.objectContaining({ peer_uid: 3 })]]);
    expect(device.call.state).toMatchObject({ peerUid: 3, errorText: '' });
  });

  it('is placed once when it was given up while the user is asked for the microphone, and begun again', async () => {
    let allow = (_: string) => {};
    device.permission = new Promise((resolve) => {
      allow = resolve;
    });
    const givenUp = device.call.startCall(peer, false);
    await settle();
    device.place++;
    device.permission = Promise.resolve('');
    await device.call.startCall(peer, false);
    // The first attempt gets its refusal when the second has already sent its invitation. It must
    // neither end that call nor leave an error on it.
    allow('需要麦克风权限才能通话');
    await givenUp;
    expect(device.types).toEqual(['call.invite']);
    expect(device.call.state).toMatchObject({ phase: 'outgoing', errorText: '' });
  });

  it('says so when there is no link', async () => {
    device.link.isUp = false;
    const starting = device.call.startCall(peer, false);
    expect(device.told).toEqual(['连接中…']);
    await device.clock.advance(6000);
    await starting;
    expect(device.call.state).toMatchObject({ phase: 'idle', errorText: '连接已断开，请稍后重试' });
  });
});

it('counts the time from when sound first flows, through a path that is found anew', async () => {
  await device.reach('connected');
  await device.clock.advance(65_000);
  device.events.linkChanged('正在重连…', true);
  expect(device.call.state).toMatchObject({ isRestarting: true, phase: 'connected' });
  // A second `connected` ends the restart but doesn't begin the count again: 65 s and 10 s make
  // 75.
  device.events.connected();
  await device.clock.advance(10_000);
  expect(device.call.state).toMatchObject({ durationSec: 75, linkHint: '', isRestarting: false });
});

it('takes an offer that overtakes the word that the other side has answered', async () => {
  await device.reach('outgoing');
  device.hear('call.signal', { signal_type: 'offer', sdp: { type: 'offer', sdp: 'v=0' } });
  expect(device.call.state.phase).toBe('connecting');
  expect(device.isRinging).toBe(false);
  // The late accept still counts for the name, but must not start the media again: there is one
  // `offer` and one `await` in all.
  device.hear('call.accept', { from_uid: 1, to_uid: 2, peer_name: '屿' });
  expect(device.call.state).toMatchObject({ phase: 'connecting', peerName: '屿', isCaller: true });
  expect(device.media).toEqual(['offer', 'await']);
});
