export { HomePage } from './HomePage';
export { homeSlots } from './homeSlots';
export { openConversation } from './openConversation';
