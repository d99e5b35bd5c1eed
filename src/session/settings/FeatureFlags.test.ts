import { afterEach, describe, expect, it, vi } from 'vitest';
import type { JsonMap } from '@/base';
import { settle } from '@/base/testing';
import { MemoryPreferences } from '@/platform/testing';
import { sessionSlots } from '../sessionSlots';
import { FeatureFlags } from './FeatureFlags';
import { HotPatchStore } from './HotPatchStore';

const preferences = () => new MemoryPreferences();

async function flagsWith(features: JsonMap, stored = preferences()): Promise<FeatureFlags> {
  const flags = new FeatureFlags(
    stored,
    { clientFeatures: async () => ({ features }) },
    new HotPatchStore(stored),
  );
  await flags.reload();
  return flags;
}

afterEach(() => vi.restoreAllMocks());

describe('FeatureFlags', () => {
  it.each<[JsonMap, boolean, boolean, boolean]>([
    [{}, true, true, false],
    [{ status: 'off' }, true, false, false],
    [{ status: 'hidden' }, false, false, false],
    [{ visible: false }, false, true, false],
    [{ enabled: 1 }, true, false, false],
    [{ red_dot: 1, red_dot_version: '3' }, true, true, true],
    [{ red_dot: true }, true, true, false],
    [{ red_dot: 'true', red_dot_version: -1 }, true, true, false],
  ])('reads %o', async (entry, isVisible, isEnabled, hasDot) => {
    const flags = await flagsWith({ a: entry });
    expect([flags.visible('a'), flags.enabled('a'), flags.hasRedDot('a')]).toEqual([
      isVisible,
      isEnabled,
      hasDot,
    ]);
  });

  it('shows a dot until that version was used, and again for the next one', async () => {
    const stored = preferences();
    await stored.set('im_feature_red_dot_seen_v1', '{"a":"2","b":0,"c":"x"}');
    const dot = (version: number) => ({ a: { red_dot: true, red_dot_version: version } });
    const flags = await flagsWith(dot(3), stored);
    expect(flags.anyRedDot(['b', 'a'])).toBe(true);
    expect(flags.allow('a')).toBe(true);
    await settle();
    expect(flags.hasRedDot('a')).toBe(false);
    expect((await flagsWith(dot(3), stored)).hasRedDot('a')).toBe(false);
    expect((await flagsWith(dot(4), stored)).hasRedDot('a')).toBe(true);
    expect(stored.getString('im_feature_red_dot_seen_v1')).toBe('{"a":3}');
  });

  it('refuses with the tip', async () => {
    const toast = vi.spyOn(sessionSlots, 'toast');
    const flags = await flagsWith({ a: { status: 'off', tip: ' later ' }, b: { status: 'off' } });
    expect([flags.allow('a'), flags.allow('b'), flags.allow('unknown')]).toEqual([false, false, true]);
    expect(toast.mock.calls.map(([text]) => text)).toEqual(['later', '该功能暂不可用']);
  });

  it("puts a patch's entry in place of the whole entry of the service, also after a restart", async () => {
    const stored = preferences();
    const server = { a: { status: 'off', red_dot: true, red_dot_version: 1 } };
    const patch = { a: { status: 'on' } };
    const flags = await flagsWith(server, stored);
    flags.applyHotFeatures(patch);
    expect([flags.enabled('a'), flags.hasRedDot('a')]).toEqual([true, false]);

    const hotPatch = new HotPatchStore(stored);
    await hotPatch.applyInline(1, null, patch, '');
    const offline = async () => {
      throw new Error('offline');
    };
    const next = new FeatureFlags(stored, { clientFeatures: offline }, hotPatch);
    await next.reload();
    expect(next.visible('a')).toBe(true);
    expect(next.state.hot.has('a')).toBe(true);
  });
});
