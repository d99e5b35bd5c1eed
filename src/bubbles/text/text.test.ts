/*
 * Tests how texts are read: the emoji table, the two ways to find tokens, links and mobile
 * numbers, the step back over one symbol and the division of long texts. Most cases are tables of
 * a text and what should come of it, with positions and lengths in UTF-16 units.
 */
import { expect, test } from 'vitest';
import { partsOf } from './LongTextPage';
import { ParleyEmojiCatalog } from './ParleyEmojiCatalog';
import { startOfSymbolBefore } from './startOfSymbolBefore';
import { findEmojiAndMobiles, findLinks, type TextHit } from './textHits';

const written = (hits: TextHit[]) => hits.map((hit) => `${hit.kind} ${hit.text}`);

test('the table holds every emoji once, with its address', () => {
  // The methods are taken off their object here and below, so they must not use `this`.
  const { all, byName } = ParleyEmojiCatalog;
  expect(new Set(all.map((emoji) => emoji.name)).size).toBe(109);
  expect([all[0]!.name, all.at(-1)!.name]).toEqual(['微笑', '玫瑰']);
  expect(byName('红包')!.path).toBe('assets/blessing/红包.png');
  expect(byName('微笑')!.networkUrl).toMatch(
    /\/api\/static\/parley_emoji\/face\/%E5%BE%AE%E7%AC%91\.png\?v=2$/,
  );
});

test.each([
  ['今天[微笑]好', ['今天', '[微笑]', '好'], [2]],
  ['[未知]', ['[未知]'], []],
  ['abc[', ['abc', '['], []],
  ['[微笑', ['[微笑'], []],
  ['x微笑]', ['x微笑]'], []],
  ['[]', ['[]'], []],
  ['[ok][ 微笑]', ['[ok]', '[ 微笑]'], []],
  ['[a[微笑]', ['[a[微笑]'], [2]],
  ['[[微笑]', ['[[微笑]'], [1]],
])('tokens of "%s"', (text, runs, starts) => {
  const { splitText, findTokenHits } = ParleyEmojiCatalog;
  expect(splitText(text).map((run) => run.text)).toEqual(runs);
  expect(splitText(text).filter((run) => run.emoji)).toHaveLength(text === '今天[微笑]好' ? 1 : 0);
  expect(findTokenHits(text).map((hit) => hit.start)).toEqual(starts);
});

// In the last text the match begins at the second digit, as the pattern asks for no boundary
// before the number.
test.each([
  ['call 13800001111 [福]', ['phone 13800001111', 'emoji [福]']],
  ['12800001111', []],
  ['813900001111', ['phone 13900001111']],
])('mobile numbers in "%s"', (text, hits) => {
  expect(written(findEmojiAndMobiles(text))).toEqual(hits);
});

// Of twenty digits in a row the first fifteen make one number, and the five left are too few for
// another, as is 123456.
test.each([
  ['看https://a.cn/x?y=1。真的', ['url https://a.cn/x?y=1']],
  ['WWW.a.cn. [微笑]13800001111', ['url WWW.a.cn.', 'emoji [微笑]', 'phone 13800001111']],
  ['https://a.cn/13800001111', ['url https://a.cn/13800001111']],
  ['12345678901234567890 123456', ['phone 123456789012345']],
  ['a.b@c.com 1234567@c.com', ['email a.b@c.com', 'phone 1234567']],
  ['me@www.a.cn', ['url www.a.cn']],
])('links in "%s"', (text, hits) => {
  expect(written(findLinks(text, true))).toEqual(hits);
  expect(written(findLinks(text, false))).toEqual(hits.filter((hit) => /^(url|emoji)/.test(hit)));
});

// A pattern that goes back over what it has read would take hours here.
test.each([
  ['a', 0],
  ['[', 0],
  ['a@', 0],
  ['a@1.', 0],
  ['[福]13800001111', 200_000],
])('a long text of "%s" is read in one pass', (part, hits) => {
  const text = part.repeat(100_000);
  expect(findLinks(text, true)).toHaveLength(hits);
  expect(findEmojiAndMobiles(text)).toHaveLength(hits);
  expect(ParleyEmojiCatalog.splitText(text).length).toBeGreaterThan(0);
});

// The token goes whole, from 5 back to 1, but with the cursor at 4, before its "]", just one
// character does. The joined emoji spans five units, 1 to 6.
test.each([
  ['好[微笑]', 5, 1],
  ['好[微笑]', 4, 3],
  ['a👩‍💻b', 6, 1],
  ['好', 0, 0],
])('what stands before the cursor in "%s" at %i begins at %i', (text, cursor, start) => {
  expect(startOfSymbolBefore(text, cursor)).toBe(start);
});

// In the second text a cut at 1000 would tear a token, so the part ends after the last whole one,
// at 2 + 249 × 4 = 998.
test.each([
  ['好'.repeat(2500), [1000, 1000, 500]],
  ['[微笑]'.repeat(300).slice(2), [998, 200]],
  [`${'好'.repeat(600)}\n${'a b '.repeat(200)}`, [600, 800]],
])('a long text is read in parts that end where nothing is torn', (text, lengths) => {
  expect(partsOf(text).map((part) => part.length)).toEqual(lengths);
});
