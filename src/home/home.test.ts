/*
 * Checks the logic behind the home screen on plain objects, without rendering anything. Rows built
 * in memory go through the list order, the preview and badge, and the reading of a peer from a
 * conversation id. The tab cases drive a HomeTabs with stubbed features and look at its state and
 * the tips it gave. Each case builds its own HomeTabs, so no index or jump count carries over.
 */
import { describe, expect, it, test } from 'vitest';
import { ConversationItem, type ConversationItemFields } from '@/service';
import { peerUidOf } from '@/session';
import { HomeTabs } from './HomeTabs';
import { homeEntries, keyOf } from './homeEntries';
import { badgeOf, previewOf } from './rowLook';

const row = (conversationId: string, fields: Partial<ConversationItemFields> = {}) =>
  new ConversationItem({ conversationId, ...fields });

describe('homeEntries', () => {
  const noon = '2024-05-01T12:00:00Z';
  // The pinned row has the oldest date, so sorting by time alone would fail. The timeless row has
  // no date and sorts as 0, after the old one.
  const rows = [
    row('pinned', { pinned: true, updatedAt: '2020-01-01T00:00:00Z' }),
    row('new', { updatedAt: '2024-05-02T00:00:00Z' }),
    row('noon', { updatedAt: noon }),
    row('timeless'),
    row('old', { updatedAt: '2024-04-01T00:00:00Z' }),
    row('loud', { folded: true, unread: 3 }),
    row('quiet', { folded: true, muted: true, unread: 8, mentionUnread: 2 }),
  ];

  it('puts pinned rows first, then all by time, conversations before the assistants, then the folded', () => {
    // Both assistants share the time of the noon row. The sort is stable and they are added after
    // the conversations, so the tie leaves noon first.
    const entries = homeEntries(rows, { massSendAt: noon, payAt: noon }, false);
    expect(entries.map(keyOf)).toEqual([
      ...['pinned', 'new', 'noon', 'mass-send', 'pay', 'old', 'timeless', 'folded'],
    ]);
    // The loud row adds its 3 unread, the muted quiet row just its 2 mentions and not its 8
    // unread: 3 + 2 = 5.
    expect(entries.at(-1)).toMatchObject({ count: 2, unread: 5 });
  });

  it('shows the folded rows behind their header, and no assistant that was never active', () => {
    const entries = homeEntries(rows, { massSendAt: '', payAt: '' }, true);
    expect(entries.slice(-3).map(keyOf)).toEqual(['folded', 'loud', 'quiet']);
    expect(entries.map(keyOf)).not.toContain('pay');
  });
});

// The cap of 999+ belongs to the preview text; the badge still gets the raw 1200.
test.each([
  [{ preview: '好', unread: 5 }, '好', { count: 5, dot: false }],
  [{ preview: '好', muted: true }, '好', { count: 0, dot: true }],
  [{ preview: '好', muted: true, unread: 5 }, '[5条] 好', { count: 5, dot: true }],
  [{ preview: '好', muted: true, unread: 5, mentionUnread: 2 }, '[5条] 好', { count: 2, dot: false }],
  [{ muted: true, unread: 1200, chatType: 'group' }, '[999+条] [群聊]', { count: 1200, dot: true }],
  [{}, '暂无消息', { count: 0, dot: false }],
])('a row with %o reads %s', (fields, preview, badge) => {
  expect([previewOf(row('c', fields), 1), badgeOf(row('c', fields))]).toEqual([preview, badge]);
});

// The peer is whichever of the two uids isn't one's own. The result is 0 when one's own uid isn't
// in the id, when it is 0 itself, when a third number follows, or when the id is a group's.
test.each([
  ['p_5_9', 9, 5],
  ['p_5_9', 5, 9],
  ['p_5_9', 7, 0],
  ['p_0_9', 0, 0],
  ['p_5_9_1', 5, 0],
  ['g_5_9', 5, 0],
])('in %s, the peer of %i is %i', (conversationId, myUid, peerUid) => {
  expect(peerUidOf(conversationId, myUid)).toBe(peerUid);
});

describe('HomeTabs', () => {
  const open = (...[visible, enabled]: [boolean, boolean]) => {
    const tips: string[] = [];
    const off = (key: string) => key === 'tab_contacts';
    const features = {
      visible: (key: string) => visible || !off(key),
      enabled: (key: string) => enabled || !off(key),
      tip: () => '暂不可用',
      markRedDotSeen: async () => {},
    };
    return { tabs: new HomeTabs(features, (text) => tips.push(text)), tips };
  };

  it.each([
    ['hidden', false, false, []],
    ['switched off', true, false, ['暂不可用']],
  ] as const)('leaves a %s page once the swipe has come to rest', (_, visible, enabled, expected) => {
    // Midway through the swipe nothing changes. At rest the index stays 0 and the jump count
    // rises, which brings the pages back; a tip comes just for the tab that is visible but
    // switched off.
    const { tabs, tips } = open(visible, enabled);
    tabs.swipedTo(1, false);
    expect([tabs.state, tips]).toEqual([{ index: 0, jumps: 0 }, []]);
    tabs.swipedTo(1, true);
    expect([tabs.state, tips]).toEqual([{ index: 0, jumps: 1 }, expected]);
  });

  it('follows a swipe without moving the pages, and a tap by moving them', () => {
    const { tabs } = open(true, true);
    tabs.swipedTo(1, false);
    expect(tabs.state).toEqual({ index: 1, jumps: 0 });
    tabs.tap(3);
    expect(tabs.state).toEqual({ index: 3, jumps: 1 });
  });
});
