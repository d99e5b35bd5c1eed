export { ChatPage as default } from './ChatPage';
export type { ChatStore } from './ChatStore';
export { chatSlots } from './chatSlots';
export { registerSelectionActions } from './selection/selectionActions';
