import { useEffect, useState } from 'react';
import { useStore } from '@/base';
import { ChatBgPresets } from '@/media';
import { chatLocalPrefs, sessionSlots } from '@/session';
import { VemoCachedNetImage } from '@/ui';
import css from './ChatPage.module.css';
import type { ChatStore } from './ChatStore';
import { chatSlots } from './chatSlots';

/** The picture behind the messages, if there is one. */
export function ChatBackground({ chat }: { chat: ChatStore }) {
  const ofConversation = useStore(chat, (state) => state.background.trim());
  const ofDevice = useStore(chatLocalPrefs, (state) => state.defaultBackground.trim());
  const [stored, setStored] = useState('');

  useEffect(() => {
    const { myUid, conversationId } = chat;
    // The device remembers it for when the service doesn't say.
    if (ofConversation) return void sessionSlots.setChatBackground(myUid, conversationId, ofConversation);
    let isWanted = true;
    void chatSlots.storedBackground(myUid, conversationId).then((background) => {
      if (isWanted) setStored(background.trim());
    });
    return () => {
      isWanted = false;
    };
  }, [chat, ofConversation]);

  const value = ofConversation || stored || ofDevice;
  if (!ChatBgPresets.isAssetBackground(value))
    return value ? <VemoCachedNetImage url={value} className={css.background} /> : null;
  const preset = ChatBgPresets.addressOf(ChatBgPresets.decode(value));
  return preset ? (
    <img src={preset} alt="" className={`${css.background} ${css.drawing}`} draggable={false} />
  ) : null;
}
