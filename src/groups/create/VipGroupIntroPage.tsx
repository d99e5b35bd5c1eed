/*
 * Introduces group chats and starts the creation of one. The create button runs GroupCreation,
 * which opens the contact picker with the given uids already chosen, has the service make the
 * group and opens its chat. The list of club features is for display and has no part in that flow.
 */
import { longToastMs, usePageState, useStore } from '@/base';
import { vipStore } from '@/membership';
import { nav, type ParamsOf, usePage } from '@/nav';
import { imApi } from '@/service';
import { chatOpen, friendList, sessionController } from '@/session';
import {
  AddFriendIcon,
  BellOffIcon,
  Button,
  ClockIcon,
  GroupChatIcon,
  type IconView,
  Page,
  ShieldIcon,
  VemoToast,
} from '@/ui';
import { GroupCreation } from './GroupCreation';
import css from './VipGroupIntroPage.module.css';

/** What the management page of a group keeps for members of the app's club. */
const features: { icon: IconView; title: string; text: string }[] = [
  { icon: BellOffIcon, title: '全员禁言', text: '一键安静，只留群主和管理员发言' },
  { icon: ShieldIcon, title: '禁止互加好友', text: '保护群成员不被打扰' },
  { icon: ClockIcon, title: '防刷屏', text: '限制发言间隔，重要消息不被淹没' },
  { icon: AddFriendIcon, title: '满员自动建新群', text: '人满后新成员自动进入下一个群' },
];

export default function VipGroupIntroPage({ selectedUids }: ParamsOf<'vip-group-intro'>) {
  const page = usePage();
  const creation = usePageState(
    () =>
      new GroupCreation(selectedUids, {
        nav,
        api: imApi,
        friends: friendList,
        session: sessionController,
        chats: chatOpen,
        membership: vipStore,
        // GroupCreation passes just the message, so the duration is settled here.
        toast: (message) => VemoToast.show(message, longToastMs),
      }),
  );
  // True from the moment a choice of contacts comes back until the chat is opened or the attempt
  // fails, not while the picker is open. It blocks both buttons, and after a refusal the user can
  // try again with the same contacts still chosen.
  const isCreating = useStore(creation, (state) => state.isCreating);
  return (
    <Page
      title="创建群聊"
      footer={
        <div className={css.buttons}>
          <Button isBusy={isCreating} onClick={() => void creation.create()}>
            立即创建
          </Button>
          <Button look="text" disabled={isCreating} onClick={page.back}>
            取消
          </Button>
        </div>
      }
    >
      <div className={css.head}>
        <span className={css.sign}>
          <GroupChatIcon size={44} />
        </span>
        <h2>和朋友们聊在一起</h2>
        <p>选择联系人即可创建，以下管理功能由会员专享</p>
      </div>
      <ul className={css.features}>
        {features.map(({ icon: Icon, title, text }) => (
          <li key={title}>
            <Icon size={26} color="#c8963c" />
            <div>
              {title}
              <small>{text}</small>
            </div>
          </li>
        ))}
      </ul>
    </Page>
  );
}
