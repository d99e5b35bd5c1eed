/*
 * Checks which actions a message's menu offers, and in which order, for different messages and
 * viewers. The kinds are registered while the module loads, before any case runs. Each case joins
 * the ids into one string, so a wrong order fails as well as a wrong set.
 */
import { expect, test } from 'vitest';
import { registerMessageKind } from '@/bubbles';
import { ChatMessage } from '@/service';
import { actionsFor } from './messageActions';

const everything = { isVisible: () => true, canRecall: () => true, isManager: false };
const nothing = { isVisible: () => false, canRecall: () => false, isManager: false };
/**
 * With each switch off, recall can only get through by way of isManager.
 */
const onlyManager = { isVisible: () => false, canRecall: () => true, isManager: true };
// Names no menu of its own, so it takes the full catalogue less these two; copy and translate drop
// out because it isn't a text.
registerMessageKind('note', { Bubble: () => null, look: 'plain', without: ['forward', 'reply'] });
registerMessageKind('red_packet', { Bubble: () => null, look: 'card', without: ['reply'] });
const text = { content: { text: '你好' } };

test.each([
  ['a text', text, everything, 'copy forward fav recall reply multi translate delete'],
  ['an empty text', { content: { text: '' } }, everything, 'forward fav recall reply multi delete'],
  ['a picture', { msgType: 'image' }, everything, 'emoji forward delete multi recall fav reply'],
  ['a kind that does without some', { msgType: 'note' }, everything, 'fav recall multi delete'],
  [
    'a red packet',
    { msgType: 'red_packet' },
    { ...everything, canRecall: () => false },
    'forward fav multi delete',
  ],
  ['a text with all switches off', text, nothing, 'copy delete'],
  ['a picture with all switches off', { msgType: 'image' }, nothing, 'delete'],
  ['a text to a manager, whom no switch stops', text, onlyManager, 'copy recall delete'],
])('%s', (_, fields, viewer, ids) => {
  expect(actionsFor(new ChatMessage(fields), viewer).join(' ')).toBe(ids);
});
