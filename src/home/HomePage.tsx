import { useEffect, useState } from 'react';
import { useStore } from '@/base';
import { whenIdle } from '@/platform';
import { chatOpenRequest, featureFlags } from '@/session';
import { VemoToast } from '@/ui';
import { ConversationTab } from './ConversationTab';
import css from './HomePage.module.css';
import { HomeTabs, tabAt } from './HomeTabs';
import { LazyTab } from './LazyTab';
import { openById } from './openConversation';
import { TabPage, TabPager } from './TabPager';
import { TabRow } from './TabRow';
import { ChatsBar, ContactsBar } from './titleBars';

/** The signed-in user's main screen: four tabs side by side. */
export function HomePage() {
  const [tabs] = useState(() => new HomeTabs(featureFlags, (text) => VemoToast.showSnackBar(text)));
  const index = useStore(tabs, (state) => state.index);
  // The chats come first; the other tabs are made ready behind them.
  const [hasOthers, setHasOthers] = useState(false);

  useEffect(() => {
    void featureFlags.reload();
    return featureFlags.subscribe(() => tabs.followFeatures());
  }, [tabs]);

  useEffect(() => whenIdle(() => setHasOthers(true)), []);

  useEffect(() => {
    const follow = () => {
      const { pending } = chatOpenRequest;
      if (!pending) return;
      chatOpenRequest.clearIf(pending.conversationId, pending.sequence);
      tabs.goTo(tabAt.chats);
      void openById(pending.conversationId);
    };
    follow();
    return chatOpenRequest.subscribe(follow);
  }, [tabs]);

  const other = (name: 'contacts' | 'discover' | 'me') => {
    const isCurrent = index === tabAt[name];
    return (hasOthers || isCurrent) && <LazyTab name={name} isCurrent={isCurrent} />;
  };
  return (
    <div className={css.home} data-testid="home">
      <TabPager tabs={tabs}>
        <TabPage tabs={tabs} at={tabAt.chats} bar={<ChatsBar tabs={tabs} />}>
          <ConversationTab openContacts={() => tabs.tap(tabAt.contacts)} />
        </TabPage>
        <TabPage tabs={tabs} at={tabAt.contacts} bar={<ContactsBar />}>
          {other('contacts')}
        </TabPage>
        <TabPage tabs={tabs} at={tabAt.discover}>
          {other('discover')}
        </TabPage>
        <TabPage tabs={tabs} at={tabAt.me} bar={<div className={css.meBar} />}>
          {other('me')}
        </TabPage>
      </TabPager>
      <TabRow tabs={tabs} />
    </div>
  );
}
