export type { ChatGroup, ChatMember } from './ChatGroup';
export type { ChatTarget } from './ChatIdentity';
export { ChatPage as default } from './ChatPage';
export type { ChatPhase, ChatState } from './ChatState';
export type { ChatStore } from './ChatStore';
export { chatSlots } from './chatSlots';
export { createChat } from './createChat';
export type { GroupNotice } from './GroupNotice';
export { rowKey } from './rowKey';
