/*
 * Draws the buttons above the friend list from a fixed table of label, feature flag, colour, icon
 * and action. The flag decides whether a button is shown and is asked once more on the tap, before
 * the action runs. The number of pending requests is put on the new friends button.
 */
import { useStore } from '@/base';
import { nav } from '@/nav';
import { featureFlags, friendRequests, groupList } from '@/session';
import { AddFriendIcon, GroupIcon, TagIcon, UnreadBadge } from '@/ui';
import css from './ShortcutRow.module.css';

const shortcuts = [
  {
    label: '新的朋友',
    feature: 'contacts_new_friends',
    color: '#fa9d3b',
    Icon: AddFriendIcon,
    // The requests are fetched again once the opened page is done, so the badge reflects what was
    // answered there.
    open: async () => {
      await nav.open('new-friends');
      await friendRequests.refresh();
    },
  },
  {
    label: '群聊',
    feature: 'contacts_groups',
    color: '#07c160',
    Icon: GroupIcon,
    // The groups are read at the moment of the tap, not when the table is built.
    open: () => nav.open('group-list', { groups: groupList.state.groups }),
  },
  { label: '标签', feature: 'contacts_tags', color: '#10aeff', Icon: TagIcon, open: () => nav.open('tags') },
];

/** The ways to new friends, groups and tags, as far as their features are on. */
export function ShortcutRow() {
  // The value is unused, but the subscription redraws the row when a flag changes; the calls below
  // read the store directly.
  useStore(featureFlags, (state) => state);
  const pending = useStore(friendRequests, (state) => state.pendingApplyCount);
  return (
    <div className={css.shortcuts}>
      {shortcuts.map(({ label, feature, color, Icon, open }) => {
        // The other features have no count, so they can show a red dot at most; a count of 1 or
        // more replaces the dot.
        const count = feature === 'contacts_new_friends' ? pending : 0;
        return (
          featureFlags.visible(feature) && (
            <button key={feature} type="button" onClick={() => featureFlags.allow(feature) && void open()}>
              <span className={css.tile} style={{ background: color }}>
                <Icon size={22} />
                <span className={css.badge}>
                  <UnreadBadge count={count} />
                </span>
                {count < 1 && featureFlags.hasRedDot(feature) && <span className={css.dot} />}
              </span>
              {label}
            </button>
          )
        );
      })}
    </div>
  );
}
