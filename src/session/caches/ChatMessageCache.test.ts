/*
 * Tests the message cache against databases and preferences that live in memory. `restart` builds
 * another cache on the same two stores, so what it loads has reached the disk, while `loadSync` on
 * the cache already in use shows its memory. The account is the variable `viewer`, read through a
 * callback, so a test switches accounts by assigning it. Everything shared is built anew before
 * each test.
 */
import { beforeEach, describe, expect, it, test } from 'vitest';
import { MemoryDatabases, MemoryPreferences } from '@/platform/testing';
import { ChatMessage, type ChatMessageFields } from '@/service';
import { ChatMessageCache } from './ChatMessageCache';
import { PendingRecalls } from './PendingRecalls';

const chat = 'g_1';
const start = Date.UTC(2024, 0, 1);

/**
 * The number gives both the id and the time, one second apart, so a higher number is a newer
 * message and equal numbers give equal messages.
 */
function message(number: number, fields: Partial<ChatMessageFields> = {}): ChatMessage {
  const createdAt = new Date(start + number * 1000).toISOString();
  return new ChatMessage({ msgId: `m${number}`, fromUid: 1, createdAt }, fields);
}
/**
 * Both ends are included: 51 to 250 are 200 messages.
 */
const messages = (from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, index) => message(from + index));

let databases: MemoryDatabases;
let preferences: MemoryPreferences;
let recalls: PendingRecalls;
let viewer: number;
let cache: ChatMessageCache;
/** The app starts anew, having forgotten the recalls that wait unless they are given. */
const restart = (waiting = new PendingRecalls(new MemoryPreferences(), () => viewer)) =>
  new ChatMessageCache(databases, preferences, waiting, () => viewer);
/**
 * Reads as whichever account `viewer` names at that moment.
 */
const idsOnDisk = async () => (await restart().load(chat)).map(({ msgId }) => msgId);

beforeEach(() => {
  databases = new MemoryDatabases();
  preferences = new MemoryPreferences();
  recalls = new PendingRecalls(preferences, () => viewer);
  viewer = 1;
  cache = new ChatMessageCache(databases, preferences, recalls, () => viewer);
});

// Of 250 confirmed messages the oldest 50 go. The three unsent ones have the latest times, so they
// would push out others if they counted. Memory is compared before `saving` is awaited, which
// shows that it changes without waiting for the disk.
test('save keeps the newest 200 confirmed messages, at once in memory and then on disk', async () => {
  const unsent = [
    message(901, { status: 'sending' }),
    message(902, { msgId: 'c_1' }),
    message(903, { msgId: '' }),
  ];
  const saving = cache.save(chat, [...messages(1, 250), ...unsent]);
  expect(cache.loadSync(chat)).toEqual(messages(51, 250));
  await saving;
  expect(await restart().load(chat)).toEqual(messages(51, 250));
});

// The new cache has loaded nothing when both calls start, so each has to build on the stored rows
// and neither may lose the other's. Message 199 comes twice and counts once: 204 different ones
// less the oldest 4 leave 5 to 204.
test('upsert adds to what is on disk and drops the oldest', async () => {
  await cache.save(chat, messages(1, 199));
  const next = restart();
  await Promise.all([next.upsert(chat, messages(199, 202)), next.upsert(chat, messages(203, 204))]);
  expect(next.loadSync(chat)).toEqual(messages(5, 204));
  expect(await restart().load(chat)).toEqual(messages(5, 204));
});

// Message 3 is older than the oldest one held, and nothing tells whether 4 to 9 exist, so the list
// stays at 10 to 12.
test('upsert takes no message that would leave a hole behind it', async () => {
  await cache.save(chat, messages(10, 12));
  await cache.upsert(chat, messages(3, 3));
  expect(cache.loadSync(chat)).toEqual(messages(10, 12));
});

test('a recall stays on disk when an older copy of the message arrives', async () => {
  await cache.save(chat, [message(1, { status: 'recalled' })]);
  await restart().upsert(chat, [message(1)]);
  expect((await restart().load(chat))[0]?.isRecalled).toBe(true);
});

// `load` is deliberately not awaited before `clear`: rows that it was already reading must not
// come back into memory afterwards.
test('a conversation that is cleared while it loads stays empty', async () => {
  await cache.save(chat, messages(1, 3));
  const next = restart();
  await next.init();
  const loading = next.load(chat);
  await next.clear(chat);
  await loading;
  expect([next.loadSync(chat), await idsOnDisk()]).toEqual([[], []]);
});

// The ids come with a leading space, twice, and with an empty one between, 341 in all. They still
// have to match the 170 stored messages, which leaves 171 to 200.
test('removed messages are gone from memory and disk', async () => {
  await cache.save(chat, messages(1, 200));
  const ids = messages(1, 170).map(({ msgId }) => ` ${msgId}`);
  await cache.removeMessages(chat, [...ids, '', ...ids]);
  expect(cache.loadSync(chat)).toEqual(messages(171, 200));
  expect(await restart().load(chat)).toEqual(messages(171, 200));
});

// Message 2 was already in the saved list, so only 3 counts as having come by itself.
test('rows that came one by one are told apart, also after a restart, until the whole list is saved', async () => {
  await cache.save(chat, messages(1, 2));
  await cache.upsert(chat, messages(2, 3));
  const next = restart();
  await next.load(chat);
  expect([...next.idsAfterGap(chat)]).toEqual(['m3']);
  await next.save(chat, next.loadSync(chat));
  expect(next.idsAfterGap(chat).size).toBe(0);
});

describe('accounts of one device', () => {
  // Account 2 stores and clears a message with the same conversation and id as one of account 1,
  // whose three rows must not be touched.
  it('keep their messages apart', async () => {
    await cache.save(chat, messages(1, 3));
    viewer = 2;
    expect([cache.loadSync(chat), await idsOnDisk()]).toEqual([[], []]);
    await cache.upsert(chat, messages(3, 3));
    await cache.clear(chat);
    viewer = 1;
    expect([cache.loadSync(chat).length, await idsOnDisk()]).toEqual([3, ['m1', 'm2', 'm3']]);
  });

  // What was saved while `viewer` was 0 goes to account 1, which loads first. Account 2 then finds
  // nothing, and account 1 keeps it.
  it('leave what all of them shared to the first that asks', async () => {
    viewer = 0;
    await cache.save(chat, messages(1, 3));
    viewer = 1;
    expect(await idsOnDisk()).toEqual(['m1', 'm2', 'm3']);
    viewer = 2;
    expect(await idsOnDisk()).toEqual([]);
    viewer = 1;
    expect(await idsOnDisk()).toEqual(['m1', 'm2', 'm3']);
  });

  // Account 1 saves before it has loaded the shared messages. They must not turn up beside message
  // 9, nor after the clearing, when an empty list could look like one never filled.
  it('do not get back what was replaced while all of them shared it', async () => {
    viewer = 0;
    await cache.save(chat, messages(1, 3));
    viewer = 1;
    await restart().save(chat, messages(9, 9));
    expect(await idsOnDisk()).toEqual(['m9']);
    await restart().clear(chat);
    expect(await idsOnDisk()).toEqual([]);
  });
});

describe('a recall that the service has not confirmed', () => {
  const shown = message(1).copyWith({ status: 'recalled', content: { text: '', recall_by: 1 } });
  beforeEach(async () => {
    await cache.save(chat, messages(1, 2));
    // The recall is announced before the cache gets the recalled copy, so that the copy is known
    // as unconfirmed. Saving the whole list afterwards takes it through the second way of writing
    // as well.
    recalls.begin(message(1), shown);
    await cache.upsert(chat, [shown]);
    await cache.save(chat, cache.loadSync(chat));
  });

  // `restart` without an argument knows of no waiting recall, so it shows the bare row, still the
  // original. After `refuse` the first cache shows the original again without being told
  // separately.
  it('is shown but not stored, and can be taken back', async () => {
    expect(cache.loadSync(chat)[0]).toEqual(shown);
    expect((await restart().load(chat))[0]).toEqual(message(1));
    expect(recalls.refuse('m1')).toEqual(message(1));
    expect(cache.loadSync(chat)[0]).toEqual(message(1));
  });

  // Saving the whole list with the recall still waiting must not make it final. Account 2 neither
  // sees it nor can refuse it. The last line reads the preferences anew, so the refusal has to be
  // stored too.
  it('is still shown after a restart, to the account that made it, and can be taken back', async () => {
    const again = new PendingRecalls(preferences, () => viewer);
    const restarted = restart(again);
    expect((await restarted.load(chat))[0]).toEqual(shown);
    await restarted.save(chat, restarted.loadSync(chat));
    viewer = 2;
    expect([again.ids, again.refuse('m1')]).toEqual([[], undefined]);
    viewer = 1;
    expect(again.refuse('m1')).toEqual(message(1));
    expect(restarted.loadSync(chat)[0]).toEqual(message(1));
    expect(new PendingRecalls(preferences, () => viewer).ids).toEqual([]);
  });

  // This copy has the same status and content as `shown` but is a separate object, so these two
  // fields alone can't tell the service's copy from the local one.
  it("is final once the service's own copy arrives", async () => {
    await cache.upsert(chat, [message(1, { status: 'recalled', content: { text: '', recall_by: 1 } })]);
    expect(recalls.ids).toEqual([]);
    expect((await restart().load(chat))[0]?.isRecalled).toBe(true);
  });
});

describe('history of earlier versions', () => {
  // One usable list, one key without a conversation id, one value that is no list and one that is
  // no JSON.
  const legacy = {
    im_hist_v1_g_1: JSON.stringify(messages(1, 2).map((item) => item.toJson())),
    im_hist_v1_: '[]',
    im_hist_v1_x: '{}',
    im_hist_v1_y: '!',
  };

  it('moves into the database', async () => {
    preferences = new MemoryPreferences(legacy);
    expect(await idsOnDisk()).toEqual(['m1', 'm2']);
    // The two unusable values are removed along with the moved list; only the key without an id
    // stays.
    expect(preferences.keys()).toEqual(['im_hist_v1_']);
  });

  // The messages are shown all the same, but the old entry has to remain, since the copy would be
  // lost with the page.
  it('stays where it is while the database lasts only as long as the page', async () => {
    preferences = new MemoryPreferences(legacy);
    databases.isDurable = false;
    expect(await idsOnDisk()).toEqual(['m1', 'm2']);
    expect(preferences.keys()).toContain('im_hist_v1_g_1');
  });

  it('stays where it is when it cannot be written', async () => {
    preferences = new MemoryPreferences({ im_hist_v1_g_1: legacy.im_hist_v1_g_1 });
    // Creates the table beforehand without the columns that messages need, so writing fails.
    // `init` must still resolve, and the old entry must survive.
    await databases.open('im_messages_v1.db', 1, () => ['CREATE TABLE messages (wrong TEXT)']);
    await restart().init();
    expect(preferences.keys()).toEqual(['im_hist_v1_g_1']);
  });
});

// The same cache opens the database once the failure is gone. Message 1 stays in memory but its
// write failed and isn't made up for, so the disk has only message 2.
test('opening that failed is tried again, and memory works meanwhile', async () => {
  databases.failure = new Error('busy');
  await expect(Promise.all([cache.init(), cache.save(chat, messages(1, 1))])).rejects.toThrow('busy');
  expect(cache.loadSync(chat)).toEqual(messages(1, 1));
  databases.failure = undefined;
  await cache.upsert(chat, messages(2, 2));
  expect(await idsOnDisk()).toEqual(['m2']);
});

// The list is nested 100,000 levels deep. Its message must still come back with its text, and
// messages 1 and 3, saved in the same call, must not be lost with it.
test('a message that is too deep to be written whole keeps no other from the disk', async () => {
  const list = JSON.parse(`${'['.repeat(100_000)}${']'.repeat(100_000)}`);
  await cache.save(chat, [message(1), message(2, { content: { text: 'deep', list } }), message(3)]);
  expect((await restart().load(chat)).map(({ text }) => text)).toEqual(['', 'deep', '']);
});
