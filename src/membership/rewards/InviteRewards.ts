import {
  errorText,
  intOf,
  isMap,
  type JsonMap,
  LatestAnswer,
  lineOf,
  listOf,
  PageState,
  textOf,
  yuan,
} from '@/base';
import { type ImApiService, MediaUrl } from '@/service';

interface Invitee {
  uid: number;
  name: string;
  avatar: string;
  rewardFen: number;
  joinedAt: string;
}

interface Rewards {
  isLoading: boolean;
  failure: string;
  balanceFen: number;
  totalFen: number;
  /** For each person brought. */
  rewardFen: number;
  invitees: readonly Invitee[];
  prizes: readonly string[];
  /** How often the wheel may still be turned. */
  turns: number;
  /** Where the wheel has come to rest, in whole and partial turns. */
  rotation: number;
  isSpinning: boolean;
  isWithdrawing: boolean;
}

interface Parts {
  api: Pick<
    ImApiService,
    'inviteSummary' | 'inviteList' | 'inviteWheelStatus' | 'inviteWheelSpin' | 'inviteWithdraw'
  >;
  /** Hears that the service was asked to move the reward to the wallet, whatever it has answered. */
  onWithdrawn: () => void;
  toast: (message: string) => void;
}

export class InviteRewards extends PageState<Rewards> {
  private prize = '';
  private readonly answers = new LatestAnswer();

  constructor(private readonly parts: Parts) {
    super({
      isLoading: true,
      failure: '',
      balanceFen: 0,
      totalFen: 0,
      rewardFen: 0,
      invitees: [],
      prizes: [],
      turns: 0,
      rotation: 0,
      isSpinning: false,
      isWithdrawing: false,
    });
  }

  override enter(): void {
    super.enter();
    void this.load();
  }

  load = async (): Promise<void> => {
    const { api } = this.parts;
    const question = this.answers.ask();
    try {
      const [summary, invitees, wheel] = await Promise.all([
        api.inviteSummary(),
        api.inviteList(),
        api.inviteWheelStatus(),
      ]);
      if (this.answers.take(question))
        this.update({
          ...readSummary(summary),
          invitees: invitees.map(readInvitee),
          prizes: listOf(wheel.prizes)
            .filter(isMap)
            .map(({ title }) => lineOf(title)),
          turns: intOf(wheel.turns),
          failure: '',
        });
    } catch (error) {
      if (!this.answers.isOvertaken(question)) this.update({ failure: errorText(error) });
    }
    this.update({ isLoading: false });
  };

  /** The service decides; the wheel only shows it. */
  spin = async (): Promise<void> => {
    const { isSpinning, prizes, rotation } = this.state;
    if (isSpinning) return;
    this.update({ isSpinning: true });
    try {
      const won = await this.change(this.parts.api.inviteWheelSpin());
      this.prize = intOf(won.amount_fen) > 0 ? `恭喜获得 ${lineOf(won.title)}` : lineOf(won.title);
      const share = (intOf(won.prize_index) + 0.5) / prizes.length;
      this.update({ turns: intOf(won.turns), rotation: Math.ceil(rotation) + 5 - share });
    } catch (error) {
      this.tell(errorText(error));
      // The answer may have been lost, and the turn with its prize taken.
      await this.load();
      this.update({ isSpinning: false });
    }
  };

  /** The wheel stands still. */
  rest = (): void => {
    if (!this.state.isSpinning) return;
    this.update({ isSpinning: false });
    this.tell(this.prize);
    void this.load();
  };

  withdraw = async (): Promise<void> => {
    if (this.state.isWithdrawing) return;
    this.update({ isWithdrawing: true });
    const { balanceFen } = this.state;
    const tellDone = (fen: number) => this.tell(`${yuan(fen)} 已转入零钱`);
    try {
      const { api, onWithdrawn } = this.parts;
      const amountFen = intOf((await this.change(api.inviteWithdraw()).finally(onWithdrawn)).amount_fen);
      this.update({ balanceFen: Math.max(0, this.state.balanceFen - amountFen) });
      tellDone(amountFen);
      await this.load();
    } catch (error) {
      await this.load();
      // The answer may have been lost, and the reward moved.
      if (balanceFen > 0 && this.state.balanceFen === 0) tellDone(balanceFen);
      else this.tell(errorText(error));
    }
    this.update({ isWithdrawing: false });
  };

  /** What was asked for before it has ended may be out of date. */
  private change(call: Promise<JsonMap>): Promise<JsonMap> {
    return call.finally(() => this.answers.overtake());
  }

  private tell(message: string): void {
    if (this.isShown) this.parts.toast(message);
  }
}

function readSummary(summary: JsonMap) {
  return {
    balanceFen: intOf(summary.balance_fen),
    totalFen: intOf(summary.total_fen),
    rewardFen: intOf(summary.reward_fen),
  };
}

function readInvitee(invitee: JsonMap): Invitee {
  return {
    uid: intOf(invitee.uid),
    name: lineOf(invitee.nickname),
    avatar: MediaUrl.resolve(textOf(invitee.avatar)),
    rewardFen: intOf(invitee.reward_fen),
    joinedAt: textOf(invitee.created_at),
  };
}
