/*
 * Registers an invented kind of message through the public entry points and checks that each part
 * of it turns up where the app looks for it. Registration has to come first, as the message, its
 * menu and the tools are all looked up afterwards.
 */
import { expect, test, vi } from 'vitest';
import { kindOf, registerMessageKind } from '@/bubbles';
import { ChatMessage } from '@/service';
import { EmojiIcon as DiceIcon } from '@/ui';
import { addMessageAction, addTool, type ComposerStore } from './index';
import { actionsFor } from './messageActions';
import { toolsFor } from './tools';

const Bubble = () => null;

test('a room brings a kind of message with its look, words, tap, tool and menu action', () => {
  const open = vi.fn();
  // Shared by the menu action and the tool, but only the tool is run below, hence the single call
  // expected.
  const roll = vi.fn();
  const preview = ({ content }: ChatMessage) => `[骰子]${content.points}`;
  registerMessageKind('dice', { Bubble, look: 'media', open, preview, menu: ['again', 'delete'] });
  addMessageAction('again', { label: '再掷一次', icon: DiceIcon, run: roll });
  addTool('dice', { label: '骰子', icon: DiceIcon, run: roll });

  const dice = new ChatMessage({ msgType: 'dice', content: { points: 6 } });
  expect([dice.previewText, kindOf(dice).open]).toEqual(['[骰子]6', open]);
  const viewer = { isVisible: () => true, canRecall: () => true, isManager: false };
  expect(actionsFor(dice, viewer)).toEqual(['again', 'delete']);
  const switches = { visible: () => true, enabled: () => true, allow: () => true };
  const tool = toolsFor({ isGroup: true, isSelfLike: false }, switches).find(({ id }) => id === 'dice');
  // An empty object will do for the composer, since the mock doesn't touch it.
  tool!.run({} as ComposerStore);
  expect(roll).toHaveBeenCalledOnce();
});
