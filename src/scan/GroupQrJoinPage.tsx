/*
 * Shows a group's invitation and lets the user act on it. GroupQrJoin gets the page's group id and
 * callbacks for toasts, closing and opening the chat; the page draws its state and runs whichever
 * action it offers. While the state is loading, a spinner stands in for both the group and the
 * footer button.
 */
import { usePageState, useStore } from '@/base';
import { type ParamsOf, usePage } from '@/nav';
import { imApi } from '@/service';
import { chatOpen, sessionController } from '@/session';
import { Button, GroupAvatar, Page, Spinner, VemoToast } from '@/ui';
import { GroupQrJoin } from './GroupQrJoin';
import css from './GroupQrJoinPage.module.css';

export default function GroupQrJoinPage({ groupId }: ParamsOf<'group-qr-join'>) {
  const page = usePage();
  const joining = usePageState(
    () =>
      new GroupQrJoin(groupId, {
        api: imApi,
        session: sessionController,
        toast: (message, durationMs) => VemoToast.show(message, durationMs),
        close: page.close,
        // Asks for the chat to take this page's place, so that the finished invitation is not left
        // beneath it.
        openChat: (id, title) => chatOpen.openGroup(id, title, { replace: true }),
      }),
  );
  const { preview, isLoading } = useStore(joining, (state) => state);
  const { name, memberCount, action } = joining;
  // Anything but a string counts as no picture, so GroupAvatar gets an empty string.
  const avatar = typeof preview.avatar === 'string' ? preview.avatar : '';
  if (isLoading)
    return (
      <Page title="群聊邀请">
        <div className={css.loading}>
          <Spinner color="#07c160" />
        </div>
      </Page>
    );
  // An action without run still shows its label, but its button is disabled.
  return (
    <Page
      title="群聊邀请"
      footer={
        <div className={css.footer}>
          <Button className={css.join} disabled={!action.run} onClick={() => void action.run?.()}>
            {action.label}
          </Button>
        </div>
      }
    >
      <div className={css.group}>
        <GroupAvatar name={name} avatar={avatar} size={72} />
        <h2>
          {name}
          {memberCount > 0 && <span>（{memberCount}人）</span>}
        </h2>
      </div>
    </Page>
  );
}
