export { contactSlots } from './contactSlots';
