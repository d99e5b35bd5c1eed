export { meSlots } from './meSlots';
export { default } from './tab/MePage';
