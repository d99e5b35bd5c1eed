/*
 * Shows what inviting has earned, the user's own code with ways to pass it on, the prize wheel,
 * and the people brought so far. InviteRewards holds the numbers and talks to the service; the
 * page draws its state and hands taps back to it. The code and the text to share come from the
 * session's user instead, through the functions of invitePayload. Amounts are kept in fen and
 * turned into yuan only when drawn.
 */
import { usePageState, useStore, yuan } from '@/base';
import { nav } from '@/nav';
import { clipboard } from '@/platform';
import { imApi } from '@/service';
import { sessionController, sessionSlots } from '@/session';
import { Button, LoadState, Page, TimeFmt, VemoAvatar, VemoEmpty, VemoToast, WarningIcon } from '@/ui';
import { buildInviteCode, buildInviteText } from '../invitePayload';
import css from './InviteRewardPage.module.css';
import { InviteRewards } from './InviteRewards';
import { PrizeWheel } from './PrizeWheel';

/** What the user has earned by bringing others, and the ways to bring more. */
export default function InviteRewardPage() {
  const rewards = usePageState(
    () =>
      new InviteRewards({
        api: imApi,
        // Called after a withdrawal has failed too, since the money may have moved although the
        // answer was lost.
        onWithdrawn: () => sessionSlots.paid(),
        toast: (message) => VemoToast.show(message),
      }),
  );
  const state = useStore(rewards, (current) => current);
  const { balanceFen, totalFen, rewardFen, invitees, prizes, turns } = state;
  const session = useStore(sessionController, (current) => current.session);
  // Without a session the id is 0, for which buildInviteCode gives an empty code.
  const { id = 0, username = '' } = session ?? {};
  // An empty nickname also falls back to the username, which ?? would not do.
  const name = session?.nickname || username;
  // A failed first load ends with isLoading false and no prizes, so both are checked before the
  // failure can show. The check also keeps an empty list from PrizeWheel, which divides by its
  // length. load leaves the old failure in place until it succeeds, so the error stays visible
  // during a retry.
  if (state.isLoading || prizes.length === 0)
    return (
      <Page title="邀请奖励">
        {state.failure ? (
          <VemoEmpty
            icon={WarningIcon}
            title="邀请奖励加载失败"
            sub={state.failure}
            action={
              <Button look="text" onClick={() => void rewards.load()}>
                重试
              </Button>
            }
          />
        ) : (
          <LoadState />
        )}
      </Page>
    );
  // The wheel closes a loop: a tap calls spin, which sets a new rotation; when the disc has
  // stopped, rest tells the prize, frees the button and loads the new balance.
  return (
    <Page title="邀请奖励">
      <section className={css.balance}>
        可提现奖励
        <strong data-testid="reward">{yuan(balanceFen)}</strong>
        <div>
          累计获得 {yuan(totalFen)}
          <Button
            className={css.withdraw}
            isBusy={state.isWithdrawing}
            disabled={balanceFen < 1}
            onClick={() => void rewards.withdraw()}
          >
            提现到零钱
          </Button>
        </div>
      </section>
      <section className={css.part}>
        <h2>我的邀请码</h2>
        <p className={css.code}>{buildInviteCode(id)}</p>
        <p>好友通过你的邀请链接注册后，你将获得 {yuan(rewardFen)} 和一次抽奖机会</p>
        <div className={css.ways}>
          <Button look="plain" className={css.copy} onClick={() => void copy(buildInviteText(id, name))}>
            复制邀请链接
          </Button>
          <Button onClick={() => void nav.open('invite-poster')}>推广海报</Button>
        </div>
      </section>
      <section className={css.part}>
        <h2>幸运大转盘</h2>
        <p>还可抽奖 {turns} 次</p>
        <PrizeWheel
          prizes={prizes}
          rotation={state.rotation}
          isDisabled={turns < 1 || state.isSpinning}
          onTurn={() => void rewards.spin()}
          onRest={rewards.rest}
        />
      </section>
      <section className={css.part}>
        <h2>已邀请的好友</h2>
        {invitees.length === 0 && <p className={css.empty}>还没有邀请好友</p>}
        <ul className={css.people}>
          {invitees.map(({ uid, name, avatar, rewardFen: fen, joinedAt }) => (
            <li key={uid}>
              <VemoAvatar name={name} avatar={avatar} size={40} />
              <div>
                {name}
                <small>{TimeFmt.chat(joinedAt)}</small>
              </div>
              <b>+{yuan(fen)}</b>
            </li>
          ))}
        </ul>
      </section>
    </Page>
  );
}

/**
 * Handles its own failure, because the click handler drops the promise and nobody else would hear
 * of it.
 */
async function copy(text: string): Promise<void> {
  try {
    await clipboard.writeText(text);
    VemoToast.show('邀请链接已复制');
  } catch {
    VemoToast.show('复制失败');
  }
}
