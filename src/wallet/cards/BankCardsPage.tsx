/*
 * Lists the user's bank cards and leads to adding or opening one. BankCards holds the list and its
 * loading state, from which the page picks one of four views. The pages opened from here report
 * back in two ways: their result says whether to load the list anew, and onRemark changes a single
 * remark in place.
 */
import { usePageState, useStore } from '@/base';
import { nav } from '@/nav';
import { LoadState, Page, PlusIcon } from '@/ui';
import { BankCardItem } from './BankCardItem';
import { bankCardStore } from './BankCardStore';
import { BankCards } from './BankCards';
import css from './BankCardsPage.module.css';
import { BankLogo, BankLogoWatermark } from './BankLogo';
import { EmptyBankCards } from './EmptyBankCards';

export default function BankCardsPage() {
  const list = usePageState(() => new BankCards(bankCardStore));
  const { cards, isLoading, hasFailed } = useStore(list, (state) => state);
  // False and undefined both leave the list as it is.
  const reloadIf = (isChanged: boolean | undefined) => isChanged && void list.load();
  const add = () => void nav.open('bank-card-add').then(reloadIf);
  const open = (card: BankCardItem) =>
    void nav
      .open('bank-card', {
        card: BankCardItem.toJson(card),
        // The list hands out the card it holds, so without this a card opened again would come
        // with its old remark.
        onRemark: (remark) => list.changeRemark(card.id, remark),
      })
      .then(reloadIf);
  // Failure is looked at before emptiness: a first load that fails leaves no cards either, and
  // would otherwise look like having none.
  return (
    <div className={css.page}>
      <Page title="银行卡" bodyClassName={css.body}>
        {isLoading ? (
          <LoadState />
        ) : hasFailed ? (
          <LoadState retry={() => void list.load()} />
        ) : cards.length === 0 ? (
          <EmptyBankCards onAdd={add} />
        ) : (
          <>
            {cards.map((card) => (
              <CardFace key={card.id} card={card} onTap={() => open(card)} />
            ))}
            <button type="button" className={css.add} onClick={add}>
              <span>
                <PlusIcon size={16} />
              </span>
              添加银行卡
              <small>须本人实名校验</small>
            </button>
          </>
        )}
      </Page>
    </div>
  );
}

function CardFace({ card, onTap }: { card: BankCardItem; onTap: () => void }) {
  const { bankCode, bankName, canQuery } = card;
  // The cast lets the custom property "--bank" through, which React's style type doesn't list.
  return (
    <button
      type="button"
      className={css.card}
      style={{ '--bank': BankCardItem.color(card) } as object}
      onClick={onTap}
    >
      <BankLogoWatermark bankCode={bankCode} bankName={bankName} size={88} />
      <span className={css.head}>
        <BankLogo bankCode={bankCode} bankName={bankName} size={40} flat />
        <span>
          {BankCardItem.title(card)}
          {canQuery && <small>可查询余额</small>}
        </span>
      </span>
      <span className={css.number}>{BankCardItem.maskedNumber(card)}</span>
    </button>
  );
}
