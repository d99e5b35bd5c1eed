/*
 * Runs the form that adds a bank card: it checks that the user's name is verified, finds the bank
 * for the typed or scanned number, and submits the card. Entering loads the identity. Each change
 * of the number, by hand or by scan, goes through setCardNo, which schedules findBank once typing
 * pauses. submit goes ahead only when canSubmit holds, which ties the found bank to the very
 * number in the field. Most steps check isShown after waiting, so a page that was left shows no
 * messages.
 */
import { type Clock, errorText, intOf, type JsonMap, PageState, textOf } from '@/base';
import { ApiException, type ImApiService } from '@/service';
import { OnceOnly } from '@/session';
import type { BankCardStore } from './BankCardStore';
import { luhnOk } from './luhn';

interface AddBankCardParts {
  clock: Clock;
  api: Pick<ImApiService, 'identityInfo' | 'identityQueryCardBin'>;
  store: Pick<BankCardStore, 'add' | 'list'>;
  toast: (message: string) => void;
  /** The user's own name in the app, while the real one isn't known. */
  nickname: string;
  /** A photo of the card; undefined when the user left without, or may not take one. */
  takePhoto: () => Promise<Blob | undefined>;
  recognize: (photo: Blob) => Promise<string | undefined>;
  closeAdded: () => void;
}

interface Bank {
  /** The number that it was found for. */
  cardNo: string;
  name: string;
  code: string;
  cardType: string;
}

interface NewCard {
  isLoading: boolean;
  /** Undefined until the service has said. */
  isVerified: boolean | undefined;
  realName: string;
  cardNo: string;
  bank: Bank | undefined;
  /** Why there is no bank. */
  hint: string;
  isQuerying: boolean;
  isScanning: boolean;
  isSubmitting: boolean;
}

const lookupDelayMs = 450;
const leastDigits = 12;

export class AddBankCard extends PageState<NewCard> {
  private cancelLookup = () => {};
  /**
   * Stands for the latest question about a bank. It goes up when the number changes and when a
   * lookup starts, so an answer that comes back to a different count is out of date.
   */
  private lookups = 0;
  private readonly additions: OnceOnly;

  constructor(private readonly parts: AddBankCardParts) {
    super({
      isLoading: true,
      isVerified: undefined,
      realName: '',
      cardNo: '',
      bank: undefined,
      hint: '',
      isQuerying: false,
      isScanning: false,
      isSubmitting: false,
    });
    this.additions = new OnceOnly(parts.clock);
  }

  override enter(): void {
    super.enter();
    void this.load();
  }

  /**
   * This stops a lookup that is still waiting for its delay. One already sent is dropped by the
   * isShown check in findBank.
   */
  override leave(): void {
    super.leave();
    this.cancelLookup();
  }

  /** What was known may have changed meanwhile, on the page that proves the name. */
  async load(): Promise<void> {
    if (!this.isShown) return;
    // Going back to undefined means that a failed load leaves the answer unknown, not the old one
    // standing. The page can then offer to try again.
    this.update({ isLoading: true, isVerified: undefined });
    try {
      const identity = await this.parts.api.identityInfo();
      // Only status 2 counts as verified. Any other value gives false, which is a known answer,
      // unlike undefined.
      this.update({
        isVerified: intOf(identity.auth_status) === 2,
        realName: textOf(identity.name).trim(),
      });
    } catch (error) {
      if (this.isShown) this.parts.toast(errorText(error));
    } finally {
      this.update({ isLoading: false });
    }
  }

  /** Who the card has to belong to. */
  get owner(): string {
    const { realName } = this.state;
    // Spreading splits by code point, so an emoji at either end isn't cut in half. A nickname
    // 'Alice' is shown as 'A*e', while one of two letters is shown whole.
    const letters = [...this.parts.nickname];
    if (realName || letters.length < 3) return realName || this.parts.nickname || '用户';
    return `${letters[0]}*${letters.at(-1)}`;
  }

  /** The bank has to be the one of exactly this number. */
  get canSubmit(): boolean {
    const { isSubmitting, isVerified, cardNo, bank } = this.state;
    const isNumber = cardNo.length >= leastDigits && cardNo.length <= 23 && luhnOk(cardNo);
    // After an edit the old bank stays on view until the new lookup ends. Comparing the numbers
    // keeps the new number from being submitted with the old bank.
    return !isSubmitting && isVerified === true && isNumber && bank?.cardNo === cardNo;
  }

  setCardNo(text: string): void {
    // Spaces and dashes go first and the cut comes after, so they don't use up the 23 digits.
    const cardNo = text.replace(/\D/g, '').slice(0, 23);
    // The same digits with other spacing must not start the lookup again.
    if (cardNo === this.state.cardNo) return;
    this.update({ cardNo });
    this.cancelLookup();
    // Whatever was asked for before is about another number.
    this.lookups++;
    // An outdated lookup never clears this flag itself, since findBank then skips its whole
    // update.
    this.update({ isQuerying: false });
    // Below 12 digits there is no lookup, and the bank and hint are cleared. From 12 on, the
    // service is asked 450 ms after the last change, not for every digit typed.
    if (cardNo.length < leastDigits) this.update({ bank: undefined, hint: '' });
    else this.cancelLookup = this.parts.clock.after(lookupDelayMs, () => void this.findBank(cardNo));
  }

  async submit(): Promise<void> {
    const { cardNo, bank } = this.state;
    if (!this.canSubmit || !bank) return;
    const { store, toast, closeAdded } = this.parts;
    this.update({ isSubmitting: true });
    try {
      // The second function answers whether the card is on the user's list already. It compares
      // the bank code and the last four digits, as '6222021234567890' would match a last4 of
      // '7890'.
      await this.additions.make(
        () => store.add({ bankCode: bank.code, bankName: bank.name, cardNo, cardType: bank.cardType }),
        async () =>
          (await store.list()).some(
            ({ bankCode, last4 }) => bankCode === bank.code && last4 === cardNo.slice(-4),
          ),
      );
      // The card has been added even if the user left meanwhile. Only the message and the closing
      // are skipped.
      if (!this.isShown) return;
      toast(`已添加${bank.name}`);
      closeAdded();
    } catch (error) {
      if (this.isShown) toast(errorText(error));
    } finally {
      this.update({ isSubmitting: false });
    }
  }

  async scan(): Promise<void> {
    const { takePhoto, recognize, toast } = this.parts;
    if (this.state.isScanning || this.state.isSubmitting) return;
    try {
      const photo = await takePhoto();
      if (!photo || !this.isShown) return;
      // The flag goes up only once there is a photo, so it covers the recognition and not the time
      // spent in the camera. The finally block lowers it on every way out.
      this.update({ isScanning: true });
      const cardNo = await recognize(photo);
      if (!this.isShown) return;
      if (!cardNo) return toast('未识别到银行卡号，请对准卡号清晰拍摄后重试');
      // The number is treated as if typed: it is cut to digits and its bank looked up. The user
      // still has to submit it.
      this.setCardNo(cardNo);
      toast('已识别卡号，请核对后添加');
    } catch {
      if (this.isShown) toast('识别失败，请重试或手动输入');
    } finally {
      this.update({ isScanning: false });
    }
  }

  private async findBank(cardNo: string): Promise<void> {
    // Taking a new count here makes this the lookup whose answer is accepted, until the number
    // changes.
    const lookup = ++this.lookups;
    this.update({ isQuerying: true, hint: '' });
    let change: Pick<NewCard, 'bank' | 'hint'>;
    try {
      const bank = bankOf(cardNo, await this.parts.api.identityQueryCardBin(cardNo));
      // An answer without a bank name counts as no bank, which keeps canSubmit false.
      change = bank.name ? { bank, hint: '' } : { bank: undefined, hint: '未能识别银行' };
    } catch (error) {
      change = { bank: undefined, hint: error instanceof ApiException ? error.message : '识别失败' };
    }
    // The result and the end of the query go into one update, so the page doesn't show the one
    // without the other.
    if (lookup === this.lookups && this.isShown) this.update({ ...change, isQuerying: false });
  }
}

/**
 * Keeps the number with the bank, for canSubmit to compare later.
 */
function bankOf(cardNo: string, answer: JsonMap): Bank {
  return {
    cardNo,
    name: textOf(answer.bank_name).trim(),
    code: textOf(answer.bank_code).trim(),
    cardType: textOf(answer.card_type, '储蓄卡').trim(),
  };
}
