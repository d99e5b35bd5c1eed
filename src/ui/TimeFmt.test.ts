/*
 * Holds the labels of `TimeFmt` against a fixed present, handed in as `now`, so that the day of
 * the run doesn't matter.
 */
import { expect, test } from 'vitest';
import { TimeFmt } from './TimeFmt';

// A Thursday.
const now = new Date(2024, 4, 16, 10, 30).getTime();

// Six days back still gives a weekday, seven a date, and tomorrow, at -1 days, a date too. Of
// unreadable texts a row shows short ones whole and cuts longer ones to characters 5 to 15.
test.each([
  ['2024-05-16T09:05:00', '09:05', '09:05'],
  ['2024-05-15T23:59:00', '昨天 23:59', '昨天'],
  ['2024-05-14T09:05:00', '星期二 09:05', '5/14'],
  ['2024-05-10 09:05:00', '星期五 09:05', '5/10'],
  ['2024-05-09T09:05:00', '5月9日 09:05', '5/9'],
  ['2024-05-17T09:05:00', '5月17日 09:05', '5/17'],
  ['2023-12-31T23:59:00', '2023年12月31日 23:59', '2023/12/31'],
  ['soon', '', 'soon'],
  ['2024-05-06T12:34:56+junk', '', '05-06 12:34'],
])('%s reads "%s" in a chat and "%s" on a row', (text, chat, conversation) => {
  expect(TimeFmt.chat(text, now)).toBe(chat);
  expect(TimeFmt.conversation(text, now)).toBe(conversation);
});

test('a time in UTC is shown in local time', () => {
  const local = new Date(2024, 4, 16, 7, 8);
  expect(TimeFmt.chat(local.toISOString(), now)).toBe('07:08');
});

// The gap counts in either direction: 299 seconds hide the time, 300 show it. An unreadable
// previous time counts as none.
test.each([
  [undefined, '2024-05-16T09:00:00', true],
  ['junk', '2024-05-16T09:00:00', true],
  ['2024-05-16T09:00:00', 'junk', false],
  ['2024-05-16T09:00:00', '2024-05-16T09:04:59', false],
  ['2024-05-16T09:00:00', '2024-05-16T09:05:00', true],
  ['2024-05-16T09:05:00', '2024-05-16T09:00:00', true],
])('after %s, a message of %s shows its time: %s', (previous, text, isShown) => {
  expect(TimeFmt.shouldShowChatTime(previous, text)).toBe(isShown);
});
