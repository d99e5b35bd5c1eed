/*
 * Lets the user withdraw wallet balance to a bank card, with the input form and the result as two
 * views of one Withdraw. That object holds the amount, the cards, the payment and the outcome; the
 * components draw it and pass taps on to it. The form gives way to the result as soon as an
 * outcome is set, and the result is left through backToWallet, which hands the service's reply to
 * the opener.
 */
import { type JsonMap, plainYuan, systemClock, usePageState, useStore, yuan } from '@/base';
import { AmountRow, MoneyAmountKeypad, OpenPayments, paymentParts, useStayWhilePaying } from '@/money';
import { nav, usePage } from '@/nav';
import { imApi } from '@/service';
import {
  AppBarButton,
  Button,
  CheckIcon,
  ChevronRightIcon,
  CloseButton,
  CloseIcon,
  MoreIcon,
  Page,
  VemoToast,
  WalletIcon,
} from '@/ui';
import { Cover } from '../Cover';
import { bankCardStore } from '../cards/BankCardStore';
import { BankLogo } from '../cards/BankLogo';
import { showPayChannelPicker } from '../cards/showPayChannelPicker';
import shared from '../moneyPages.module.css';
import css from './WalletWithdrawPage.module.css';
import { feeOf, type Outcome, Withdraw } from './Withdraw';

export default function WalletWithdrawPage({ balanceFen }: { balanceFen: number }) {
  const page = usePage<JsonMap>();
  // The parts connect Withdraw to the real clock, service, card store and navigation, which the
  // tests replace. Those named after paymentParts win over parts of the same name in it.
  const withdraw = usePageState(
    () =>
      new Withdraw(
        {
          ...paymentParts,
          clock: systemClock,
          api: imApi,
          store: bankCardStore,
          // Called through nav each time, so that the watch begins at the tap and not when the
          // page is made.
          watchTop: () => nav.watchTop(),
          pickCard: showPayChannelPicker,
          openCards: () => nav.open('bank-cards'),
          close: page.close,
        },
        balanceFen,
      ),
  );
  useStayWhilePaying(withdraw);
  // Selecting the outcome alone keeps this component from being drawn again at each key.
  const outcome = useStore(withdraw, (state) => state.outcome);
  return outcome ? <Done withdraw={withdraw} outcome={outcome} /> : <Input withdraw={withdraw} />;
}

/**
 * The fee stated here and in the labels below is fixed text; a change to feeOf has to be made in
 * them as well.
 */
const terms = '提现将扣除 3% 平台服务费后，经汇付打款至您实名银行卡，DM 约 2 小时内到账';

function Input({ withdraw }: { withdraw: Withdraw }) {
  const page = usePage();
  // The whole state is selected although two fields are named. canSubmit and amountFen are getters
  // that also depend on the selected card, and with a narrower selection the keypad could miss its
  // arrival.
  const { amount, isPaying } = useStore(withdraw, (state) => state);
  // While a payment runs, the cover lies over the form and the keypad is busy. The state ignores
  // keys and takeAll during that time too, so the amount cannot change under a running order.
  return (
    <Page
      title="零钱提现"
      leading={<CloseButton size={22} onClick={page.back} />}
      actions={
        <AppBarButton aria-label="更多" onClick={() => VemoToast.show(terms, 3000)}>
          <MoreIcon size={22} />
        </AppBarButton>
      }
      bodyClassName={shared.body}
      footer={
        <div className={shared.keys}>
          <MoneyAmountKeypad
            onKey={withdraw.onKey}
            onSubmit={() => void withdraw.submit()}
            canSubmit={withdraw.canSubmit}
            isBusy={isPaying}
            submitLabel="确定"
          />
        </div>
      }
    >
      <Card withdraw={withdraw} />
      <section className={shared.card}>
        <OpenPayments payment={withdraw} />
        <h2>提现金额</h2>
        <AmountRow amount={amount} />
        <hr />
        <p className={css.balance}>
          当前零钱余额{plainYuan(withdraw.balanceFen)}元，
          <button type="button" onClick={() => withdraw.takeAll()}>
            全部提现
          </button>
        </p>
        <hr />
        <Arrival amountFen={withdraw.amountFen} />
      </section>
      {isPaying && <Cover />}
    </Page>
  );
}

function Card({ withdraw }: { withdraw: Withdraw }) {
  // Without a card the label depends on the list: it offers to add one when the list has loaded,
  // and to choose one while it is still undefined.
  const { selected: card, cards } = useStore(withdraw, (state) => state);
  return (
    <button
      type="button"
      className={`${shared.card} ${shared.line} ${css.card}`}
      onClick={() => void withdraw.pickCard()}
    >
      到账银行卡
      <span>
        {card ? (
          <>
            <BankLogo bankCode={card.bankCode} bankName={card.bankName} size={28} />
            <span>
              {card.name} ({card.last4})<small>DM 到账，约2小时内</small>
            </span>
          </>
        ) : (
          <em>{cards ? '添加银行卡' : '选择银行卡'}</em>
        )}
        <ChevronRightIcon size={18} color="var(--vemo-chevron)" />
      </span>
    </button>
  );
}

function Arrival({ amountFen }: { amountFen: number }) {
  // Worked out afresh from the typed amount: 10000 fen cost 300, so 9700 arrive. Below one fen the
  // general fee notice takes the place of the figures.
  const feeFen = feeOf(amountFen);
  return (
    <div className={css.arrival}>
      <i>
        <WalletIcon size={14} />
      </i>
      实际到账
      <p className={amountFen < 1 ? css.none : undefined} data-testid="arrival">
        {yuan(amountFen - feeFen)}
        <small>{amountFen < 1 ? '平台收取 3% 服务费' : `服务费 ${yuan(feeFen)}（3%）`}</small>
      </p>
    </div>
  );
}

function Done({ withdraw, outcome }: { withdraw: Withdraw; outcome: Outcome }) {
  const card = useStore(withdraw, (state) => state.selected);
  // These figures may come from the service and differ from what the form showed, so they must not
  // be worked out again here.
  const { hasFailed, text, amountFen, feeFen, arrivalFen } = outcome;
  const Mark = hasFailed ? CloseIcon : CheckIcon;
  // There is no close button in the bar, as leaving must go through backToWallet for the opener to
  // get the reply. Amounts are shown only for a withdrawal that has not failed, while the text and
  // the card appear in both cases.
  return (
    <Page
      title="零钱提现"
      leading={null}
      bodyClassName={shared.result}
      footer={
        <div className={shared.finish}>
          <Button onClick={() => withdraw.backToWallet()}>返回钱包</Button>
        </div>
      }
    >
      <span className={`${shared.badge} ${hasFailed ? shared.failed : ''}`}>
        <Mark size={36} />
      </span>
      <h2>{hasFailed ? '提现失败' : '提现完成'}</h2>
      {!hasFailed && (
        <>
          <strong>实际到账 {yuan(arrivalFen)}</strong>
          <p>
            提现 {yuan(amountFen)} · 服务费 {yuan(feeFen)}（3%）
          </p>
        </>
      )}
      <p>{text}</p>
      {card && (
        <div className={`${shared.card} ${shared.channel}`}>
          <BankLogo bankCode={card.bankCode} bankName={card.bankName} size={32} />
          到账银行卡：{card.name} ({card.last4})
        </div>
      )}
    </Page>
  );
}
