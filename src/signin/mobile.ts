/** A mainland mobile number. */
export function isMobile(text: string): boolean {
  return /^1[3-9]\d{9}$/.test(text);
}

export function digitsOf(text: string, maxLength: number): string {
  return text.replace(/\D/g, '').slice(0, maxLength);
}

/** What may stand in a number field. A pasted or filled-in number may bring its country code. */
export function mobileDigits(text: string): string {
  return digitsOf(text.replace(/^\s*(?:\+|00)86/, ''), 11);
}

export function maskMobile(mobile: string, stars = ' **** '): string {
  return mobile.length < 7 ? mobile : mobile.slice(0, 3) + stars + mobile.slice(-4);
}
