import { describe, expect, it } from 'vitest';
import { maskMobile, mobileDigits } from './mobile';
import { mobile } from './testing';

describe('mobile numbers', () => {
  it('take the digits of what is pasted or filled in', () => {
    expect(['+86 138-0013-8000', '008613800138000', '138 0013 80001', '86'].map(mobileDigits)).toEqual([
      mobile,
      mobile,
      mobile,
      '86',
    ]);
    expect([maskMobile(mobile), maskMobile(mobile, '****'), maskMobile('123456')]).toEqual([
      '138 **** 8000',
      '138****8000',
      '123456',
    ]);
  });
});
