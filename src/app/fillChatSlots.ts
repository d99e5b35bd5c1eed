import { chatSlots } from '@/chat';
import { keepBackground, storedBackground } from '@/media';
import { sessionSlots } from '@/session';

// Answers what the chat asks of rooms that it can't import.
Object.assign(chatSlots, { storedBackground } satisfies Partial<typeof chatSlots>);
// Backgrounds are changed from chats only.
Object.assign(sessionSlots, { setChatBackground: keepBackground } satisfies Partial<typeof sessionSlots>);
