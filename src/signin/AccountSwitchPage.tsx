/*
 * Draws the saved accounts and lets the user switch to one, remove one or add another. The
 * decisions lie in `AccountSwitchPageState`; this page hands it functions for the session, the
 * storage, the navigation and the toasts, and renders its state. Which row is marked as current
 * comes straight from the session instead, so the mark follows the session and not the list.
 */
import { usePageState, useStore } from '@/base';
import { nav } from '@/nav';
import { type SavedAccount, tokenStorage } from '@/service';
import { sessionController } from '@/session';
import { BusyVeil, CheckIcon, CloseIcon, Page, PlusIcon, VemoAvatar, VemoCellGroup, VemoToast } from '@/ui';
import css from './AccountSwitchPage.module.css';
import { AccountSwitchPageState } from './AccountSwitchPageState';
import { untilSignedIn } from './untilSignedIn';

export default function AccountSwitchPage() {
  const switcher = usePageState(
    () =>
      new AccountSwitchPageState({
        storage: tokenStorage,
        // A function and not a value, because the state compares the id again after a switch.
        currentUid: () => sessionController.myUid,
        // `nav.watchTop()` runs when the switch begins, so it starts from the page that is on top
        // at the tap. The target's id goes along to tell whose sign-in is waited for.
        switchAccount: (account) =>
          untilSignedIn(sessionController.switchAccount(account, nav.watchTop()), account.userId),
        addAnotherAccount: () => sessionController.addAnotherAccount(),
        toast: (message, durationMs) => VemoToast.show(message, durationMs),
        showHome: () => nav.popToRoot(),
      }),
  );
  // While loading, no list is drawn and the veil stays undimmed. While switching, the list remains
  // visible but inert under a dimmed veil, so a second tap cannot reach a row.
  const { accounts, loading, switching } = useStore(switcher, (state) => state);
  return (
    <>
      <Page title="切换账号">
        {!loading && (
          <div inert={switching}>
            {accounts.length > 0 && (
              <VemoCellGroup>
                {accounts.map((account) => (
                  <AccountRow key={account.userId} account={account} switcher={switcher} />
                ))}
              </VemoCellGroup>
            )}
            <VemoCellGroup>
              <button type="button" className={css.row} onClick={() => void switcher.addAccount()}>
                <span className={css.plus}>
                  <PlusIcon />
                </span>
                <span className={css.name}>添加账号</span>
              </button>
            </VemoCellGroup>
          </div>
        )}
      </Page>
      {(loading || switching) && <BusyVeil dimmed={switching ? 0.2 : 0} />}
    </>
  );
}

/**
 * The remove button is left out for the current account. The state refuses that removal too, so
 * the rule does not depend on this row.
 */
function AccountRow({ account, switcher }: { account: SavedAccount; switcher: AccountSwitchPageState }) {
  // Picks a plain yes or no from the session. With nobody signed in, no row is current.
  const isCurrent = useStore(sessionController, ({ session }) => session?.id === account.userId);
  const { userId, username, nickname, avatar } = account;
  // Uses `||` so that an empty nickname is passed over as well. With both names empty, user 7
  // appears as 用户7, and the small line below reads "ID 7".
  const name = nickname || username || `用户${userId}`;
  return (
    <div className={css.cell}>
      <button
        type="button"
        aria-current={isCurrent || undefined}
        className={css.row}
        onClick={() => void switcher.switchTo(account)}
      >
        <VemoAvatar name={name} avatar={avatar} size={44} />
        <span className={css.name}>
          {name}
          <small>{username || `ID ${userId}`}</small>
        </span>
        {isCurrent && <CheckIcon color="var(--vemo-brand)" />}
      </button>
      {!isCurrent && (
        <button
          type="button"
          title="移除"
          aria-label={`移除 ${name}`}
          className={css.remove}
          onClick={() => void switcher.remove(account)}
        >
          <CloseIcon size={18} />
        </button>
      )}
    </div>
  );
}
