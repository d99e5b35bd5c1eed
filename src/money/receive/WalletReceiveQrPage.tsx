/*
 * Shows the user's payment code with its amount, and lets them set or clear the amount, save the
 * code as a picture or open the bills. The page state is built once from the app's session,
 * service, gallery and clock, and what is shown is read from its getters. An amount typed in the
 * sheet goes to setAmount, and the changed state redraws the code. The session is a store of its
 * own and has to be watched separately, because the getters read it too.
 */
import { useEffect } from 'react';
import { plainYuan, systemClock, usePageState, useStore } from '@/base';
import { nav } from '@/nav';
import { gallery } from '@/platform';
import { imApi } from '@/service';
import { sessionController } from '@/session';
import {
  CheckIcon,
  ChevronDownIcon,
  ChevronRightIcon,
  ChevronUpIcon,
  MeIcon,
  Page,
  showVemoConfirmDialog,
  VemoAvatar,
  VemoStyledQr,
  VemoToast,
} from '@/ui';
import { askForAmount } from './askForAmount';
import { ReceiveCodeState } from './ReceiveCodeState';
import { ReceiveQrPoster } from './ReceiveQrPoster';
import css from './WalletReceiveQrPage.module.css';

/** The code by which others pay the user. */
export default function WalletReceiveQrPage() {
  const code = usePageState(
    () =>
      new ReceiveCodeState({
        // Passed as a function, so the getters find the current session at each read, not the one
        // from when the page opened.
        session: () => sessionController.state.session,
        identityInfo: imApi.identityInfo,
        gallery,
        compose: ReceiveQrPoster.compose,
        now: () => systemClock.now(),
        toast: (message) => VemoToast.show(message),
      }),
  );
  // The whole state is watched although three fields are taken from it: displayName also depends
  // on the name hint, which arrives later. A narrower selector would leave the old name standing.
  const { fen, isExpanded, isSaving } = useStore(code, (state) => state);
  // This subscription also redraws the code and the name above it when the refreshed profile
  // arrives, since the page state doesn't announce changes of the session.
  const session = useStore(sessionController, (state) => state.session);
  // The void makes the effect return undefined. React would otherwise be handed the call's result
  // as a cleanup function.
  useEffect(() => void sessionController.refreshProfile(), []);

  const setAmount = async () => {
    // The sheet starts with the amount now set, or empty for none. Leaving it gives undefined and
    // changes nothing, while an empty text is passed on and clears the amount.
    const text = await askForAmount(fen > 0 ? plainYuan(fen) : '');
    if (text !== undefined) code.setAmount(text);
  };
  const name = session?.nickname || session?.username || '';
  const Arrow = isExpanded ? ChevronUpIcon : ChevronDownIcon;
  return (
    <div className={css.page}>
      <Page title="二维码收款" background="#fdbe01" bodyClassName={css.body}>
        <section className={css.card} data-theme="light">
          <button type="button" className={css.header} aria-expanded={isExpanded} onClick={code.toggle}>
            <span className={css.person}>
              <MeIcon size={15} />
            </span>
            个人收款码
            <Arrow size={22} color="#b0b0b0" className={css.end} />
          </button>
          {isExpanded && (
            <>
              <p className={css.name}>{code.displayName}</p>
              {fen > 0 && <p className={css.amount}>{code.amountLabel}</p>}
              <div className={css.code} data-code={code.codeText}>
                <VemoStyledQr
                  data={code.codeText}
                  color="#191919"
                  size={228}
                  logo={<VemoAvatar name={name} avatar={session?.avatar.trim() ?? ''} size={42} />}
                />
                <span className={css.badge}>
                  <CheckIcon size={13} />
                </span>
              </div>
              <div className={css.links}>
                <button type="button" onClick={() => void setAmount()}>
                  收款设置
                </button>
                <button type="button" disabled={isSaving} onClick={() => void code.save()}>
                  {isSaving ? '保存中…' : '保存收款码'}
                </button>
                <button type="button" onClick={() => void showMore(code, setAmount)}>
                  更多设置
                </button>
              </div>
              <button type="button" className={css.bills} onClick={() => void nav.open('wallet-bills')}>
                收款小账本
                <ChevronRightIcon size={20} color="#c7c7cc" />
              </button>
            </>
          )}
        </section>
      </Page>
    </div>
  );
}

/**
 * The sheet closes with the chosen action as its result, and the action runs only afterwards, so a
 * dialog or sheet that it opens doesn't compete with this one.
 */
async function showMore(code: ReceiveCodeState, setAmount: () => Promise<void>): Promise<void> {
  // Read once on opening. The explanation and the second choice both rest on it, so they agree
  // with each other while the sheet is up.
  const { amountLabel } = code;
  const explain = () => {
    const amount = amountLabel ? `当前已设置金额 ${amountLabel}。` : '未设金额时由付款方自行输入。';
    return showVemoConfirmDialog({
      title: '收款说明',
      message: `对方使用澜朵扫一扫你的个人收款码即可付款。${amount}`,
      confirmLabel: '知道了',
      cancelLabel: '',
    });
  };
  // The second entry depends on the amount: one that is set can be cleared from here, otherwise
  // the amount sheet is offered.
  const choices: [label: string, run: () => unknown][] = [
    ['收款说明', explain],
    amountLabel ? ['清除已设金额', () => code.setAmount('')] : ['设置收款金额', setAmount],
  ];
  const choose = await nav.show<() => unknown>(
    'sheet',
    (close) => (
      <div className={css.sheet}>
        {choices.map(([label, run]) => (
          <button key={label} type="button" className={css.choice} onClick={() => close(run)}>
            {label}
          </button>
        ))}
        <button type="button" className={`${css.choice} ${css.cancel}`} onClick={() => close()}>
          取消
        </button>
      </div>
    ),
    { label: '更多设置' },
  );
  // Cancelling closes the sheet without a value, so there is nothing to run.
  await choose?.();
}
