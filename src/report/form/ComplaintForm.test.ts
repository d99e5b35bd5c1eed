/*
 * Drives `ComplaintForm` through fake dependencies and checks its toasts, its uploads, the
 * messages it offers and what it submits. `createForm` builds and enters a form and hands back the
 * fakes. Uploads stay pending until a test settles them, which lets the tests look at the form
 * while pictures are on their way.
 */
import { expect, it, vi } from 'vitest';
import type { JsonMap } from '@/base';
import { settle } from '@/base/testing';
import { localFile } from '@/platform';
import { ChatMessage } from '@/service';
import { ComplaintForm, type Target } from './ComplaintForm';

const picture = localFile(new Blob(['x']), 'a.jpg');
const message = (fields: Partial<ChatMessage>) => new ChatMessage({ msgId: '1', ...fields });

function createForm(target: Partial<Target> = {}) {
  const uploads: { resolve: (reply: JsonMap) => void; reject: (error: Error) => void }[] = [];
  const toasts: string[] = [];
  const submitReport = vi.fn(async (_report: object) => {});
  // The system message is there to be left out: the tests below expect only message 9 to be
  // offered.
  const messageHistory = vi.fn(async () => [message({ msgId: '9' }), message({ msgType: 'system' })]);
  // Picks everything it is offered.
  const pickMessages = vi.fn(async (offered: readonly ChatMessage[]) => offered.map(({ msgId }) => msgId));
  const close = vi.fn();
  const form = new ComplaintForm(
    { targetKind: 'user', targetId: '2', title: '陈屿', messages: [], ...target },
    {
      api: { submitReport, messageHistory },
      upload: () => new Promise((resolve, reject) => uploads.push({ resolve, reject })),
      toast: (text) => toasts.push(text),
      // The returned check holds until the picker is opened after the watch began. It stands in
      // for noticing that another page has come on top.
      watchTop: () => {
        const { length } = pickMessages.mock.calls;
        return () => length === pickMessages.mock.calls.length;
      },
      pickMessages,
      close,
    },
  );
  form.enter();
  return { form, uploads, toasts, submitReport, messageHistory, pickMessages, close };
}

// The description counts without its surrounding spaces. Four characters are enough alone; the
// three of ' 骗子啊 ' pass only with picked messages, and a blank description fails even with them.
it.each([
  ['', '被骗了钱', false, '请选择违规条目'],
  ['其他', '   ', true, '请填写描述'],
  ['其他', ' 骗子啊 ', false, '请完善投诉信息'],
  ['其他', ' 骗子啊 ', true, '投诉已提交'],
  ['其他', '被骗了钱', false, '投诉已提交'],
])(
  'answers category "%s", words "%s" and messages %s with "%s"',
  async (category, description, picks, toast) => {
    const { form, toasts, submitReport } = createForm();
    form.edit({ category, description });
    if (picks) await form.pickMessages();
    await form.submit();
    expect(toasts).toEqual([toast]);
    expect(submitReport).toHaveBeenCalledTimes(toast === '投诉已提交' ? 1 : 0);
  },
);

it('waits for its pictures, and takes nine at most', async () => {
  const { form, uploads, submitReport, close } = createForm();
  form.edit({ category: '其他', description: '被骗了钱' });
  // Eleven are added while none has finished, so pending uploads must count towards the limit of
  // nine.
  for (let count = 0; count < 11; count++) void form.addPicture(picture);
  expect(uploads).toHaveLength(9);
  expect(form.canSubmit).toBe(false);
  for (const [at, { resolve }] of uploads.entries()) resolve({ url: `uploads/${at}.jpg` });
  await settle();
  // Finished pictures count as well: a tenth starts no upload.
  void form.addPicture(picture);
  expect(uploads).toHaveLength(9);
  await form.submit();
  expect(submitReport.mock.calls[0]![0]).toMatchObject({ targetId: '2', images: { length: 9 }, msgIds: [] });
  expect(close).toHaveBeenCalled();
});

it('offers messages once, however often it was asked to while they were on their way', async () => {
  const { form, pickMessages } = createForm();
  // Both calls begin before the history has arrived; the one that comes second must notice that
  // the picker was already opened.
  await Promise.all([form.pickMessages(), form.pickMessages()]);
  expect(pickMessages).toHaveBeenCalledTimes(1);
});

it('goes on without a picture that failed, and keeps everything when it can’t be sent', async () => {
  const { form, uploads, toasts, submitReport, close } = createForm();
  form.edit({ category: '其他', description: '被骗了钱' });
  void form.addPicture(picture);
  // A reply without a `url` counts as a failed upload, though the promise itself resolves.
  uploads[0]!.resolve({});
  await settle();
  expect(form.state).toMatchObject({ pictures: [], uploading: 0 });
  // Fails one submission only. The form must stay open with its contents, ready to be sent again.
  submitReport.mockRejectedValueOnce(new Error('网络异常'));
  await form.submit();
  expect(toasts).toEqual(['上传失败', '网络异常']);
  expect(close).not.toHaveBeenCalled();
  expect(form.canSubmit).toBe(true);
});

// Each row gives the target, the expected number of history requests and the offered IDs. Messages
// from the opener make a request needless, and the one still being sent is left out. A user ID of
// 0 leads to no request and no picker, just the toast.
it.each([
  [
    'what the opener has',
    { messages: [message({}), message({ msgId: 'c_1', status: 'sending' })] },
    0,
    ['1'],
  ],
  ['the newest of the chat', {}, 1, ['9']],
  ['the newest of the group', { targetKind: 'group', targetId: 'g' }, 1, ['9']],
  ['nothing of nobody', { targetId: '0' }, 0, undefined],
] as const)('offers %s', async (_, target, fetches, offered) => {
  const { form, toasts, messageHistory, pickMessages } = createForm(target);
  await form.pickMessages();
  expect(messageHistory).toHaveBeenCalledTimes(fetches);
  // Gives undefined when the picker was never opened, which the last row expects.
  expect(pickMessages.mock.calls[0]?.[0].map(({ msgId }) => msgId)).toEqual(offered);
  expect(toasts).toEqual(offered ? [] : ['暂无可选聊天记录，请填写描述后提交']);
});
