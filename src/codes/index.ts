export { codeReader } from './CodeReader';
export { codeSlots } from './codeSlots';
