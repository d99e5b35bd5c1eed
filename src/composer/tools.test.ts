import { expect, test, vi } from 'vitest';
import type { ComposerStore } from './ComposerStore';
import { toolsFor } from './tools';

const run = vi.fn();
/**
 * A catalogue tool without a run isn't offered, which is why the camera or the calls don't appear
 * in the expected lists.
 */
const runs = { album: run, redPacket: run, transfer: run, groupNotice: run, favorite: run, chatHistory: run };

function offer(chat: 'private' | 'group' | 'self', hidden: string[] = [], blocked: string[] = []) {
  const asked: string[] = [];
  const features = {
    visible: (key: string) => !hidden.includes(key),
    enabled: (key: string) => !blocked.includes(key),
    allow: (key: string) => {
      asked.push(key);
      return !blocked.includes(key);
    },
  };
  const tools = toolsFor({ isGroup: chat === 'group', isSelfLike: chat === 'self' }, features, runs);
  return { tools, asked, ids: tools.map(({ id }) => id).join(' ') };
}

test.each([
  ['private', [], 'album redPacket transfer favorite chatHistory'],
  ['group', [], 'album redPacket groupNotice favorite chatHistory'],
  ['self', [], 'album favorite chatHistory'],
  ['self', ['chat_tool_album', 'msg_favorite', 'msg_forward'], 'favorite'],
  ['self', ['msg_favorite', 'me_favorites'], 'album chatHistory'],
] as const)('a %s chat with %j hidden offers %s', (chat, hidden, ids) => {
  expect(offer(chat, [...hidden]).ids).toBe(ids);
});

// The table above presses nothing, so the shared mock starts here at zero calls. The favourite
// asks only `me_favorites`, as its hidden gate is left out, and runs. The chat history passes its
// own switch and `msg_forward`, then stops at `msg_multi`, so the count stays at one.
test('a blocked switch stops the tool, and a hidden one of the favourites does not', () => {
  const { tools, asked } = offer('self', ['msg_favorite'], ['msg_favorite', 'msg_multi']);
  const press = (id: string) => tools.find((tool) => tool.id === id)!.run({} as ComposerStore);
  press('favorite');
  expect(run).toHaveBeenCalledOnce();
  press('chatHistory');
  expect(run).toHaveBeenCalledOnce();
  expect(asked.at(-1)).toBe('msg_multi');
});
