/*
 * Runs the whole API over a fake transport and checks both directions: which request a call sends,
 * and what it makes of the reply. `transport.next` sets the answer to the coming request,
 * `transport.otherwise` the answer to those after it, and `transport.requests` records what was
 * sent. Further groups cover the matching of contacts, with its fallback to single searches, and
 * the preparing of pictures before an upload.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { ParseError } from '@/base';
import { HttpFailure, localFile } from '@/platform';
import { type Answer, FakeImageCodec, FakeTransport, jsonReply, MemoryPreferences } from '@/platform/testing';
import { ApiClient } from './ApiClient';
import { ChatImagePrepare } from './ChatImagePrepare';
import { createImApi, type ImApiService } from './ImApiService';
import { TokenStorage } from './TokenStorage';

let transport: FakeTransport;
let api: ImApiService;

// New objects for each test, so that recorded requests and waiting answers don't leak into the
// next one.
beforeEach(() => {
  transport = new FakeTransport();
  const client = new ApiClient(transport, new TokenStorage(new MemoryPreferences()));
  api = createImApi(client, new ChatImagePrepare(new FakeImageCodec()));
});

/**
 * The service wraps its results: code 200 carries the data, and any other code used here is a
 * refusal with a message.
 */
const data = (value: unknown) => jsonReply({ code: 200, data: value });
const refusal = (code: number, msg: string) => jsonReply({ code, msg });

/**
 * The name fills the `%s` in the title of the test.
 */
type Case = [name: string, call: (api: ImApiService) => Promise<unknown>, expected: unknown];

describe('what is sent', () => {
  // `setFriendPerm` sends the switches that the caller left out as null, which means "unchanged".
  const nulls = { chat_only: null, hide_my_moments: null, hide_their_moments: null };
  // The expected values show what is left out and what is kept. A `groupId` of '' disappears,
  // while a `peerUid` of 0 is sent as '0' in the history but a `toUid` of 0 is dropped from a
  // message. Limits are held between 1 and 100 for favourites: 0 becomes 1, and 500 becomes 100.
  it.each<Case>([
    ['a pref', (a) => a.setConversationPref('c', { pinned: false }), { conversation_id: 'c', pinned: false }],
    ['read', (a) => a.clearUnread('c'), { conversation_id: 'c', peer_uid: null }],
    ['history', (a) => a.messageHistory(30, { peerUid: 0, groupId: '' }), { peer_uid: '0', limit: '30' }],
    [
      'a search',
      (a) => a.conversationSearch({ conversationId: 'c', keyword: '' }),
      { conversation_id: 'c', limit: '50' },
    ],
    [
      'a message',
      (a) => a.sendChatMessage({ toUid: 0, groupId: 'g', msgType: 'text', content: {}, clientMsgId: '' }),
      { group_id: 'g', msg_type: 'text', content: {} },
    ],
    ['few favourites', (a) => a.favoriteList(0), { limit: '1' }],
    ['many favourites', (a) => a.favoriteList(500), { limit: '100' }],
    ['a favourite', (a) => a.updateFavorite('f', {}), { fav_id: 'f' }],
    [
      'a request',
      (a) => a.applyFriend(2, ' hi ', { groupId: ' g ', source: ' ' }),
      { to_uid: 2, message: ' hi ', group_id: 'g' },
    ],
    ['tags', (a) => a.setFriendPerm(2, { tags: 'x' }), { friend_id: 2, ...nulls, tags: 'x' }],
    [
      'a notice',
      (a) => a.updateGroupProfile('g', { notice: 'n' }),
      {
        group_id: 'g',
        name: null,
        notice: 'n',
        avatar: null,
        checkin_enabled: null,
        checkin_prompt_enabled: null,
        checkin_success_prompt: null,
      },
    ],
    ['the feed', (a) => a.momentFeed(), { limit: '30' }],
    ['a cover', (a) => a.getMomentCover(0), {}],
    [
      'a comment',
      (a) => a.commentMoment('m', 'x', { image: ' ' }),
      { moment_id: 'm', content: 'x', reply_to_uid: 0 },
    ],
    [
      'a card',
      (a) => a.bankCardAdd({ cardNo: '6222 0000 1111 2222', bankCode: '', cardType: 'debit' }),
      { card_no: '6222000011112222', card_type: 'debit', can_query: false },
    ],
    ['a claim', (a) => a.claimRedPacket('p', ' '), { packet_id: 'p' }],
    ['complaints', (a) => a.reportList(), { limit: '50' }],
  ])('%s', async (_name, call, expected) => {
    // Only the request matters here, so a call that can't make sense of the empty map may fail.
    transport.next(data({}));
    await call(api).catch(() => {});
    const [request] = transport.requests;
    // Without a request the empty address makes `URL` throw, so a call that sends nothing fails
    // the test.
    const query = Object.fromEntries(new URL(request?.url ?? '').searchParams);
    // A GET carries its values as texts in the query, hence '30'; other requests keep their types
    // in JSON. JSON drops undefined keys and keeps null ones, so the comparison tells the two
    // apart.
    expect(request?.method === 'GET' ? query : JSON.parse(request?.body as string)).toEqual(expected);
  });

  // The emoji takes two UTF-16 units, so the preview has 201. A cut after 200 would leave half an
  // emoji; the whole of it goes, and 199 letters remain.
  it('cuts the texts of a favourite without halving an emoji', async () => {
    transport.next(data('x'));
    const favorite = { msgId: 'm', msgType: 'text', content: { a: [1] }, fromUid: 1, conversationId: 'c' };
    const reply = await api.addFavorite({
      ...favorite,
      preview: `${'a'.repeat(199)}😀`,
      sourceName: 'b'.repeat(90),
    });
    // The reply was a text, not a map, and counts as an empty map instead of an error.
    expect(reply).toEqual({});
    expect(JSON.parse(transport.requests[0]?.body as string)).toMatchObject({
      content: { a: [1] },
      preview: 'a'.repeat(199),
      source_name: 'b'.repeat(80),
    });
  });
});

describe('what is read', () => {
  const message = { msg_id: 'm1' };
  // Here the reply stands last, after the expected result. Damaged parts are skipped: a list loses
  // entries of the wrong type, and a balance of 10.5 reads as 0. A null "list" lets the reader go
  // on to "rows", but a text there ends the search with no rows, although "items" has one.
  it.each<[...Case, unknown]>([
    ['absent list', (a) => a.conversationList(), [], null],
    ['bare history', async (a) => (await a.messageHistory(30, {})).map((m) => m.msgId), ['m1'], [message]],
    [
      'wrapped history',
      async (a) => (await a.messageHistory(30, {})).map((m) => m.msgId),
      ['m1'],
      { list: [message] },
    ],
    ['hidden ids', (a) => a.hiddenMessageIds('c'), ['1', 'b'], { msg_ids: [1, '', 'b'] }],
    ['check-ins', (a) => a.groupCheckinRecords('g'), { a: 1, lists: [{}] }, { a: 1, lists: [{}, 2] }],
    ['no check-ins', (a) => a.groupCheckinRecords('g'), { lists: [] }, { lists: 'x' }],
    ['a balance', (a) => a.walletBalance(), 1050, { balance_fen: '1050' }],
    ['a broken balance', (a) => a.walletBalance(), 0, { balance_fen: 10.5 }],
    ['no region', (a) => a.addressLastRegion(), '', null],
    ['rows', (a) => a.inviteList(), [{ a: 1 }], { list: null, rows: [{ a: 1 }, 3] }],
    ['a text as rows', (a) => a.inviteList(), [], { list: 'x', items: [{}] }],
    [
      'relays',
      (a) => a.callIceServers(),
      [{ urls: 'u' }],
      { iceServers: [{ urls: 'u' }, { urls: null }, {}] },
    ],
    ['a text as truth', (a) => a.peerIdBound(2), false, { id_bound: 'true' }],
  ])('%s', async (_name, call, expected, reply) => {
    transport.next(data(reply));
    expect(await call(api)).toEqual(expected);
  });

  // The counterpart of the lenient cases above: null may stand for an empty list, but a map or a
  // wrong item may not, and a missing group or moment is an error.
  it.each<[string, (api: ImApiService) => Promise<unknown>, unknown]>([
    ['a map as list', (a) => a.conversationList(), {}],
    ['a text as item', (a) => a.friendList(), ['x']],
    ['no group', (a) => a.groupInfo('g'), null],
    ['no moment', (a) => a.likeMoment('m'), null],
    ['a list as map', (a) => a.reportGroupScreenshot('g'), []],
  ])('fails on %s', async (_name, call, reply) => {
    transport.next(data(reply));
    await expect(call(api)).rejects.toBeInstanceOf(ParseError);
  });

  // Each request fails here. Relays then come back as an empty list and the binding as undefined,
  // for "unknown". The ID 0 is answered with true without asking, which is why three calls make
  // two requests.
  it('answers without the service where a call may not fail', async () => {
    transport.otherwise = new HttpFailure('connection');
    expect(await api.callIceServers()).toEqual([]);
    expect(await api.peerIdBound(2)).toBeUndefined();
    expect(await api.peerIdBound(0)).toBe(true);
    expect(transport.requests).toHaveLength(2);
  });
});

describe('matching contacts', () => {
  const keyword = (url: string) => new URL(url).searchParams.get('keyword') ?? '';
  // Both ways in which the service says that it has no matching: code 404, or another code with
  // this message.
  const missing: Answer[] = [refusal(404, ''), refusal(1, '接口不存在')];

  // The contact's name, trimmed, takes the place of the nickname; without one the nickname stays.
  it('names the users whom the service finds', async () => {
    transport.next(
      data([
        { id: 1, nickname: 'A', contact_name: ' Ann ' },
        { id: 2, nickname: 'B' },
      ]),
    );
    const users = await api.matchContacts([{ phone: '1', name: 'x' }]);
    expect(users.map(({ displayName }) => displayName)).toEqual(['Ann', 'B']);
  });

  it.each(missing)('searches number by number where the service has no matching', async (answer) => {
    // This answers the matching request, so the function below gets the searches only.
    transport.next(answer);
    transport.otherwise = ({ url }) => {
      // One failed search costs its own result only; the others still count.
      if (keyword(url) === '13800000003') return refusal(500, 'x');
      // The user with ID 0 must not appear in the result.
      if (keyword(url) === '5550000') return data([{ id: 0 }, { id: 9, nickname: 'Zoe' }]);
      return data([{ id: 7, nickname: 'N' }]);
    };
    // Entries two to four are one number in three spellings, so it is searched once, as
    // 13800000001. The first name that isn't blank wins: 'Ann', not ' ' or 'Other'. '12345' is too
    // short to be searched.
    const users = await api.matchContacts([
      { phone: '5550000', name: '' },
      { phone: '+86 138-0000-0001', name: ' ' },
      { phone: '13800000001', name: 'Ann' },
      { phone: '8613800000001', name: 'Other' },
      { phone: '12345', name: 'short' },
      { phone: '13800000003', name: 'fails' },
    ]);
    // The first request was the refused matching.
    expect(transport.requests.slice(1).map(({ url }) => keyword(url))).toEqual([
      '5550000',
      '13800000001',
      '13800000003',
    ]);
    // User 7 comes first although that number was searched second, so the result doesn't follow
    // the order of the searches.
    expect(users.map(({ id, displayName }) => [id, displayName])).toEqual([
      [7, 'Ann'],
      [9, 'Zoe'],
    ]);
  });

  it('stops after 120 numbers, six at a time', async () => {
    let open = 0;
    let most = 0;
    transport.next(refusal(404, ''));
    transport.otherwise = async () => {
      most = Math.max(most, ++open);
      // Gives the other searches of the same group time to start. Without this pause each would
      // end before the next began, and `most` would stay at 1.
      await Promise.resolve();
      open--;
      return data([]);
    };
    // All numbers differ, so none is dropped as a duplicate and only the limit can bring 130 down
    // to 120.
    await api.matchContacts(
      Array.from({ length: 130 }, (_, index) => ({ phone: String(13800000000 + index), name: '' })),
    );
    expect([transport.requests.length - 1, most]).toEqual([120, 6]);
  });

  // Code 500 doesn't mean that matching is absent, so there is no fallback, and the caller gets
  // the message.
  it('passes other failures on', async () => {
    transport.next(refusal(500, 'x'));
    await expect(api.matchContacts([])).rejects.toThrow('x');
  });
});

// The content is plain text in spite of the file name. The preparing rejects it, and nothing
// reaches the transport.
it('prepares a picture before it uploads it', async () => {
  await expect(api.uploadImage(localFile(new Blob(['x']), 'a.jpg'))).rejects.toThrow('无法识别的图片格式');
  expect(transport.requests).toEqual([]);
});
