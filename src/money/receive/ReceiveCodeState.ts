/*
 * Keeps the amount and the name hint behind the user's own payment code, and saves that code as a
 * picture. The label, the name and the code's text are worked out at each read from this state and
 * the current session, so they can't drift apart. Entering starts the load of the verified name in
 * the background. Its result, and the messages of a save, are dropped once the page is no longer
 * shown.
 */
import { errorText, type JsonMap, PageState, textOf, yuan } from '@/base';
import { buildPaymentQrPayload } from '@/codes';
import { type Gallery, localFile } from '@/platform';
import type { UserSession } from '@/service';
import { fenOf } from '../amount/amountText';
import type { ReceiveQrPoster } from './ReceiveQrPoster';

interface ReceiveCode {
  /** 0 lets the payer choose the amount. */
  fen: number;
  /** The last character of the user's verified name. */
  realNameHint: string;
  isExpanded: boolean;
  isSaving: boolean;
}

interface ReceiveCodeParts {
  session: () => Pick<UserSession, 'id' | 'nickname' | 'username' | 'avatar'> | null;
  identityInfo: () => Promise<JsonMap>;
  gallery: Gallery;
  compose: (typeof ReceiveQrPoster)['compose'];
  now: () => number;
  toast: (message: string) => void;
}

/**
 * One million yuan in fen. The limit itself is accepted, so 1000000 passes and 1000000.01 does
 * not.
 */
const mostFen = 100_000_000;

export class ReceiveCodeState extends PageState<ReceiveCode> {
  constructor(private readonly parts: ReceiveCodeParts) {
    super({ fen: 0, realNameHint: '', isExpanded: true, isSaving: false });
  }

  override enter(): void {
    super.enter();
    void this.loadRealName();
  }

  get nickname(): string {
    const session = this.parts.session();
    return session ? session.nickname.trim() || session.username.trim() : '澜朵';
  }

  get displayName(): string {
    const { realNameHint } = this.state;
    return realNameHint ? `${this.nickname}(***${realNameHint})` : this.nickname;
  }

  get amountLabel(): string {
    const { fen } = this.state;
    return fen > 0 ? yuan(fen) : '';
  }

  get codeText(): string {
    const uid = this.parts.session()?.id ?? 0;
    return uid > 0 ? buildPaymentQrPayload(uid, this.nickname, this.state.fen) : 'invalid';
  }

  toggle = (): void => this.update({ isExpanded: !this.state.isExpanded });

  /** Takes the amount in yuan as it was typed; an empty one leaves it to the payer. */
  setAmount(text: string): void {
    // Blank text means 0 without being parsed, while undefined from the parser means that the text
    // is no amount. Both refusals below leave the earlier amount in place.
    const fen = text.trim() ? fenOf(text) : 0;
    if (fen === undefined) return this.parts.toast('请输入正确金额');
    if (fen > mostFen) return this.parts.toast('金额过大');
    this.update({ fen });
  }

  async save(): Promise<void> {
    const { session, gallery, compose, now } = this.parts;
    if (this.state.isSaving) return;
    const user = session();
    if (!user || user.id < 1) return this.parts.toast('请先登录后再保存收款码');
    // Set before the first await, so a second tap during the save returns at the check above.
    this.update({ isSaving: true });
    try {
      if (!(await gallery.requestAccess())) return this.tell('需要相册权限才能保存');
      const poster = await compose(this.amountLabel, user.avatar, this.nickname, this.codeText);
      await gallery.save(localFile(poster, `receive_qr_${now()}.png`), '澜朵');
      this.tell('已保存到相册');
    } catch (error) {
      this.tell(`保存失败：${errorText(error)}`);
    } finally {
      // Also reached when access is refused or a step throws, so saving can be tried again.
      this.update({ isSaving: false });
    }
  }

  private async loadRealName(): Promise<void> {
    // A failed request counts as an empty answer, and the page then shows the nickname without a
    // hint.
    const { name } = await this.parts.identityInfo().catch((): JsonMap => ({}));
    // Spreading splits the name by code points, so a rare character made of two UTF-16 units stays
    // whole. An empty name gives undefined and sets no hint.
    const last = [...textOf(name).trim()].at(-1);
    if (last && this.isShown) this.update({ realNameHint: last });
  }

  private tell(message: string): void {
    if (this.isShown) this.parts.toast(message);
  }
}
