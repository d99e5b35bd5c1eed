/*
 * Checks the payment code from its text to its poster: what is written can be read back, the page
 * state takes or refuses amounts and saves one poster at a time, and the layout stays within its
 * area. The page cases run the real state over mocked parts, so they need no canvas, gallery or
 * service.
 */
import { describe, expect, it, test, vi } from 'vitest';
import type { JsonMap } from '@/base';
import { settle } from '@/base/testing';
import { buildPaymentQrPayload, parsePaymentQrPayload } from '@/codes';
import { posterLayout } from './posterLayout';
import { ReceiveCodeState } from './ReceiveCodeState';

// A blank name and an amount of 0 are left out of the text and read back as empty and 0. Names are
// trimmed and form-encoded, so a space becomes a plus sign.
test.each([
  [7, ' ', 0, 'corvane://pay?id=7', ''],
  [10086, '小明', 500, 'corvane://pay?id=10086&fen=500&name=%E5%B0%8F%E6%98%8E', '小明'],
  [7, ' a b~* ', 0, 'corvane://pay?id=7&name=a+b~%2A', 'a b~*'],
])('the code of %i, "%s" and %i fen can be read again', (uid, name, fen, text, readName) => {
  expect(buildPaymentQrPayload(uid, name, fen)).toBe(text);
  expect(parsePaymentQrPayload(text)).toEqual({ uid, fen, name: readName });
});

describe('the code page', () => {
  // Settling after enter lets the identity load, so a case sees the name hint at once.
  async function open(identity: JsonMap = {}) {
    const session = { id: 7, nickname: ' 小明 ', username: 'ming', avatar: '' };
    const parts = {
      session: vi.fn((): typeof session | null => session),
      identityInfo: async () => identity,
      gallery: { requestAccess: vi.fn(async () => true), save: vi.fn(async () => {}) },
      compose: vi.fn(async (..._texts: string[]) => new Blob(['png'])),
      now: () => 5,
      toast: vi.fn(),
    };
    const page = new ReceiveCodeState(parts);
    page.enter();
    await settle();
    return { page, ...parts };
  }

  // One yuan is set first, so a refused text shows as the 100 fen that were kept. 0.004 is cut to
  // 0 fen and counts as no amount, without a message.
  it.each([
    ['12.5', 1250, undefined],
    ['1000000', 100_000_000, undefined],
    ['1000000.01', 100, '金额过大'],
    ['1.2.3', 100, '请输入正确金额'],
    ['.', 100, '请输入正确金额'],
    ['0.004', 0, undefined],
    ['', 0, undefined],
  ])('takes the amount "%s" for %i fen', async (text, fen, message) => {
    const { page, toast } = await open();
    page.setAmount('1');
    page.setAmount(text);
    expect(page.state.fen).toBe(fen);
    expect(parsePaymentQrPayload(page.codeText)).toEqual({ uid: 7, fen, name: '小明' });
    expect(toast.mock.calls).toEqual(message ? [[message]] : []);
  });

  it('tells of a verified name its last character, whole', async () => {
    // The last character takes two UTF-16 units, so taking the last unit alone would show half of
    // it.
    expect((await open({ name: ' 王小𠮷 ' })).page.displayName).toBe('小明(***𠮷)');
  });

  it('saves one poster at a time, and says why it could not', async () => {
    const { page, gallery, compose, toast, session } = await open();
    // The second call finds the first one saving and returns silently, so the two calls yield one
    // picture and one message.
    await Promise.all([page.save(), page.save()]);
    expect(gallery.save).toHaveBeenCalledTimes(1);
    compose.mockRejectedValueOnce(new Error('生成海报失败'));
    await page.save();
    gallery.requestAccess.mockResolvedValueOnce(false);
    await page.save();
    // Unlike the single failures above, this holds for every later read of the session, so it
    // comes last.
    session.mockReturnValue(null);
    await page.save();
    expect(toast.mock.calls.flat()).toEqual([
      '已保存到相册',
      '保存失败：生成海报失败',
      '需要相册权限才能保存',
      '请先登录后再保存收款码',
    ]);
  });
});

test('the poster keeps the code and the amount within the blank area', () => {
  // At this size the blank area is 800 by 782 pixels. Making room for the amount brings the code's
  // side down from 641 to 539.
  const [width, height] = [1486, 2048];
  const plain = posterLayout(width, height, false);
  const priced = posterLayout(width, height, true);
  expect(priced.code.side).toBeLessThan(plain.code.side);
  const codeBottom = priced.code.top + priced.code.side;
  const top = priced.amount.topFor(60);
  expect(top).toBeGreaterThanOrEqual(codeBottom + 4);
  expect(top + 60).toBeLessThanOrEqual((height * 27) / 32 - 8);
});
