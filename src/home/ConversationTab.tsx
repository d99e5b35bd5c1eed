/*
 * Draws the home list, in which conversations are mixed with rows for mass sending, payments and
 * folded chats. useEntries gathers the stores into one flat list, useRowWindow picks the part to
 * mount, and renderEntry chooses the component for each entry. All rows share one height, on which
 * both the window and the positions rest. The tab also keeps which row is pressed and whether the
 * folded part is open.
 */
import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { useStore } from '@/base';
import { massSendStore } from '@/masssend';
import { useReturn } from '@/nav';
import type { ConversationItem } from '@/service';
import { chatLocalPrefs, conversationList, sessionController } from '@/session';
import { type PressPoint, VemoHomeGlassBackground, VemoPullRefresh } from '@/ui';
import { payBriefStore } from '@/wallet';
import { ConversationRow } from './ConversationRow';
import css from './ConversationTab.module.css';
import { showConversationMenu } from './conversationActions';
import { DisconnectBanner, PcLoggedInBanner } from './HomeBanners';
import { rowHeightAt } from './HomeRow';
import { type HomeEntry, homeEntries, keyOf } from './homeEntries';
import { NoConversations } from './NoConversations';
import { FoldedHeader, MassSendRow, PayRow } from './specialRows';
import { useRowWindow } from './useRowWindow';

/**
 * Added to the height of the rows, so that the list can scroll a little past its last entry.
 */
const bottomSpace = 12;

export function ConversationTab({ openContacts }: { openContacts: () => void }) {
  const entries = useEntries();
  const [isExpanded, setIsExpanded] = entries.expanded;
  const [pressedId, setPressedId] = useState<string>();
  // Shared by the pull-to-refresh, which gets it as its scroll element, and the row window, so
  // both follow the same element.
  const list = useRef<HTMLDivElement>(null);
  useReturn(() => payBriefStore.catchUp());
  // Grows or shrinks with the font scale, so it is worked out on render instead of being a
  // constant.
  const rowHeight = rowHeightAt(useStore(chatLocalPrefs, (state) => state.fontScale));

  // Needs no dependencies and so stays the same function, which lets the memoized rows skip
  // renders. The row stays marked until the menu is done, and finally removes the mark even if the
  // menu fails.
  const onLongPress = useCallback((row: ConversationItem, point: PressPoint) => {
    setPressedId(row.conversationId);
    void showConversationMenu(row, point).finally(() => setPressedId(undefined));
  }, []);

  const { first, end } = useRowWindow(list, entries.list.length, rowHeight);

  const renderEntry = (entry: HomeEntry) => {
    switch (entry.kind) {
      case 'mass-send':
        return <MassSendRow />;
      case 'pay':
        return <PayRow />;
      case 'folded':
        return <FoldedHeader {...entry} isExpanded={isExpanded} onTap={() => setIsExpanded(!isExpanded)} />;
      case 'conversation': {
        const { row } = entry;
        return (
          <ConversationRow row={row} isPressed={row.conversationId === pressedId} onLongPress={onLongPress} />
        );
      }
    }
  };

  // The container has the height of the full list while only a slice is mounted, so each row is
  // moved by its place in the whole. With first at 10, the slice's third row has index 2 and sits
  // at 12 row heights. Keys come from the entry rather than the index, so a row keeps its state as
  // the window moves.
  return (
    <VemoHomeGlassBackground>
      <div className={css.tab}>
        <DisconnectBanner />
        <PcLoggedInBanner />
        <div className={css.list}>
          <VemoPullRefresh onRefresh={refreshAll} scrollRef={list}>
            <div className={css.rows} style={{ height: entries.list.length * rowHeight + bottomSpace }}>
              {entries.list.slice(first, end).map((entry, index) => (
                <div
                  key={keyOf(entry)}
                  className={css.row}
                  data-conversation={keyOf(entry)}
                  style={{ height: rowHeight, transform: `translateY(${(first + index) * rowHeight}px)` }}
                >
                  {renderEntry(entry)}
                </div>
              ))}
            </div>
            {entries.isBare && <NoConversations openContacts={openContacts} reload={refreshAll} />}
          </VemoPullRefresh>
        </div>
      </div>
    </VemoHomeGlassBackground>
  );
}

function useEntries() {
  const uid = useStore(sessionController, (state) => state.session?.id);
  const conversations = useStore(conversationList, (state) => state.conversations);
  // Reads the value from the store itself and not from the selector's argument; useStore is still
  // what makes the tab follow its changes.
  const massSendAt = useStore(massSendStore, () => massSendStore.listUpdatedAt);
  const payAt = useStore(payBriefStore, (state) => state.brief.time);
  // Lives here because the folded state shapes the list. The pair is returned whole, so that the
  // tab can toggle it.
  const expanded = useState(false);
  const [isExpanded] = expanded;

  // biome-ignore lint/correctness/useExhaustiveDependencies: each user has their own.
  useEffect(() => {
    void massSendStore.ensureLoaded();
    void payBriefStore.load();
  }, [uid]);

  const isBare = useStore(conversationList, () => conversationList.isBare);

  // Conversations, both times and the folded state are the sole inputs, so marking a row as
  // pressed doesn't build the list again.
  const list = useMemo(
    () => homeEntries(conversations, { massSendAt, payAt }, isExpanded),
    [conversations, massSendAt, payAt, isExpanded],
  );
  return { list, expanded, isBare };
}

/**
 * Serves both the pull and the reload of the empty state. It ends when both requests have, or
 * fails as soon as one does.
 */
async function refreshAll(): Promise<void> {
  await Promise.all([sessionController.refreshHome(), payBriefStore.load()]);
}
