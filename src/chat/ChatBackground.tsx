import { useEffect, useState } from 'react';
import { useStore } from '@/base';
import { chatLocalPrefs } from '@/session';
import { VemoCachedNetImage } from '@/ui';
import css from './ChatPage.module.css';
import type { ChatStore } from './ChatStore';
import { chatSlots } from './chatSlots';

const presets = 'assets/chat_bg/';

/** The picture behind the messages, if there is one. */
export function ChatBackground({ chat }: { chat: ChatStore }) {
  const ofConversation = useStore(chat, (state) => state.background.trim());
  const ofDevice = useStore(chatLocalPrefs, (state) => state.defaultBackground.trim());
  const [stored, setStored] = useState('');

  useEffect(() => {
    let isWanted = true;
    void chatSlots.storedBackground(chat.myUid, chat.conversationId).then((background) => {
      if (isWanted) setStored(background.trim());
    });
    return () => {
      isWanted = false;
    };
  }, [chat]);

  const value = ofConversation || stored || ofDevice;
  const preset = presetPath(value);
  if (preset) return <img src={preset} alt="" className={css.background} draggable={false} />;
  return value ? <VemoCachedNetImage url={value} className={css.background} /> : null;
}

/** The address of one of the app's own pictures, whatever form the value has. */
function presetPath(value: string): string {
  const start = value.indexOf(presets);
  if (start >= 0) return `/${value.slice(start).split(/[?#]/)[0]}`;
  return value.startsWith('asset:') ? `/${value.slice('asset:'.length)}` : '';
}
