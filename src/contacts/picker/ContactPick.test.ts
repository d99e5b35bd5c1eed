import { expect, test } from 'vitest';
import { FriendUser } from '@/service';
import { ContactPick, type ContactPickRules } from './ContactPick';

const friends = ['张三', 'bob', 'Bob', '⭐Amy', '123', '曾实', '安澜'].map(
  (nickname, at) => new FriendUser({ id: at + 1, nickname, username: `zr${at + 1}` }),
);

function pickOf(rules: Partial<ContactPickRules> = {}) {
  const toasts: string[] = [];
  const pick = new ContactPick({ title: '选择好友', friends, maxSelect: 3, ...rules }, (text) =>
    toasts.push(text),
  );
  return { pick, toasts, chosen: () => pick.state.chosen };
}

test('people stand under the letters of their names, signs and digits last', () => {
  const { pick } = pickOf();
  expect(
    pick.state.sections.map(({ letter, people }) => [letter, ...people.map((one) => one.nickname)]),
  ).toEqual([
    ['A', '安澜'],
    ['B', 'Bob', 'bob'],
    ['Z', '张三', '曾实'],
    ['#', '123', '⭐Amy'],
  ]);
});

test('chooses up to the limit, in the order of the taps', () => {
  const { pick, toasts, chosen } = pickOf({ joinedIds: new Set([4]) });
  for (const id of [3, 1, 4, 2, 5]) pick.toggle(id);
  expect(chosen()).toEqual([3, 1, 2]);
  expect(toasts).toEqual(['最多选择 3 人']);
  pick.toggle(3);
  pick.toggle(5);
  expect(chosen()).toEqual([1, 2, 5]);
});

test('choosing all takes the listed ones in their given order and leaves the hidden ones alone', () => {
  const { pick, toasts, chosen } = pickOf({ joinedIds: new Set([1]), hiddenIds: new Set([2]) });
  pick.toggle(7);
  pick.search(' BOB ');
  pick.toggleAll();
  expect(chosen()).toEqual([7, 3]);
  expect(pick.isAllChosen).toBe(true);
  pick.toggleAll();
  expect(chosen()).toEqual([7]);
  pick.search('');
  pick.toggleAll();
  expect(chosen()).toEqual([7, 3, 4]);
  expect(toasts).toEqual(['最多选择 3 人']);
});
