export * from './ChatMessage';
export * from './ConversationItem';
export * from './FriendUser';
export * from './faces';
export * from './GroupInfo';
export * from './UserCardMessage';
