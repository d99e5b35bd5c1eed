/*
 * Runs calls between two phones, each a browser context with made-up camera and microphone, and
 * checks that sound and pictures flow and that nothing stays on afterwards. `watch` puts wrappers
 * around the browser's media functions before the app loads; they note tracks, connections and
 * looping tones on `window`, where the small helpers read them. `beforeEach` therefore calls it
 * before signing in. demo1 on `page` starts in the chat with demo2, whose `secondPhone` stays on
 * the home. A reload starts the notes afresh.
 */
import type { Page } from '@playwright/test';
import { findChromium } from '../scripts/browser.mjs';
import { expect, signIn, test } from './app';
import { Finger } from './Finger';

/**
 * These exist only in pages that `watch` has prepared before they loaded.
 */
declare global {
  interface Window {
    devices: MediaStreamTrack[];
    connections: RTCPeerConnection[];
    /** Tones that play in a loop. */
    tones: Set<AudioBufferSourceNode>;
    switchNetwork(type: string): void;
  }
}

// Chromium makes up the camera and microphone and grants them without asking, so the tests need
// neither devices nor a tap on a prompt.
test.use({
  launchOptions: {
    executablePath: findChromium(),
    args: ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'],
  },
});

/** Writes down what a page opens, and lets its device change networks. */
async function watch(page: Page): Promise<void> {
  // An init script runs before the page's own scripts at every load, so the app never gets hold of
  // the unwrapped functions, not even after a reload.
  await page.addInitScript(() => {
    // Two pictures have to be coded on the machine that runs all the tests, so a call may take long to connect.
    const later = window.setTimeout.bind(window);
    // Timers are told apart by their delay alone: exactly 28 000 ms becomes 90 000, while 27 999
    // stays as it is. A changed limit in the app has to be repeated here. `keepToasts` wraps
    // `setTimeout` as well; whichever script runs second wraps the other, and both still work.
    const connectingLimitMs = 28_000;
    const patient = (run: () => void, ms?: number) => later(run, ms === connectingLimitMs ? 90_000 : ms);
    Object.assign(window, { setTimeout: patient });
    window.devices = [];
    window.connections = [];
    window.tones = new Set();
    // Bound to its owner, without which the browser refuses the call.
    const ask = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
    navigator.mediaDevices.getUserMedia = async (wishes) => {
      const stream = await ask(wishes);
      // These are the same track objects that the app gets, so a track the app stops shows as
      // ended here too. Ended ones stay in the list.
      window.devices.push(...stream.getTracks());
      return stream;
    };
    // The class after `extends` is looked up before the assignment, so it is still the browser's
    // own.
    window.RTCPeerConnection = class extends RTCPeerConnection {
      constructor(configuration?: RTCConfiguration) {
        super(configuration);
        window.connections.push(this);
      }
    };
    const { start, stop } = AudioBufferSourceNode.prototype;
    AudioBufferSourceNode.prototype.start = function (...when) {
      // Sounds that play once end by themselves and aren't counted.
      if (this.loop) window.tones.add(this);
      start.apply(this, when as []);
    };
    AudioBufferSourceNode.prototype.stop = function (...when) {
      // A loop leaves the set by `stop` alone; one silenced in another way would still count as
      // playing.
      window.tones.delete(this);
      stop.apply(this, when);
    };
    const connection = Object.assign(new EventTarget(), { type: 'wifi' });
    // An own property of `navigator` hides the browser's getter, which could not be assigned to.
    Object.defineProperty(navigator, 'connection', { value: connection });
    window.switchNetwork = (type) => {
      // The type changes before the event goes out, since a listener may read it at once.
      connection.type = type;
      connection.dispatchEvent(new Event('change'));
    };
  });
}

const devicesOn = (page: Page) =>
  page.evaluate(() =>
    window.devices.filter(({ readyState }) => readyState === 'live').map(({ kind }) => kind),
  );
const tonesOn = (page: Page) => page.evaluate(() => window.tones.size);

/** What has come from the other side so far. */
const received = (page: Page) =>
  page.evaluate(async () => {
    // The figures are totals since the newest connection began, added up over its incoming
    // streams. They say something only when two looks are compared, as `expectFlow` does.
    const got = { sound: 0, pictures: 0 };
    for (const report of (await window.connections.at(-1)!.getStats()).values()) {
      if (report.type !== 'inbound-rtp') continue;
      if (report.kind === 'audio') got.sound += report.totalSamplesReceived ?? 0;
      else got.pictures += report.framesDecoded ?? 0;
    }
    return got;
  });

/** The call's clock runs. */
const expectTalk = (page: Page) =>
  expect(page.locator('[data-phase=connected]')).toContainText(/\d\d:(?!00)\d\d/, { timeout: 90_000 });

/**
 * Compares with a first look, because after a reconnection the totals are above zero even if
 * nothing comes any more. With 20 pictures before, the 26th is the first to satisfy it.
 */
async function expectFlow(page: Page, hasPicture: boolean): Promise<void> {
  const before = await received(page);
  await expect.poll(async () => (await received(page)).sound).toBeGreaterThan(before.sound + 4800);
  if (hasPicture)
    await expect.poll(async () => (await received(page)).pictures).toBeGreaterThan(before.pictures + 5);
}

/** The name by which the connection's present path goes; a restart changes it. */
const pathName = (page: Page) =>
  page.evaluate(() => /a=ice-ufrag:(\S+)/.exec(window.connections.at(-1)!.localDescription!.sdp)![1]);

/**
 * The phones are checked one after the other, and each check waits for its state. A page that
 * never made a connection passes the last one, as `every` is true for an empty list.
 */
async function expectSilence(...pages: Page[]): Promise<void> {
  for (const page of pages) {
    await expect(page.getByRole('button', { name: '挂断' })).toHaveCount(0);
    await expect.poll(() => devicesOn(page)).toEqual([]);
    await expect.poll(() => tonesOn(page)).toBe(0);
    await expect
      .poll(() =>
        page.evaluate(() => window.connections.every(({ connectionState }) => connectionState === 'closed')),
      )
      .toBe(true);
  }
}

const lastLine = (page: Page) => page.getByTestId('messages').locator('[data-message]').last();

// Triples the time limit of the tests in this file.
test.slow();

test.beforeEach(async ({ page, secondPhone, service }) => {
  await Promise.all([page, secondPhone].map(watch));
  // Signing in loads the app, so the wrappers have to be in place by now.
  await Promise.all([signIn(page, service, 'demo1'), signIn(secondPhone, service, 'demo2')]);
  await page.getByTestId('home').getByText('陈屿').first().click();
  await page.getByTestId('messages').waitFor();
  // A browser lets no tone out before the first touch.
  await secondPhone.getByTestId('home').getByRole('button', { name: '我', exact: true }).click();
});

async function call(page: Page, kind: '语音通话' | '视频通话'): Promise<void> {
  await page.getByRole('button', { name: '音视频通话' }).click();
  await page.getByRole('dialog').getByRole('button', { name: kind }).click();
}

test('a video call flows both ways, survives changes of network, and leaves nothing on', async ({
  page,
  secondPhone,
  service,
}) => {
  let losesRestart = false;
  // Catches only sockets opened from now on. Frames from the page have to be passed on by hand;
  // those from the service go through by themselves, as nobody listens for them on `link`.
  await page.routeWebSocket(/\/ws\?/, (socket) => {
    const link = socket.connectToServer();
    socket.onMessage((frame) => {
      // Swallows one frame and takes the flag back, so a second attempt gets through. The flag
      // also tells the test later that the loss did happen.
      if (losesRestart && frame.includes('"ice_restart":true')) losesRestart = false;
      else link.send(frame);
    });
  });
  // The link that stands was made before.
  await service.control('drop', { uid: 1 });
  await call(page, '视频通话');
  await expect(secondPhone.getByText('邀请你视频通话')).toBeVisible();
  await expect.poll(() => tonesOn(secondPhone)).toBe(1);
  await expect.poll(() => devicesOn(page)).toEqual(['audio', 'video']);
  // Whatever the other side sends, a ringing phone doesn't listen in.
  const { data: log } = await (await fetch(`${service.url}/__control/log`)).json();
  // The offer has to name the call that is ringing, or it could be ignored for that reason alone.
  const { call_id } = log.find(({ name }: { name: string }) => name === 'call.invite').input;
  const offer = { call_id, signal_type: 'offer', sdp: { type: 'offer', sdp: 'v=0' } };
  await service.control('push', { uid: 2, packet: { type: 'call.signal', data: offer } });
  // What is sent later arrives later.
  await service.say('demo6', 2, '在忙吗');
  await expect(secondPhone.getByTestId('home')).toContainText('在忙吗');
  // The list keeps ended tracks too, so zero means that none was ever handed out. The message seen
  // before shows that the offer had its chance to arrive.
  expect(await secondPhone.evaluate(() => window.devices.length)).toBe(0);

  await secondPhone.getByRole('button', { name: '接听' }).click();
  await Promise.all([page, secondPhone].map(expectTalk));
  await Promise.all([page, secondPhone].map((phone) => expectFlow(phone, true)));
  await expect.poll(() => tonesOn(page)).toBe(0);

  // Taken before the change, as each phone is compared with its own earlier name. Both names
  // change only if the restart reached the other side in the end.
  const before = await Promise.all([page, secondPhone].map(pathName));
  // The first word of it is lost on the way.
  losesRestart = true;
  await page.evaluate(() => window.switchNetwork('cellular'));
  await expect.poll(() => pathName(page)).not.toBe(before[0]);
  await expect.poll(() => pathName(secondPhone)).not.toBe(before[1]);
  expect(losesRestart).toBe(false);
  // Both devices at once, while the link to the service breaks.
  await service.control('drop', { uid: 1 });
  await Promise.all([page, secondPhone].map((phone) => phone.evaluate(() => window.switchNetwork('other'))));
  // A second change, while the first may still be under way.
  await secondPhone.evaluate(() => window.switchNetwork('wifi'));
  await Promise.all([page, secondPhone].map((phone) => expect(phone.getByText('正在重连…')).toHaveCount(0)));
  // That the words about reconnecting are gone says nothing about the media, so the flow is
  // measured again.
  await Promise.all([page, secondPhone].map((phone) => expectFlow(phone, true)));

  await secondPhone.getByRole('button', { name: '挂断' }).click();
  await expect(lastLine(page)).toContainText('通话时长');
  await expectSilence(page, secondPhone);
});

test('calls that are declined, taken back or cut off by a sign-out end on both sides', async ({
  page,
  secondPhone,
  service,
}) => {
  await call(page, '语音通话');
  await expect.poll(() => tonesOn(page)).toBe(1);
  await secondPhone.getByRole('button', { name: '拒绝' }).click();
  await expect(lastLine(page)).toContainText('对方已拒绝');
  await expectSilence(page, secondPhone);

  await page.getByRole('button', { name: '音视频通话' }).click();
  await page.getByRole('dialog').getByRole('button', { name: '语音通话' }).click();
  await expect(secondPhone.getByRole('button', { name: '接听' })).toBeVisible();
  // The phone's back button takes the call back just as hanging up would.
  await page.goBack();
  await expect(lastLine(page)).toContainText('已取消');
  await expect(secondPhone.getByRole('button', { name: '接听' })).toHaveCount(0);
  await expectSilence(page, secondPhone);
  // Only the call's page has closed.
  await expect(page.getByTestId('messages')).toBeVisible();

  // A tap on the line that a call left in the chat calls again.
  await lastLine(page).getByText('已取消').click();
  await expect(secondPhone.getByRole('button', { name: '接听' })).toBeVisible();
  await page.reload();
  // Without a last word of the page it rings on for most of a minute.
  await expect(secondPhone.getByRole('button', { name: '接听' })).toHaveCount(0);
  // The reload has led back to the home, so the chat has to be opened anew.
  await page.getByTestId('home').getByText('陈屿').first().click();

  await lastLine(page).getByText('已取消').click();
  await secondPhone.getByRole('button', { name: '接听' }).click();
  await Promise.all([page, secondPhone].map(expectTalk));
  await expectFlow(page, false);
  // Signing in on another phone ends the session here, and the call with it.
  await service.logIn('demo1');
  await expect(page.getByRole('button', { name: '已有账号登录' })).toBeVisible();
  await expectSilence(page, secondPhone);
});

test('a clip from the camera falls silent while the phone rings, and then goes on', async ({
  page,
  secondPhone,
}) => {
  // `beforeEach` left this phone on the last tab; the chats are on another.
  await secondPhone.getByRole('navigation').getByRole('button', { name: /澜朵/ }).click();
  await secondPhone.getByTestId('home').getByText('林小满').first().click();
  await page.getByRole('button', { name: '更多' }).click();
  await page.getByRole('button', { name: '拍摄' }).click();
  const clip = page.getByTestId('camera').locator('video');
  await clip.waitFor();
  // The element is looked up at each call, so this also holds when the recorded clip has taken the
  // place of the camera's live picture.
  const isPaused = () => clip.evaluate((video: HTMLVideoElement) => video.paused);
  // Two buttons bear this name by now, and the last one takes the picture. The press lasts 1.5 s
  // beyond the moment recording shows, so that there is a clip to play.
  await new Finger(page).hold(page.getByRole('button', { name: '拍摄' }).last(), async () => {
    await page.getByText('松开结束').waitFor();
    await page.evaluate(() => new Promise((resolve) => setTimeout(resolve, 1500)));
  });
  // The clip has to be seen playing first, or the pause further down would prove nothing.
  await expect.poll(isPaused).toBe(false);
  await call(secondPhone, '语音通话');
  await expect(page.getByRole('button', { name: '拒绝' })).toBeVisible();
  await expect.poll(isPaused).toBe(true);
  await secondPhone.getByRole('button', { name: '挂断' }).click();
  await expect.poll(isPaused).toBe(false);
});
