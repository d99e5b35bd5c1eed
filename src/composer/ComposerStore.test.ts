import { describe, expect, test, vi } from 'vitest';
import { FakeClock, settle } from '@/base/testing';
import { FakeViewport, MemoryPreferences } from '@/platform/testing';
import { ChatMessage } from '@/service';
import { ChatLocalPrefs } from '@/session';
import { BottomSpace } from './BottomSpace';
import { ComposerStore, type MentionChoice } from './ComposerStore';
import { FakeHost } from './testing';

const me = 1;

function open(host: FakeHost, choice?: MentionChoice) {
  const clock = new FakeClock(1_700_000_000_000);
  const parts = {
    clock,
    im: { sendChat: vi.fn(), sendGroupChat: vi.fn(), sendImage: vi.fn() },
    features: { allow: () => true },
    space: new BottomSpace(clock, new FakeViewport(), new ChatLocalPrefs(new MemoryPreferences())),
    pickMentions: vi.fn(async () => choice),
    explainMute: vi.fn(),
    askForFriendVerify: vi.fn(),
  };
  const composer = new ComposerStore(host, parts);
  const field = {
    focus: vi.fn(() => composer.fieldFocused()),
    blur: vi.fn(() => composer.fieldBlurred()),
  };
  composer.attach(field);
  const type = (text: string, cursor = text.length) => composer.edited(text, { start: cursor, end: cursor });
  return { composer, field, type, ...parts };
}

const clientMsgId = 'c_1700000000000';

describe('sending', () => {
  test('a private text is shown at once and sent under the same id, without blanks around it', () => {
    const host = new FakeHost('private');
    const { composer, type, im } = open(host);
    type('  你好 \n');
    composer.send();
    expect(host.state.messages[0]).toMatchObject({
      msgId: clientMsgId,
      clientMsgId,
      toUid: 7,
      status: 'sending',
      chatType: 'private',
      content: { text: '你好' },
      createdAt: '2023-11-14T22:13:20.000Z',
    });
    expect(im.sendChat).toHaveBeenCalledExactlyOnceWith('你好', 7, { clientMsgId });
    expect(composer.state.text).toBe('');
    composer.send();
    expect(host.state.messages).toHaveLength(1);
  });

  test('a group text always says whom it mentions', () => {
    const host = new FakeHost('group');
    const { composer, type, im } = open(host);
    type('@AB @阿明 看这里');
    composer.send();
    const mentions = { atAll: false, atUids: [3, 2] };
    expect(host.state.messages[0]?.content).toEqual({
      text: '@AB @阿明 看这里',
      at_all: false,
      at_uids: [3, 2],
    });
    expect(im.sendGroupChat).toHaveBeenCalledWith('g1', '@AB @阿明 看这里', { clientMsgId, ...mentions });
  });

  test('what nobody may read yet stays with its sender', () => {
    const host = new FakeHost('private');
    host.change({ isFriend: false });
    const { composer, type, im, askForFriendVerify } = open(host);
    type('在吗');
    composer.send();
    expect(host.state.messages[0]).toMatchObject({
      status: 'failed',
      content: { text: '在吗', need_friend_verify: true },
    });
    composer.sendSticker({ url: '/cat.gif' });
    expect(askForFriendVerify).toHaveBeenCalledOnce();
    expect(im.sendChat).not.toHaveBeenCalled();
    expect(im.sendImage).not.toHaveBeenCalled();
  });

  test('the file-transfer conversation needs no friendship and is named', () => {
    const host = new FakeHost('helper');
    host.change({ isFriend: false });
    const { composer, type, im } = open(host);
    type('记一下');
    composer.send();
    expect(im.sendChat).toHaveBeenCalledWith('记一下', me, { clientMsgId, conversationId: 'c' });
  });

  test('a quote goes with one text', () => {
    const host = new FakeHost('group');
    const { composer, type } = open(host);
    composer.quote(new ChatMessage({ msgId: 'm1', fromUid: 2, content: { text: '几点？' } }));
    type('八点');
    composer.send();
    type('半');
    composer.send();
    const quotes = host.state.messages.map(({ content }) => content.quote);
    expect(quotes).toEqual([expect.objectContaining({ msg_id: 'm1', name: 'A', text: '几点？' }), undefined]);
  });

  test.each([
    ['a silenced member', { meMuted: true }, true],
    ['a member of a silenced group', { muteAll: true }, true],
    ['an admin of one', { muteAll: true, meMuted: true, isManager: true }, false],
  ])('%s', (_, group, isBlocked) => {
    const host = new FakeHost('group');
    const { composer, type, im, explainMute } = open(host);
    composer.toggleEmoji();
    type('我说');
    host.changeGroup(group);
    expect(composer.state.sheet).toBe(isBlocked ? null : 'emoji');
    composer.send();
    expect(explainMute).toHaveBeenCalledTimes(isBlocked ? 1 : 0);
    expect(im.sendGroupChat).toHaveBeenCalledTimes(isBlocked ? 0 : 1);
    expect(composer.state.text).toBe(isBlocked ? '我说' : '');
  });
});

describe('what lies below the bar after sending', () => {
  test.each([
    ['emoji', 'emoji', 0],
    ['tools', null, 1],
  ] as const)('%s', (sheet, after, focuses) => {
    const { composer, type, field } = open(new FakeHost('private'));
    type('好');
    if (sheet === 'emoji') composer.toggleEmoji();
    else composer.toggleTools();
    composer.send();
    expect(composer.state.sheet).toBe(after);
    expect(field.focus).toHaveBeenCalledTimes(focuses);
  });
});

describe('mentioning', () => {
  test.each([
    ['at the start', '@', undefined, true],
    ['after a blank', '看 @', undefined, true],
    ['after a line break', '看\n@', undefined, true],
    ['in an address', 'me@', undefined, false],
    ['with the cursor elsewhere', '@ 看', 3, false],
  ])('"@" %s', (_, text, cursor, opens) => {
    const { type, pickMentions } = open(new FakeHost('group'));
    type(text, cursor);
    expect(pickMentions).toHaveBeenCalledTimes(opens ? 1 : 0);
  });

  test('not in a private chat, and not before an input method is done', () => {
    const privately = open(new FakeHost('private'));
    privately.type('@');
    expect(privately.pickMentions).not.toHaveBeenCalled();
    const { composer, type, pickMentions } = open(new FakeHost('group'));
    composer.edited('@', { start: 1, end: 1 }, true);
    expect(pickMentions).not.toHaveBeenCalled();
    type('@');
    expect(pickMentions).toHaveBeenCalledOnce();
  });

  test.each([
    ['members', { atAll: false, names: ['AB', 'A'] }, '看 @AB @A 吧'],
    ['everyone', { atAll: true, names: [] }, '看 @所有人 吧'],
    ['nobody', undefined, '看 吧'],
  ])('choosing %s replaces the typed "@"', async (_, choice, text) => {
    const { composer, type } = open(new FakeHost('group'), choice);
    type('看 @吧', 3);
    await settle();
    expect(composer.state.text).toBe(text);
    expect(composer.state.selection.end).toBe(text.length - 1);
  });

  test('a long press on a picture mentions even a member without a known name', () => {
    const host = new FakeHost('group');
    const { composer } = open(host);
    composer.mention(9, ' ');
    composer.mention(me, '阿明');
    expect(composer.state.text).toBe('@用户 ');
    composer.send();
    expect(host.state.messages[0]?.content.at_uids).toEqual([9]);
  });
});

test('the delete key of the emoji sheet takes whole emoji', () => {
  const { composer, type } = open(new FakeHost('private'));
  type('a👨‍👩‍👧[微笑]');
  const texts = [1, 2, 3, 4].map(() => {
    composer.deleteBack();
    return composer.state.text;
  });
  expect(texts).toEqual(['a👨‍👩‍👧', 'a', '', '']);
});
