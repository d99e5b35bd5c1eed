export { Composer } from './Composer';
export type { ComposerStore } from './ComposerStore';
export { composerSlots } from './composerSlots';
export { createComposer } from './createComposer';
export { EmojiField } from './EmojiField';
export { type MessageActionRuns, openMessageMenu, registerMessageActions } from './openMessageMenu';
export { registerTools, type ToolRuns } from './tools';
export { showVemoMessageMenu, type VemoMessageMenuAction } from './VemoMessageMenu';
export { VemoMessageMenuIcon } from './VemoMessageMenuIcon';
