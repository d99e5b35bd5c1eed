/*
 * Shows whom the request goes to, lets the user edit the greeting, and sends it. The text lives in
 * the page, while FriendVerify holds the `sending` flag that disables the button. On success
 * FriendVerify shows its toast and then calls `finish`, which closes the page.
 */
import { useId, useState } from 'react';
import { longToastMs, usePageState, useStore } from '@/base';
import { type ParamsOf, usePage } from '@/nav';
import { friendList, pendingFriendApplyStore, sessionController } from '@/session';
import { AppBarButton, CloseButton, LimitedField, Page, VemoAvatar, VemoToast } from '@/ui';
import { FriendVerify, greetingOf } from './FriendVerify';
import css from './FriendVerifySendPage.module.css';

export default function FriendVerifySendPage({ user }: ParamsOf<'friend-verify'>) {
  const page = usePage<boolean>();
  const verify = usePageState(
    () =>
      new FriendVerify(user, {
        session: sessionController,
        friends: friendList,
        pending: pendingFriendApplyStore,
        toast: (message) => VemoToast.show(message, longToastMs),
        // Closing with true tells the opener that sending succeeded. The close button passes no
        // value, so the two endings can be told apart.
        finish: () => page.close(true),
      }),
  );
  const sending = useStore(verify, (state) => state.sending);
  const fieldId = useId();
  // The initializer runs once, on the first render, so a later change of the session doesn't
  // overwrite what the user typed.
  const [text, setText] = useState(() => greetingOf(sessionController.state.session));
  return (
    <Page
      title="朋友验证"
      leading={<CloseButton onClick={() => page.close()} />}
      actions={
        <AppBarButton className={css.send} disabled={sending} onClick={() => void verify.send(text)}>
          发送
        </AppBarButton>
      }
    >
      <div className={css.body}>
        <div className={css.peer}>
          <VemoAvatar name={user.displayName} avatar={user.avatar} size={48} />
          <span>{user.displayName}</span>
        </div>
        <label htmlFor={fieldId}>发送朋友验证申请</label>
        <LimitedField
          id={fieldId}
          isMultiline
          rows={3}
          max={50}
          placeholder="请输入验证信息"
          value={text}
          onChange={setText}
        />
      </div>
    </Page>
  );
}
