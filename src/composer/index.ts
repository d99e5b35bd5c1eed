export { Composer } from './Composer';
export type { ComposerHost } from './ComposerHost';
export type { ComposerStore } from './ComposerStore';
export { composerSlots } from './composerSlots';
export { createComposer } from './createComposer';
export { EmojiField } from './EmojiField';
export {
  addMessageAction,
  type MessageActionRuns,
  openMessageMenu,
  registerMessageActions,
} from './openMessageMenu';
export { ToolTile } from './ToolTile';
export { addTool, registerTools, type ToolRuns } from './tools';
export { showVemoMessageMenu, type VemoMessageMenuAction } from './VemoMessageMenu';
export { VemoMessageMenuIcon } from './VemoMessageMenuIcon';
