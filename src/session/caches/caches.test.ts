import { beforeEach, describe, expect, it } from 'vitest';
import { MemoryDatabases, MemoryPreferences } from '@/platform/testing';
import { ConversationItem, FriendUser, GroupInfo } from '@/service';
import { ChatMemberCache } from './ChatMemberCache';
import { GroupInfoCache } from './GroupInfoCache';
import { HomeSnapshotCache } from './HomeSnapshotCache';

let databases: MemoryDatabases;
beforeEach(() => {
  databases = new MemoryDatabases();
});

describe('ChatMemberCache', () => {
  const open = async (preferences = new MemoryPreferences()) => {
    const cache = new ChatMemberCache(databases, preferences);
    await cache.init();
    return cache;
  };

  it('keeps the newest name and avatar of everybody, also of those who have left', async () => {
    const cache = await open();
    await cache.save('g_1', new Map([[9, 'gone']]), new Map());
    const names = new Map([
      [1, 'a'],
      [2, 'b'],
    ]);
    const avatars = new Map([
      [2, 'B'],
      [3, 'C'],
    ]);
    await cache.save('g_1', names, avatars);
    cache.loadSync('g_1').clear();
    const expected = new Map([
      [1, { name: 'a', avatar: '' }],
      [2, { name: 'b', avatar: 'B' }],
      [3, { name: '', avatar: 'C' }],
      [9, { name: 'gone', avatar: '' }],
    ]);
    expect(cache.loadSync('g_1')).toEqual(expected);
    expect((await open()).loadSync('g_1')).toEqual(expected);
  });

  it('prefers what was saved while it opened', async () => {
    await (await open()).save('g_1', new Map([[1, 'old']]), new Map());
    const cache = new ChatMemberCache(databases, new MemoryPreferences());
    await Promise.all([cache.init(), cache.save('g_1', new Map([[1, 'new']]), new Map())]);
    expect(cache.loadSync('g_1').get(1)?.name).toBe('new');
  });

  it('takes over the members of earlier versions', async () => {
    const preferences = new MemoryPreferences({
      im_members_v1_: '{}',
      im_members_v1_g_1: '{"7":{"name":"a"},"x":{"name":"b"},"8":1}',
    });
    expect([...(await open(preferences)).loadSync('g_1').keys()]).toEqual([7]);
    expect(preferences.keys()).toEqual([]);
  });
});

describe('GroupInfoCache', () => {
  it('has every stored group in memory after opening, damaged ones left out', async () => {
    const preferences = new MemoryPreferences({ im_group_info_v1_old: '{"group_id":"2","name":"two"}' });
    const cache = new GroupInfoCache(databases, preferences, () => 1);
    await cache.save(new GroupInfo({ groupId: '1', name: 'one' }));
    await cache.save(new GroupInfo({ groupId: '1', name: 'uno' }));
    const database = await databases.open('im_group_info_v1.db', 1, () => []);
    await database.run({ sql: "INSERT INTO group_info VALUES ('3', '{')" });

    const next = new GroupInfoCache(databases, preferences, () => 1);
    await next.init();
    expect(['1', '2', '3', ''].map((id) => next.loadSync(id)?.name)).toEqual([
      'uno',
      'two',
      undefined,
      undefined,
    ]);
    expect(preferences.keys()).toEqual([]);
  });
});

it('tells each account its own part in a group that several are in', async () => {
  let uid = 1;
  const open = async () => {
    const cache = new GroupInfoCache(databases, new MemoryPreferences(), () => uid);
    await cache.init();
    return cache;
  };
  const own = { role: 'owner', myNickname: '群主', checkinChecked: true };
  const members = [
    { user_id: 1, role: 'owner' },
    { user_id: 2, role: 'admin', nickname: '二号' },
    { user_id: 3 },
  ];
  await (await open()).save(new GroupInfo({ groupId: '9', ownerId: 1, members, ...own }));
  const cache = await open();
  const seenBy = (viewer: number) => {
    uid = viewer;
    return cache.loadSync('9');
  };
  expect(seenBy(1)).toMatchObject(own);
  expect(seenBy(2)).toMatchObject({ role: 'admin', myNickname: '二号', checkinChecked: false });
  expect(seenBy(3)).toMatchObject({ role: 'member', myNickname: '' });
  expect(seenBy(4)).toBeUndefined();
});

describe('HomeSnapshotCache', () => {
  const rows = [new ConversationItem({ conversationId: 'g_1' }), new ConversationItem()];
  const friends = [new FriendUser({ id: 5 }), new FriendUser()];
  const groups = [new GroupInfo({ groupId: '1' })];

  it('gives each user the last lists, from disk without the unusable entries', async () => {
    const cache = new HomeSnapshotCache(databases);
    await cache.saveAll(7, rows, friends, []);
    await cache.saveAll(7, rows, friends, groups);
    expect((await cache.ensureLoaded(7)).friends).toBe(friends);
    cache.clearMemory();
    expect(await cache.ensureLoaded(7)).toEqual({
      conversations: rows.slice(0, 1),
      friends: friends.slice(0, 1),
      groups,
    });
    expect(await cache.ensureLoaded(8)).toEqual({ conversations: [], friends: [], groups: [] });
  });

  it('loses only the list that is damaged', async () => {
    const cache = new HomeSnapshotCache(databases);
    await cache.saveAll(7, rows, friends, groups);
    const database = await databases.open('im_home_snapshot_v1.db', 1, () => []);
    await database.run({ sql: "UPDATE home_snap SET payload = '[{' WHERE kind = 'friends'" });
    cache.clearMemory();
    expect(await cache.ensureLoaded(7)).toMatchObject({ friends: [], groups });
  });

  it('writes a list again after its write failed', async () => {
    const cache = new HomeSnapshotCache(databases);
    await cache.init();
    databases.failure = new Error('full');
    await cache.saveAll(7, rows, friends, groups);
    databases.failure = undefined;
    await cache.saveAll(7, rows, friends, groups);
    cache.clearMemory();
    expect((await cache.ensureLoaded(7)).groups).toEqual(groups);
  });
});
