/*
 * Shows the membership page: a card with the user's status, the plans to choose from, the
 * benefits, and a footer that pays. BuyVip holds the offer and the payment, vipStore the
 * membership. The page subscribes to both, so a purchase that changes vipStore redraws the card
 * and the button as well. Taps go to the offer, and their effect comes back as new state.
 */
import { usePageState, useStore, yuan } from '@/base';
import { OpenPayments, paymentParts, useStayWhilePaying } from '@/money';
import { imApi } from '@/service';
import { Button, CheckCircleIcon, CrownIcon, LoadState, Page, VemoEmpty, WarningIcon } from '@/ui';
import { vipStore } from '..';
import { BuyVip } from './BuyVip';
import css from './BuyVipPage.module.css';

/** Buys or renews a membership, paid from the wallet. */
export default function BuyVipPage() {
  const offer = usePageState(
    () =>
      new BuyVip({
        ...paymentParts,
        api: imApi,
        membership: vipStore,
      }),
  );
  useStayWhilePaying(offer);
  const { plans, chosenId, groupMembers, friends, failure, isPaying } = useStore(offer, (state) => state);
  // Undefined, while nobody knows, is shown like no membership. The card reads vipStore.expireText
  // during the same render, so this subscription also keeps that text current.
  const { isVip } = useStore(vipStore, (state) => state);
  // Stays undefined when no plan matches, which disables the button and leaves the price out.
  const chosen = plans?.find(({ id }) => id === chosenId);
  // Only undefined stops here; an empty list is drawn as a page without plans. The failure tells a
  // failed load from a running one, and load empties it first, so a retry shows the loading state
  // again.
  if (!plans)
    return (
      <Page title="澜朵会员">
        {failure ? (
          <VemoEmpty
            icon={WarningIcon}
            title="会员信息加载失败"
            sub={failure}
            action={
              <Button look="text" onClick={() => void offer.load()}>
                重试
              </Button>
            }
          />
        ) : (
          <LoadState />
        )}
      </Page>
    );
  // The texts serve as React keys too, so no two of them may be equal.
  const benefits = [
    `群成员上限提升至 ${groupMembers} 人`,
    `好友上限提升至 ${friends} 人`,
    '全员禁言、防刷屏、满员自动建新群',
    '自定义澜朵号',
  ];
  return (
    <Page
      title="澜朵会员"
      footer={
        <div className={css.footer}>
          <OpenPayments payment={offer} />
          <Button className={css.buy} isBusy={isPaying} disabled={!chosen} onClick={() => void offer.buy()}>
            {isVip ? '续费' : '立即开通'}
            {chosen && ` ${yuan(chosen.priceFen)}`}
          </Button>
        </div>
      }
    >
      <section className={css.card}>
        <h2>
          <CrownIcon size={26} />
          {isVip ? '你已是澜朵会员' : '开通澜朵会员'}
        </h2>
        <p>{isVip ? vipStore.expireText || '长期有效' : '更大的群，更多的好友'}</p>
      </section>
      <div className={css.plans} role="radiogroup" aria-label="会员套餐">
        {plans.map(({ id, title, priceFen }) => (
          // biome-ignore lint/a11y/useSemanticElements: a native radio can't hold a whole card.
          <button
            key={id}
            type="button"
            role="radio"
            aria-checked={id === chosenId}
            onClick={() => offer.choose(id)}
          >
            {title}
            <strong>{yuan(priceFen)}</strong>
          </button>
        ))}
      </div>
      <ul className={css.benefits}>
        {benefits.map((benefit) => (
          <li key={benefit}>
            <CheckCircleIcon size={20} color="#c8963c" />
            {benefit}
          </li>
        ))}
      </ul>
    </Page>
  );
}
