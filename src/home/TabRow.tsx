import { useStore } from '@/base';
import { conversationList, featureFlags } from '@/session';
import {
  VemoChatTabIcon,
  VemoContactsTabIcon,
  VemoDiscoverTabIcon,
  VemoFlipUnreadBadge,
  VemoMeTabIcon,
} from '@/ui';
import { type HomeTabs, homeTabs, type TabInfo, tabAt } from './HomeTabs';
import css from './TabRow.module.css';

const icons = {
  chats: VemoChatTabIcon,
  contacts: VemoContactsTabIcon,
  discover: VemoDiscoverTabIcon,
  me: VemoMeTabIcon,
};

export function TabRow({ tabs }: { tabs: HomeTabs }) {
  return (
    <nav className={css.row}>
      {homeTabs.map((info, index) => (
        <Tab key={info.label} info={info} index={index} tabs={tabs} />
      ))}
    </nav>
  );
}

function Tab({ info, index, tabs }: { info: TabInfo; index: number; tabs: HomeTabs }) {
  const { label, feature, news } = info;
  const isCurrent = useStore(tabs, (state) => state.index === index);
  const isShown = useStore(featureFlags, () => !feature || featureFlags.visible(feature));
  const hasNews = useStore(featureFlags, () => featureFlags.anyRedDot(news));
  const unread = useStore(conversationList, () =>
    index === tabAt.chats ? conversationList.unreadBadgeTotal : 0,
  );
  const Icon = icons[info.name];
  if (!isShown) return null;
  return (
    <button
      type="button"
      className={css.tab}
      aria-current={isCurrent ? 'page' : undefined}
      onClick={() => tabs.tap(index)}
    >
      <span className={css.icon}>
        <Icon size={26} />
        <span className={css.badge}>
          <VemoFlipUnreadBadge count={unread} fontSize={10} size={16} />
        </span>
        {hasNews && unread < 1 && <span className={css.dot} />}
      </span>
      <span>{label}</span>
    </button>
  );
}
