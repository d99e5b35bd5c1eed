/*
 * Checks how claims are parsed, how the claim flow treats opening, leaving and refusals, and how
 * the detail state merges answers. Two helpers build the subject with stubbed parts: flow for the
 * claim flow, and open for a detail state that has already been entered and has finished its first
 * load. Each test changes only the answer or the opener's values that matter to it, then reads the
 * result, the state or the stubs' calls.
 */
import { describe, expect, it, test, vi } from 'vitest';
import type { JsonMap } from '@/base';
import { settle } from '@/base/testing';
import { ApiException } from '@/service';
import { RedPacketClaimFlow } from './RedPacketClaimFlow';
import { parseClaims } from './RedPacketClaimRecord';
import { bestLuckFen, canClaim, RedPacketDetailState } from './RedPacketDetailState';

const packet = { packetId: 'p', senderName: '小明', senderAvatar: '', greeting: '', cover: '' };

test('reads of claims what names somebody', () => {
  // The first three entries have no usable uid and are dropped. Numbers sent as text are read, so
  // '7' and '88' become 7 and 88, names are trimmed, and a fraction of a fen counts as 0. The
  // amount may come as amount_fen or as fen.
  const given = [
    3,
    { uid: 'x' },
    { uid: 0 },
    { uid: '7', amount_fen: '88', name: ' 小红 ' },
    { uid: 8, fen: 2.5 },
  ];
  const empty = { nickname: '', avatar: '', claimedAt: '' };
  expect(parseClaims(given)).toEqual([
    { ...empty, uid: 7, fen: 88, nickname: '小红' },
    { ...empty, uid: 8, fen: 0 },
  ]);
  expect(parseClaims('x')).toEqual([]);
});

describe('opening a packet', () => {
  // By default the user opens the packet, stays where they are and gets 188 fen.
  function flow({
    opens = true,
    hasGoneOn = false,
    answer = async (): Promise<JsonMap> => ({ amount_fen: '188' }),
  } = {}) {
    const claimRedPacket = vi.fn(answer);
    const openDetail = vi.fn(async (_packet: object) => undefined);
    const toast = vi.fn();
    const parts = { askToOpen: async () => opens, claimRedPacket, openDetail, toast };
    // Each watch returns a function that is asked later whether the user is still there; hasGoneOn
    // makes the one from watchTop say no.
    const watches = { watchTop: () => () => !hasGoneOn, watchPage: () => () => true };
    return { ...parts, flow: new RedPacketClaimFlow({ ...parts, ...watches }) };
  }
  const refusal = (message: string) => ({ answer: () => Promise.reject(new ApiException(400, message)) });

  it('claims only after the user has opened it, then shows the amount', async () => {
    const left = flow({ opens: false });
    expect(await left.flow.showOpen(packet)).toBeUndefined();
    expect(left.claimRedPacket).not.toHaveBeenCalled();
    const { flow: opened, openDetail, claimRedPacket } = flow();
    // The amount arrives as text and comes out as a number; an answer without a status counts as
    // pending.
    expect(await opened.showOpen(packet)).toEqual({ amountFen: 188, status: 'pending' });
    expect(claimRedPacket).toHaveBeenCalledWith('p', '');
    expect(openDetail.mock.calls[0]![0]).toMatchObject({ myClaimFen: 188, tip: '' });
  });

  it('gives whoever has gone on meanwhile what they have got, and opens nothing over their page', async () => {
    // The claim has already succeeded by then, so its result is still returned although no page
    // opens.
    const { flow: left, openDetail } = flow({ hasGoneOn: true });
    expect(await left.showOpen(packet)).toEqual({ amountFen: 188, status: 'pending' });
    expect(openDetail).not.toHaveBeenCalled();
  });

  it('names the group from the details, and opens them no second time', async () => {
    const { flow: opened, openDetail, claimRedPacket } = flow();
    // A group id is passed when the details page itself starts the claim, so that page is already
    // open.
    await opened.showOpen(packet, 'g');
    expect(claimRedPacket).toHaveBeenCalledWith('p', 'g');
    expect(openDetail).not.toHaveBeenCalled();
  });

  // Only a refusal of one's own packet without a group id opens the details, with the waiting tip.
  // The other two show the server's message as a toast for 5000 ms.
  it.each([
    ['红包已被领完', undefined, false],
    ['不能领取自己发出的红包', 'g', false],
    ['不能领取自己发出的红包', undefined, true],
  ])('refused with %s in group %s shows the details: %s', async (message, groupId, showsDetail) => {
    const { flow: refused, openDetail, toast } = flow(refusal(message));
    expect(await refused.showOpen(packet, groupId)).toBeUndefined();
    expect(toast.mock.calls).toEqual(showsDetail ? [] : [[message, 5000]]);
    const own = { tip: '等待对方领取', cannotClaimSelf: true };
    expect(openDetail.mock.calls.map(([shown]) => shown)).toMatchObject(showsDetail ? [own] : []);
  });
});

describe('the details', () => {
  // Returns the stubs along with the state, so a test can count calls or change the next answer
  // after the first load.
  async function open(answer: JsonMap, given = {}) {
    const parts = {
      redPacketDetail: vi.fn(async () => answer),
      groupInfo: vi.fn(async () => ({
        members: [{ user_id: 7, nickname: '', user: { nickname: '小红', avatar: 'a.png' } }],
      })),
      claim: vi.fn(async () => ({ amountFen: 66, status: 'claimed' })),
      follow: vi.fn((_onNews: () => void) => () => {}),
    };
    const detail = new RedPacketDetailState(parts, { ...packet, myClaimFen: 0, tip: '', ...given });
    detail.enter();
    await settle();
    return { detail, ...parts };
  }
  // Gives uids 7, 8 and 9; uid 7 matches the one member in the groupInfo stub, whose own nickname
  // is empty, so the name comes from the nested user.
  const claims = [300, 500, 500].map((fen, at) => ({ uid: at + 7, fen }));

  // No news arrives in these cases, so the opener's tip is kept, except that waiting is dropped
  // for groups. Without a tip, one is derived from the status, but for groups alone: the last row
  // has a single share and stays silent.
  it.each<[JsonMap, string, string]>([
    [{ total: 3 }, '等待对方领取', ''],
    [{ total: 1 }, '等待对方领取', '等待对方领取'],
    [{ total: 3, status: 'expired' }, '', '红包已失效'],
    [{ total: 3, status: 'expired' }, '已领取 1/3', '已领取 1/3'],
    [{ is_group: true, status: 'claimed', claimed: 1 }, '', '红包已被领完'],
    [{ status: 'expired' }, '', ''],
  ])('of %j opened with "%s" say "%s"', async (answer, tip, shown) => {
    expect((await open(answer, { tip })).detail.state.tip).toBe(shown);
  });

  it('mark the luckiest once all is gone, name everybody and sum up', async () => {
    const answer = { total: 3, claimed: 3, claims, group_id: ' g ', claimed_fen_sum: 0 };
    // The group id is trimmed before use, and a sum of 0 is replaced by adding the shares: 300 +
    // 500 + 500 = 1300.
    const { detail } = await open({ ...answer, status: 'claimed' });
    expect(bestLuckFen(detail.state)).toBe(500);
    expect(detail.state.claimedFenSum).toBe(1300);
    expect(detail.state.claims[0]).toMatchObject({ nickname: '小红', avatar: 'a.png' });
    expect(bestLuckFen((await open({ ...answer, status: 'pending' })).detail.state)).toBe(0);
    // Everything is taken but only one claim is listed, so nobody is called the luckiest.
    const single = { total: 2, claimed: 2, claims: claims.slice(0, 1), status: 'claimed' };
    expect(bestLuckFen((await open(single)).detail.state)).toBe(0);
  });

  it('offer a share to who has none, and keep what was known without an answer', async () => {
    const { detail, claim, redPacketDetail } = await open({ group_id: 'g', total: 2, status: 'pending' });
    expect(canClaim(detail.state)).toBe(true);
    // Fails the load that follows the claim, so the amount and status checked below can only come
    // from the claim's own result.
    redPacketDetail.mockRejectedValueOnce(new Error('offline'));
    await detail.claim();
    expect(claim).toHaveBeenCalledWith(expect.objectContaining({ packetId: 'p' }), 'g');
    expect(canClaim(detail.state)).toBe(false);
    expect(detail.state).toMatchObject({ myClaimFen: 66, status: 'claimed', isLoading: false });
  });

  it('follow what others take, and ask once more for a burst of it', async () => {
    const { detail, follow, redPacketDetail } = await open({ total: 3 }, { tip: '已领取 0/3' });
    const [onNews] = follow.mock.calls[0]!;
    redPacketDetail.mockResolvedValue({ total: 3, claimed: 3, status: 'claimed' });
    // The three calls come before the queued question starts, so they share it: one request here
    // after the one made on entering.
    for (let claim = 0; claim < 3; claim++) onNews();
    // News must not show the spinner.
    expect(detail.state.isLoading).toBe(false);
    await settle();
    expect(detail.state).toMatchObject({ claimed: 3, tip: '红包已被领完' });
    expect(redPacketDetail.mock.calls.length).toBeLessThan(4);
  });

  it('of a packet without an id ask nothing', async () => {
    expect((await open({}, { packetId: '' })).redPacketDetail).not.toHaveBeenCalled();
  });
});
