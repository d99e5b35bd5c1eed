/*
 * Checks the wording and lookup rules of message bubbles by calling plain functions, with nothing
 * painted. The bare import of `ownKinds` is there for its side effect: it fills the table that
 * `kindOf` reads.
 */
import { expect, test } from 'vitest';
import type { JsonMap } from '@/base';
import { ChatMessage } from '@/service';
import { callText } from './CallLine';
import { FileMessageBubble } from './FileMessageBubble';
import { formatFileSize } from './formatFileSize';
import { kindOf } from './messageKinds';
import './ownKinds';

const withContent = (content: JsonMap, msgType = 'text') => new ChatMessage({ msgType, content });

// Minutes run on past the hour: 3725 s is 62 full minutes and 5 s. A status that is unknown gives
// the plain name of the call, even with a duration.
test.each<[JsonMap, mine: string, theirs: string]>([
  [{}, '语音通话', '语音通话'],
  [{ media: 'video', status: 'odd', duration: 5 }, '视频通话', '视频通话'],
  [{ duration: 3725 }, '通话时长 62:05', '通话时长 62:05'],
  [{ status: 'cancelled' }, '已取消', '对方已取消'],
  [{ status: 'rejected' }, '对方已拒绝', '已拒绝'],
  [{ status: 'missed' }, '对方无应答', '未接听'],
])('a call %j', (content, mine, theirs) => {
  expect(callText(withContent(content), true)).toBe(mine);
  expect(callText(withContent(content), false)).toBe(theirs);
});

test.each([
  ['Report.PDF', '', 'pdf'],
  ['Report.PDF', ' .Docx', 'docx'],
  ['a.', '', ''],
  ['plain', '', ''],
])('the extension of "%s" with "%s" stated is "%s"', (name, stated, ext) => {
  // A stated extension wins over the one in the name, once trimmed, lowercased and without its
  // dot.
  expect(FileMessageBubble.extOf(name, stated)).toBe(ext);
});

test('sizes read as people write them', () => {
  expect([0, 1023, 1024, 1_048_576].map(formatFileSize)).toEqual(['', '1023 B', '1.0 KB', '1.0 MB']);
});

test('a card may travel in a text, and a kind without a bubble is one', () => {
  const card = { user_card: { user_id: 3 } };
  // `toBe` compares identity, so both lookups must return the very same registered object.
  expect(kindOf(withContent(card))).toBe(kindOf(withContent({}, 'user_card')));
  expect(kindOf(withContent(card, 'file'))).toBe(kindOf(withContent({}, 'file')));
  expect(kindOf(withContent({}, 'from the future'))).toBe(kindOf(withContent({})));
});
