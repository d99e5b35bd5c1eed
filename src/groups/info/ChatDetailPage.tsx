/*
 * Shows the page of a chat with one user, or with the file helper, which lacks the rows that make
 * sense for a person. Peer data comes from the friend list when it is there and from the route
 * otherwise. Some actions end the page with a word for whoever opened it: "locate:" with a message
 * id after a search, "bg" after a new background, "cleared" after the history is gone. The
 * switches keep their own ConversationPrefs, which shows a change before the service has confirmed
 * it.
 */
import { useRef } from 'react';
import { longToastMs, usePageState, useStore } from '@/base';
import { complainAbout } from '@/directory';
import { nav, type ParamsOf, usePage } from '@/nav';
import { FriendUser } from '@/service';
import { FileTransferHelper, friendList, privateConversationId, sessionController } from '@/session';
import { FileTransferAvatar, Page, VemoAvatar, VemoSettingsGroup, VemoToast } from '@/ui';
import { ConversationPrefs } from '../ConversationPrefs';
import { NavRow, SwitchRow } from '../rows';
import { AddCell } from './AddCell';
import css from './ChatDetailPage.module.css';
import { clearHistory } from './leaving';

/** All about a chat with one other user; see the route. */
export default function ChatDetailPage(params: ParamsOf<'chat-detail'>) {
  const { peerUid, title, avatar } = params;
  const page = usePage<string>();
  const { myUid } = sessionController;
  const isFileHelper = FileTransferHelper.isHelperCid(params.conversationId, myUid);
  // An empty id in the route counts as none, so the id is then derived from the two uids. The
  // result may still be empty, which is why the actions below check it first.
  const conversationId = params.conversationId || privateConversationId(myUid, peerUid);
  const friend = useStore(friendList, ({ friends }) => friends.find(({ id }) => id === peerUid));
  // Someone who isn't in the friend list still needs a user object for the name, the picture and
  // the profile page, so one is made from the route's values.
  const peer = friend ?? new FriendUser({ id: peerUid, nickname: title, avatar, relation: 'friend' });
  const name = isFileHelper ? FileTransferHelper.title : peer.displayName || title;
  const picture = peer.avatar || avatar;

  const search = async () => {
    if (!conversationId) return VemoToast.show('会话无效', longToastMs);
    const found = await nav.open('chat-search', { conversationId, title, avatar: avatar || picture });
    const msgId = found?.msgId.trim();
    // A search that was left without a choice, or a blank id, keeps this page open.
    if (msgId) page.close(`locate:${msgId}`);
  };
  const chooseBackground = async () => {
    if (!conversationId) return VemoToast.show('会话无效', longToastMs);
    if (await nav.open('chat-background', { conversationId })) page.close('bg');
  };
  const clear = async () => {
    if (!conversationId) return;
    const isDone = await clearHistory(conversationId, {
      title: '清除聊天记录',
      message: '确定清空此会话的聊天记录？清空后本账号将不再显示历史消息。',
      confirmLabel: '清除',
    });
    // Nothing was cleared, so the page stays and tells its opener nothing.
    if (!isDone) return;
    VemoToast.show('聊天记录已清除', longToastMs);
    page.close('cleared');
  };

  return (
    <Page title="聊天详情">
      <div className={css.people}>
        <button
          type="button"
          className={css.peer}
          disabled={isFileHelper}
          onClick={() =>
            void (peerUid === myUid ? nav.open('own-profile') : nav.open('friend-profile', { user: peer }))
          }
        >
          {isFileHelper ? (
            <FileTransferAvatar size={52} />
          ) : (
            <VemoAvatar name={name} avatar={picture} size={52} />
          )}
          <span>{shortName(name)}</span>
        </button>
        {!isFileHelper && (
          <AddCell
            label="发起群聊"
            onTap={() => void nav.open('vip-group-intro', { selectedUids: [peerUid] })}
          />
        )}
      </div>
      <VemoSettingsGroup topMargin={8}>
        <NavRow title="查找聊天记录" onTap={() => void search()} />
      </VemoSettingsGroup>
      <ChatSwitches conversationId={conversationId} isFileHelper={isFileHelper} />
      <VemoSettingsGroup topMargin={8}>
        <NavRow title="设置当前聊天背景" onTap={() => void chooseBackground()} />
      </VemoSettingsGroup>
      <VemoSettingsGroup topMargin={8}>
        <NavRow title="清除聊天记录" onTap={() => void clear()} />
      </VemoSettingsGroup>
      {!isFileHelper && (
        <VemoSettingsGroup topMargin={8}>
          <NavRow title="投诉" onTap={() => void complainAbout(peerUid, name)} />
        </VemoSettingsGroup>
      )}
      <div style={{ height: 32 }} />
    </Page>
  );
}

/** Four characters fit below the picture. */
function shortName(name: string): string {
  // Spreading splits by code point, so an emoji made of a surrogate pair isn't cut in half. "Anna"
  // has four and stays whole, while "Maria" has five and becomes "Mar…", again four signs wide.
  const characters = [...name];
  return characters.length > 4 ? `${characters.slice(0, 3).join('')}…` : name;
}

function ChatSwitches({ conversationId, isFileHelper }: { conversationId: string; isFileHelper: boolean }) {
  const prefs = usePageState(() => new ConversationPrefs(conversationId));
  const row = useStore(prefs, (state) => state.row);
  // A ref changes at once, whereas state would let a second tap through until the next render.
  const isBusy = useRef(false);
  /** One change at a time; other switches tapped meanwhile change nothing. */
  const change = async (...wish: Parameters<ConversationPrefs['set']>) => {
    if (isBusy.current || !conversationId) return;
    isBusy.current = true;
    // A refusal by the service is handled inside set, which puts the old value back and shows the
    // error, so the next line is reached and the switches work again.
    await prefs.set(...wish);
    isBusy.current = false;
  };
  return (
    <VemoSettingsGroup topMargin={8}>
      <SwitchRow
        title="消息免打扰"
        value={row.muted}
        onChange={(value) =>
          change('muted', value, { done: value ? '已开启消息免打扰' : '已关闭消息免打扰' })
        }
      />
      <SwitchRow
        title="置顶聊天"
        value={row.pinned}
        onChange={(value) => change('pinned', value, { done: value ? '已置顶聊天' : '已取消置顶' })}
      />
      {!isFileHelper && (
        <SwitchRow
          title="开启截屏提示"
          value={row.screenshotTip}
          onChange={(value) => change('screenshotTip', value, { refresh: false })}
        />
      )}
      {!isFileHelper && (
        <SwitchRow
          title="已读回执"
          hint="对方看了我的消息，我能看到已读"
          value={row.readReceipt}
          onChange={(value) => change('readReceipt', value, { refresh: false })}
        />
      )}
    </VemoSettingsGroup>
  );
}
