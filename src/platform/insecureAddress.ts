export const insecureAddressText = '当前网址不安全，请通过 https 打开后再试';

/** Browsers give a page from plain http no microphone, camera, position or cryptography, whatever the user allows. */
export const isInsecureAddress = (): boolean => globalThis.isSecureContext === false;

/** Why the microphone or camera can't be used: `reason`, unless it is the address. */
export const deviceRefusal = (reason: string): string => (isInsecureAddress() ? insecureAddressText : reason);
