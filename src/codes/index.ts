export * from './AppLink';
export { codeReader } from './CodeReader';
export { codeSlots } from './codeSlots';
export * from './paymentQrPayload';
export * from './pcLoginQrPayload';
