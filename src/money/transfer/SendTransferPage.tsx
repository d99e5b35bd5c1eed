/*
 * Shows the form for transferring money to one person: a keypad for the amount, a dialog for the
 * note and the receiver's name. SendTransferState owns the amount, the note and the payment, and
 * the page only passes key presses and the note to it. A successful payment closes the page with
 * the server's answer as its result.
 */
import { type JsonMap, usePageState, useStore } from '@/base';
import type { ParamsOf } from '@/nav';
import { usePage } from '@/nav';
import { imApi } from '@/service';
import { askForText, BackButton, Page, VemoAvatar } from '@/ui';
import { paymentParts } from '..';
import { AmountRow } from '../amount/AmountRow';
import { fenOf } from '../amount/amountText';
import { MoneyAmountKeypad } from '../amount/MoneyAmountKeypad';
import { OpenPayments } from '../OpenPayments';
import pay from '../pay.module.css';
import { useStayWhilePaying } from '../useStayWhilePaying';
import css from './SendTransferPage.module.css';
import { SendTransferState } from './SendTransferState';

export default function SendTransferPage(receiver: ParamsOf<'send-transfer'>) {
  const page = usePage<JsonMap>();
  const transfer = usePageState(
    () =>
      new SendTransferState(
        { ...paymentParts, sendTransfer: imApi.sendTransfer, close: page.close },
        receiver,
      ),
  );
  // Ties leaving the page to the state's running payment.
  useStayWhilePaying(transfer);
  const { amount, note, isPaying } = useStore(transfer, (state) => state);
  const { peerUid, name, avatar, accountId } = receiver;

  // Opens with the current note so it can be changed, and limits it to 20 characters.
  const editNote = async () => {
    const text = await askForText({
      title: '转账说明',
      value: note,
      hint: '添加转账说明',
      maxLength: 20,
      confirmLabel: '确定',
      showsCount: true,
    });
    // Compared with undefined rather than tested for truth, so confirming an empty text clears the
    // note, while a dialog without a result leaves it alone.
    if (text !== undefined) transfer.setNote(text);
  };
  return (
    <Page
      hasAppBar={false}
      bodyClassName={pay.body}
      footer={
        <div className={css.keys}>
          <MoneyAmountKeypad
            onKey={transfer.onKey}
            onSubmit={() => void transfer.submit()}
            canSubmit={(fenOf(amount) ?? 0) > 0}
            isBusy={isPaying}
            submitLabel="转账"
          />
        </div>
      }
    >
      <BackButton className={css.back} size={30} onClick={page.back} />
      <div className={pay.person}>
        <div>
          <h2>转账给 {name}</h2>
          <p>澜朵号: {accountId || `用户${peerUid}`}</p>
        </div>
        <VemoAvatar name={name} avatar={avatar} size={48} />
      </div>
      <div className={pay.card}>
        <OpenPayments payment={transfer} />
        <p className={pay.label}>转账金额</p>
        <AmountRow amount={amount} />
        <button type="button" className={note ? css.note : css.addNote} onClick={() => void editNote()}>
          {note || '添加转账说明'}
        </button>
      </div>
    </Page>
  );
}
