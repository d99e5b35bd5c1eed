/*
 * Sends nine large photos from the album in a chat and times how soon their rows appear and how
 * long the page is held up until the service has them all. Afterwards it times the opening of one
 * in the viewer. The files are drawn in a second page that is closed before the measuring, and the
 * arrival is checked through the receiver's account.
 */
import type { Page } from '@playwright/test';
import { signIn, test } from '../e2e/app';
import { blockedDuring, check, medianOf, paintedAfterTap, throttle } from './measure';

const count = 9;

/** Photos of 12 megapixels with as much detail as real ones, so that they take as long. */
async function photos(page: Page): Promise<{ name: string; mimeType: string; buffer: Buffer }[]> {
  // Only plain values come back from the page, not a Blob, so each picture travels as base64 and
  // becomes a Buffer here.
  const contents = await page.evaluate(async (wanted) => {
    const canvas = new OffscreenCanvas(4000, 3000);
    const context = canvas.getContext('2d')!;
    const pictures: string[] = [];
    for (let number = 0; number < wanted; number++) {
      // The spots add up to 96 million pixels, eight times the area of the canvas. So hardly
      // anything of the picture before shows through, although the canvas is used again without
      // clearing.
      for (let spot = 0; spot < 40_000; spot++) {
        context.fillStyle = `hsl(${Math.random() * 360} 60% ${20 + Math.random() * 60}%)`;
        context.fillRect(Math.random() * 4000, Math.random() * 3000, 60, 40);
      }
      const blob = await canvas.convertToBlob({ type: 'image/jpeg', quality: 0.9 });
      const reader = new FileReader();
      reader.readAsDataURL(blob);
      // The listener is added in the same turn in which the reading starts, so the event can't
      // come before it.
      await new Promise((resolve) => reader.addEventListener('load', resolve));
      // What stands before the comma names the type; the base64 comes after it.
      pictures.push((reader.result as string).split(',')[1]!);
    }
    return pictures;
  }, count);
  return contents.map((content, number) => ({
    name: `photo-${number}.jpg`,
    mimeType: 'image/jpeg',
    buffer: Buffer.from(content, 'base64'),
  }));
}

test('nine photos', async ({ page, secondPhone, service }) => {
  // Made on another page, so that this one doesn't have to clean up after it.
  const files = await photos(secondPhone);
  await secondPhone.close();
  await signIn(page, service);
  console.log(`${Math.round(files[0]!.buffer.length / 1024)} kB each`);
  await page.getByTestId('home').getByText('陈屿').first().click();
  await page.getByTestId('messages').waitFor();
  await throttle(page);
  const more = page.getByRole('button', { name: '更多', exact: true });
  // The number is part of the label, so waiting for this button also waits until all nine are
  // chosen.
  const send = page.getByRole('button', { name: `发送(${count})` }).last();
  const thumbnails = page.getByTestId('album').locator('img');
  const token = await service.tokenOf('demo2');
  const latest = `/api/im/message/history?peer_uid=1&limit=${count}`;
  // Ids that earlier tries have counted. Without them a second try of check would take the nine
  // photos of the first for its own and stop measuring too early.
  let known = '';
  // Looks at the nine latest messages as demo2 sees them. With six new photos and three older
  // messages among them it says no and leaves known as it was, so the next call checks all nine
  // again.
  const areThere = async () => {
    const { list } = (await service.call(token, latest)) as { list: { client_msg_id: string }[] };
    const ids = list.map(({ client_msg_id }) => client_msg_id);
    if (!ids.every((id) => id.startsWith('c_img') && !known.includes(id))) return false;
    known += ids.join(' ');
    return true;
  };

  const limits = {
    'all nine rows in the chat after the tap': 500,
    'the longest hold-up while they are prepared and uploaded': 100,
  };
  await check(limits, async () => {
    // The waiting has to start before the click that opens the chooser, and is awaited only after
    // it.
    const chooser = page.waitForEvent('filechooser');
    await more.click();
    await page.getByRole('button', { name: '相册', exact: true }).click();
    await (await chooser).setFiles(files);
    await send.waitFor();
    // Nobody sends what they haven't seen.
    await thumbnails.nth(count - 1).waitFor();
    let shownMs = 0;
    const { longestMs } = await blockedDuring(page, async () => {
      shownMs = await send.evaluate(
        (button, wanted) =>
          new Promise<number>((resolve) => {
            const rows = () => document.querySelectorAll('[data-testid=messages] [data-message]').length;
            // Earlier messages and tries have left rows in the chat, so the count is relative:
            // with 20 before the tap, 29 are awaited. The clock starts ahead of the click to
            // include the work of its handlers.
            const [tappedAt, before] = [performance.now(), rows()];
            const look = () =>
              rows() >= before + wanted ? resolve(performance.now() - tappedAt) : requestAnimationFrame(look);
            (button as HTMLElement).click();
            look();
          }),
        count,
      );
      // Asked of the service: looking for something on the page takes the page's time.
      while (!(await areThere())) await new Promise((resolve) => setTimeout(resolve, 200));
    });
    return [shownMs, longestMs];
  });

  const photo = page.getByTestId('messages').getByAltText('图片').last();
  // Leaves the viewer by its own button where usualOpening would go back. The pause lets it close,
  // so that the next tap meets the photo again.
  const opening = async () => {
    const ms = await paintedAfterTap(photo, '[data-testid=image-viewer] img[data-picture]');
    await page.waitForTimeout(1000);
    await page.getByTestId('image-viewer').getByRole('button', { name: '关闭' }).click();
    await page.waitForTimeout(700);
    return ms;
  };
  await check({ 'the viewer with its picture after the tap': 150 }, () => medianOf(5, opening));
});
