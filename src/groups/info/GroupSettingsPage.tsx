/*
 * Shows and edits everything about a group chat. Two page states feed it: GroupSettings holds the
 * group itself, and ConversationPrefs holds the user's own settings of the chat. Rows and switches
 * call into one of these or into the edit helpers, and the new state flows back through useStore.
 * A search hit, a new background or a cleared history closes the page with a word for its opener.
 * The member grid and the feature rows come first, and the rest follows in a deferred render.
 */
import { useCallback, useDeferredValue, useState } from 'react';
import { type JsonMap, longToastMs, usePageState, useStore } from '@/base';
import { nav, type ParamsOf, usePage } from '@/nav';
import { featureFlags } from '@/session';
import {
  AppBarButton,
  Button,
  GroupAvatar,
  Page,
  QrIcon,
  SearchIcon,
  VemoSettingsGroup,
  VemoToast,
} from '@/ui';
import { ConversationPrefs } from '../ConversationPrefs';
import { gridName } from '../members';
import { NavRow, SwitchRow } from '../rows';
import { useGroupEnd } from '../useGroupEnd';
import { GroupSettings } from './GroupSettings';
import css from './GroupSettingsPage.module.css';
import { changeAvatar, editMyNickname, editName, editRemark, openNotice, ownName } from './groupEdits';
import { clearHistory, quitOrDismiss } from './leaving';
import { MemberGrid } from './MemberGrid';
import { MuteNotifySettingsPage, muteExceptions } from './MuteNotifySettingsPage';
import { addMembers, openMember, showMemberActions } from './memberActions';

/** All about a group chat; see the route. */
export default function GroupSettingsPage({ groupId }: ParamsOf<'group-settings'>) {
  const page = usePage<string>();
  const settings = usePageState(() => new GroupSettings(groupId));
  // GroupSettings works out this id when it is built, so it has to exist before the prefs for the
  // same chat.
  const { conversationId } = settings;
  const prefs = usePageState(() => new ConversationPrefs(conversationId));
  // Never undefined here: GroupSettings starts with the group the device knows, and later updates
  // replace it with another group.
  const group = useStore(settings, (state) => state.group!);
  const showsNicknames = useStore(prefs, ({ row }) => row.showMemberNick);
  // State and not a ref, because the grid needs another render once the scrolling element exists.
  const [scroller, setScroller] = useState<HTMLElement | null>(null);
  // Handed to quitOrDismiss to set, and read both by the leave button and by useGroupEnd, so that
  // the hook knows when the user is the one ending it.
  const [isLeaving, setLeaving] = useState(false);
  useGroupEnd(groupId, isLeaving);
  // The page comes in sooner when its lower half follows a moment later.
  const hasRest = useDeferredValue(true, false);

  // Keeps its identity until the nickname switch changes. The grid's cells are memoized on it, so
  // a new function on each render would draw every member again, and one that never changed would
  // leave the old names in place.
  const nameOf = useCallback((member: JsonMap) => gridName(member, showsNicknames), [showsNicknames]);
  const open = useCallback(
    (member: JsonMap) => void openMember(settings, member, nameOf(member)),
    [settings, nameOf],
  );
  const hold = useCallback(
    (member: JsonMap) => void showMemberActions(settings, member, nameOf(member)),
    [settings, nameOf],
  );

  const search = async () => {
    const found = await nav.open('chat-search', { conversationId, title: settings.name, avatar: '' });
    const msgId = found?.msgId.trim();
    // Closing happens just for a real hit; a cancelled search or a blank id leaves the page as it
    // is.
    if (msgId) page.close(`locate:${msgId}`);
  };
  const chooseBackground = async () => {
    if (await nav.open('chat-background', { conversationId })) page.close('bg');
  };
  const clear = async () => {
    const isDone = await clearHistory(conversationId, {
      title: '清空聊天记录',
      message: '确定清空本群的本地聊天记录？',
      confirmLabel: '清空',
    });
    if (!isDone) return;
    VemoToast.show('聊天记录已清空', longToastMs);
    page.close('cleared');
  };
  // Here no messages are picked beforehand, so the complaint starts with an empty list.
  const complain = () =>
    nav.open('complaint-guide', {
      targetKind: 'group',
      targetId: groupId,
      title: settings.name,
      messages: [],
    });

  return (
    <Page
      title={`聊天信息(${group.memberCount})`}
      bodyRef={setScroller}
      bodyClassName={css.body}
      actions={
        <AppBarButton aria-label="搜索" onClick={() => void search()}>
          <SearchIcon size={22} />
        </AppBarButton>
      }
    >
      <MemberGrid
        members={group.members}
        scroller={scroller}
        nameOf={nameOf}
        onOpen={open}
        onHold={settings.isManager ? hold : undefined}
        onAdd={() => void addMembers(settings)}
      />
      <FeatureRows settings={settings} prefs={prefs} />
      {hasRest && (
        <>
          <VemoSettingsGroup topMargin={8}>
            <NavRow title="查找聊天记录" onTap={() => void search()} />
          </VemoSettingsGroup>
          <ChatSwitches prefs={prefs} />
          <VemoSettingsGroup topMargin={8}>
            <NavRow
              title="我在群里的昵称"
              value={group.myNickname || ownName()}
              onTap={() => void editMyNickname(settings)}
            />
            <SwitchRow
              title="显示群成员昵称"
              value={showsNicknames}
              onChange={(value) => prefs.set('showMemberNick', value)}
            />
          </VemoSettingsGroup>
          <VemoSettingsGroup topMargin={8}>
            <NavRow title="设置当前聊天背景" onTap={() => void chooseBackground()} />
            <NavRow title="清空聊天记录" onTap={() => void clear()} />
            <NavRow title="投诉" onTap={() => void complain()} />
          </VemoSettingsGroup>
          <Button
            look="danger"
            style={{ height: 54, margin: '8px 0 40px', borderRadius: 0 }}
            isBusy={isLeaving}
            onClick={() => void quitOrDismiss(settings, setLeaving)}
          >
            {settings.isOwner ? '解散群聊' : '退出群聊'}
          </Button>
        </>
      )}
    </Page>
  );
}

interface SectionProps {
  settings: GroupSettings;
  prefs: ConversationPrefs;
}

/** What the features of the app let the user see and do. */
function FeatureRows({ settings, prefs }: SectionProps) {
  // The value isn't used. Subscribing makes the rows render again when a flag changes, and the
  // filter below then asks visible anew.
  useStore(featureFlags, (state) => state);
  const group = useStore(settings, (state) => state.group!);
  const remark = useStore(prefs, ({ row }) => row.groupRemark);
  // The name is a getter on the current state, so it stays fresh because the subscription to the
  // group above renders this again.
  const { name, groupId } = settings;
  const manage = async () => {
    await nav.open('group-manage', { groupId, group });
    // The management page gets a snapshot of the group, so what was changed there shows here after
    // asking the service again.
    await settings.load();
  };
  // Each row carries the flag that governs it. The management row is added for managers alone, and
  // even then its flag can hide it.
  const rows = [
    { feature: 'group_name', title: '群聊名称', value: name, open: () => editName(settings) },
    {
      feature: 'group_avatar',
      title: '群聊头像',
      trailing: <GroupAvatar name={name} avatar={group.avatar} size={36} />,
      open: () => changeAvatar(settings),
    },
    {
      feature: 'group_qr',
      title: '群二维码',
      trailing: <QrIcon size={20} color="var(--vemo-muted-text)" />,
      open: () => nav.open('group-qr', { group }),
    },
    { feature: 'group_notice', title: '群公告', value: group.notice, open: () => openNotice(settings) },
    ...(settings.isManager ? [{ feature: 'group_manage', title: '群管理', open: manage }] : []),
    { feature: 'group_remark', title: '备注', value: remark, open: () => editRemark(settings, prefs) },
  ].filter(({ feature }) => featureFlags.visible(feature));
  // With every feature hidden there would be an empty group with a margin.
  if (rows.length === 0) return null;
  return (
    <VemoSettingsGroup topMargin={8}>
      {rows.map(({ feature, open, ...row }) => (
        <NavRow
          key={feature}
          {...row}
          onTap={() => {
            // Being visible isn't enough: allow is asked at the moment of the tap and can still
            // keep the row from opening.
            if (featureFlags.allow(feature)) void open();
          }}
        />
      ))}
    </VemoSettingsGroup>
  );
}

/**
 * Folding and the exceptions are offered only while the chat is muted. Since set shows a value
 * before the service answers, those two rows appear at once with the mute switch and go away again
 * if the service refuses.
 */
function ChatSwitches({ prefs }: { prefs: ConversationPrefs }) {
  const row = useStore(prefs, (state) => state.row);
  // Collects the titles of the exceptions that are switched on, in the order of muteExceptions.
  // With two on, the row reads both titles joined by "、"; with none, the joined text is empty and
  // the row says "无".
  const exceptions = muteExceptions.filter(([name]) => row[name]).map(([, title]) => title);
  // The same prefs object goes along, so a switch changed over there updates the summary in this
  // row without a reload.
  const openExceptions = () => nav.show('page', () => <MuteNotifySettingsPage prefs={prefs} />);
  return (
    <VemoSettingsGroup topMargin={8}>
      <SwitchRow
        title="消息免打扰"
        value={row.muted}
        onChange={(value) =>
          prefs.set('muted', value, { done: value ? '已开启消息免打扰' : '已关闭消息免打扰' })
        }
      />
      {row.muted && (
        <SwitchRow
          title="折叠该聊天"
          isIndented
          value={row.folded}
          onChange={(value) => prefs.set('folded', value)}
        />
      )}
      {row.muted && (
        <NavRow
          title="以下消息仍通知"
          isIndented
          value={exceptions.join('、') || '无'}
          onTap={() => void openExceptions()}
        />
      )}
      <SwitchRow
        title="置顶聊天"
        value={row.pinned}
        onChange={(value) => prefs.set('pinned', value, { done: value ? '已置顶聊天' : '已取消置顶' })}
      />
      <SwitchRow title="保存到通讯录" value={row.saved} onChange={(value) => prefs.set('saved', value)} />
    </VemoSettingsGroup>
  );
}
