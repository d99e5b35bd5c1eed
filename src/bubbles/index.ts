export * from './link/ChatLinkOpener';
export * from './text/ParleyEmojiCatalog';
export * from './text/ParleyEmojiImage';
export { ParleyEmojiText } from './text/ParleyEmojiText';
export * from './text/VemoChatLinkifyText';
