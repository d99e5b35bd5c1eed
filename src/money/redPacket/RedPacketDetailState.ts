/*
 * Holds what the detail page shows of one red packet, beginning with what the opener knew and
 * replacing it as answers arrive. Entering the page loads the details and starts following the
 * packet; both that load and later news go through one queue of questions, so answers are applied
 * in order. Each answer is merged into the state first, and then missing names and avatars are
 * looked up in the group. Claiming writes the result into the state before asking again, so it
 * survives a failed request.
 */
import { intOf, type JsonMap, lineOf, PageState, textOf } from '@/base';
import type { GroupInfo } from '@/service';
import { ownTip } from './ownTip';
import type { RedPacketClaim, RedPacketView } from './RedPacketClaimFlow';
import { parseClaims, type RedPacketClaimRecord, withMembers } from './RedPacketClaimRecord';

/**
 * Amounts are whole fen. Until the first answer, status is empty and isGroup is false, so neither
 * the claim button nor the list of shares can appear.
 */
export interface RedPacketDetail {
  myClaimFen: number;
  greeting: string;
  cover: string;
  tip: string;
  isGroup: boolean;
  /** Number of shares. */
  total: number;
  claimed: number;
  amountFen: number;
  claimedFenSum: number;
  status: string;
  groupId: string;
  claims: readonly RedPacketClaimRecord[];
  isLoading: boolean;
  isClaimedByMe: boolean;
}

interface RedPacketDetailParts {
  redPacketDetail: (packetId: string) => Promise<JsonMap>;
  groupInfo: (groupId: string) => Promise<Pick<GroupInfo, 'members'>>;
  /** Calls back whenever the packet has changed, until the result is called. */
  follow: (onNews: () => void) => () => void;
  /** Lets the user open the packet. */
  claim: (packet: RedPacketView, groupId: string) => Promise<RedPacketClaim | undefined>;
}

/**
 * Must stay the same text that ownTip returns for a single share, because show compares tips with
 * it.
 */
const waiting = '等待对方领取';

export class RedPacketDetailState extends PageState<RedPacketDetail> {
  /**
   * Does nothing until enter replaces it, so leave also works for a packet without an id, which is
   * not followed.
   */
  private stopFollowing = (): void => {};
  /**
   * The end of the queue of questions. It does not reject, since refresh catches its own failures,
   * so one failed request cannot block the next.
   */
  private asked = Promise.resolve();
  private isAskingNext = false;
  /** What the opener said of the packet no longer holds. */
  private hasChanged = false;

  constructor(
    private readonly parts: RedPacketDetailParts,
    private readonly packet: RedPacketView & { myClaimFen: number; tip: string },
  ) {
    const { myClaimFen, greeting, cover, tip } = packet;
    super({
      myClaimFen,
      greeting,
      cover,
      tip,
      isGroup: false,
      total: 1,
      claimed: 0,
      amountFen: 0,
      claimedFenSum: 0,
      status: '',
      groupId: '',
      claims: [],
      isLoading: false,
      isClaimedByMe: false,
    });
  }

  override enter(): void {
    super.enter();
    if (!this.packet.packetId) return;
    void this.load();
    // News asks directly instead of through load, so it shows no spinner and does not hide the
    // claim button.
    this.stopFollowing = this.parts.follow(() => {
      this.hasChanged = true;
      void this.ask();
    });
  }

  override leave(): void {
    super.leave();
    this.stopFollowing();
  }

  async claim(): Promise<void> {
    const { packet, state } = this;
    if (!packet.packetId) return;
    const view = {
      ...packet,
      greeting: state.greeting || packet.greeting,
      cover: state.cover || packet.cover,
    };
    // The packet is opened with the newest greeting and cover, and with the group id, which the
    // params lack and an answer has to supply. No result means nothing was claimed, so the state
    // stays untouched.
    const claim = await this.parts.claim(view, state.groupId);
    if (!claim || !this.isShown) return;
    // Written before loading: if that request fails, the amount stays and canClaim is already
    // false.
    this.update({ myClaimFen: claim.amountFen, isClaimedByMe: true, status: claim.status, tip: '' });
    await this.load();
  }

  private async load(): Promise<void> {
    this.update({ isLoading: true });
    await this.ask();
    this.update({ isLoading: false });
  }

  /** One question at a time, and one more for all that was heard meanwhile. */
  private ask(): Promise<void> {
    if (this.isAskingNext) return this.asked;
    this.isAskingNext = true;
    // The flag falls when the question starts, not when it ends, so news during a running request
    // still queues another. Three pieces of news during one request lead to a single further
    // request: the first queues it and the other two share its promise.
    this.asked = this.asked.then(() => {
      this.isAskingNext = false;
      return this.refresh();
    });
    return this.asked;
  }

  /** Without an answer the page keeps what it knows. */
  private async refresh(): Promise<void> {
    if (!this.isShown) return;
    try {
      const answer = await this.parts.redPacketDetail(this.packet.packetId);
      // The page may have been left while the request ran.
      if (!this.isShown) return;
      this.show(answer);
      // Runs after show, so a failed group lookup still leaves the new details on the page, just
      // without the added names.
      await this.nameClaims();
    } catch {
      // The page says what it was opened with.
    }
  }

  private show(answer: JsonMap): void {
    const { state } = this;
    // A missing or zero amount does not erase a share already known from the opener or from
    // claiming.
    const myClaimFen = intOf(answer.my_claim_fen);
    const groupId = textOf(answer.group_id).trim();
    const total = intOf(answer.total, 1);
    const claims = parseClaims(answer.claims);
    const detail = {
      myClaimFen: myClaimFen > 0 ? myClaimFen : state.myClaimFen,
      isClaimedByMe: answer.claimed_by_me === true || myClaimFen > 0,
      greeting: lineOf(answer.greeting, state.greeting),
      cover: textOf(answer.cover, state.cover),
      status: textOf(answer.status),
      isGroup: answer.is_group === true || groupId !== '' || total > 1,
      total,
      claimed: intOf(answer.claimed),
      amountFen: intOf(answer.amount_fen),
      claims,
      claimedFenSum: intOf(answer.claimed_fen_sum) || claims.reduce((sum, { fen }) => sum + fen, 0),
      groupId,
    };
    // The opener's tip is kept until news arrives, then worked out afresh: 已领取 0/3 becomes 红包已被领完
    // once the status is claimed. An empty tip stays empty here.
    const given = state.tip && this.hasChanged ? ownTip(detail.status, detail.claimed, total) : state.tip;
    // The waiting text speaks of a single receiver, so it is dropped for groups.
    const tip = detail.isGroup && given === waiting ? '' : given;
    // The condition reads as (tip || packet.tip). If the opener gave a tip, even one just dropped,
    // none is derived from the status in its place.
    this.update({ ...detail, tip: tip || this.packet.tip ? tip : tipOf(detail) });
  }

  private async nameClaims(): Promise<void> {
    const { claims, groupId } = this.state;
    // An empty list also ends here, because every is true for it, so no members are fetched before
    // somebody has claimed.
    if (!groupId || claims.every(({ nickname, avatar }) => nickname && avatar)) return;
    const { members } = await this.parts.groupInfo(groupId);
    if (this.isShown) this.update({ claims: withMembers(claims, members) });
  }
}

function tipOf({ isGroup, status, claimed, total }: Omit<RedPacketDetail, 'tip' | 'isLoading'>): string {
  if (!isGroup) return '';
  if (status === 'expired' || status === 'refunded') return '红包已失效';
  return status === 'claimed' && claimed >= total ? '红包已被领完' : '';
}

/** Whether the user may still take a share here. */
export function canClaim({ isLoading, isGroup, status, isClaimedByMe }: RedPacketDetail): boolean {
  return !isLoading && isGroup && status === 'pending' && !isClaimedByMe;
}

/** The largest share once all are gone; 0 while nobody can be called the luckiest. */
export function bestLuckFen({ isGroup, total, claims, claimed, status }: RedPacketDetail): number {
  // Needs at least two listed claims, since a single one has nothing to be compared with.
  const isOver = isGroup && total > 1 && claims.length > 1 && claimed >= total && status === 'claimed';
  return isOver ? Math.max(...claims.map(({ fen }) => fen)) : 0;
}
