/*
 * Loads the memberships on offer, picks one in advance, and buys the chosen one by the payment
 * that PaymentState provides. Entering the page starts the loading, whose result fills the state;
 * buying then takes plan and price from that state. The service's answers pass through the
 * membership store, so a purchase updates the remembered status too.
 */
import { errorText, intOf, isMap, type JsonMap, listOf, textOf, yuan } from '@/base';
import { type Paying, type PaymentParts, PaymentState } from '@/money';
import type { ImApiService } from '@/service';
import type { VipStore } from '../VipStore';

interface Plan {
  id: string;
  title: string;
  priceFen: number;
}

interface Offer extends Paying {
  /** Undefined while they are loaded. */
  plans: readonly Plan[] | undefined;
  chosenId: string;
  /** How many people groups and friends may be for members. */
  groupMembers: number;
  friends: number;
  failure: string;
}

interface BuyVipParts extends PaymentParts {
  api: Pick<ImApiService, 'vipActivate'>;
  membership: Pick<VipStore, 'askForStatus' | 'learnFrom' | 'reload'>;
}

export class BuyVip extends PaymentState<Offer, BuyVipParts> {
  constructor(parts: BuyVipParts) {
    super(
      parts,
      { plans: undefined, chosenId: '', groupMembers: 0, friends: 0, failure: '', isPaying: false },
      { kind: 'vip' },
    );
  }

  override enter(): void {
    super.enter();
    void this.load();
  }

  load = async (): Promise<void> => {
    this.update({ failure: '' });
    try {
      const status = await this.parts.membership.askForStatus();
      const plans = listOf(status.plans).filter(isMap).map(readPlan);
      const limits = isMap(status.member_limits) ? status.member_limits : {};
      // In order of preference: what openReceivers gives, the plan of the status, then the last
      // one listed. With "month" and "year" on offer, a status of "month" chooses month if no
      // receiver matches; a status without a plan on offer chooses year.
      const wanted = [...(await this.openReceivers()), status.plan, plans.at(-1)?.id];
      this.update({
        plans,
        chosenId: textOf(wanted.find((id) => plans.some((plan) => plan.id === id))),
        groupMembers: intOf(limits.group_members),
        friends: intOf(limits.friends),
      });
    } catch (error) {
      // Plans that were loaded earlier stay in the state beside the failure.
      this.update({ failure: errorText(error) });
    }
  };

  choose(chosenId: string): void {
    // The choice must not change under a payment that is running.
    if (!this.state.isPaying) this.update({ chosenId });
  }

  protected override get paidTo(): string | undefined {
    return this.state.chosenId || undefined;
  }

  buy = async (): Promise<void> => {
    const { plans, chosenId } = this.state;
    const { api, membership, toast } = this.parts;
    const plan = plans?.find(({ id }) => id === chosenId);
    // Covers plans that aren't loaded yet as well as an id that none of them has.
    if (!plan) return;
    const answer = await this.pay(
      `开通${plan.title} ${yuan(plan.priceFen)}`,
      { amountFen: plan.priceFen },
      ({ payPassword, requestId }) => membership.learnFrom(api.vipActivate(plan.id, payPassword, requestId)),
    );
    // Without an answer there is neither a new status to fetch nor a success to tell.
    if (!answer) return;
    // An answer without the new status leaves it to be asked for.
    if (answer.is_vip === undefined) await membership.reload();
    if (answer.is_repeated !== true) toast('开通成功');
  };
}

function readPlan(plan: JsonMap): Plan {
  return { id: textOf(plan.plan), title: textOf(plan.title), priceFen: intOf(plan.price_fen) };
}
