/*
 * Runs a real `MessageBarNotifier` against fake clock, notifications and host, and compares what
 * the fake screen holds afterwards. The first two tables cover one message each: whether a notice
 * appears, and with which title and body. The later tests send several messages and follow the
 * stack as it grows, shrinks, is tapped, dismissed or cleared. Tests share the variables below,
 * which are filled anew before each one, so stored settings, rows and friends have to be set
 * before the message that depends on them.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { FakeClock, settle } from '@/base/testing';
import { FakeHostBridge, FakeNotifications, MemoryPreferences } from '@/platform/testing';
import { ConversationItem, type ConversationItemFields, FriendUser } from '@/service';
import { ChatOpenRequest, NotificationPrefsStore } from '@/session';
import { MessageBarNotifier, noticeId } from './MessageBarNotifier';
import { incoming } from './testing';

let clock: FakeClock;
let notifications: FakeNotifications;
let preferences: MemoryPreferences;
let openRequest: ChatOpenRequest;
let rows: ConversationItem[];
let friends: FriendUser[];
let loadIcon: ReturnType<typeof vi.fn<(url: string) => Promise<string | undefined>>>;
let notifier: MessageBarNotifier;

beforeEach(() => {
  clock = new FakeClock();
  notifications = new FakeNotifications();
  preferences = new MemoryPreferences();
  openRequest = new ChatOpenRequest();
  rows = [];
  friends = [];
  // Tests change this mock's behaviour instead of assigning another, because the notifier keeps
  // the function it was built with.
  loadIcon = vi.fn(async (url) => `icon of ${url}`);
  notifier = new MessageBarNotifier({
    clock,
    notifications,
    host: new FakeHostBridge(),
    prefs: new NotificationPrefsStore(preferences),
    badge: { currentCount: 3, syncNow: async () => {} },
    openRequest,
    conversations: { findConversation: (id) => rows.find((row) => row.conversationId === id) },
    friends: {
      state: {
        // Read anew for each message. A plain property would hold on to the empty array, and
        // friends that a test assigns later would go unseen.
        get friends() {
          return friends;
        },
      },
    },
    members: { loadSync: () => new Map([[6, { name: ' 李四 ', avatar: '' }]]) },
    loadIcon,
  });
});

const away = { inBackground: true };

async function receive(conversationId: string, text = '好的'): Promise<void> {
  // Gives each notice a later time than the one before. With equal times the sort would keep the
  // order of the stack, and the oldest notice would count as the newest.
  await clock.advance(1000);
  await notifier.onIncomingMessage(incoming({ conversationId, content: { text } }, away));
}

/** What is on screen, in short: conversation, whether it is quiet, whether it is in the group. */
function onScreen(): string[] {
  // The summary has an empty tag, so its `subText` stands in for the conversation. Sorting makes
  // the result independent of the order of publishing.
  return notifications.shown
    .map(({ tag, isSilent, group, subText }) =>
      [tag || subText, isSilent && 'quiet', group && 'grouped'].filter(Boolean).join(' '),
    )
    .sort();
}

// The columns are name, stored settings, message and number of notices. A mention lifts only the
// muting: "switched off" breaks through as well, yet shows nothing. An open chat silences itself
// even in the background, but not other chats.
test.each([
  ['a plain message', {}, incoming({}, away), 1],
  ['another chat is open', {}, incoming({}, { ...away, activeConversationId: 'p_1_6' }), 1],
  ['muted, but mentioned', {}, incoming({}, { ...away, muted: true, breaksThrough: true }), 1],
  ['muted', {}, incoming({}, { ...away, muted: true }), 0],
  ['in front of the user', {}, incoming(), 0],
  ['its chat is open', {}, incoming({}, { ...away, activeConversationId: 'p_1_5' }), 0],
  ['in a call', {}, incoming({}, { ...away, callRunning: true }), 0],
  ['switched off', { notify_message: false }, incoming({}, { ...away, breaksThrough: true }), 0],
  ['nobody signed in', {}, incoming({}, { ...away, myUid: 0 }), 0],
  ['of oneself', {}, incoming({ fromUid: 1 }, away), 0],
  ['of the system', {}, incoming({ msgType: 'system' }, away), 0],
  ['recalled', {}, incoming({ status: 'recalled' }, away), 0],
  ['of no conversation', {}, incoming({ conversationId: '' }, away), 0],
])('%s', async (_name, stored, message, count) => {
  await preferences.write(stored);
  await notifier.onIncomingMessage(message);
  expect(notifications.shown).toHaveLength(count);
});

describe('text', () => {
  const group = { conversationId: 'g_7', chatType: 'group', title: '同学' };
  const peer = { conversationId: 'p_1_5', title: '张三', unread: 1 };
  const nameOnly = { notify_display: 'name_only' };
  type Row = Partial<ConversationItemFields>;
  // Name, stored settings, conversation row, message fields, then the expected title and body.
  // Counts come from the row: a muted group with 9 unread and 2 mentions shows 2, and 12345 is cut
  // to 9999.
  const cases: [string, object, Row | undefined, object, string, string][] = [
    ['private', {}, peer, {}, '张三', '好的'],
    ['several', {}, { ...peer, unread: 3 }, {}, '张三', '[3条]张三 : 好的'],
    ['markup stays text', {}, peer, { content: { text: '<b>好' } }, '张三', '<b>好'],
    ['group', {}, group, { fromUid: 6 }, '同学', '李四 : 好的'],
    [
      'muted group counts mentions',
      {},
      { ...group, muted: true, unread: 9, mentionUnread: 2 },
      { fromUid: 6 },
      '同学',
      '[2条]李四 : 好的',
    ],
    ['name only', nameOnly, peer, {}, '张三', '张三 发来一条消息'],
    ['name only, several', nameOnly, { ...peer, unread: 12345 }, {}, '张三', '[9999条]张三 发来消息'],
    ['hidden', { notify_display: 'hidden' }, peer, {}, '张三', '你收到一条新消息'],
    [
      'hidden, several',
      { notify_show_detail: false },
      { ...peer, unread: 2 },
      {},
      '张三',
      '[2条]你收到新消息',
    ],
    [
      'no row, name in the message',
      {},
      undefined,
      { content: { text: 'hi', from_name: ' 王五 ' } },
      '王五',
      'hi',
    ],
    ['no row, group', {}, undefined, { chatType: 'group' }, '群聊', '新消息 : 好的'],
  ];
  test.each(cases)('%s', async (_name, stored, row, message, title, body) => {
    await preferences.write({ ...stored });
    if (row) rows = [new ConversationItem(row)];
    const conversationId = row?.conversationId ?? 'p_1_5';
    const chatType = row?.chatType ?? 'private';
    await notifier.onIncomingMessage(incoming({ conversationId, chatType, ...message }, away));
    expect(notifications.shown[0]).toMatchObject({ title, body });
  });
});

// A second message of "a" replaces its entry, so the stack stays at one and no group forms. With
// "b", "a" is published again, quietly, to join the group; when "a" goes, "b" is published quietly
// without it.
test('notices join a group from the second on and leave it again', async () => {
  await receive('a');
  expect(onScreen()).toEqual(['a']);
  await receive('a', '再见');
  expect(onScreen()).toEqual(['a']);
  await receive('b');
  expect(onScreen()).toEqual(['a quiet grouped', 'b grouped', '还有 1 条 quiet grouped']);
  await notifier.cancelConversation('a');
  expect(onScreen()).toEqual(['b quiet']);
  await notifier.cancelConversation('b');
  expect(onScreen()).toEqual([]);
});

// Eight conversations give 8 - 1 = 7 in `subText`, while the lines stop after seven, so the
// oldest, "a", is missing.
test('the summary lists the newest seven', async () => {
  for (const id of 'abcdefgh') await receive(id, id);
  const summary = notifications.shown.find(({ isSummary }) => isSummary);
  expect(summary).toMatchObject({ id: 93999, body: 'h', subText: '还有 7 条', badgeCount: 3 });
  expect(summary?.lines).toEqual([...'hgfedcb'].map((id) => `新消息: ${id}`));
});

test('a tap opens the conversation and takes its notice away', async () => {
  await notifier.init();
  await receive('a');
  await receive('b');
  notifications.tap('incoming_call');
  expect(openRequest.pending).toBeUndefined();
  notifications.tap('__stack_summary__');
  // A tap starts its work without handing back a promise, so the test has to let it finish before
  // looking.
  await settle();
  expect(openRequest.pending?.conversationId).toBe('b');
  expect(onScreen()).toEqual(['a quiet']);
  // One that was left by an earlier run.
  notifications.tap(' c ');
  await settle();
  expect(openRequest.pending?.conversationId).toBe('c');
});

test('what the user dismissed is out of the group', async () => {
  await notifier.init();
  await receive('a');
  await receive('b');
  // Mimics the system, which has already removed the notice: on a dismissal the notifier only
  // updates its stack and doesn't cancel again.
  await notifications.cancel(noticeId('a'), 'a');
  notifications.dismiss('a');
  await settle();
  expect(onScreen()).toEqual(['b quiet']);
});

test('signing out while a picture loads leaves no notice behind', async () => {
  friends = [new FriendUser({ id: 5, avatar: 'https://pictures.example/slow.png' })];
  // Never settles, so publishing waits until the limit of 3000 ms. `cancelAll` queues behind it
  // and clears the notice that is then shown without a picture.
  loadIcon.mockReturnValue(new Promise(() => {}));
  const receiving = notifier.onIncomingMessage(incoming({}, away));
  await settle();
  const leaving = notifier.cancelAll();
  await clock.advance(3000);
  await Promise.all([receiving, leaving]);
  expect(loadIcon).toHaveBeenCalledOnce();
  expect(notifications.shown).toEqual([]);
});

// The failed load stays in the notifier's map as a promise of `undefined`. Publishing "a", "a"
// again and "b" therefore asks just once, and two notices and the summary still appear.
test('a picture that failed is not asked for again', async () => {
  friends = [new FriendUser({ id: 5, avatar: 'https://pictures.example/gone.png' })];
  loadIcon.mockRejectedValue(new Error('gone'));
  await receive('a');
  await receive('b');
  expect(loadIcon).toHaveBeenCalledOnce();
  expect(onScreen()).toHaveLength(3);
});

// The first attempt leaves "a" in the stack. The second replaces that entry, so the notice comes
// up alone, without a group.
test('a notice that cannot be shown does not stop the next', async () => {
  notifications.isAllowed = false;
  await receive('a');
  notifications.isAllowed = true;
  await receive('a');
  expect(onScreen()).toEqual(['a']);
});

// Ids run from 93000 to 97095, so 20,000 conversations must share some. A hash ending in 999 would
// give 93999 and is moved to 97094.
test('no conversation has the id of the summary', () => {
  const ids = Array.from({ length: 20_000 }, (_, index) => noticeId(`p_1_${index}`));
  expect(ids).toContain(97094);
  expect(ids).not.toContain(93999);
});
