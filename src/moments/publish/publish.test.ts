/*
 * Drives the publish page through uploads, publishing and kept drafts, against a fake clock, a
 * device in memory and a fake service. Each test starts with a new clock, an empty device and no
 * stored moments. Pages that one test opens share these three, so a second `open` acts as a later
 * visit or a restarted app. Call counts stay separate, because `open` makes new mocks.
 * `clock.advance(0)` lets work run that is already due.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { type JsonMap, sleep } from '@/base';
import { FakeClock } from '@/base/testing';
import { localFile } from '@/platform';
import { MemoryFileStore, MemoryPreferences } from '@/platform/testing';
import { ApiException } from '@/service';
import { endSession } from '@/session/testing';
import { MomentDrafts } from './MomentDrafts';
import { MomentPublishPageState, mayPublish } from './MomentPublishPageState';

const startMs = Date.parse('2026-05-06T12:00:00Z');
let device: { preferences: MemoryPreferences; files: MemoryFileStore };
let clock: FakeClock;
/** What the service has stored. */
let moments: JsonMap[];
/**
 * The page gets this same error whether or not the service has stored the moment, so the error
 * alone can't tell it what happened.
 */
const lost = new ApiException(-1, '无法连接服务器', true);

beforeEach(() => {
  device = { preferences: new MemoryPreferences(), files: new MemoryFileStore() };
  clock = new FakeClock(startMs);
  moments = [];
});

const file = (name: string) => localFile(new Blob([name]), name);

/**
 * With neither text nor images given, a page can take up what the user `uid` left on the device.
 * Tests that need a failure or a delay replace a mock before it is called.
 */
function open(images: (string | Blob)[] = [], { text = '', uid = 1 } = {}) {
  const api = {
    uploadImageFile: vi.fn(
      async (
        { name }: { name: string },
        _onProgress?: (sent: number, total: number) => void,
      ): Promise<JsonMap> => ({
        path: `im/${name}`,
      }),
    ),
    publishMoment: vi.fn(async (content: string, images: string[]): Promise<JsonMap> => {
      moments.push({ content, images, created_at: new Date(clock.now()).toISOString() });
      return {};
    }),
    momentMine: vi.fn(async () => moments),
  };
  const [toast, sent, done] = [vi.fn(), vi.fn(), vi.fn()];
  const page = new MomentPublishPageState(
    { text, images },
    {
      clock,
      api,
      images: { prepare: async (source) => ({ file: source }) as never },
      drafts: new MomentDrafts(device.preferences, device.files, uid),
      toast,
      watchTop: () => () => true,
      sent,
      done,
    },
  );
  page.enter();
  const statuses = () => page.state.items.map(({ status }) => status).join(' ');
  return { page, api, toast, sent, done, statuses };
}

test('the first nine pictures are taken, and those of the device go up one after another', async () => {
  const images = ['https://a.cn/1.jpg', ' ', new Blob(['a']), new Blob(['b']), 'uploads/2.jpg'];
  // The blank entry is dropped before the cut: 4 pictures plus 9 more make 13, of which nine stay:
  // one done, two pending and six done. The repeated address counts each time.
  const { page, api, statuses } = open([...images, ...Array(9).fill('https://a.cn/3.jpg')]);
  expect(statuses()).toBe(`done pending pending${' done'.repeat(6)}`);
  await clock.advance(0);
  expect(api.uploadImageFile).toHaveBeenCalledTimes(1);
  await clock.advance(299);
  expect(api.uploadImageFile).toHaveBeenCalledTimes(1);
  await clock.advance(1);
  expect(api.uploadImageFile).toHaveBeenCalledTimes(2);
  expect(mayPublish(page.state)).toBe(true);
});

test('a picture that was removed holds up none behind it', async () => {
  const { page, statuses } = open();
  page.add([file('a'), file('b'), file('c')]);
  await clock.advance(0);
  // `a` is up by now and `b` waits for its turn. The 600 ms are two pauses of 300, enough for `b`
  // and `c`.
  page.remove(page.state.items[0]!.id);
  await clock.advance(600);
  expect(statuses()).toBe('done done');
});

test('progress moves in visible steps', async () => {
  const { page, api } = open();
  let report = (_sent: number, _total: number) => {};
  api.uploadImageFile.mockImplementation((_file, onProgress) => {
    // Kept so that the test can report by hand. The promise never settles, so the end of the
    // upload can't change the progress in between.
    report = onProgress!;
    return new Promise(() => {});
  });
  page.add([file('a')]);
  await clock.advance(0);
  const shown = [
    [0, 1000],
    [5, 1000],
    [0, 0],
    [1000, 1000],
  ].map(([sent, total]) => {
    report(sent!, total!);
    return page.state.items[0]!.progress;
  });
  // The numbers fit a bar that begins at 0.08 and spreads what was sent over the other 0.92. 5 of
  // 1000 would be 0.0846, too small a step to show; a total of 0 counts as half, 0.08 + 0.46 =
  // 0.54.
  expect(shown).toEqual([0.08, 0.08, 0.54, 1]);
});

test('a failed picture stands in the way until it is tried again', async () => {
  const { page, api, toast, done, statuses } = open();
  // An answer without a path is a failure too, though the request itself succeeded. It holds for
  // one call, so the retry below gets a path.
  api.uploadImageFile.mockResolvedValueOnce({});
  page.add([file('a')]);
  await clock.advance(0);
  expect([statuses(), toast.mock.lastCall]).toEqual(['failed', ['图片上传失败']]);
  await page.submit();
  expect(toast).toHaveBeenLastCalledWith('有图片上传失败，请重试或删除');
  await page.uploadAt(page.state.items[0]!.id);
  await page.submit();
  expect(done).toHaveBeenCalled();
  expect(moments).toMatchObject([{ content: '', images: [expect.stringMatching(/im\/a$/)] }]);
});

test('what was interrupted goes on where it was, and is gone once it is published', async () => {
  const before = open();
  before.page.setText('周末');
  before.page.add([file('a'), file('b')]);
  await clock.advance(0);
  before.page.leave();

  const { page, api, done, statuses } = open();
  expect([page.state.text, statuses()]).toEqual(['周末', 'done pending']);
  await clock.advance(300);
  // The new page has its own mock, so the one call is for `b`: `a` isn't uploaded again.
  expect(api.uploadImageFile).toHaveBeenCalledTimes(1);
  await page.submit();
  expect(done).toHaveBeenCalled();
  expect(moments).toMatchObject([
    { content: '周末', images: [/a$/, /b$/].map((end) => expect.stringMatching(end)) },
  ]);
  expect([device.preferences.keys(), await device.files.keys()]).toEqual([[], []]);
});

test('what the user gives up, and what another user writes, is not there again', async () => {
  open([], { text: '别人的', uid: 2 });
  const { page } = open();
  page.setText('算了');
  page.giveUp();
  expect(open().page.state.text).toBe('');
});

// The number is how many more requests the second submit makes. It is 0 where the first try stored
// the moment before it failed, since the page can find it through `momentMine`, and 1 where
// nothing was stored.
test.each<[string, (content: string, images: string[]) => Promise<JsonMap>, number]>([
  [
    'the answer was lost',
    async (content, images) => {
      moments.push({ content, images, created_at: new Date(startMs).toISOString() });
      throw lost;
    },
    0,
  ],
  [
    'the service failed after it had stored it',
    async (content, images) => {
      moments.push({ content, images, created_at: new Date(startMs).toISOString() });
      throw new ApiException(500, '服务器开小差了');
    },
    0,
  ],
  [
    'a proxy replaced the answer',
    async (content, images) => {
      moments.push({ content, images, created_at: new Date(startMs).toISOString() });
      throw new ApiException(-1, '服务器返回异常状态 403', false, 403);
    },
    0,
  ],
  [
    'it never arrived',
    async () => {
      throw lost;
    },
    1,
  ],
  [
    'it was refused',
    async () => {
      throw new ApiException(400, '不行');
    },
    1,
  ],
])('a second try when %s: the moment is there once', async (_, first, repeats) => {
  // A number copied from the contacts brings signs along that nobody sees.
  const { page, api, toast, done } = open(['uploads/1.jpg'], { text: '找我\u202d138\u202c' });
  api.publishMoment.mockImplementationOnce(first);
  await page.submit();
  expect(toast).toHaveBeenCalled();
  expect(done).not.toHaveBeenCalled();
  await page.submit();
  expect(done).toHaveBeenCalled();
  expect(api.publishMoment).toHaveBeenCalledTimes(1 + repeats);
  expect(moments).toHaveLength(1);
});

// A lost answer counts like a success here: the moment may be there, so the feed has to look.
// After a refusal there is nothing to find.
test.each<[string, number, () => Promise<JsonMap>]>([
  ['is published', 1, async () => ({})],
  ['may be published', 1, () => Promise.reject(lost)],
  ['is refused', 0, () => Promise.reject(new ApiException(400, '不行'))],
])('a moment that %s after its page was left: the feed looks for it %d times', async (_, looks, answer) => {
  const { page, api, toast, sent, done } = open([], { text: '你好' });
  api.publishMoment.mockImplementationOnce(() => sleep(clock, 2000).then(answer));
  const submitted = page.submit();
  await clock.advance(0);
  page.leave();
  await clock.advance(2000);
  await submitted;
  // Nobody is on the page any more, so neither `done` nor a toast may come, whatever the answer
  // was.
  expect([sent, done, toast].map(({ mock }) => mock.calls.length)).toEqual([looks, 0, 0]);
});

/** A first page that goes while its moment is being published, and the next one a second later. */
async function openBeforeAnswer(answer: () => Promise<JsonMap>) {
  const first = open(['uploads/1.jpg'], { text: '你好' });
  first.api.publishMoment.mockImplementationOnce(() => sleep(clock, 5000).then(answer));
  void first.page.submit();
  await clock.advance(0);
  first.page.leave();
  // The answer is due at 5000 ms, so the next page opens with 4000 ms to go.
  await clock.advance(1000);
  return open();
}

test.each<[string, () => Promise<JsonMap>, string]>([
  ['nor once it is published', async () => ({}), ''],
  ['but once it is refused', () => Promise.reject(new ApiException(400, '不行')), '你好'],
  ['but once it is lost', () => Promise.reject(lost), '你好'],
])('a moment on its way is not offered, %s', async (_, answer, offered) => {
  const { page, api, statuses } = await openBeforeAnswer(answer);
  await clock.advance(3000);
  expect(page.state.text).toBe('');
  await clock.advance(1000);
  // No pictures give an empty status string, so `offered && 'done'` expects '' when nothing is
  // offered, and otherwise the one picture as done.
  expect([page.state.text, statuses()]).toEqual([offered, offered && 'done']);
  if (!offered) return expect(device.preferences.keys()).toEqual([]);
  await page.submit();
  expect(api.publishMoment).toHaveBeenCalledTimes(1);
});

test('what is written while a moment is on its way stays, and the lost one comes after it', async () => {
  const { page } = await openBeforeAnswer(() => Promise.reject(lost));
  page.setText('新的');
  await clock.advance(5000);
  expect(page.state.text).toBe('新的');
  await page.submit();
  const next = open();
  await clock.advance(0);
  expect(next.page.state.text).toBe('你好');
  expect(moments).toMatchObject([{ content: '新的' }]);
});

// The number is the time waited after the app is opened again. At 1000 ms the moment may still be
// on its way and is held back; after 30 seconds without a sign of it, its text is offered.
test.each([
  ['that has arrived', true, 0, ''],
  ['that may still arrive', false, 1000, ''],
  ['that never arrived', false, 30_000, '你好'],
])('a moment %s when the app was closed', async (_, hasArrived, afterMs, offered) => {
  const attempt = { content: '你好', images: [], startedAt: startMs };
  new MomentDrafts(device.preferences, device.files, 1).keep({
    id: '1',
    text: '你好',
    pictures: [],
    attempt,
  });
  if (hasArrived) moments.push({ ...attempt, created_at: new Date(startMs).toISOString() });
  const { page } = open();
  await clock.advance(afterMs);
  expect(page.state.text).toBe(offered);
  // A draft that is held back stays on the device though the page shows nothing; only the one that
  // has arrived is removed.
  expect(device.preferences.keys()).toHaveLength(hasArrived ? 0 : 1);
});

test('words that were added after a lost answer are kept when the first ones have arrived', async () => {
  const before = open([], { text: '你好' });
  before.api.publishMoment.mockImplementationOnce(async (content, images) => {
    moments.push({ content, images, created_at: new Date(startMs).toISOString() });
    throw lost;
  });
  await before.page.submit();
  before.page.setText('你好，大家');
  before.page.leave();
  const { page, toast } = open();
  await clock.advance(0);
  expect(page.state.text).toBe('你好，大家');
  await page.submit();
  // This submit sends nothing. It only warns, since the first words are stored and the changed
  // ones would make a second moment; the next submit counts as the user's consent.
  expect(toast).toHaveBeenCalledWith('修改前的内容已经发表，请确认是否再发一条');
  await page.submit();
  expect(moments).toHaveLength(2);
});

test('nothing goes out in the name of the next account', async () => {
  const { page, api, done } = open();
  page.setText('你好');
  page.add([file('a'), file('b')]);
  await clock.advance(0);
  endSession('switch');
  await clock.advance(300);
  expect(api.uploadImageFile).toHaveBeenCalledTimes(1);
  // `b` was still waiting. With it gone, no unfinished picture can be the reason why `submit`
  // publishes nothing.
  page.remove(page.state.items[1]!.id);
  await page.submit();
  expect([api.publishMoment.mock.calls, done.mock.calls]).toEqual([[], []]);
});
