/*
 * Drives a real ComposerStore against a fake host, clock and viewport, and judges it by its state
 * and by the calls that reach the mocked outbox. `open` builds the store and hands back its mocked
 * parts, so a test types, acts, changes the host or advances the clock, and then looks at both.
 * Time stands still unless a test advances it, which makes the store's delays exact. Stores opened
 * on the same preferences share their drafts, as a chat that is closed and opened again does.
 */
import { describe, expect, test, vi } from 'vitest';
import { FakeClock, settle } from '@/base/testing';
import { surround } from '@/directory/testing';
import { FakeViewport, MemoryPreferences } from '@/platform/testing';
import { ChatMessage } from '@/service';
import { ChatDrafts, ChatLocalPrefs } from '@/session';
import { BottomSpace } from './BottomSpace';
import { ComposerStore, type MentionChoice } from './ComposerStore';
import { FakeHost } from './testing';

const me = 1;

/**
 * `choice` is what the mention picker will answer; left out, the user leaves it without choosing.
 * Passing the same `preferences` to two calls lets the second store find the draft of the first,
 * while clock and viewport are new for each call.
 */
function open(host: FakeHost, choice?: MentionChoice, preferences = new MemoryPreferences()) {
  const clock = new FakeClock(1_700_000_000_000);
  const viewport = new FakeViewport();
  const parts = {
    clock,
    outbox: { post: vi.fn(() => ({ clientMsgId: 'c_1', outcome: Promise.resolve({}) })) },
    drafts: new ChatDrafts(preferences),
    features: { allow: () => true },
    space: new BottomSpace(clock, viewport, new ChatLocalPrefs(preferences)),
    pickMentions: vi.fn(async () => choice),
    explainMute: vi.fn(),
    askForFriendVerify: vi.fn(),
  };
  const composer = new ComposerStore(host, parts);
  // Like a real field, the mocks report back to the store at once. Without that, `hasFocus` would
  // stay false and the store's delayed attempts would focus the field again.
  const field = {
    focus: vi.fn(() => composer.fieldFocused()),
    blur: vi.fn(() => composer.fieldBlurred()),
  };
  composer.attach(field);
  // Takes the whole text as it stands after the edit, not an addition to it. The cursor goes to
  // the end unless a test places it.
  const type = (text: string, cursor = text.length) => composer.edited(text, { start: cursor, end: cursor });
  return { composer, field, type, viewport, ...parts };
}

describe('sending', () => {
  test('a private text goes without blanks around it, and once', () => {
    const host = new FakeHost('private');
    const { composer, type, outbox } = open(host);
    type('  你好 \n');
    composer.send();
    // The first call has emptied the text, so this one returns before it reaches the outbox.
    composer.send();
    expect(outbox.post).toHaveBeenCalledExactlyOnceWith(host.target, 'text', { text: '你好' });
    expect(composer.state.text).toBe('');
  });

  test('the second of two taps on the button opens no tools, other taps do', async () => {
    const { composer, type, clock } = open(new FakeHost('private'));
    type('你好');
    composer.send();
    // 150 ms after sending is within the 300 ms in which a second tap is ignored. The further 200
    // ms below make it 350, so the same call then counts and closes the tools.
    await clock.advance(150);
    composer.toggleTools(true);
    expect(composer.state.sheet).toBeNull();
    composer.toggleTools();
    expect(composer.state.sheet).toBe('tools');
    await clock.advance(200);
    composer.toggleTools(true);
    expect(composer.state.sheet).toBeNull();
  });

  test('a group text always says whom it mentions', () => {
    const host = new FakeHost('group');
    const { composer, type, outbox } = open(host);
    type('@AB @阿明 看这里');
    composer.send();
    // `at_all` and `at_uids` belong to the content of a group text even when nobody is mentioned;
    // a private text has neither.
    const content = { text: '@AB @阿明 看这里', at_all: false, at_uids: [3, 2] };
    expect(outbox.post).toHaveBeenCalledWith(host.target, 'text', content);
  });

  test('a sticker needs a friend, where a text waits for one in the chat', () => {
    const host = new FakeHost('private');
    // `send` doesn't look at friendship, so the text goes out. `sendSticker` goes through
    // `mayPost`, which asks for verification and posts nothing.
    host.change({ isFriend: false });
    const { composer, type, outbox, askForFriendVerify } = open(host);
    type('在吗');
    composer.send();
    composer.sendSticker({ url: '/cat.gif' });
    expect(askForFriendVerify).toHaveBeenCalledOnce();
    expect(outbox.post).toHaveBeenCalledOnce();
    host.change({ isFriend: true });
    composer.sendSticker({ url: ' /cat.gif ' });
    // The address is trimmed, and what the caller left out becomes null. The two undefined
    // arguments after it are the files and options that `post` passes on.
    const sticker = { url: '/cat.gif', path: null, name: null, size: null };
    expect(outbox.post.mock.lastCall).toEqual([host.target, 'image', sticker, undefined, undefined]);
  });

  test('a quote goes with one text', () => {
    surround({ members: { g1: { 2: 'A' } } });
    const { composer, type, outbox } = open(new FakeHost('group'));
    composer.quote(new ChatMessage({ msgId: 'm1', fromUid: 2, content: { text: '几点？' } }));
    type('八点');
    composer.send();
    type('半');
    composer.send();
    const quotes = outbox.post.mock.calls.map((call: unknown[]) => (call[2] as { quote?: object }).quote);
    // Sending clears `quoting`, so the second text has no quote at all.
    expect(quotes).toEqual([expect.objectContaining({ msg_id: 'm1', name: 'A', text: '几点？' }), undefined]);
  });

  test('a picture quoted during its upload is named as the others know it', () => {
    const host = new FakeHost('private');
    const { composer, type, outbox } = open(host);
    const own = { clientMsgId: 'c_1', fromUid: host.myUid, msgType: 'image' };
    composer.quote(new ChatMessage({ ...own, msgId: 'c_1', status: 'sending' }));
    // The row has another `msgId` than the quoted message, and `rowOf` finds it by `clientMsgId`
    // and sender. The quote is built from that row when the text is sent, hence id 9 and the
    // picture's address.
    host.change({ messages: [new ChatMessage({ ...own, msgId: '9', content: { url: '/a.jpg' } })] });
    type('好看吗');
    composer.send();
    expect(outbox.post.mock.lastCall).toMatchObject([{}, 'text', { quote: { msg_id: '9', url: '/a.jpg' } }]);
  });

  test('a message recalled while it is being quoted is quoted no more', () => {
    const host = new FakeHost('private');
    const { composer } = open(host);
    const message = new ChatMessage({ msgId: '9', fromUid: 7, content: { text: '发错了' } });
    host.change({ messages: [message] });
    composer.quote(message);
    // The store listens to the host, looks up the current row of the quoted message on this
    // change, and drops the quote without any call to the composer.
    host.change({ messages: [message.copyWith({ status: 'recalled', content: { text: '' } })] });
    expect(composer.state.quoting).toBeNull();
  });

  // Being out of the group blocks even the owner. Silencing the group spares its admins, silencing
  // a person doesn't, and the owner can write despite both.
  test.each([
    ['a silenced member', { meMuted: true }, true],
    ['a member of a silenced group', { muteAll: true }, true],
    ['one who is no longer in the group', { endedBecause: '你不在该群聊中', isOwner: true }, true],
    ['an admin of one', { muteAll: true, isManager: true }, false],
    ['a silenced admin', { meMuted: true, isManager: true }, true],
    ['the owner', { muteAll: true, meMuted: true, isManager: true, isOwner: true }, false],
  ])('%s', (_, group, isBlocked) => {
    const host = new FakeHost('group');
    const { composer, type, outbox, explainMute } = open(host);
    // Opened while the user may still write, so that the change of the group below has a sheet to
    // close.
    composer.toggleEmoji();
    type('我说');
    host.changeGroup(group);
    expect(composer.state.sheet).toBe(isBlocked ? null : 'emoji');
    composer.send();
    expect(explainMute).toHaveBeenCalledTimes(isBlocked ? 1 : 0);
    expect(outbox.post).toHaveBeenCalledTimes(isBlocked ? 0 : 1);
    // A blocked `send` explains itself and returns before it clears anything, so the user keeps
    // the text.
    expect(composer.state.text).toBe(isBlocked ? '我说' : '');
  });
});

describe('what lies below the bar after sending', () => {
  // With the emoji open the user stays there and the field isn't focused. The tools give way to
  // the field, which gets the focus once.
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
  const known = (uid: number, name: string) => ({ uid, name });

  // The number is the cursor's place, and undefined puts it at the end. In the last case it stands
  // at 3, behind other text, so the "@" isn't the character just before it.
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
    // The text is the same as before, yet the picker opens: the edit during composition left
    // `hasNews` set, and the first edit after it looks for the "@".
    type('@');
    expect(pickMentions).toHaveBeenCalledOnce();
  });

  // Users 8 and 9 are resolved by the names that the picker gave, which the store remembers
  // itself. One name begins with the other, so the longer mention must not be taken for the
  // shorter one.
  test.each([
    ['members', { atAll: false, members: [known(8, '丁一'), known(9, '丁')] }, '看 @丁一 @丁 吧', [8, 9]],
    ['everyone', { atAll: true, members: [] }, '看 @所有人 吧', []],
    ['nobody', undefined, '看 吧', []],
  ])('choosing %s replaces the typed "@", also while the group is loading', async (_, choice, text, uids) => {
    const { composer, type, outbox } = open(new FakeHost('group'), choice);
    // The "@" is at index 2 and the cursor behind it at 3. Only that character is replaced, so 吧
    // stays and the cursor ends up just before it, at the text's length less one.
    type('看 @吧', 3);
    await settle();
    expect(composer.state.text).toBe(text);
    expect(composer.state.selection.end).toBe(text.length - 1);
    composer.send();
    expect(outbox.post.mock.lastCall).toMatchObject([{}, 'text', { at_uids: uids }]);
  });

  test('a long press on a picture mentions even a member without a known name', () => {
    const host = new FakeHost('group');
    const { composer, outbox } = open(host);
    // A blank name counts as none, so the mention falls back to 用户. That word is kept for user 9,
    // which is how `send` finds the uid again. The user's own picture, pressed next, adds nothing.
    composer.mention(9, ' ');
    composer.mention(me, '阿明');
    expect(composer.state.text).toBe('@用户 ');
    composer.send();
    expect(outbox.post.mock.lastCall).toMatchObject([{}, 'text', { at_uids: [9] }]);
  });
});

test('the delete key of the emoji sheet takes whole emoji', () => {
  const { composer, type } = open(new FakeHost('private'));
  type('a👨‍👩‍👧[微笑]');
  // The four presses take the bracketed token, the family joined from several code points, the
  // letter, and then nothing, as an empty text stays empty.
  const texts = [1, 2, 3, 4].map(() => {
    composer.deleteBack();
    return composer.state.text;
  });
  expect(texts).toEqual(['a👨‍👩‍👧', 'a', '', '']);
});

test('what was typed and not sent stands there again, for its own user and chat', async () => {
  const preferences = new MemoryPreferences();
  const first = open(new FakeHost('private'), undefined, preferences);
  first.type('明天');
  await first.clock.advance(1000);
  // The first text was saved by the timer during the second that passed. This one is still waiting
  // for its delay, and `dispose` writes it at once.
  first.type('明天见');
  first.composer.dispose();
  const second = open(new FakeHost('private'), undefined, preferences);
  expect(second.composer.state).toMatchObject({ text: '明天见', selection: { start: 3, end: 3 } });
  expect(second.drafts.read(2, 'c')).toBe('');
  second.composer.send();
  // Sending writes the empty draft immediately, without waiting for the timer, so a store opened
  // right afterwards starts empty.
  expect(open(new FakeHost('private'), undefined, preferences).composer.state.text).toBe('');
});

test('whoever opens a chat by Enter and presses it twice sends no draft', async () => {
  const { composer, type, viewport, clock, outbox } = open(new FakeHost('private'));
  // With a screen keyboard `invite` would return without doing anything, and the draft would be
  // sent at once.
  viewport.change({ hasScreenKeyboard: false });
  type('明天');
  // Must follow the typing, since a change of the text ends the waiting time. Until 600 ms have
  // passed `send` does nothing; at exactly 600 it sends.
  composer.invite();
  composer.send();
  expect(outbox.post).not.toHaveBeenCalled();
  await clock.advance(600);
  composer.send();
  expect(outbox.post).toHaveBeenCalledOnce();
});
