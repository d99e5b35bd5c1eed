/*
 * Cuts text down to a limited run of digits and masks a number's middle, except below 7
 * characters, where the 3 leading and 4 trailing ones would overlap.
 */
import { digitsIn } from '@/base';

export function digitsOf(text: string, maxLength: number): string {
  return digitsIn(text).slice(0, maxLength);
}

export function maskMobile(mobile: string, stars = ' **** '): string {
  return mobile.length < 7 ? mobile : mobile.slice(0, 3) + stars + mobile.slice(-4);
}
