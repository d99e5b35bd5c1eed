import { expect, it } from 'vitest';
import type { JsonMap } from '@/base';
import { FakeClock } from '@/base/testing';
import { adapt, readQuality } from './quality';
import { WebrtcConfig } from './WebrtcConfig';

it.each([
  [600_000, 0.13, 100, 420_000, '网络较差'],
  [210_000, 0.13, 100, 200_000, '网络较差'],
  [600_000, 0, 451, 420_000, '网络较差'],
  [600_000, 0.06, 100, 510_000, '网络一般'],
  [600_000, 0.05, 250, 600_000, ''],
  [420_000, 0.01, 100, 483_000, ''],
  [599_999, 0.01, 100, 689_999, ''],
  [689_999, 0.01, 100, 689_999, ''],
])('%d bit/s with a loss of %d and %d ms become %d', (bitrate, loss, rttMs, adapted, hint) => {
  expect(adapt(bitrate, { loss, rttMs })).toEqual({ bitrate: adapted, hint });
});

it('reads loss and delay from whatever a browser reports', () => {
  const reports = [
    { type: 'inbound-rtp', packetsReceived: 90, packetsLost: 10 },
    { type: 'inbound-rtp', packetsReceived: '100', packetsLost: '0' },
    { type: 'inbound-rtp', packetsReceived: 0, packetsLost: 0 },
    { type: 'outbound-rtp', packetsReceived: 0, packetsLost: 100 },
    { type: 'candidate-pair', state: 'succeeded', currentRoundTripTime: 0.1 },
    { type: 'candidate-pair', state: 'in-progress', rtt: 300 },
    { type: 'candidate-pair', state: 'failed', currentRoundTripTime: 9 },
  ];
  expect(readQuality(reports)).toEqual({ loss: 0.05, rttMs: 200 });
  expect(readQuality([])).toEqual({ loss: 0, rttMs: 0 });
});

const noRelay = { url: '', user: '', password: '' };
const relay = { url: ' turn:relay.example:3478 ', user: 'u', password: 'p' };

it.each<[string, JsonMap[], typeof relay, object[]]>([
  ['nothing known', [], noRelay, [{ urls: 'stun:a:19302' }, { urls: 'stun:b:19302' }]],
  [
    'a relay of the build',
    [],
    relay,
    [
      { urls: 'stun:a:19302' },
      { urls: 'stun:b:19302' },
      { urls: 'turn:relay.example:3478', username: 'u', credential: 'p' },
    ],
  ],
  [
    'servers named twice, one with its password under another name',
    [
      { urls: ['turn:x', 'turns:x:5349?transport=tcp'], username: 'u', password: 'p' },
      { urls: ['turn:x', 'turns:x:5349?transport=tcp'], username: 'v', credential: 'q' },
      { urls: 'stun:x', username: '' },
    ],
    noRelay,
    [{ urls: ['turn:x', 'turns:x:5349?transport=tcp'], username: 'u', credential: 'p' }, { urls: 'stun:x' }],
  ],
  [
    'servers that would make browsers refuse the call',
    [{ urls: 'turn:x' }, { urls: 'http://x' }, { urls: [] }, { urls: 'stun:x' }],
    noRelay,
    [{ urls: 'stun:x' }],
  ],
])('gives a connection its servers: %s', async (_what, fetched, turn, iceServers) => {
  const config = new WebrtcConfig(new FakeClock(), async () => fetched, { stunHosts: ['a', 'b'], turn });
  await config.ensureIceServers();
  expect(config.peerConnection().iceServers).toEqual(iceServers);
});

it('asks again for servers after four minutes, keeps the last ones, and waits two seconds at most', async () => {
  const clock = new FakeClock();
  const answers: Promise<JsonMap[]>[] = [
    Promise.resolve([{ urls: 'stun:x' }]),
    Promise.reject(new Error('offline')),
    new Promise(() => {}),
  ];
  const config = new WebrtcConfig(clock, () => answers.shift()!, { stunHosts: [], turn: noRelay });
  await config.ensureIceServers();
  await clock.advance(239_999);
  await config.ensureIceServers();
  expect(answers).toHaveLength(2);
  await clock.advance(1);
  await config.ensureIceServers();
  const waiting = config.ensureIceServers();
  await clock.advance(2000);
  await waiting;
  expect(answers).toHaveLength(0);
  expect(config.peerConnection().iceServers).toEqual([{ urls: 'stun:x' }]);
});
