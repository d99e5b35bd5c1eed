export { HomePage } from './HomePage';
export { type HomeTabProps, homeSlots } from './homeSlots';
