/*
 * Runs `ShareActions` on a fake device that agrees to everything until a test says otherwise.
 * Outcomes are read from the mocked calls, from the toast on show and from whether `close` was
 * called.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { nav } from '@/nav';
import { localFile } from '@/platform';
import { ChatMessage } from '@/service';
import { VemoToast } from '../VemoToast';
import { ShareActions } from './ShareActions';
import { shareSlots } from './shareSlots';
import type { VemoShareContent } from './VemoShareContent';

const picture = localFile(new Blob(['png'], { type: 'image/png' }), 'a.png');

function open(content: VemoShareContent) {
  const close = vi.fn();
  const device = {
    share: { canShare: () => true, isAllowedNow: true, share: vi.fn(async () => {}) },
    gallery: { requestAccess: vi.fn(async () => true), save: vi.fn(async () => {}) },
  };
  // The spread hands back the very `share` and `gallery` objects that the actions hold, so a test
  // can still change their answers afterwards.
  return { actions: new ShareActions(content, close, device), close, ...device };
}

const toast = () => VemoToast.state.shown?.content;

// The toast is shared state: without this, one test could read the words left by another.
beforeEach(() => VemoToast.hide());

test('a moment takes the words and the first nine pictures', async () => {
  const openPage = vi.spyOn(nav, 'open').mockResolvedValue(undefined);
  const imageUrls = Array.from({ length: 12 }, (_, index) => `https://cdn.test/${index}.png`);
  // Header, blank line, link and place are all dropped, which leaves only the second line.
  const text = '【澜朵圈】林小满\n海边的傍晚\n\nhttps://cdn.test/1\n📍青岛';
  await open({ imageUrls, imageUrl: imageUrls[0], text }).actions.toMoments();
  expect(openPage).toHaveBeenCalledWith('moment-publish', {
    text: '海边的傍晚',
    images: imageUrls.slice(0, 9),
  });
});

test('nothing to share keeps the sheet open', async () => {
  // Both lines count as header and place, so no words remain, and there is no picture either.
  const { actions, close } = open({ text: '【澜朵圈】林小满\n📍青岛' });
  await actions.toMoments();
  expect(toast()).toBe('没有可分享的内容');
  expect(close).not.toHaveBeenCalled();
  expect(actions.state.isBusy).toBe(false);
});

test('a message goes to the forward sheet, without the chat it came from', async () => {
  const forward = vi.spyOn(shareSlots, 'forwardMessage').mockResolvedValue();
  const message = new ChatMessage({ msgId: '7' });
  const { actions, close } = open({ message, conversationId: 'p_1_2' });
  await actions.toFriends();
  expect(close).toHaveBeenCalled();
  expect(forward).toHaveBeenCalledWith(message, { excludeConversationId: 'p_1_2' });
});

test('a second tap while the picture is being saved does nothing', async () => {
  const { actions, gallery } = open({ imageFile: picture });
  // The first call sets `isBusy` before it waits for anything, so the second returns at once.
  await Promise.all([actions.saveLocal(), actions.saveLocal()]);
  expect(gallery.save).toHaveBeenCalledOnce();
  expect(toast()).toBe('已保存到相册');
});

test('a refused album and a failed save are told', async () => {
  const { actions, gallery, close } = open({ imageFile: picture });
  // Refused just once: the next try gets past the permission and reaches the failing save.
  gallery.requestAccess.mockResolvedValueOnce(false);
  await actions.saveLocal();
  expect(toast()).toBe('需要相册权限');
  gallery.save.mockRejectedValueOnce(new Error('空间不足'));
  await actions.saveLocal();
  expect(toast()).toBe('保存失败：空间不足');
  expect(close).not.toHaveBeenCalled();
});

test('a document goes to other apps as it is; a tap too long ago asks for another', async () => {
  // The picture is there to show that `file` wins over it.
  const file = localFile(new Blob(['pdf']), '合同.pdf');
  const { actions, share, close } = open({ file, imageFile: picture });
  // The same actions serve both taps, so the first must leave the sheet open.
  share.isAllowedNow = false;
  await actions.toSystem();
  expect(close).not.toHaveBeenCalled();
  share.isAllowedNow = true;
  await actions.toSystem();
  expect(share.share).toHaveBeenCalledWith({ title: '更多', text: '', file });
  expect(close).toHaveBeenCalled();
});
