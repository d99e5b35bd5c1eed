import { expect, it } from 'vitest';
import { PolicyService } from './PolicyService';

it.each([
  [
    { name: ' 隐私政策 ', content: '<p>一</p>\n' },
    { name: '隐私政策', content: '<p>一</p>' },
  ],
  [{ name: '隐私政策' }, { name: '隐私政策', content: '' }],
  ['<p>一</p>', { name: '', content: '' }],
])('reads %j', async (data, expected) => {
  const api = {
    get: async (_path: string, _query: object, parser: (data: unknown) => unknown) => parser(data),
  };
  expect(await new PolicyService(api as never).fetch('privacy')).toEqual(expected);
});
