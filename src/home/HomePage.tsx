import { startTransition, useEffect, useState } from 'react';
import { useStore } from '@/base';
import { chatOpenRequest, featureFlags } from '@/session';
import { VemoToast } from '@/ui';
import { ConversationTab } from './ConversationTab';
import css from './HomePage.module.css';
import { HomeTabs, tabAt } from './HomeTabs';
import { homeSlots } from './homeSlots';
import { openById } from './openConversation';
import { TabPage, TabPager } from './TabPager';
import { TabRow } from './TabRow';
import { ChatsBar, ContactsBar } from './titleBars';

/** The signed-in user's main screen: four tabs side by side. */
export function HomePage() {
  const [tabs] = useState(() => new HomeTabs(featureFlags, (text) => VemoToast.show(text)));
  const index = useStore(tabs, (state) => state.index);
  // The chats come first; the other tabs are made ready behind them.
  const [hasOthers, setHasOthers] = useState(false);

  useEffect(() => {
    void featureFlags.reload();
    startTransition(() => setHasOthers(true));
    return featureFlags.subscribe(() => tabs.followFeatures());
  }, [tabs]);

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

  const { contacts: Contacts, discover: Discover, me: Me } = homeSlots;
  return (
    <div className={css.home} data-testid="home">
      <TabPager tabs={tabs}>
        <TabPage tabs={tabs} at={tabAt.chats} bar={<ChatsBar tabs={tabs} />}>
          <ConversationTab openContacts={() => tabs.tap(tabAt.contacts)} />
        </TabPage>
        <TabPage tabs={tabs} at={tabAt.contacts} bar={<ContactsBar />}>
          {hasOthers && <Contacts isCurrent={index === tabAt.contacts} />}
        </TabPage>
        <TabPage tabs={tabs} at={tabAt.discover}>
          {hasOthers && <Discover isCurrent={index === tabAt.discover} />}
        </TabPage>
        <TabPage tabs={tabs} at={tabAt.me} bar={<div className={css.meBar} />}>
          {hasOthers && <Me isCurrent={index === tabAt.me} />}
        </TabPage>
      </TabPager>
      <TabRow tabs={tabs} />
    </div>
  );
}
