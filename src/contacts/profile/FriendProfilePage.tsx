/*
 * Draws the card of another user from a state object that is wired to the real services here. The
 * page and its action tiles subscribe to that same object, so a change in it redraws them
 * together. A friend gets tags, permissions, moments and the chat and call tiles; anybody else
 * gets a single tile for adding them. Tags, moments and friend requests are left to the state
 * object, while navigation and the text prompt are handled here.
 */
import { systemClock, usePageState, useStore } from '@/base';
import { nav, type ParamsOf, usePage, useReturn } from '@/nav';
import { imApi } from '@/service';
import { chatOpen, friendList, groupInfoCache, pendingFriendApplyStore, sessionController } from '@/session';
import {
  AddFriendIcon,
  AppBarButton,
  askForText,
  ChatsIcon,
  ClockIcon,
  LockIcon,
  MoreIcon,
  Page,
  VemoSettingsGroup,
  VemoToast,
  VideoIcon,
} from '@/ui';
import { contactSlots } from '../contactSlots';
import { FriendProfilePageState } from './FriendProfilePageState';
import { ProfileHeader } from './ProfileHeader';
import css from './profile.module.css';
import { ActionTile, ContactProfileMomentsRow, InfoTile } from './tiles';

/** The card of another user; see the route. */
export default function FriendProfilePage(met: ParamsOf<'friend-profile'>) {
  const page = usePage<boolean>();
  const card = usePageState(
    () =>
      new FriendProfilePageState(met, {
        clock: systemClock,
        api: imApi,
        friends: friendList,
        pending: pendingFriendApplyStore,
        groups: groupInfoCache,
        // A function, so that the session is read when it is needed and not when the card is made.
        me: () => sessionController.state.session,
        refreshHome: () => sessionController.refreshHome(),
        tip: (text) => VemoToast.show(text, 2000),
      }),
  );
  // A page opened from here may have changed what the previews should show, so they are loaded
  // again on coming back.
  useReturn(() => void card.loadMoments());
  const { friend, isFriend, isBusy, groupNickname, momentPreviews, isLoadingMoments } = useStore(
    card,
    (state) => state,
  );
  const { id, displayName, avatar, nickname, username, tags, status } = friend;

  const openSettings = async () => {
    // A truthy result from the settings closes this card too, and passes true on to whoever opened
    // it.
    if (await nav.open('friend-settings', { user: friend })) page.close(true);
  };
  const editTags = async () => {
    const text = await askForText({
      title: '设置标签',
      value: tags,
      hint: '标签，如：同事',
      maxLength: 32,
      confirmLabel: '保存',
    });
    // Undefined means there is nothing to save. An empty text isn't the same: it is passed on as
    // the new tags.
    if (text !== undefined) await card.setTags(text);
  };
  return (
    <Page
      actions={
        isFriend && (
          <AppBarButton aria-label="更多" onClick={() => void openSettings()}>
            <MoreIcon />
          </AppBarButton>
        )
      }
    >
      <ProfileHeader name={displayName} avatar={avatar}>
        {groupNickname && <p>群昵称：{groupNickname}</p>}
        <p>昵称：{nickname || '-'}</p>
        {isFriend && <p>澜朵号：{username || id}</p>}
        <p>地区：未设置</p>
        {status === 'black' && <p className={css.blocked}>已拉黑</p>}
      </ProfileHeader>
      {isFriend && (
        <>
          <VemoSettingsGroup topMargin={10}>
            <InfoTile
              title="标签"
              value={tags || '添加'}
              isPale={!tags}
              onTap={isBusy ? undefined : () => void editTags()}
            />
            <InfoTile
              title="朋友权限"
              hasChevron
              onTap={isBusy ? undefined : () => void nav.open('friend-permission', { userId: id })}
            />
          </VemoSettingsGroup>
          <VemoSettingsGroup topMargin={10}>
            <ContactProfileMomentsRow
              urls={momentPreviews}
              onTap={
                isBusy || isLoadingMoments
                  ? undefined
                  : () => void nav.open('friend-moments', { user: friend })
              }
            />
          </VemoSettingsGroup>
        </>
      )}
      <VemoSettingsGroup topMargin={10}>
        {isFriend ? <FriendActions card={card} /> : <AddAction card={card} />}
      </VemoSettingsGroup>
    </Page>
  );
}

function FriendActions({ card }: { card: FriendProfilePageState }) {
  const { friend, isBusy } = useStore(card, (state) => state);
  const { id, displayName: name, avatar, status } = friend;
  // Gives no handler for a blocked person or while an action of the card runs, so the tiles for
  // chat and calls go dead together.
  const may = (action: () => void) => (status === 'black' || isBusy ? undefined : action);
  return (
    <>
      <ActionTile
        icon={ChatsIcon}
        label="发消息"
        onTap={may(() => void chatOpen.openPrivate(id, name, avatar))}
      />
      <hr />
      <ActionTile
        icon={VideoIcon}
        label="音视频通话"
        onTap={may(() => contactSlots.showCallMediaSheet({ uid: id, name, avatar }))}
      />
    </>
  );
}

function AddAction({ card }: { card: FriendProfilePageState }) {
  const { friend, isBusy, isCheckingGroup, isCheckingRequest, isForbidden, isAsking } = useStore(
    card,
    (state) => state,
  );
  // The order decides which tile wins. The group check comes first, as its answer can rule out all
  // the rest. A request known to wait shows even before the request check has ended, so that
  // person's card doesn't go through the placeholder.
  if (isCheckingGroup) return <div className={css.waiting} />;
  if (isForbidden) return <ActionTile icon={LockIcon} label="禁止互加" />;
  if (isAsking || friend.relation === 'applying') return <ActionTile icon={ClockIcon} label="等待对方验证" />;
  if (isCheckingRequest) return <div className={css.waiting} />;
  // The black status is looked at here; addFriend itself checks the busy flag but not that status.
  const mayAdd = friend.status !== 'black' && !isBusy;
  return (
    <ActionTile
      icon={AddFriendIcon}
      label="添加到通讯录"
      onTap={mayAdd ? () => void card.addFriend() : undefined}
    />
  );
}
