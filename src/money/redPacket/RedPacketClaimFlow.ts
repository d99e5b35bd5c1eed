import { errorText, intOf, type JsonMap, textOf } from '@/base';

/** A red packet as its message and the chat know it. */
export interface RedPacketView {
  packetId: string;
  senderName: string;
  senderAvatar: string;
  greeting: string;
  cover: string;
}

interface DetailOptions {
  myClaimFen?: number;
  tip?: string;
  cannotClaimSelf?: boolean;
}

export interface RedPacketClaim {
  amountFen: number;
  status: string;
}

interface ClaimFlowParts {
  /** True when the user has pressed the button and seen it turn. */
  askToOpen: (packet: RedPacketView) => Promise<boolean | undefined>;
  claimRedPacket: (packetId: string, groupId: string) => Promise<JsonMap>;
  openDetail: (packet: RedPacketView & Required<DetailOptions>) => Promise<unknown>;
  /** Tells later whether nothing was opened or closed meanwhile. */
  watchTop: () => () => boolean;
  /** Tells later whether the page that the packet was tapped on is still open. */
  watchPage: () => () => boolean;
  toast: (message: string, durationMs: number) => void;
}

export class RedPacketClaimFlow {
  constructor(private readonly parts: ClaimFlowParts) {}

  /**
   * Lets the user open a packet and shows what was in it. Gives what the user has got, if anything. Only a page that
   * shows the packet's details itself names the group, and is left in place.
   */
  async showOpen(packet: RedPacketView, groupId?: string): Promise<RedPacketClaim | undefined> {
    const { askToOpen, claimRedPacket, watchTop, watchPage, toast } = this.parts;
    const [isStillWanted, isOpen] = [watchTop(), watchPage()];
    const isFromDetail = groupId !== undefined;
    if ((await askToOpen(packet)) !== true || !isOpen()) return undefined;
    let claim: RedPacketClaim;
    try {
      const answer = await claimRedPacket(packet.packetId, groupId ?? '');
      claim = { amountFen: intOf(answer.amount_fen), status: textOf(answer.status, 'pending') };
    } catch (error) {
      const message = errorText(error);
      if (message.includes('不能领取自己') && !isFromDetail && isStillWanted())
        await this.showDetail(packet, { tip: '等待对方领取', cannotClaimSelf: true });
      else if (isOpen()) toast(message, 5000);
      return undefined;
    }
    if (isStillWanted() && !isFromDetail) await this.showDetail(packet, { myClaimFen: claim.amountFen });
    return claim;
  }

  /** Ends when the page is closed. */
  async showDetail(
    packet: RedPacketView,
    { myClaimFen = 0, tip = '', cannotClaimSelf = false }: DetailOptions = {},
  ): Promise<void> {
    await this.parts.openDetail({ ...packet, myClaimFen, tip, cannotClaimSelf });
  }
}
