import { beforeEach, describe, expect, it, vi } from 'vitest';
import { settle } from '@/base/testing';
import { type EntryKind, Navigator } from './Navigator';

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

it('tells what a tap has waited for whether it may open still', () => {
  open('a');
  const taps = [nav.watchTop(), nav.watchTop()];
  expect(taps.map((mayOpen) => mayOpen() && open('b'))).toEqual([expect.anything(), false]);
  nav.back();
  const given = nav.watchTop();
  nav.back();
  expect(given()).toBe(false);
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

it('takes the question of a guard away with the page that it is about', async () => {
  open('a');
  const b = open('b');
  b.setCloseGuard(() => nav.show<boolean>('dialog', () => 'question').then(Boolean));
  nav.back();
  open('call');
  b.close('done');
  await settle();
  expect([results, nav.depth]).toEqual([['b:done'], 2]);
});

describe('pages by name', () => {
  const chat = (peerUid: number) => ({ peerUid, title: `${peerUid}` });
  const settleAll = () => {
    for (const { id } of nav.state.entries) nav.settle(id);
  };
  const phases = () => nav.state.entries.map(({ phase }) => phase);

  it('replaces the top page, which stays in sight until it is covered', async () => {
    open('a');
    open('b');
    open('sheet', 'sheet');
    const replacing = nav.replace('chat', chat(1), 'done');
    await settle();
    expect(results).toEqual(['sheet:undefined', 'b:done']);
    expect([nav.depth, phases()]).toEqual([2, ['settled', 'replaced', 'leaving', 'moving']]);
    settleAll();
    expect(phases()).toEqual(['settled', 'settled']);
    nav.back();
    expect(await replacing).toBeUndefined();
    expect(nav.depth).toBe(1);
  });

  it('takes a replaced page away with the page over it', () => {
    open('a');
    void nav.replace('chat', chat(1));
    nav.back();
    expect([nav.depth, phases()]).toEqual([0, ['leaving']]);
  });

  it.each([
    ['a free way', [true], 1],
    ['a guard that first closes something within its page', [false, true], 1],
    ['a guard that refuses', [false, false], 2],
    ['a guard that asks', [Promise.resolve(true)], 1],
    ['a guard whose user stays', [Promise.resolve(false)], 2],
  ])('brings an open page to the front: %s', async (_name, answers, depth) => {
    void nav.open('chat', chat(1));
    settleAll();
    open('b').setCloseGuard(() => answers.shift()!);
    open('sheet', 'sheet');
    expect(await nav.reveal('chat', ({ peerUid }) => peerUid === 2)).toBe(false);
    expect(nav.depth).toBe(3);
    expect(await nav.reveal('chat', ({ peerUid }) => peerUid === 1)).toBe(true);
    expect(nav.depth).toBe(depth);
  });
});
