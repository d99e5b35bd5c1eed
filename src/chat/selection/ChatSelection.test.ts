/*
 * Tests marking rows against a list and a visible span that are both supplied by functions, so
 * that a test can change what the selection sees.
 */
import { expect, test } from 'vitest';
import { ChatMessage } from '@/service';
import { ChatSelection } from './ChatSelection';

/**
 * Ids equal places in the list, so the spans below can be read as ids.
 */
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
  // The span runs from the first marked row, 10, to 20. That marks 12 again, which was just taken
  // out, and makes 11 rows. The message without an id, tapped before, was ignored.
  selection.reach('down');
  expect(selection.chosen.length).toBe(11);
  selection.stop();
  expect(selection.state).toEqual({ purpose: null, keys: [], reachesUp: false, reachesDown: false });
});

test('a message that is sent meanwhile stays selected', () => {
  const waiting = new ChatMessage({ msgId: 'c_1', clientMsgId: 'c_1', fromUid: 1, status: 'sending' });
  let rows = [waiting];
  const selection = new ChatSelection(
    () => rows,
    () => undefined,
  );
  selection.start('act', waiting);
  // Shares the client id but has another sender, so its key differs and it stays unmarked.
  const others = new ChatMessage({ msgId: '8', clientMsgId: 'c_1', fromUid: 2 });
  const sent = new ChatMessage(waiting, { msgId: '9', status: 'sent' });
  rows = [others, sent];
  expect(selection.chosen).toEqual([sent]);
});
