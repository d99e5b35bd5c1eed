export { contactSlots } from './contactSlots';
export * from './PersonRow';
