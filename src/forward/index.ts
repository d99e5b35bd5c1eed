export { FavoriteForward } from './content/FavoriteForward';
export { ChatHistoryUtil } from './record/ChatHistoryUtil';
export { ForwardActionSheet } from './send/ForwardActionSheet';
export { ForwardHelper } from './send/ForwardHelper';
export { forward } from './send/forward';
export { forwardRecentStore } from './targets/ForwardRecentStore';
export type { ForwardTarget } from './targets/ForwardTarget';
