/*
 * Shows one bank card with its number, its remark and links to its bills and limits. The page
 * builds a BankCardDetail from the card it was opened with and supplies the dialogs, toasts and
 * password prompt that it needs. CardFace and the page watch the same state, so a running call
 * disables the buttons of both. Removing the card closes the page with true.
 */
import { usePageState, useStore } from '@/base';
import { ensurePayPassword } from '@/money';
import { nav, type ParamsOf, usePage } from '@/nav';
import { clipboard } from '@/platform';
import {
  AppBarButton,
  askForText,
  ChevronRightIcon,
  EditIcon,
  MoreIcon,
  Page,
  showVemoConfirmDialog,
  VemoToast,
} from '@/ui';
import { showChoices } from '../showChoices';
import { BankCardDetail } from './BankCardDetail';
import css from './BankCardDetailPage.module.css';
import { BankCardItem } from './BankCardItem';
import { bankCardStore } from './BankCardStore';
import { BankLogo, BankLogoWatermark } from './BankLogo';

export default function BankCardDetailPage({ card: given, onRemark }: ParamsOf<'bank-card'>) {
  const page = usePage<boolean>();
  const detail = usePageState(
    () =>
      new BankCardDetail(
        {
          store: bankCardStore,
          ensurePayPassword: (subtitle) => ensurePayPassword(subtitle, 0, 'card_number'),
          clipboard,
          toast: (message) => VemoToast.show(message, 2000),
          askForRemark: (value) =>
            askForText({ title: '设置备注', value, hint: '备注名称', maxLength: 20, confirmLabel: '完成' }),
          onRemark,
          // The bank and the last four digits are named in the question, so the user can tell
          // which card is about to go.
          confirmRemoval: ({ bankName, last4 }) =>
            showVemoConfirmDialog({
              title: '解除绑定',
              message: `确认解除 ${bankName} (${last4})？`,
              confirmLabel: '解除',
              confirmColor: '#fa5151',
            }),
          // The result true tells whoever opened the page that the card has gone.
          closeRemoved: () => page.close(true),
        },
        given,
      ),
  );
  // Watching the state here makes a changed remark reach the JSON below, and a running call
  // disable the menu and the rows.
  const { card, isBusy } = useStore(detail, (state) => state);
  const showMore = async () => {
    const choice = await showChoices({ choices: [{ id: 'unbind', label: '解除绑定' }], hasCancel: true });
    // With only one choice in the list, any answer means removal. A second choice would need a
    // look at its id here. Cancelling gives nothing, and unbind still asks for confirmation.
    if (choice) await detail.unbind();
  };
  // Made from the card in the state, not from the one the page was given, so the pages opened
  // below get a remark that was edited here.
  const json = BankCardItem.toJson(card);
  return (
    <Page
      bodyClassName={css.body}
      actions={
        <AppBarButton aria-label="更多" disabled={isBusy} onClick={() => void showMore()}>
          <MoreIcon size={26} />
        </AppBarButton>
      }
    >
      <CardFace detail={detail} />
      <h2>查询与管理</h2>
      <div className={css.rows}>
        <Row
          title="交易明细"
          isBusy={isBusy}
          onTap={() => void nav.open('bank-card-bills', { card: json })}
        />
        <Row
          title="支付限额查询"
          isBusy={isBusy}
          onTap={() => void nav.open('bank-card-limits', { card: json })}
        />
      </div>
    </Page>
  );
}

function CardFace({ detail }: { detail: BankCardDetail }) {
  // displayCardNo is a getter over the state and doesn't redraw anything by itself. This
  // subscription is what shows the full number once it is revealed.
  const { card, isBusy, fullCardNo } = useStore(detail, (state) => state);
  const { bankCode, bankName } = card;
  // The spaces count towards the length. Sixteen digits make 19 characters and 18 make 22, so the
  // style for long numbers begins at 19 digits, which make 23.
  const number = detail.displayCardNo;
  return (
    <section className={css.card} style={{ '--bank': BankCardItem.color(card) } as object}>
      <BankLogoWatermark bankCode={bankCode} bankName={bankName} size={110} />
      <h1>
        <BankLogo bankCode={bankCode} bankName={bankName} size={36} flat />
        {BankCardItem.title(card)}
      </h1>
      <button type="button" className={css.remark} disabled={isBusy} onClick={() => void detail.editRemark()}>
        <EditIcon size={15} />
        {card.remark.trim() || '备注'}
      </button>
      <div className={css.number}>
        <span className={number.length > 22 ? css.long : undefined} data-testid="card-number">
          {number}
        </span>
        <button
          type="button"
          className={css.action}
          disabled={isBusy}
          onClick={() => void detail.revealOrCopy()}
        >
          {fullCardNo ? '复制' : '完整卡号'}
        </button>
      </div>
    </section>
  );
}

/**
 * Rows are disabled while a call runs, so the user can't open another page from here in the middle
 * of a removal or a change of remark.
 */
function Row({ title, isBusy, onTap }: { title: string; isBusy: boolean; onTap: () => void }) {
  return (
    <button type="button" disabled={isBusy} onClick={onTap}>
      {title}
      <ChevronRightIcon size={20} color="var(--vemo-chevron)" />
    </button>
  );
}
