/**
 * The chat with what other rooms add to it. Each of their `chat` doors is imported here, so that it comes with the
 * chat and not with the first load.
 */
export { default } from '@/chat';

import '@/calls/chat';
import '@/contacts/chat';
import '@/export/chat';
import '@/forward/chat';
import '@/location/chat';
import '@/money/chat';
import '@/voice/chat';
import '@/sendmedia/chat';
import '@/moments/chat';
import './fillChatSlots';
