/*
 * Holds one bank card while its page is open and carries out what can be done with it: show or
 * copy the full number, change the remark, remove the card. The service calls run through work,
 * which lets one go at a time, turns errors into a toast and frees the page afterwards. Dialogs,
 * clipboard and navigation come in through the parts.
 */
import { errorText, type JsonMap, PageState, textOf } from '@/base';
import type { Clipboard } from '@/platform';
import { BankCardItem } from './BankCardItem';
import type { BankCardStore } from './BankCardStore';

interface BankCardDetailParts {
  store: Pick<BankCardStore, 'detail' | 'setRemark' | 'remove'>;
  /** Undefined when the user left without the password. */
  ensurePayPassword: (subtitle: string) => Promise<string | undefined>;
  clipboard: Clipboard;
  toast: (message: string) => void;
  askForRemark: (remark: string) => Promise<string | undefined>;
  /** The service has the new one. */
  onRemark: (remark: string) => void;
  confirmRemoval: (card: BankCardItem) => Promise<boolean>;
  /** Leaves the page after the card has gone. */
  closeRemoved: () => void;
}

interface CardView {
  card: BankCardItem;
  isBusy: boolean;
  /** Digits only; empty until revealed, and gone with the page. */
  fullCardNo: string;
}

export class BankCardDetail extends PageState<CardView> {
  constructor(
    private readonly parts: BankCardDetailParts,
    card: JsonMap,
  ) {
    super({ card: BankCardItem.fromJson(card), isBusy: false, fullCardNo: '' });
  }

  get displayCardNo(): string {
    const { card, fullCardNo } = this.state;
    // Groups by four with a shorter last group: '6222021234567890123' reads '6222 0212 3456 7890
    // 123'. Before the number is revealed only the last four digits show.
    return fullCardNo ? (fullCardNo.match(/.{1,4}/g) ?? []).join(' ') : BankCardItem.maskedNumber(card);
  }

  async revealOrCopy(): Promise<void> {
    const { store, ensurePayPassword, clipboard, toast } = this.parts;
    const { card, fullCardNo } = this.state;
    // Once the number is shown, the same button copies it, without asking for the password or the
    // service again.
    if (fullCardNo) {
      return clipboard.writeText(fullCardNo).then(
        () => toast('已复制卡号'),
        () => toast('复制失败'),
      );
    }
    await this.work(async () => {
      if ((await ensurePayPassword('验证后可查看完整卡号')) === undefined) return;
      const digits = textOf((await store.detail(card.id)).card_no).replace(/\D/g, '');
      // The number must not be put into the state of a page that was left while the service was
      // answering.
      if (!this.isShown) return;
      if (digits) this.update({ fullCardNo: digits });
      else toast('暂无法查看完整卡号');
    });
  }

  async editRemark(): Promise<void> {
    const { card } = this.state;
    const remark = await this.parts.askForRemark(card.remark);
    // Undefined means the user cancelled. An empty text is an answer, and goes on to be saved as
    // an empty remark.
    if (remark === undefined) return;
    await this.work(async () => {
      await this.parts.store.setRemark(card.id, remark);
      // Told even if the page has been left by now, because the service already holds the new
      // remark. If setRemark fails, neither this nor the update runs.
      this.parts.onRemark(remark);
      this.update({ card: { ...card, remark } });
    });
  }

  async unbind(): Promise<void> {
    const { store, confirmRemoval, closeRemoved, toast } = this.parts;
    const { card } = this.state;
    // The question is asked outside work, so the page isn't busy while the dialog is open. work
    // checks again afterwards that the page is there and free.
    if (!(await confirmRemoval(card))) return;
    await this.work(async () => {
      await store.remove(card.id);
      if (!this.isShown) return;
      toast('已解除绑定');
      closeRemoved();
    });
  }

  /** One call at a time, and only while the page is there. */
  private async work(call: () => Promise<void>): Promise<void> {
    // A second call is dropped without a message, not queued.
    if (!this.isShown || this.state.isBusy) return;
    this.update({ isBusy: true });
    try {
      await call();
    } catch (error) {
      if (this.isShown) this.parts.toast(errorText(error));
    } finally {
      // This runs after early returns and errors too. Without it, one failed call would leave all
      // the buttons disabled.
      this.update({ isBusy: false });
    }
  }
}
