import { useState } from 'react';
import { errorText, longToastMs, useStore } from '@/base';
import { complainAbout, publicNameOf } from '@/directory';
import { nav, type ParamsOf, usePage } from '@/nav';
import { ChatMessage, type FriendUser, imApi } from '@/service';
import { friendList, sessionController, sessionEpoch } from '@/session';
import {
  Page,
  shareSlots,
  showVemoConfirmDialog,
  VemoSettingsGroup,
  VemoSettingsNavTile,
  VemoSettingsSwitchTile,
  VemoToast,
} from '@/ui';
import { FriendStarUtil } from '../tags/tags';
import css from './FriendSettingsPage.module.css';

/** What the user can settle about one friend; see the route. */
export default function FriendSettingsPage({ user }: ParamsOf<'friend-settings'>) {
  const page = usePage<boolean>();
  const friend = useStore(friendList, () => friendList.findFriend(user.id) ?? user);
  const [isBusy, setIsBusy] = useState(false);

  /** Changes something on the service, and shows what has become of it. True when it was done. */
  const change = async (work: () => Promise<unknown>): Promise<boolean> => {
    const epoch = sessionEpoch();
    setIsBusy(true);
    try {
      await work();
      await sessionController.refreshHome();
      return epoch === sessionEpoch();
    } catch (error) {
      if (epoch === sessionEpoch()) VemoToast.show(errorText(error), longToastMs);
      return false;
    } finally {
      setIsBusy(false);
    }
  };
  const star = async (isStarred: boolean) => {
    const tags = FriendStarUtil.mergeTags(friend.tags, isStarred);
    await change(() =>
      friendList.changeFriend(friend.id, { tags }, () => imApi.setFriendPerm(friend.id, { tags })),
    );
  };
  const block = async (black: boolean) => {
    if (black && !(await askToBlock())) return;
    const status = black ? 'black' : 'normal';
    await change(() =>
      friendList.changeFriend(friend.id, { status }, () => imApi.blackFriend(friend.id, black)),
    );
  };
  const remove = async () => {
    if (!(await askToDelete(friend))) return;
    const epoch = sessionEpoch();
    const isDone = await change(async () => {
      await imApi.deleteFriend(friend.id);
      if (epoch === sessionEpoch()) friendList.removeLocalFriend(friend.id);
    });
    if (isDone) page.close(true);
  };
  return (
    <Page title="朋友设置">
      <VemoSettingsGroup topMargin={10}>
        <VemoSettingsNavTile
          title="设置朋友资料"
          onTap={() => void nav.open('friend-remark', { user: friend })}
        />
        <VemoSettingsNavTile
          title="朋友权限"
          onTap={() => void nav.open('friend-permission', { userId: friend.id })}
        />
      </VemoSettingsGroup>
      <VemoSettingsGroup topMargin={10}>
        <VemoSettingsNavTile title="把他推荐给朋友" onTap={() => void recommend(friend)} />
        <VemoSettingsNavTile
          title="添加到桌面"
          onTap={() => VemoToast.show('请使用手机系统功能添加快捷方式', longToastMs)}
        />
      </VemoSettingsGroup>
      <VemoSettingsGroup topMargin={10}>
        <VemoSettingsSwitchTile
          title="设为星标朋友"
          value={FriendStarUtil.isStar(friend)}
          onChanged={isBusy ? undefined : star}
        />
      </VemoSettingsGroup>
      <VemoSettingsGroup topMargin={10}>
        <VemoSettingsSwitchTile
          title="加入黑名单"
          value={friend.status === 'black'}
          onChanged={isBusy ? undefined : block}
        />
        <VemoSettingsNavTile title="投诉" onTap={() => void complainAbout(friend.id, friend.displayName)} />
      </VemoSettingsGroup>
      <button type="button" className={css.remove} disabled={isBusy} onClick={() => void remove()}>
        删除
      </button>
    </Page>
  );
}

function askToBlock(): Promise<boolean> {
  return showVemoConfirmDialog({
    title: '加入黑名单',
    message: '加入黑名单后将无法收发消息',
    confirmLabel: '确定',
  });
}

function askToDelete({ displayName }: FriendUser): Promise<boolean> {
  return showVemoConfirmDialog({
    title: '删除联系人',
    message: `确定删除 ${displayName}？`,
    confirmLabel: '删除',
    confirmColor: 'var(--vemo-badge)',
  });
}

async function recommend({ username, id }: FriendUser): Promise<void> {
  const text = `向你推荐了好友「${publicNameOf({ peerUid: id })}」（澜朵号：${username || id}）`;
  const message = new ChatMessage({
    clientMsgId: `recommend_${id}`,
    content: { text },
    fromUid: sessionController.myUid,
  });
  await shareSlots.forward({ messages: [message], doneText: '已发送推荐' });
}
