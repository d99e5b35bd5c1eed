import { type Clock, errorText, intOf, isMobile, type JsonMap, PageState, sleep, textOf } from '@/base';
import type { ImApiService } from '@/service';

interface RealNameAuthParts {
  clock: Clock;
  api: Pick<
    ImApiService,
    | 'identityInfo'
    | 'identityVerifyId'
    | 'identityVerifyBank'
    | 'identityFaceStart'
    | 'identityFaceResult'
    | 'identitySubmit'
    | 'identityClear'
  >;
  ensurePayPassword: (subtitle: string) => Promise<string | undefined>;
  toast: (message: string) => void;
}

interface IdentityForm {
  name: string;
  idCard: string;
  phone: string;
  bankCard: string;
}

interface Identity {
  step: 'loading' | 'failed' | 'person' | 'bank' | 'face' | 'verified';
  form: IdentityForm;
  bank: { bankName: string; bankCode: string; cardType: string };
  realName: string;
  isBusy: boolean;
}

const empty = {
  form: { name: '', idCard: '', phone: '', bankCard: '' },
  bank: { bankName: '', bankCode: '', cardType: '' },
};
const pollMs = 1000;
const mostPolls = 60;

/** Proves a name in three steps. What is typed lives as long as the page, and goes to the service only. */
export class RealNameAuth extends PageState<Identity> {
  /** The service has been sent all that it needs. It may have taken it, and its answer been lost. */
  private isProved = false;

  constructor(private readonly parts: RealNameAuthParts) {
    super({ step: 'loading', ...empty, realName: '', isBusy: false });
  }

  override enter(): void {
    super.enter();
    void this.load();
  }

  override leave(): void {
    super.leave();
    this.update(empty);
  }

  async load(): Promise<void> {
    this.update({ step: 'loading' });
    try {
      this.show(await this.parts.api.identityInfo());
    } catch (error) {
      if (this.isShown) this.parts.toast(errorText(error));
      this.update({ step: 'failed' });
    }
  }

  write = (change: Partial<IdentityForm>): void => this.update({ form: { ...this.state.form, ...change } });

  /** False where there is only the way out: on the first step, and from a face check that goes on and on. */
  stepBack(): boolean {
    const { step, isBusy } = this.state;
    if (isBusy) return step !== 'face';
    if (step === 'bank') this.update({ step: 'person' });
    else if (step === 'face') this.update({ step: 'bank' });
    else return false;
    return true;
  }

  get canContinue(): boolean {
    const { step, form } = this.state;
    if (step === 'bank') return form.bankCard.length >= 12;
    return form.name.trim() !== '' && form.idCard.length === 18 && isMobile(form.phone);
  }

  checkPerson = (): Promise<void> =>
    this.work(async () => {
      await this.parts.api.identityVerifyId(this.person());
      this.update({ step: 'bank' });
    });

  checkBank = (): Promise<void> =>
    this.work(async () => {
      const { bankCard } = this.state.form;
      const answer = await this.parts.api.identityVerifyBank({
        ...this.person(),
        ...empty.bank,
        bankCard,
      });
      const bank = {
        bankName: textOf(answer.bank_name),
        bankCode: textOf(answer.bank_code),
        cardType: textOf(answer.card_type, '储蓄卡'),
      };
      this.update({ bank, step: 'face' });
    });

  checkFace = (): Promise<void> =>
    this.work(async () => {
      if (this.isProved && (await this.isVerifiedByNow())) return;
      const { api } = this.parts;
      const person = this.person();
      const { bank, form } = this.state;
      const bizToken = textOf((await api.identityFaceStart(person.name, person.idCard)).biz_token);
      if (!(await this.isFacePassed(bizToken)) || !this.isShown) return;
      const proof = { ...person, ...bank, bankCard: form.bankCard, bizToken };
      this.isProved = true;
      try {
        this.show(await api.identitySubmit(proof));
      } catch (error) {
        if (!(await this.isVerifiedByNow())) throw error;
      }
    });

  /** Takes the proof back. */
  async clear(): Promise<void> {
    await this.work(async () => {
      const payPassword = await this.parts.ensurePayPassword('验证后可解除实名认证');
      if (payPassword === undefined) return;
      await this.parts.api.identityClear(payPassword);
      this.isProved = false;
      this.update({ step: 'person', realName: '' });
      this.parts.toast('已解除实名认证');
    });
  }

  private async isFacePassed(bizToken: string): Promise<boolean> {
    const { api, clock } = this.parts;
    for (let poll = 0; poll < mostPolls && this.isShown; poll++) {
      const status = textOf((await api.identityFaceResult(bizToken)).status);
      if (status === 'passed') return true;
      if (status === 'failed') break;
      await sleep(clock, pollMs);
    }
    if (this.isShown) this.parts.toast('人脸核验未通过，请重试');
    return false;
  }

  private async isVerifiedByNow(): Promise<boolean> {
    const identity = await this.parts.api.identityInfo().catch(() => ({}));
    if (!isVerified(identity)) return false;
    this.show(identity);
    return true;
  }

  private person() {
    const { name, idCard, phone } = this.state.form;
    return { name: name.trim(), idCard: idCard.toUpperCase(), phone };
  }

  private show(identity: JsonMap): void {
    if (isVerified(identity))
      this.update({ ...empty, step: 'verified', realName: textOf(identity.name).trim() });
    else this.update({ step: 'person' });
  }

  private async work(call: () => Promise<void>): Promise<void> {
    if (this.state.isBusy || !this.isShown) return;
    this.update({ isBusy: true });
    try {
      await call();
    } catch (error) {
      if (this.isShown) this.parts.toast(errorText(error));
    } finally {
      this.update({ isBusy: false });
    }
  }
}

function isVerified(identity: JsonMap): boolean {
  return identity.real_name_verified === true || intOf(identity.auth_status) === 2;
}
