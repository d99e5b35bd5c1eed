import type { Page } from '@playwright/test';
import { findChromium } from '../scripts/browser.mjs';
import { expect, signIn, test } from './app';
import { Finger } from './Finger';

declare global {
  interface Window {
    microphones: MediaStreamTrack[];
  }
}

test.use({
  launchOptions: {
    executablePath: findChromium(),
    args: ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'],
  },
});

/** Those behind the last message of the sample data. */
const notes = (page: Page) =>
  page
    .locator('[data-message]', { hasText: '七点半，我先去排号' })
    .locator('xpath=following-sibling::*')
    .getByLabel(/^播放语音/);

async function openChat(page: Page, title: string): Promise<void> {
  await page.getByTestId('home').getByText(title).first().click();
  await page.getByTestId('messages').waitFor();
}

test('a note is heard by the other side, and neither one that is slid away nor a slow tap is sent', async ({
  page,
  secondPhone,
  service,
}) => {
  await page.addInitScript(() => {
    window.microphones = [];
    const ask = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
    navigator.mediaDevices.getUserMedia = async (wishes) => {
      const stream = await ask(wishes);
      window.microphones.push(...stream.getTracks());
      return stream;
    };
  });
  const microphonesOn = () =>
    page.evaluate(() => window.microphones.filter(({ readyState }) => readyState === 'live').length);
  await Promise.all([signIn(page, service, 'demo1'), signIn(secondPhone, service, 'demo2')]);
  await openChat(page, '陈屿');
  await openChat(secondPhone, '林小满');
  await page.getByRole('button', { name: '语音', exact: true }).click();
  const bar = page.getByText('按住 说话');
  const middle = await Finger.over(bar);

  const finger = new Finger(page);
  await finger.hold(bar, async () => {
    await expect(page.getByText('正在聆听你的声音')).toBeVisible();
    await expect.poll(microphonesOn).toBe(1);
    await finger.slide(middle, [middle[0], middle[1] - 100]);
    await expect(page.getByText('松开手指，取消发送')).toBeVisible();
  });
  await expect(bar).toBeVisible();
  await expect.poll(microphonesOn).toBe(0);

  // Its touches say how long it has rested, however busy the machine is.
  await finger.down(middle);
  await expect(page.getByText('正在聆听你的声音')).toBeVisible();
  await finger.lift(450);
  await expect(bar).toBeVisible();
  await expect.poll(microphonesOn).toBe(0);

  await finger.hold(bar, () => page.getByText(/^([3-9]|\d\d)″$/).waitFor());
  await expect(notes(secondPhone)).toHaveCount(1);
  await expect.poll(microphonesOn).toBe(0);

  const note = notes(secondPhone).last();
  const seconds = Number(/\d+/.exec((await note.getAttribute('aria-label'))!));
  // It plays for a few seconds only, so all wait for it beforehand.
  const [request] = await Promise.all([
    secondPhone.waitForRequest(/uploads\/im\/\w+\.m4a/),
    secondPhone.getByLabel(/^暂停语音/).waitFor(),
    note.click(),
  ]);
  const length = await secondPhone.evaluate(async (url) => {
    const audio = new Audio(url);
    await new Promise((resolve, reject) => {
      audio.onloadedmetadata = resolve;
      audio.onerror = reject;
    });
    return audio.duration;
  }, request.url());
  expect(seconds).toBeGreaterThan(2);
  // The microphone may start and stop a little after the finger.
  expect(Math.abs(length - seconds)).toBeLessThan(2);
  await expect(notes(secondPhone)).toHaveCount(1);
});
