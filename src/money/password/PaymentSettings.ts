/*
 * Runs the pay password flows of the settings page and decides which label that page shows. A flow
 * opens its sheets in turn, toasts the outcome and, where a password may have been set, has the
 * shared store ask the service again. A sheet that is completed after the page was left counts as
 * not completed, so no flow goes on behind the user's back. The store never reports a failed
 * request, so failure is read from a label that is still undefined.
 */
import { PageState } from '@/base';
import { setupSubtitle } from './PayPasswordGate';
import { type PayPasswordStore, unsetRefusal } from './PayPasswordStore';
import type { PayPasswordSheetMode } from './PayPinState';
import type { PayPasswordSheetOptions } from './showPayPasswordSheet';

interface PaymentSettingsParts {
  passwords: Pick<PayPasswordStore, 'init' | 'knownHasPassword'>;
  showSheet: (
    mode: PayPasswordSheetMode,
    title: string,
    options?: PayPasswordSheetOptions,
  ) => Promise<boolean | string | undefined>;
  confirm: (question: {
    title: string;
    message: string;
    confirmLabel: string;
    confirmColor?: string;
  }) => Promise<boolean>;
  /** Has the user enter the account's password. */
  verifyLogin: () => Promise<boolean>;
  toast: (message: string) => void;
}

interface PaymentSettingsView {
  /** Undefined until the service has told it. */
  hasPassword: boolean | undefined;
  /** The service was asked, and didn't tell. */
  hasFailed: boolean;
}

export class PaymentSettings extends PageState<PaymentSettingsView> {
  constructor(private readonly parts: PaymentSettingsParts) {
    super({ hasPassword: parts.passwords.knownHasPassword, hasFailed: false });
  }

  override enter(): void {
    super.enter();
    void this.reload();
  }

  /**
   * The old password is entered first because the service wants it shortly before a reset, and
   * `change` mode ends in that reset. The purpose travels to the service with the old one.
   */
  async change(): Promise<void> {
    if (!(await this.ask('verify', '请输入原支付密码', { purpose: 'pay_password' }))) return;
    if (!(await this.ask('change', '请输入新支付密码'))) return;
    this.parts.toast('支付密码已修改');
    await this.reload();
  }

  async setFirst(): Promise<void> {
    if (!(await this.ask('setup', '请设置支付密码', { subtitle: setupSubtitle }))) return;
    this.parts.toast('支付密码已设置');
    await this.reload({ allowLabelChange: true });
  }

  async resetForgotten(): Promise<void> {
    const isSure = await this.parts.confirm({
      title: '忘记支付密码',
      message: '演示环境可直接重置支付密码，确定继续？',
      confirmLabel: '重置',
    });
    // Both dialogs can outlast the page, hence a check after each one.
    if (!isSure || !this.isShown || !(await this.parts.verifyLogin()) || !this.isShown) return;
    if (await this.ask('setup', '请设置新支付密码', { forceReset: true })) this.parts.toast('支付密码已重置');
    // A reset may bring the first password, so a label of false may turn to true. A label of true
    // stays, whatever the service answers.
    await this.reload({ allowLabelChange: this.state.hasPassword === false });
  }

  async closeAccount(): Promise<void> {
    const isSure = await this.parts.confirm({
      title: '注销澜朵支付',
      message: '注销后将无法使用零钱、红包、转账等功能。演示环境仅模拟操作，不会删除真实数据。',
      confirmLabel: '确认注销',
      confirmColor: '#fa5151',
    });
    if (!isSure || !this.isShown) return;
    // Beyond this password check nothing is sent: the flow ends with the toast.
    if (await this.ask('verify', '请输入支付密码', { subtitle: '确认注销澜朵支付' }))
      this.parts.toast('已提交注销申请（演示）');
  }

  /** True when the sheet was completed and the page is still there. */
  private async ask(
    mode: PayPasswordSheetMode,
    title: string,
    options?: PayPasswordSheetOptions,
  ): Promise<boolean> {
    const { showSheet, passwords, toast } = this.parts;
    const isDone = (await showSheet(mode, title, options)) === true;
    if (!this.isShown) return false;
    // The service refused the entry because there is no password. The user is led to set one, but
    // the result stays false, so the flow that asked for the old password ends here.
    if (!isDone && mode === 'verify' && passwords.knownHasPassword === false) {
      toast(unsetRefusal);
      this.update({ hasPassword: false });
      await this.setFirst();
    }
    return isDone;
  }

  /** The label follows the service once, and later only a first password that was set here. */
  async reload({ allowLabelChange = false } = {}): Promise<void> {
    const { passwords } = this.parts;
    // Takes the retry away while the service is being asked.
    this.update({ hasFailed: false });
    await passwords.init();
    if (!this.isShown) return;
    if (this.state.hasPassword === undefined || allowLabelChange)
      this.update({ hasPassword: passwords.knownHasPassword ?? this.state.hasPassword });
    this.update({ hasFailed: this.state.hasPassword === undefined });
  }
}
