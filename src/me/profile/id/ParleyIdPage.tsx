import { longToastMs, usePageState, useStore } from '@/base';
import { vipStore } from '@/membership';
import { nav } from '@/nav';
import { sessionController } from '@/session';
import { Button, ChatsIcon, Page, showVemoConfirmDialog, VemoToast } from '@/ui';
import { profileExtraStore } from '../profileExtras';
import { ParleyIdPageState } from './ParleyIdPageState';
import { ParleyIdVerifyPage } from './ParleyIdVerifyPage';
import css from './parleyId.module.css';

/** Shows the account ID, and lets members change it. */
export function ParleyIdPage() {
  const session = useStore(sessionController, (state) => state.session);
  const isVip = useStore(vipStore, (state) => state.isVip);
  const quota = usePageState(
    () =>
      new ParleyIdPageState({
        membership: vipStore,
        extras: profileExtraStore,
        toast: (message) => VemoToast.show(message, longToastMs),
        askToJoin: () =>
          showVemoConfirmDialog({
            title: '需要开通 VIP',
            message: '自定义澜朵号仅 VIP 可用，开通后每年可修改 3 次。',
            confirmLabel: '去开通',
            confirmColor: '#e67e22',
          }),
        join: () => nav.open('buy-vip'),
        change: () => nav.show('page', () => <ParleyIdVerifyPage />),
      }),
  );
  const { isLoading } = useStore(quota, (state) => state);
  return (
    <Page
      background="var(--vemo-cell-bg)"
      footer={
        <div className={css.footer}>
          <Button disabled={isLoading} onClick={() => void quota.modify()}>
            {quota.buttonLabel(isVip)}
          </Button>
        </div>
      }
    >
      <div className={css.intro}>
        <span className={css.emblem}>
          <ChatsIcon size={50} />
          <ChatsIcon size={40} />
        </span>
        <h2>澜朵号: {session?.parleyId || '-'}</h2>
        <p>{quota.hint(isVip)}</p>
      </div>
    </Page>
  );
}
