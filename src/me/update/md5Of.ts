import { md5 } from '@noble/hashes/legacy.js';
import { bytesToHex } from '@noble/hashes/utils.js';

/** 32 small hexadecimal digits. */
export const md5Of = (content: Uint8Array): string => bytesToHex(md5(content));
