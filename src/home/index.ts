export { HomePage } from './HomePage';
export { homeSlots } from './homeSlots';
