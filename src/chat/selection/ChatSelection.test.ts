import { expect, test } from 'vitest';
import { ChatMessage } from '@/service';
import { ChatSelection } from './ChatSelection';

const messages = Array.from({ length: 30 }, (_, index) => new ChatMessage({ msgId: `${index}` }));

test('a selection grows up to the rows on the screen, and a tap takes one out again', () => {
  const selection = new ChatSelection(
    () => messages,
    () => ({ first: 10, last: 20 }),
  );
  selection.start('act', messages[15]);
  expect(selection.state).toMatchObject({ reachesUp: true, reachesDown: true });
  selection.reach('up');
  expect(selection.chosen.map(({ msgId }) => Number(msgId))).toEqual([10, 11, 12, 13, 14, 15]);
  expect(selection.state).toMatchObject({ reachesUp: false, reachesDown: true });
  selection.toggle(messages[12]!);
  selection.toggle(new ChatMessage());
  selection.reach('down');
  expect(selection.chosen.length).toBe(11);
  selection.stop();
  expect(selection.state).toEqual({ purpose: null, ids: [], reachesUp: false, reachesDown: false });
});
