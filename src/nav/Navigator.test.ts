import { beforeEach, describe, expect, it, vi } from 'vitest';
import { settle } from '@/base/testing';
import { type EntryKind, Navigator } from './Navigator';
import type { RouteName } from './routes';

let nav: Navigator;
const results: string[] = [];

/** Opens an entry whose way in is done, and notes its result under its name. */
function open(name: string, kind: EntryKind = 'page') {
  void nav.show<string>(kind, () => name).then((result) => results.push(`${name}:${result}`));
  const entry = nav.state.entries.at(-1)!;
  nav.settle(entry.id);
  return entry.controls;
}

const shown = () =>
  nav.state.entries.map(
    (entry) =>
      `${'render' in entry.content && entry.content.render()}${entry.phase === 'leaving' ? '-' : ''}`,
  );

beforeEach(() => {
  nav = new Navigator();
  results.length = 0;
});

describe('closing', () => {
  it('gives the result at once and keeps the entry until its way out is done', async () => {
    open('a');
    const b = open('b');
    b.close('yes');
    b.close('again');
    await settle();
    expect(results).toEqual(['b:yes']);
    expect([nav.depth, shown()]).toEqual([1, ['a', 'b-']]);
    nav.settle(nav.state.entries[1]!.id);
    expect(shown()).toEqual(['a']);
  });

  it('goes on with the next entry when the top one is still leaving', () => {
    open('a');
    open('b', 'sheet');
    nav.back();
    nav.back();
    expect([nav.depth, shown()]).toEqual([0, ['a-', 'b-']]);
    expect(nav.back()).toBe(false);
  });

  it('pops to the root past guards, and shows the way out only of what was seen', async () => {
    open('a');
    open('b').setCloseGuard(() => false);
    open('c', 'sheet');
    nav.popToRoot();
    await settle();
    expect(results).toEqual(['a:undefined', 'b:undefined', 'c:undefined']);
    expect(shown()).toEqual(['b-', 'c-']);
  });

  it('takes a covered page out of the middle', () => {
    const a = open('a');
    open('b');
    a.close();
    expect([nav.depth, shown()]).toEqual([1, ['b']]);
  });
});

it('asks a guard once while it thinks, and closes by its answer only', async () => {
  const a = open('a');
  const answers = [Promise.resolve(false), Promise.reject(new Error('broken')), Promise.resolve(true)];
  const guard = vi.fn(() => answers.shift()!);
  a.setCloseGuard(guard);
  for (const depth of [1, 1, 0]) {
    nav.back();
    nav.back();
    await settle();
    expect(nav.depth).toBe(depth);
  }
  expect(guard).toHaveBeenCalledTimes(3);
});

it('opens nothing for a route without a page', async () => {
  expect(await nav.open('nowhere' as RouteName, undefined as never)).toBeUndefined();
  expect(nav.depth).toBe(0);
});
