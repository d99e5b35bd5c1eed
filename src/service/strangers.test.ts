/*
 * Checks that text written by other people can't spoil a screen: what stands in one line stays
 * short and visible, while the body of a message is kept whole. The last test does the same for
 * the JSON reader and writer, with very deep nesting and very large numbers.
 */
import { expect, test } from 'vitest';
import { decodeJson, encodeJson, type JsonMap, textOf } from '@/base';
import { ChatMessage } from './ChatMessage';
import { ConversationItem } from './ConversationItem';
import { FriendUser } from './FriendUser';
import { GroupInfo } from './GroupInfo';

/**
 * The repeats are divided by the length of their unit, so each text has about this many UTF-16
 * units: '[微笑]' is 4 units, repeated 72,500 times.
 */
const long = 290_000;
const most = 250;

test.each([
  ['accents on one letter', `Z${'\u0301'.repeat(long)}`],
  ['accents and joiners', `Z${'\u0301\u200d'.repeat(long / 2)}`],
  ['emoji codes', '[微笑]'.repeat(long / 4)],
  ['plain letters', '好'.repeat(long)],
])('%s: nothing that stands in a line gets more than a line can show', (_, text) => {
  const card = { user_id: 3, nickname: text };
  // One message for each kind that puts foreign text in its preview; the shared moment joins two
  // such texts, and the sum must stay short too.
  const previews = [
    { msg_type: 'text', content: { text } },
    { msg_type: 'file', content: { name: text } },
    { msg_type: 'location', content: { address: text } },
    { msg_type: 'moment_share', content: { nickname: text, content: text } },
    { msg_type: 'user_card', content: card },
    { msg_type: 'red_packet', content: { greeting: text } },
  ].map((message) => ChatMessage.fromJson(message).previewText);
  const group = GroupInfo.fromJson({ name: text, member_avatars: [{ name: text }] });
  const friend = FriendUser.fromJson({ id: 3, nickname: text, remark: text, username: text });
  const row = ConversationItem.fromJson({ title: text, last_msg: { preview: text } });
  const lines = [...previews, group.name, group.memberAvatars[0]!.name, row.title, row.preview];
  lines.push(friend.nickname, friend.remark, friend.username);
  expect(Math.max(...lines.map((line) => line.length))).toBeLessThan(most);
});

test('a message keeps all of a long text', () => {
  // Joined emoji, stacked Thai marks and line breaks must all survive.
  const text = '第一章：👨‍👩‍👧 ปั้น é\n'.repeat(5000);
  expect(ChatMessage.fromJson({ content: { text } }).wordsFor(0)).toBe(text);
});

// Latin keeps 3 of 99 accents but Thai 8 marks. The invisible signs that make up a flag stay,
// whereas those that turn the direction go. The fallback is for text with nothing visible in it,
// not for an empty one.
test.each([
  ['accents beyond any script', `a${'\u0301'.repeat(99)}b`, `a${'\u0301'.repeat(3)}b`],
  ['marks beyond any script', `ก${'\u0e49'.repeat(99)}`, `ก${'\u0e49'.repeat(8)}`],
  ['a turned extension', 'holiday\u202egnp.exe', 'holidaygnp.exe'],
  ['isolated texts', '\u2067a\u2069', 'a'],
  ['a flag of many signs', '🏴󠁧󠁢󠁥󠁮󠁧󠁿', '🏴󠁧󠁢󠁥󠁮󠁧󠁿'],
  ['nothing to see', ' \u3164\u200b\u2800\ufeff', '某人'],
  ['an empty text', '', ''],
])('%s', (_, text, shown) => {
  expect(textOf(text, '某人')).toBe(shown);
});

test('whoever has no visible name can still be seen', () => {
  expect(FriendUser.fromJson({ id: 9, nickname: '\u3164' }).displayName).toBe('用户9');
  expect(GroupInfo.fromJson({ name: '\u200b' }).name).toBe('群聊');
  expect(ChatMessage.fromJson({ msg_type: 'file', content: { name: '\u202e' } }).fileName).toBe('文件');
});

test('a long file name keeps its end', () => {
  const name = `${'a'.repeat(999)}.png.exe`;
  const { fileName } = ChatMessage.fromJson({ content: { name } });
  // The cut falls before the endings, so the real one, '.exe', can still be read.
  expect(fileName).toMatch(/^a+….*\.png\.exe$/);
  expect(fileName.length).toBeLessThan(most);
});

// At 100,000 levels a reader or writer that calls itself for each level would exhaust the stack.
// The id lies beyond 2^53, where a number loses digits, so its digits must be kept; the same
// digits inside a text must stay untouched.
test.each([4000, 100_000])('what is %i deep neither stops the reader nor the writer', (levels) => {
  const list = `${'['.repeat(levels)}${']'.repeat(levels)}`;
  const read = decodeJson(
    `{"id":12345678901234567890,"text":"1, 12345678901234567890","list":${list}}`,
  ) as JsonMap;
  expect(textOf(read.id)).toBe('12345678901234567890');
  expect(decodeJson(encodeJson(read))).toMatchObject({ text: '1, 12345678901234567890' });
});
