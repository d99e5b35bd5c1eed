/*
 * Drives a real `ImClient` through fake sockets, a fake lifecycle and a clock that moves when a
 * test advances it, so waits of seconds are checked to the millisecond. `beforeEach` builds a
 * fresh set, and the tests then act from both ends: they call the client, and they open, drop or
 * feed `sockets.last` as the service would. What went out is read back from the socket's sent
 * frames, and what came in from `packets`. A socket stays unopened until a test opens it, which is
 * how the tests hold the client offline.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { FakeClock, settle } from '@/base/testing';
import { FakeLifecycle, FakeSockets } from '@/platform/testing';
import { ImClient, type Packet } from './ImClient';

let clock: FakeClock;
let sockets: FakeSockets;
let lifecycle: FakeLifecycle;
let client: ImClient;
let packets: Packet[];
/** Messages that wait to be taken by the link. */
let waiting: string[];

beforeEach(() => {
  waiting = [];
  clock = new FakeClock();
  sockets = new FakeSockets();
  lifecycle = new FakeLifecycle();
  client = new ImClient({
    clock,
    openSocket: sockets.open,
    lifecycle,
    // The client strips trailing slashes before it adds `/ws`, so this one must not show up
    // doubled in the URL.
    base: () => 'wss://service/',
    keepAlive: { start() {}, stop() {} },
    onReturn() {},
  });
  client.messages = { take: () => waiting.shift() };
  packets = [];
  client.onPacket((packet) => packets.push(packet));
});

/**
 * The promise is not awaited: it settles when the attempt ends, and that takes the `open()` on the
 * next line.
 */
function connect(): void {
  void client.connect('a token');
  sockets.last.open();
}

function say(text: string): void {
  waiting.push(JSON.stringify({ type: 'chat.send', data: { content: { text } } }));
  client.sendMessages();
}

/**
 * The default is evaluated at each call, so after a reconnect this reads the new socket and not
 * the first one.
 */
const framesOf = (socket = sockets.last) => socket.sent.map((frame) => JSON.parse(frame));
const sentTypes = () => framesOf().map((frame) => frame.type);
/**
 * Pings carry no `content`; the empty array makes `flatMap` leave them out.
 */
const sentTexts = () => framesOf().flatMap((frame) => frame.data.content?.text ?? []);

describe('the link', () => {
  it('opens with the token, pings at once and then every 15 seconds', async () => {
    connect();
    expect(sockets.last.url).toBe('wss://service/ws?token=a+token&client=6');
    expect(client.isUp).toBe(true);
    // One ping at the opening, one at 15 and one at 30 seconds make three.
    await clock.advance(30_000);
    expect(sentTypes()).toEqual(['ping', 'ping', 'ping']);
    expect(framesOf()[0].data).toEqual({ ts: 1_700_000_000_000 });
  });

  it.each([
    ['in the foreground', true, [0, 1, 2, 4, 4]],
    ['in the background', false, [0, 1, 2, 4, 8]],
  ])('waits longer after each failure %s', async (_where, isForeground, delaysS) => {
    // Has to be set before `connect`, which copies it into the state that picks the longest delay.
    // The fifth failure asks for 2 ** 3 = 8 seconds, which the foreground cuts to 4.
    lifecycle.isForeground = isForeground;
    connect();
    for (const delayS of delaysS) {
      // So long that no wait meets the watchdog, which would open earlier.
      await clock.advance(1_100);
      const opened = sockets.all.length;
      sockets.last.drop();
      if (delayS > 0) {
        await clock.advance(delayS * 1000 - 1);
        expect(sockets.all.length).toBe(opened);
      }
      await clock.advance(1);
      expect(sockets.all.length).toBe(opened + 1);
    }
  });

  it.each<[string, () => void | Promise<void>]>([
    ['the socket ends', () => sockets.last.drop()],
    [
      'the service misses the heartbeat',
      () => sockets.last.receive({ type: 'sys', data: { event: 'timeout' } }),
    ],
    [
      'the socket takes no ping',
      async () => {
        // The ping due at 15 seconds is then refused, and a refused write schedules the reconnect.
        sockets.last.isOpen = false;
        await clock.advance(15_000);
      },
    ],
    [
      'no pong follows a return to the app',
      async () => {
        lifecycle.setForeground(false);
        lifecycle.setForeground(true);
        await clock.advance(6_000);
      },
    ],
    ['nothing was heard for more than 75 seconds', () => clock.advance(84_000)],
  ])('opens again when %s', async (_what, happen) => {
    connect();
    const first = sockets.last;
    // The silent case needs 84 seconds because the check runs every 12: at 72 the idle time is
    // still within the limit of 15 * 4 + 15 = 75, at 84 it is past it.
    await happen();
    // A first failure retries after 0 ms, but through a timer, so the clock has to run once more.
    await clock.advance(0);
    expect(sockets.all.length).toBe(2);
    expect(first.isClosed).toBe(true);
    sockets.last.open();
    expect(client.isUp).toBe(true);
  });

  it.each<[string, () => void | Promise<void>]>([
    [
      'a pong follows a return to the app',
      async () => {
        lifecycle.setForeground(false);
        lifecycle.setForeground(true);
        // The pong cancels the 6 second limit that the return started; the 7 seconds below would
        // otherwise run past it.
        sockets.last.receive({ type: 'pong' });
        await clock.advance(7_000);
      },
    ],
    [
      'nothing is heard in the background',
      async () => {
        lifecycle.setForeground(false);
        // Far beyond the idle limit, which the check does not apply in the background.
        await clock.advance(300_000);
      },
    ],
    [
      'a frame is unreadable',
      () => {
        for (const frame of ['{', '[]', '1']) sockets.last.receive(frame);
      },
    ],
  ])('stays when %s', async (_what, happen) => {
    connect();
    await happen();
    await clock.advance(0);
    expect(sockets.all.length).toBe(1);
    expect(client.isUp).toBe(true);
  });

  it.each<[string, () => void]>([
    ['the user returns to the app', () => lifecycle.setForeground(true)],
    ['the network returns', () => lifecycle.setOnline(true)],
    ['the user taps the banner', () => client.reconnectNow()],
  ])('opens without waiting when %s', async (_what, happen) => {
    lifecycle.isForeground = false;
    lifecycle.isOnline = false;
    connect();
    // The waits of 0, 1 and 2 seconds match the delays after the first three failures, so every
    // drop hits a fresh socket.
    for (let i = 0; i < 3; i++) {
      sockets.last.drop();
      await clock.advance(i * 1000);
    }
    // This fourth failure would wait 4 seconds. The clock stands still from here on, so a new
    // socket can come from `happen` alone.
    sockets.last.drop();
    const opened = sockets.all.length;
    happen();
    expect(sockets.all.length).toBe(opened + 1);
  });

  it('gives up an attempt that gets no answer, and ignores its late events', async () => {
    void client.connect('t');
    const first = sockets.last;
    await clock.advance(14_000);
    expect(first.isClosed).toBe(true);
    expect(sockets.all.length).toBe(2);
    // The callbacks of a socket remember the generation they were opened in; giving the socket up
    // raised it, so these two calls do nothing.
    first.open();
    first.receive({ type: 'chat.message' });
    expect(client.isUp).toBe(false);
    expect(packets).toEqual([]);
  });

  it('joins two calls for the same session, and starts over for another one', async () => {
    const both = Promise.all([client.connect('a'), client.connect('a')]);
    expect(sockets.all.length).toBe(1);
    // Another token gives up the first socket and clears `connecting`, which is what the two
    // earlier calls wait for. They resolve although their own link never came up.
    void client.connect('b');
    expect(sockets.all.length).toBe(2);
    expect(sockets.all[0]?.isClosed).toBe(true);
    sockets.last.open();
    await both;
    expect(client.isUp).toBe(true);
  });

  it('hands a refused session to its owner and does not try again meanwhile', async () => {
    connect();
    // Starts as true so that the test also fails if the listener is never called.
    let wasUp = true;
    client.onPacket(() => {
      wasUp = client.isUp;
    });
    const refusal = { type: 'sys', data: { event: 'auth_failed' } };
    sockets.last.receive(refusal);
    expect(packets).toEqual([refusal]);
    expect(wasUp).toBe(false);
    await clock.advance(5_000);
    expect(sockets.all.length).toBe(1);
  });

  it('does nothing more after the session ended', async () => {
    connect();
    // Leaves a retry and the banner's timer pending, so that `disconnect` has something to cancel.
    sockets.last.drop();
    client.disconnect();
    lifecycle.setForeground(false);
    lifecycle.setForeground(true);
    client.reconnectNow();
    expect(client.send('chat.ack', {})).toBe(false);
    say('too late');
    await clock.advance(60_000);
    expect(sockets.all.length).toBe(1);
    expect(clock.pendingTimers).toBe(0);
  });

  it('shows the banner only once an outage lasts longer than 8 seconds, and tells its listeners', async () => {
    connect();
    const shown: boolean[] = [];
    // The getter depends on time, so it is read at the moment of each notification.
    client.subscribe(() => shown.push(client.shouldShowDisconnectBanner));
    const fail = () => sockets.last.drop();
    fail(); // again at once
    await clock.advance(0);
    fail(); // after 1 s
    await clock.advance(1_000);
    fail(); // after 2 s
    await clock.advance(2_000);
    fail(); // after 4 s
    await clock.advance(4_000);
    fail(); // after 4 s
    // The waits add up to 0 + 1 + 2 + 4 + 1 = 8 seconds since the first failure. The limit itself
    // does not count as longer; one millisecond more does.
    await clock.advance(1_000);
    expect(shown).not.toContain(true);
    await clock.advance(1);
    expect(shown.at(-1)).toBe(true);
    // It stays where it is through the attempts that follow.
    shown.length = 0;
    // Every round begins an attempt and fails it. That changes `connecting`, while the banner
    // looks at `connected`, which stays false throughout.
    for (let attempt = 0; attempt < 3; attempt++) {
      await clock.advance(4_000);
      fail();
    }
    expect(shown).not.toContain(false);
    client.disconnect();
    expect(shown.at(-1)).toBe(false);
  });

  it('goes on when a listener of packets fails', () => {
    const heard: unknown[] = [];
    client.onPacket(() => {
      throw new Error('broken');
    });
    // Added after the failing listener, because listeners are called in the order they were added.
    client.onPacket((packet) => heard.push(packet.type));
    connect();
    sockets.last.receive({ type: 'chat.message' });
    expect(heard).toEqual(['chat.message']);
  });
});

describe('sending', () => {
  it('keeps chat messages while offline and sends them at most five a second', async () => {
    void client.connect('t');
    for (let i = 0; i < 10; i++) say(`${i}`);
    expect(sockets.all.length).toBe(1);
    sockets.last.open();
    // Five go out at the start; at 999 ms there are still five, and by 1,599 ms the other five
    // have followed.
    await clock.advance(200);
    expect(sentTexts()).toEqual(['0', '1', '2', '3', '4']);
    await clock.advance(799);
    expect(sentTexts().length).toBe(5);
    await clock.advance(600);
    expect(sentTexts()).toEqual(['0', '1', '2', '3', '4', '5', '6', '7', '8', '9']);
  });

  it('reports the recall that a full queue gives up', () => {
    void client.connect('t');
    // That is 51 recalls for a queue that holds 50, so the oldest is given up and its sender hears
    // a failure.
    for (let i = 0; i <= 50; i++) client.recall(`m${i}`);
    expect(packets).toEqual([{ type: 'chat.recall_result', code: -1, data: { msg_id: 'm0' } }]);
  });

  it.each<[string, (again: () => void) => void, string[]]>([
    ['the same session', (again) => again(), ['m1']],
    ['a session whose token was refused', (again) => [client.invalidateAuth(), again()], ['m1']],
    ['a session that had ended', (again) => [client.disconnect(), again()], []],
    ['another session', () => void client.connect('other'), []],
  ])('after a reconnect of %s, sends only what is its own', async (_what, reconnect, ids) => {
    void client.connect('t');
    client.recall('m1');
    // `invalidateAuth` empties the token but keeps the queues and the token they belong to, so `t`
    // finds `m1` again. `disconnect` clears the queues itself, and a different token does so in
    // `connect`.
    reconnect(() => void client.connect('t'));
    sockets.last.open();
    await settle();
    expect(framesOf().flatMap((frame) => frame.data.msg_id ?? [])).toEqual(ids);
  });

  it('sends call frames at once, and gives up a network candidate first', () => {
    void client.connect('t');
    client.send('call.invite', { call_id: 'c' });
    // With the invite these are 31 frames, one more than is kept. The candidate at 5 goes, though
    // the invite is older.
    for (let i = 0; i < 30; i++) client.send('call.signal', { signal_type: i === 5 ? 'ice' : 'offer', i });
    sockets.last.open();
    const calls = framesOf().filter((frame) => frame.type.startsWith('call.'));
    expect(calls.length).toBe(30);
    expect(calls[0].type).toBe('call.invite');
    expect(calls.some((frame) => frame.data.signal_type === 'ice')).toBe(false);
  });

  it('sends a recall at once, or behind the waiting messages', () => {
    void client.connect('t');
    say('first');
    expect(client.recall(' m1 ')).toBe(true);
    expect(client.recall('  ')).toBe(false);
    sockets.last.open();
    // `m1` is still queued behind the message here, while `m2` below is written directly because
    // the link is up.
    expect(sentTypes()).toEqual(['ping', 'chat.send']);
    client.recall('m2');
    expect(framesOf().at(-1)).toEqual({ type: 'chat.recall', data: { msg_id: 'm2' } });
  });

  it('refuses a question while offline, and opens the link', () => {
    connect();
    sockets.last.drop();
    // The retry after the drop waits for the clock, which does not move, so the second socket
    // comes from this call.
    expect(client.pullOffline()).toBe(false);
    expect(sockets.all.length).toBe(2);
    sockets.last.open();
    expect(client.pullOffline()).toBe(true);
    client.history({ groupId: 'g' });
    // Ids that the caller leaves out are sent as null, not omitted.
    const none = { peer_uid: null, conversation_id: null, before_msg_id: null };
    expect(framesOf().slice(-2)).toEqual([
      { type: 'chat.pull', data: { limit: 50 } },
      { type: 'chat.history', data: { ...none, group_id: 'g', limit: 30 } },
    ]);
  });
});
