/*
 * Shows top-ups, withdrawals to a bank and refunds of withdrawals under the heading of one card.
 * CardBills asks the service for ledger entries and keeps those whose type has a title in titles.
 * The page draws its state, and a pull or a retry runs the same load again. Row then turns an
 * entry into a title, a minute, a status and a signed amount.
 */
import { type JsonMap, parseTime, plainYuan, textOf, twoDigits, usePageState, useStore } from '@/base';
import { type ImApiService, imApi } from '@/service';
import { BillIcon, dayText, LoadingState, LoadState, NoRows, Page, VemoPullRefresh } from '@/ui';
import { bizTypeOf, deltaOf, signedYuan } from '../ledger/entry';
import { LedgerEntryIcon } from '../ledger/LedgerEntryIcon';
import type { LedgerEntry } from '../ledger/WalletLedgerCache';
import { BankCardItem } from './BankCardItem';
import css from './BankCardTxPage.module.css';

/**
 * Serves twice: the keys decide which entries CardBills keeps, and the values stand in for an
 * entry without a title. A new key therefore also lets a new kind of entry onto the page.
 */
const titles: Readonly<Record<string, string>> = {
  withdraw: '提现到银行卡',
  withdraw_refund: '提现失败退回',
  recharge: '充值',
};

interface Bills {
  entries: readonly LedgerEntry[];
  isLoading: boolean;
  hasFailed: boolean;
}

class CardBills extends LoadingState<Bills> {
  constructor(private readonly api: Pick<ImApiService, 'walletLedger'>) {
    super({ entries: [], isLoading: true, hasFailed: false });
  }

  /**
   * An arrow property, so that it keeps its "this" when handed over bare as onRefresh.
   * Object.hasOwn keeps a type such as "toString" from passing by way of the prototype.
   */
  load = (): Promise<boolean> =>
    this.loadWith(async () => ({
      entries: (await this.api.walletLedger(200)).filter((entry) => Object.hasOwn(titles, bizTypeOf(entry))),
    }));
}

/** What went between the wallet and the banks. */
export default function BankCardTxPage({ card: given }: { card: JsonMap }) {
  const card = BankCardItem.fromJson(given);
  const bills = usePageState(() => new CardBills(imApi));
  const { entries, isLoading, hasFailed } = useStore(bills, (state) => state);
  return (
    <Page title="交易明细" bodyClassName={css.body}>
      {isLoading ? (
        <LoadState />
      ) : (
        <VemoPullRefresh onRefresh={bills.load}>
          <p className={css.card}>
            {BankCardItem.title(card)} {card.last4}
          </p>
          {entries.length > 0 ? (
            <div className={css.rows}>
              {entries.map((entry, at) => (
                <Row key={at} entry={entry} />
              ))}
            </div>
          ) : (
            <NoRows isLoading={false} hasFailed={hasFailed} retry={() => void bills.load()}>
              <div className={css.empty}>
                <BillIcon size={48} color="var(--vemo-chevron)" />
                <p>暂无本卡交易</p>
                <small>充值、提现会显示在这里</small>
              </div>
            </NoRows>
          )}
        </VemoPullRefresh>
      )}
    </Page>
  );
}

function Row({ entry }: { entry: LedgerEntry }) {
  // Only an amount above zero gets the income style, and zero is written without a sign.
  const fen = deltaOf(entry);
  const type = bizTypeOf(entry);
  // A refund of a withdrawal that brings no icon gets the one for withdrawals.
  const icon = textOf(entry.icon) || (type === 'recharge' ? type : 'withdraw');
  const status = textOf(entry.status_text).trim();
  return (
    <div className={css.row}>
      <LedgerEntryIcon entry={{ ...entry, icon }} size={40} />
      <p>
        {textOf(entry.title).trim() || titles[type]}
        <small>
          <span>{minuteOf(textOf(entry.created_at))}</span>
          {'  '}
          <span>{status}</span>
        </small>
      </p>
      <strong className={fen > 0 ? css.income : undefined}>
        {fen === 0 ? plainYuan(0) : signedYuan(fen)}
      </strong>
    </div>
  );
}

/** As in "2025-03-01 08:05". */
function minuteOf(text: string): string {
  const ms = parseTime(text);
  // A time that can't be parsed is shown as it came.
  if (ms === undefined) return text;
  const time = new Date(ms);
  return `${dayText(time)} ${twoDigits(time.getHours())}:${twoDigits(time.getMinutes())}`;
}
