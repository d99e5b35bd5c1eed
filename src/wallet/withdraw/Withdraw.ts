/*
 * Runs a withdrawal from the typed amount to the outcome. Entering loads the cards and selects
 * one; submit checks card, amount and balance in turn, then hands the order to pay, inherited from
 * PaymentState, with send as the step that reaches the service. The reply becomes the outcome, and
 * closing the page passes it on. An order left open by a lost answer may be repeated, which is why
 * the balance check and the choice of card both look at open orders.
 */
import { type Clock, debugLog, firstOf, intOf, type JsonMap, plainYuan, sleep, textOf, yuan } from '@/base';
import { fenOf, type Paying, type PaymentParts, PaymentState, typeAmount } from '@/money';
import type { ImApiService } from '@/service';
import { BankCardItem } from '../cards/BankCardItem';
import type { BankCardStore } from '../cards/BankCardStore';
import type { PayChannel } from '../cards/PayChannel';

interface WithdrawParts extends PaymentParts {
  clock: Clock;
  api: Pick<ImApiService, 'walletWithdraw' | 'walletWithdrawStatus'>;
  store: Pick<BankCardStore, 'list'>;
  /** Tells later whether nothing was opened or closed meanwhile. */
  watchTop: () => () => boolean;
  pickCard: (
    cards: readonly PayChannel[],
    selected: PayChannel | undefined,
  ) => Promise<PayChannel | 'manage' | undefined>;
  openCards: () => Promise<unknown>;
  close: (result: JsonMap) => void;
}

interface WithdrawView extends Paying {
  amount: string;
  /** Undefined until they have been loaded. */
  cards: readonly PayChannel[] | undefined;
  selected: PayChannel | undefined;
  outcome: Outcome | undefined;
}

/**
 * What the result view shows, with the service's figures preferred to those worked out here.
 */
export interface Outcome {
  hasFailed: boolean;
  text: string;
  amountFen: number;
  feeFen: number;
  arrivalFen: number;
  /** Goes back to the wallet. */
  reply: JsonMap;
}

/** Three per cent, half a fen counting as one. */
export const feeOf = (fen: number): number => Math.floor((fen * 3 + 50) / 100);

export class Withdraw extends PaymentState<WithdrawView, WithdrawParts> {
  constructor(
    parts: WithdrawParts,
    readonly balanceFen: number,
  ) {
    super(
      parts,
      { amount: '', isPaying: false, cards: undefined, selected: undefined, outcome: undefined },
      { kind: 'withdraw' },
    );
  }

  override enter(): void {
    super.enter();
    void this.loadCards();
  }

  async loadCards(): Promise<void> {
    try {
      const cards = await this.parts.store.list();
      const openIds = await this.openReceivers();
      const defaultCard = cards.find(({ isDefault }) => isDefault) ?? cards[0];
      const channels = cards.map(BankCardItem.toPayChannel);
      // The first wanted card that still exists is taken: the one already selected, then those of
      // open orders, then the default. With open orders ahead of the default, a repeat goes to the
      // same card.
      const selected = [this.state.selected?.id, ...openIds, defaultCard?.id]
        .map((wanted) => channels.find(({ id }) => id === wanted))
        .find(Boolean);
      this.update({ cards: channels, selected });
    } catch (error) {
      // The list stays as it was, undefined after a first failure, so the next tap on the card
      // tries again.
      debugLog('[wallet]', 'the cards were not loaded:', error);
    }
  }

  async pickCard(): Promise<void> {
    // Taken before any waiting. If something was opened or closed while the cards loaded, a second
    // tap's picker for instance, this call gives up.
    const isStillWanted = this.parts.watchTop();
    if (!this.state.cards) await this.loadCards();
    const { cards, selected } = this.state;
    if (!isStillWanted()) return;
    if (!cards) return this.parts.toast('银行卡加载失败，请重试');
    if (cards.length === 0) this.parts.toast('请先添加银行卡');
    // Without cards there is nothing to pick, and the call goes on as if managing them had been
    // chosen.
    const choice = cards.length > 0 ? await this.parts.pickCard(cards, selected) : 'manage';
    if (!choice || !this.isShown) return;
    if (choice !== 'manage') return this.update({ selected: choice });
    await this.parts.openCards();
    // Cards may have been added or removed meanwhile, and the selection has to follow.
    await this.loadCards();
  }

  onKey = (key: string): void => {
    if (!this.state.isPaying) this.update({ amount: typeAmount(this.state.amount, key) });
  };

  takeAll(): void {
    const { balanceFen } = this;
    // Whole yuan are written without decimals: 12000 fen become 120, while 12340 become 123.40.
    if (balanceFen > 0 && !this.state.isPaying)
      this.update({ amount: balanceFen % 100 ? plainYuan(balanceFen) : String(balanceFen / 100) });
  }

  get amountFen(): number {
    // Text that gives no amount counts as 0, which the checks for at least one fen then refuse.
    return fenOf(this.state.amount) ?? 0;
  }

  get canSubmit(): boolean {
    const { amountFen } = this;
    return !!this.state.selected && amountFen >= 1 && this.isCovered;
  }

  /** A payment without an answer may be asked for again, even where it has already left too little for another. */
  private get isCovered(): boolean {
    const { amountFen, balanceFen } = this;
    // With 100 fen left, 12340 still pass if an order of that amount is open.
    return amountFen <= balanceFen || this.openOrderOf(amountFen) !== undefined;
  }

  /** An order names its card, since another may be the default one by the time it is repeated. */
  protected override get paidTo(): string | undefined {
    return this.state.selected?.id;
  }

  async submit(): Promise<void> {
    const { toast } = this.parts;
    const { cards, selected } = this.state;
    const { amountFen } = this;
    // A submit without a card opens the choice and ends there; the user has to submit again.
    if (!selected || !cards?.length) return this.pickCard();
    if (amountFen < 1) return toast('请输入提现金额');
    if (!this.isCovered) return toast('提现金额超过零钱余额');
    const feeFen = feeOf(amountFen);
    const arrivalFen = amountFen - feeFen;
    const subtitle = `提现到${selected.name}，实际到账 ${yuan(arrivalFen)}`;
    // The amount and the card make up the order. Without a reply the state keeps both, ready for
    // another attempt.
    const reply = await this.pay(subtitle, { amountFen, cardId: selected.id }, (order) => this.send(order));
    if (!reply) return;
    // Figures absent from the reply fall back to those worked out above.
    const figure = (key: string, otherwise: number) => intOf(reply[key], otherwise);
    this.update({
      outcome: {
        hasFailed: textOf(reply.withdraw_status) === 'failed',
        text:
          textOf(firstOf(reply, 'status_text', 'message')).trim() ||
          `提现申请已提交，实际到账${yuan(arrivalFen)}，预计2小时内到账`,
        amountFen: figure('amount_fen', amountFen),
        feeFen: figure('fee_fen', feeFen),
        arrivalFen: figure('arrival_fen', arrivalFen),
        reply,
      },
    });
  }

  /** Whether the back button may leave the page. */
  override mayLeave(): boolean {
    // While paying, the user is told to wait. Once there is an outcome, the page closes itself
    // with the reply, and false keeps it from being left a second time without one.
    const { isPaying, outcome } = this.state;
    if (isPaying) this.parts.toast('提现处理中，请稍候…');
    if (outcome) this.backToWallet();
    return !isPaying && !outcome;
  }

  backToWallet(): void {
    if (this.state.outcome) this.parts.close(this.state.outcome.reply);
  }

  /** Once the service has taken the withdrawal, nothing that follows can undo it. */
  private async send(order: Parameters<ImApiService['walletWithdraw']>[0]): Promise<JsonMap> {
    const { api, clock } = this.parts;
    // The first status_text is dropped, so that the message is shown unless the status query
    // brings a newer text.
    const { status_text: _, ...reply } = await api.walletWithdraw(order);
    const orderSn = textOf(reply.order_sn).trim();
    if (!orderSn || textOf(reply.withdraw_status).trim() !== 'processing') return reply;
    await sleep(clock, 800);
    // A failed query counts as no news. Letting it reject would make a withdrawal already taken
    // look like a lost one.
    const status = await api.walletWithdrawStatus(orderSn).catch((): JsonMap => ({}));
    // Only keys that are present may replace those of the first reply, or a missing figure would
    // wipe out a known one.
    const news = ['status_text', 'withdraw_status', 'balance_fen', 'arrival_fen', 'fee_fen'].filter(
      (key) => status[key] !== undefined,
    );
    return { ...reply, ...Object.fromEntries(news.map((key) => [key, status[key]])) };
  }
}
