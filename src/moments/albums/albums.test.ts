import { expect, test, vi } from 'vitest';
import type { JsonMap } from '@/base';
import { MomentStore } from '../MomentStore';
import { groupByDay, MomentAlbum } from './MomentAlbum';

test('moments stand under their days', () => {
  const now = new Date(2026, 4, 6, 9).getTime();
  const times = [
    new Date(2026, 4, 7, 1),
    new Date(2026, 4, 6, 0, 1),
    new Date(2026, 4, 5, 23, 59),
    new Date(2026, 2, 5),
    new Date(2023, 11, 31),
    new Date(2026, 4, 6, 8),
  ].map((time) => time.toISOString());
  const days = groupByDay(
    [...times, '', 'gestern'].map((created_at) => ({ created_at })),
    now,
  );
  expect([...days].map(([day, moments]) => [day, moments.length])).toEqual([
    ['5月7日', 1],
    ['今天', 2],
    ['昨天', 1],
    ['3月5日', 1],
    ['2023年12月31日', 1],
  ]);
});

const setUp = (isHidden: boolean) => {
  const parts = {
    store: new MomentStore({ momentDetail: vi.fn() }),
    isHidden: () => isHidden,
    loadCover: vi.fn(async () => '/c.jpg'),
    loadMoments: vi.fn(async (): Promise<JsonMap[]> => [{ moment_id: '1' }]),
    toast: vi.fn(),
  };
  return { parts, album: new MomentAlbum(parts) };
};

test('a hidden album is not asked for', () => {
  const { parts, album } = setUp(true);
  album.enter();
  expect(album.state).toMatchObject({ isHidden: true, isLoading: false });
  expect(parts.loadCover).not.toHaveBeenCalled();
});

test('what an album shows stays when a reload fails', async () => {
  const { parts, album } = setUp(false);
  album.enter();
  await vi.waitFor(() => expect(album.state.isLoading).toBe(false));
  parts.loadMoments.mockRejectedValue(new Error('网络异常'));
  await album.load();
  expect(album.state).toMatchObject({ isLoading: false, coverUrl: '/c.jpg', moments: [{ moment_id: '1' }] });
  expect(parts.toast).toHaveBeenCalledWith('网络异常');
});

test('an album that could not be asked for is not called empty, and a cover that fails takes nothing along', async () => {
  const { parts, album } = setUp(false);
  parts.loadCover.mockRejectedValue(new Error('网络异常'));
  parts.loadMoments.mockRejectedValueOnce(new Error('网络异常'));
  album.enter();
  await vi.waitFor(() => expect(album.state).toMatchObject({ isLoading: false, hasFailed: true }));
  await album.load();
  expect(album.state).toMatchObject({ hasFailed: false, moments: [{ moment_id: '1' }] });
  expect(parts.toast).toHaveBeenCalledOnce();
});
