export * from './link/ChatLinkOpener';
export { EmojiPanel } from './panel/EmojiPanel';
export * from './panel/grids';
export * from './panel/VemoEmojiStickerPanel';
export * from './text/ParleyEmojiCatalog';
export * from './text/ParleyEmojiImage';
export { ParleyEmojiText } from './text/ParleyEmojiText';
export * from './text/VemoChatLinkifyText';
