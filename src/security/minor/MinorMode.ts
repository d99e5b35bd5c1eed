/*
 * Holds whether the minor mode is on and runs the PIN dialogs that change it. Each action collects
 * its PINs first, calls the store after that, and updates the state or tells the user once the
 * store has succeeded. All three actions run inside attempt, which reports an error and then reads
 * the true state again.
 */
import { errorText, PageState } from '@/base';
import type { AccountSecurityStore } from '../AccountSecurityStore';

export interface PinQuestion {
  title: string;
  hint: string;
  /** Why a PIN is not taken. Without it any will do. */
  refusalOf?: (pin: string) => Promise<string | undefined>;
}

interface Parts {
  store: Pick<AccountSecurityStore, 'minorModeEnabled' | 'refresh' | 'guardWith' | 'turnOff' | 'refusalOf'>;
  /** Gives four digits, or undefined when the user left. */
  askForPin: (question: PinQuestion) => Promise<string | undefined>;
  toast: (message: string) => void;
}

/** The minor mode as its page turns it on and off. */
export class MinorMode extends PageState<{ isOn: boolean | undefined }> {
  constructor(private readonly parts: Parts) {
    super({ isOn: undefined });
  }

  override enter(): void {
    super.enter();
    void this.load();
  }

  /** Another device may have changed it. */
  private async load(): Promise<void> {
    const { store } = this.parts;
    // The first answer may come from the device's memory and shows quickly; the second waits for
    // the service and corrects it.
    this.update({ isOn: await store.minorModeEnabled() });
    this.update({ isOn: await store.refresh() });
  }

  turnOn = (): Promise<void> =>
    this.attempt(async () => {
      if (await this.chooseGuard('设置监护人密码')) this.update({ isOn: true });
    });

  /**
   * The PIN has passed the store's check before the dialog gives it back, and turnOff sends it
   * again to make the change. Leaving the dialog changes nothing.
   */
  turnOff = (): Promise<void> =>
    this.attempt(async () => {
      const pin = await this.askGuardian('关闭后，红包、转账等功能将恢复使用');
      if (!pin) return;
      await this.parts.store.turnOff(pin);
      this.update({ isOn: false });
    });

  /**
   * The current PIN is passed on to chooseGuard because the service wants proof of it along with
   * the new one. The mode stays on throughout, so isOn is left alone.
   */
  changePin = (): Promise<void> =>
    this.attempt(async () => {
      const current = await this.askGuardian('请先输入当前的监护人密码');
      if (current && (await this.chooseGuard('设置新的监护人密码', current)))
        this.parts.toast('监护人密码已修改');
    });

  private askGuardian(hint: string): Promise<string | undefined> {
    const { store, askForPin } = this.parts;
    const refusalOf = (pin: string) => store.refusalOf(pin);
    return askForPin({ title: '输入监护人密码', hint, refusalOf });
  }

  /**
   * Gives true once the store has taken the new PIN, and false when the user leaves either dialog.
   * The store is not touched before both entries are in.
   */
  private async chooseGuard(title: string, current?: string): Promise<boolean> {
    const { store, askForPin } = this.parts;
    const pin = await askForPin({ title, hint: '4 位数字，由监护人保管' });
    if (!pin) return false;
    const repeated = await askForPin({
      title: '再次输入监护人密码',
      hint: '请牢记，忘记后无法关闭此模式',
      // Compared on the device: after 1470, a repeated 1471 is refused with a message and no
      // request is made.
      refusalOf: async (again) => (again === pin ? undefined : '两次输入不一致'),
    });
    if (!repeated) return false;
    await store.guardWith(pin, current);
    return true;
  }

  private async attempt(work: () => Promise<void>): Promise<void> {
    try {
      await work();
    } catch (error) {
      // The message comes before the refresh, so the user need not wait for the service to hear of
      // the error.
      this.parts.toast(errorText(error));
      // The answer may be lost, and the change made all the same.
      this.update({ isOn: await this.parts.store.refresh() });
    }
  }
}
