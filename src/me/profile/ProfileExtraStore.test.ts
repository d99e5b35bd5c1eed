import { expect, it } from 'vitest';
import type { JsonMap } from '@/base';
import { settle } from '@/base/testing';
import { ProfileExtraStore } from './ProfileExtraStore';

function createStore() {
  const answers: ((data: JsonMap) => void)[] = [];
  const sent: object[] = [];
  const answer = () => new Promise<JsonMap>((resolve) => answers.push(resolve));
  const store = new ProfileExtraStore({
    profileExtra: answer,
    updateProfileExtra: (change) => {
      sent.push(change);
      return answer();
    },
  });
  return { store, answers, sent };
}

it.each([
  [{}, ['', '0', '0', '']],
  [{ region: '广东 广州', vemo_id_can_change: true, vemo_id_change_remain: 2 }, ['广东 广州', '1', '2', '']],
  [{ vemo_id_can_change: 'true', vemo_id_changed_at: 'soon' }, ['', '0', '0', '']],
  [{ vemo_id_can_change: 1, vemo_id_changed_at: '0' }, ['', '0', '0', '']],
])('reads %j', async (data, expected) => {
  const { store, answers } = createStore();
  const extras = store.reload();
  answers[0]!(data);
  const { region, vemo_id_can_change, vemo_id_change_remain, vemo_id_changed_at } = await extras;
  expect([region, vemo_id_can_change, vemo_id_change_remain, vemo_id_changed_at]).toEqual(expected);
});

it('shows the time of the last change by the local clock', async () => {
  const { store, answers } = createStore();
  const extras = store.reload();
  const changed = new Date(2026, 4, 6, 20, 5, 0, 7);
  answers[0]!({ vemo_id_changed_at: String(changed.getTime()) });
  expect((await extras).vemo_id_changed_at).toBe('2026-05-06T20:05:00.007');
});

it('asks once, and again for the next user', async () => {
  const { store, answers } = createStore();
  const first = store.get('region');
  answers[0]!({ region: '北京' });
  expect([await first, await store.get('region')]).toEqual(['北京', '北京']);
  store.clear();
  void store.get('region');
  expect(answers).toHaveLength(2);
});

it('keeps no answer that was asked for by another user', async () => {
  const { store, answers } = createStore();
  void store.get('pat');
  store.clear();
  answers[0]!({ pat: '的头' });
  await settle();
  void store.get('pat');
  expect(answers).toHaveLength(2);
});

it('sends what may be changed only, and keeps the answer', async () => {
  const { store, answers, sent } = createStore();
  await store.set('vemo_id_can_change' as 'pat', '1');
  expect(sent).toEqual([]);
  const saving = store.set('pat', '的肩');
  answers[0]!({ pat: '的肩膀' });
  await saving;
  expect(sent).toEqual([{ pat: '的肩' }]);
  expect(await store.get('pat')).toBe('的肩膀');
});
