import { showCallMediaSheet } from '@/calls';
import { chatSlots } from '@/chat';
import { keepBackground, storedBackground } from '@/media';
import { nav } from '@/nav';
import { whenIdle } from '@/platform';
import { sessionSlots } from '@/session';

// Answers what the chat asks of rooms that it can't import.
Object.assign(chatSlots, {
  storedBackground,
  showCallSheet: ({ target: { peerUid = 0, title, avatar = '' } }) =>
    void showCallMediaSheet({ uid: peerUid, name: title, avatar }),
} satisfies Partial<typeof chatSlots>);
// Backgrounds are changed from chats only.
Object.assign(sessionSlots, { setChatBackground: keepBackground } satisfies Partial<typeof sessionSlots>);

// A tap on a picture shows it at once.
whenIdle(() => nav.preload('image-viewer'));
