/*
 * Checks what a moment becomes when it is shared: the card for chats, the text and file name for
 * other apps, and the title where words are missing. `toMatchObject` compares only the fields that
 * a case names, so the tables leave out the rest.
 */
import { expect, test, vi } from 'vitest';
import { AppConfig } from '@/service';
import { shareSlots, VemoToast } from '@/ui';
import { titleOf } from './MomentShareBubble';
import { MomentShareHelper } from './MomentShareHelper';

const url = (at: number) => `https://a.cn/${at}.jpg`;
const urls = (count: number) => Array.from({ length: count }, (_, at) => url(at));

// In the first case 14 entries lose the blank and the repeated one; 12 are left, of which nine
// count. The emoji takes two UTF-16 units, the 200th and 201st, so a cut at 200 would halve it and
// the text ends after 199.
test.each([
  ['pictures, each once', { images: [' ', url(0), ...urls(12)] }, { thumb: url(0), image_count: 9 }],
  ['no pictures but a cover', { cover: url(5) }, { thumb: url(5), image_count: 0 }],
  ['a long text', { content: '长'.repeat(201) }, { content: `${'长'.repeat(200)}…` }],
  ['an emoji at the cut', { content: `${'长'.repeat(199)}😀。` }, { content: `${'长'.repeat(199)}…` }],
  ['an author who is no map', { user: 'x', user_id: '7' }, { user_id: 7, nickname: '7' }],
  [
    'an author without a valid id',
    { user: { id: 0, username: 'a' }, user_id: 7 },
    { user_id: 7, nickname: 'a' },
  ],
  ['an empty nickname', { user: { id: 3, nickname: '', username: 'a' } }, { user_id: 3, nickname: '' }],
])('the card of a moment with %s', (_, moment, card) => {
  expect(MomentShareHelper.buildCardContent(moment)).toMatchObject(card);
});

test('what other apps get', () => {
  const user = { id: 3, nickname: '陈屿' };
  // The dots, the slash and the space must not reach the file name: '../7 ' becomes
  // 'moment_7.jpg'.
  const moment = { moment_id: '../7 ', user, content: '日出', location: '青岛', images: urls(3) };
  expect(MomentShareHelper.shareContentFor(moment)).toMatchObject({
    text: `【澜朵圈 · 陈屿】\n日出\n📍 青岛\n\n来自 澜朵 · ${AppConfig.apiBase}`,
    imageUrls: urls(3),
    fileName: 'moment_7.jpg',
  });
});

test('a moment goes to chats as a card, one without an id nowhere', async () => {
  // Replaces the choice of chats, so the test can read the card that was handed over.
  const forward = vi.spyOn(shareSlots, 'forward').mockResolvedValue(true);
  await MomentShareHelper.shareToAppFriends({ content: '日出' });
  expect(VemoToast.state.shown?.content).toBe('动态无效，无法分享');
  expect(forward).not.toHaveBeenCalled();
  await MomentShareHelper.shareToAppFriends({ moment_id: '7' });
  const { card } = forward.mock.lastCall![0];
  expect(card).toMatchObject({ msgType: 'moment_share', content: { moment_id: '7' } });
  expect([1, 3].map(card!.doneText)).toEqual(['已分享给好友', '已分享到 3 个聊天']);
});

test('the title of a moment without words', () => {
  expect([titleOf('', 0), titleOf('a', 1), titleOf('a', 4)]).toEqual([
    '分享了一条澜朵圈',
    '[图片]',
    '[图片] 共4张',
  ]);
});
