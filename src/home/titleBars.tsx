/*
 * Draws the title bars of the chats and the contacts. The chats bar follows the unread total and
 * the feature flags, and its buttons ask the tabs for permission when tapped. The contacts bar has
 * fixed buttons that navigate directly.
 */
import { useStore } from '@/base';
import { nav } from '@/nav';
import { conversationList, featureFlags } from '@/session';
import { AddFriendIcon, AppBar, AppBarButton, PlusCircleIcon, SearchIcon } from '@/ui';
import type { HomeTabs } from './HomeTabs';
import { showPlusMenu } from './showPlusMenu';

export function ChatsBar({ tabs }: { tabs: HomeTabs }) {
  // A total of 0 leaves the bare name in the title, 99 is written as it is, and 100 becomes 99+.
  const unread = useStore(conversationList, () => conversationList.unreadBadgeTotal);
  // Visibility decides whether the button is drawn. Whether it may be used is asked again at the
  // tap, so a visible feature can still be refused.
  const hasSearch = useStore(featureFlags, () => featureFlags.visible('home_search'));
  const hasPlus = useStore(featureFlags, () => featureFlags.visible('home_plus_menu'));
  return (
    <AppBar
      title={unread < 1 ? '澜朵' : `澜朵(${unread < 100 ? unread : '99+'})`}
      actions={
        <>
          {hasSearch && (
            <AppBarButton
              aria-label="搜索"
              onClick={() => tabs.mayUse('home_search') && void nav.open('global-search')}
            >
              <SearchIcon size={22} />
            </AppBarButton>
          )}
          {hasPlus && (
            <AppBarButton aria-label="添加" onClick={(event) => void showPlusMenu(tabs, event.currentTarget)}>
              <PlusCircleIcon size={24} />
            </AppBarButton>
          )}
        </>
      }
    />
  );
}

export function ContactsBar() {
  return (
    <AppBar
      title="通讯录"
      actions={
        <>
          <AppBarButton aria-label="搜索" onClick={() => void nav.open('contacts-search')}>
            <SearchIcon size={22} />
          </AppBarButton>
          <AppBarButton aria-label="添加朋友" onClick={() => void nav.open('add-friend')}>
            <AddFriendIcon size={24} />
          </AppBarButton>
        </>
      }
    />
  );
}
