/*
 * Keeps the red packet form as text and, on submit, converts it to numbers, checks the limits and
 * pays through the pay method of PaymentState. The checks run in order and stop at the first
 * failure with a toast, so nothing is paid for a form that breaks a limit. The page closes only
 * when pay returns an answer.
 */
import { digitsIn, type JsonMap, yuan } from '@/base';
import type { ImApiService } from '@/service';
import { dropSmallDecimals, fenOf } from '../amount/amountText';
import { type Paying, type PaymentParts, PaymentState } from '../PaymentState';

interface RedPacketForm extends Paying {
  amount: string;
  count: string;
  greeting: string;
  cover: string;
}

interface SendRedPacketParts extends PaymentParts {
  sendRedPacket: ImApiService['sendRedPacket'];
  close: (answer: JsonMap) => void;
}

/**
 * The first entry is the form's default, and the detail page compares covers with that very text,
 * so changing it here means changing it there.
 */
export const covers = ['经典红包', '新年快乐', '生日快乐', '财神驾到'] as const;
export const greetings = [
  '恭喜发财，大吉大利',
  '新年快乐',
  '万事如意',
  '身体健康',
  '财源广进',
  '喜气洋洋',
] as const;

/**
 * In fen, so 2000 yuan. It limits the whole packet, not each share, and the toast in submit
 * repeats the figure.
 */
const mostFen = 200_000;

export class SendRedPacketState extends PaymentState<RedPacketForm, SendRedPacketParts> {
  constructor(
    parts: SendRedPacketParts,
    private readonly target: { peerUid: number; groupId: string },
  ) {
    super(
      parts,
      { amount: '', count: '1', greeting: greetings[0], cover: covers[0], isPaying: false },
      { kind: 'red_packet', to: target.groupId || target.peerUid },
    );
  }

  setAmount = (text: string): void => this.update({ amount: dropSmallDecimals(text) });
  setCount = (text: string): void => this.update({ count: digitsIn(text) });
  setGreeting = (greeting: string): void => this.update({ greeting });
  setCover = (cover: string): void => this.update({ cover });

  async submit(): Promise<void> {
    const { amount, greeting, cover } = this.state;
    const { peerUid, groupId } = this.target;
    const { toast, sendRedPacket, close } = this.parts;
    const amountFen = fenOf(amount) ?? 0;
    if (amountFen < 1 || amountFen > mostFen) return toast('单个红包金额应在 0.01～2000 元');
    // An empty field in a group counts as one share, while a typed 0 stays 0 and is refused below.
    const count = groupId && this.state.count ? Number(this.state.count) : 1;
    if (count < 1 || count > 100) return toast('红包个数应在 1～100');
    // Each share needs at least one fen: 5 fen for 10 shares is refused, 10 fen for 10 passes.
    if (amountFen < count) return toast('红包总额不能小于个数（每个至少 0.01 元）');

    const packet = { amountFen, greeting: greeting.trim() || greetings[0], cover, peerUid, groupId, count };
    const answer = await this.pay(`红包 ${yuan(amountFen)}`, packet, sendRedPacket);
    if (answer) close(answer);
  }
}
