/*
 * Checks the gallery's sorting, its search and its division into this week, this month and
 * earlier, on days where the borders of week and month fall differently.
 */
import { expect, test } from 'vitest';
import { ChatMessage } from '@/service';
import { buildSections, searchMedia, sortMedia } from './mediaSections';

const at = (createdAt: string, msgId = createdAt) => new ChatMessage({ msgId, createdAt, content: {} });

// 15 May 2024 is a Wednesday, so its week begins on Monday the 13th. On 1 May the week reaches
// back to 29 April, and texts that are no time count as earlier.
test.each([
  ['2024-05-15', { 本周: ['2024-05-13 00:10:00'], 本月: ['2024-05-12 23:50:00'], 更早: ['2024-04-30'] }],
  ['2024-04-02', { 本周: ['2024-04-01 08:00:00'], 更早: ['2024-03-31 08:00:00'] }],
  ['2024-05-01', { 本周: ['2024-04-30 08:00:00', '2024-04-29 08:00:00'], 更早: ['昨天', ''] }],
])('on %s', (today, expected) => {
  // The expected object is the input too: its times become messages, which have to return under
  // the same titles.
  const messages = Object.values(expected).flat();
  const sections = buildSections(
    messages.map((createdAt) => at(createdAt)),
    new Date(`${today}T12:00`),
  );
  expect(
    Object.fromEntries(
      sections.map(({ title, messages }) => [title, messages.map(({ createdAt }) => createdAt)]),
    ),
  ).toEqual(expected);
});

test('newest first, then by id, and what has no time last', () => {
  // b and d share a time, so the higher id d comes first.
  const messages = [at('', 'a'), at('2024-05-01', 'b'), at('2024-05-02', 'c'), at('2024-05-01', 'd')];
  expect(sortMedia(messages).map(({ msgId }) => msgId)).toEqual(['c', 'd', 'b', 'a']);
});

test('a search looks at texts and names', () => {
  const named = new ChatMessage({ msgId: '1', content: { name: 'Hike.JPG' } });
  const unnamed = new ChatMessage({ msgId: '2', content: { text: '山顶' } });
  expect(searchMedia([named, unnamed], 'hike')).toEqual([named]);
  expect(searchMedia([named, unnamed], '文件')).toEqual([unnamed]);
});
