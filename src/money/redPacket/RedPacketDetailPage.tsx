/*
 * Draws a red packet's details from two sources: the params the page was opened with, which name
 * the sender, and a state object that starts from those params and is then updated by server
 * answers. The 開 button calls the state's claim, which runs the shared claim flow and then loads
 * the details again. News heard through followMoney ends in the same state, so the page only has
 * to redraw. A list of shares follows the header once the packet is known to be a group packet
 * with more than one share.
 */
import { plainYuan, usePageState, useStore, yuan } from '@/base';
import { type ParamsOf, usePage } from '@/nav';
import { imApi } from '@/service';
import { BackButton, Page, Spinner, TimeFmt, VemoAvatar, VemoToast } from '@/ui';
import { followMoney } from '../followMoney';
import { redPacketClaimFlow } from './claimFlow';
import { RedPacketCover } from './RedPacketCover';
import css from './RedPacketDetailPage.module.css';
import { bestLuckFen, canClaim, type RedPacketDetail, RedPacketDetailState } from './RedPacketDetailState';

/** Who got what of a red packet. */
export default function RedPacketDetailPage(packet: ParamsOf<'red-packet'>) {
  const page = usePage();
  // The state receives its server calls and the claim dialog as plain functions, so it can run
  // without this page, as the tests do with stubs.
  const detail = usePageState(
    () =>
      new RedPacketDetailState(
        {
          redPacketDetail: imApi.redPacketDetail,
          groupInfo: imApi.groupInfo,
          follow: (onNews) => followMoney('packet_id', packet.packetId, onNews),
          claim: (view, groupId) => redPacketClaimFlow.showOpen(view, groupId),
        },
        packet,
      ),
  );
  // Takes the whole state because canClaim and Claims both need it in full.
  const state = useStore(detail, (all) => all);
  // These come from the params and stay as they were at opening; what is read from the state below
  // may change with each answer.
  const { senderName, senderAvatar, cannotClaimSelf } = packet;
  const { greeting, cover, tip, isGroup, myClaimFen, isLoading, total } = state;
  return (
    <Page
      hasAppBar={false}
      footer={
        <button type="button" className={css.about} onClick={() => VemoToast.show('红包封面', 1000)}>
          了解红包封面
        </button>
      }
    >
      <div className={css.header}>
        <RedPacketCover className={css.picture} />
        <svg className={css.edge} viewBox="0 0 100 48" preserveAspectRatio="none" aria-hidden="true">
          <path d="M0 0Q50 48 100 0V48H0Z" />
          <path className={css.gold} d="M0 0Q50 48 100 0" />
        </svg>
      </div>
      <BackButton className={css.back} size={32} onClick={page.back} />
      <div className={css.content}>
        <p className={css.cover}>{cover && cover !== '经典红包' ? `封面：${cover}` : '封面由个人制作'}</p>
        <h1 className={css.sender}>
          <VemoAvatar name={senderName} avatar={senderAvatar} size={24} />
          <span>{senderName}发出的红包</span>
        </h1>
        <p className={css.greeting}>{greeting || '恭喜发财，大吉大利'}</p>
        {cannotClaimSelf && !isGroup && <p className={css.own}>不能领取自己发出的红包</p>}
        {tip && <p className={css.tip}>{tip}</p>}
        {canClaim(state) && (
          <>
            <button
              type="button"
              className={css.open}
              aria-label="开红包"
              onClick={() => void detail.claim()}
            >
              開
            </button>
            <p className={css.openHint}>点击领取群红包</p>
          </>
        )}
        {myClaimFen > 0 && (
          <p className={css.amount}>
            {plainYuan(myClaimFen)}
            <small>元</small>
          </p>
        )}
        {isLoading && <Spinner size={22} color="var(--vemo-brand)" className={css.loading} />}
      </div>
      {isGroup && total > 1 && <Claims {...state} />}
    </Page>
  );
}

function Claims(detail: RedPacketDetail) {
  const { claimed, total, claimedFenSum, amountFen, claims } = detail;
  // Is 0 until the packet is used up. With shares of 300, 500 and 500 fen it is then 500, and both
  // of those rows get the badge.
  const best = bestLuckFen(detail);
  // Cuts off the first character of what yuan returns, because the texts below write 元 after the
  // number themselves.
  const plain = (fen: number) => yuan(fen).slice(1);
  return (
    <section className={css.claims}>
      <p className={css.summary}>
        已领取{claimed}/{total}个，共{plain(claimedFenSum)}/{plain(amountFen)}元
      </p>
      {claims.length === 0 && <p className={css.nobody}>暂无人领取</p>}
      {claims.map(({ uid, fen, nickname, avatar, claimedAt }) => {
        // Claims may arrive without a nickname and be named later from the group's members; until
        // then uid 7 reads 用户7.
        const name = nickname || `用户${uid}`;
        return (
          <div key={uid} className={css.claim}>
            <VemoAvatar name={name} avatar={avatar} size={40} />
            <div className={css.who}>
              <p>
                <span className={css.name}>{name}</span>
                {fen === best && <b className={css.best}>手气最佳</b>}
              </p>
              {claimedAt && <time className={css.time}>{TimeFmt.conversation(claimedAt)}</time>}
            </div>
            <span className={css.share}>{plain(fen)}元</span>
          </div>
        );
      })}
    </section>
  );
}
