export { Composer } from './Composer';
export type { ComposerHost } from './ComposerHost';
export type { ComposerStore, TextSelection } from './ComposerStore';
export { composerSlots } from './composerSlots';
export { createComposer } from './createComposer';
export { EmojiField } from './EmojiField';
export {
  addMessageAction,
  openMessageMenu,
  registerMessageActions,
} from './openMessageMenu';
export { ToolTile } from './ToolTile';
export { addTool, registerTools, type ToolRuns } from './tools';
export { showVemoMessageMenu } from './VemoMessageMenu';
export { VemoMessageMenuIcon } from './VemoMessageMenuIcon';
