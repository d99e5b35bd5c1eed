/*
 * Checks the texts worked out from a favourite, then the two stores against a made-up service. The
 * tables pass one favourite per row through a pure function. The stores are entered as a page
 * would do it, and a test waits until loading has ended before it acts. The four favourites in
 * `kept` serve both stores, and their ids joined into a string show which are listed and in what
 * order.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { JsonMap } from '@/base';
import { surround } from '@/directory/testing';
import { ApiException, ConversationItem } from '@/service';
import { FavoritePick, filters } from './FavoritePick';
import { FavoritesStore } from './FavoritesStore';
import { captionOf, dateLabelOf, idOf, sourceOf } from './favorite';
import { fileOf } from './favoriteFile';

// One friend and one group, so a source can be found in the directory or be missing from it.
beforeEach(() =>
  surround({
    friends: [{ id: 2, nickname: '陈屿' }],
    conversations: [new ConversationItem({ conversationId: 'g_a', title: '徒步小队' })],
  }),
);

// Among the cases: a size given as text, an extension that the name lacks, a name ending in a dot,
// and no content at all.
it.each<[JsonMap, [string, string, string]]>([
  [{ name: 'Report.PDF', size: '2048' }, ['Report', 'pdf', 'PDF 2.0KB']],
  [{ name: 'a', ext: '.Docx', size: 512 }, ['a', 'docx', 'DOCX 512B']],
  [{ file_name: 'a.', size: 150 * 1024 ** 2 }, ['a.', '', '150MB']],
  [{ name: 'a.zip', size: 3 * 1024 ** 2 }, ['a', 'zip', 'ZIP 3.00MB']],
  [{}, ['文件', '', '']],
])('the file %j', (content, expected) => {
  const { title, ext, meta } = fileOf({ content });
  expect([title, ext, meta]).toEqual(expected);
});

// A title in the directory wins over `source_name`, which in turn wins over the general 群聊 and 聊天.
it.each<[JsonMap, string]>([
  [{ conversation_id: 'g_a', source_name: 'x' }, '徒步小队'],
  [{ conversation_id: 'g_b' }, '群聊'],
  [{ conversation_id: 'p_1_2' }, '陈屿'],
  [{ conversation_id: 'p_1_3' }, '聊天'],
  [{ conversation_id: 'p_1_3', source_name: ' 老友 ' }, '老友'],
  [{}, ''],
])('%j comes from "%s"', (favorite, source) => {
  expect(sourceOf(favorite)).toBe(source);
});

// Now is one minute past midnight on 5 March 2026. The first time is only two minutes earlier and
// still yesterday, as calendar days count and not hours. A text that is no time is cut to ten
// characters.
it.each([
  ['2026-03-04T23:59:00', '昨天'],
  ['2026-03-05T00:00:30', '今天'],
  ['2026-01-02T10:00:00', '1月2日'],
  ['2023-11-20T10:00:00', '2023年11月20日'],
  ['2026/03/04 at night', '2026/03/04'],
])('%s was %s', (created_at, label) => {
  expect(dateLabelOf({ created_at }, new Date(2026, 2, 5, 0, 1))).toBe(label);
});

// Only the bare placeholder of four characters is refused in the text; with words after it, it is
// a caption. In a preview the beginning is enough to refuse it.
it('a placeholder is no caption', () => {
  expect(captionOf({ content: { text: '[图片]' }, preview: '[图片]海边' })).toBe('');
  expect(captionOf({ content: { text: '[图片]海边' } })).toBe('[图片]海边');
});

/**
 * Times fall from the first to the last, so the list is already in the order that sorting by time
 * gives.
 */
const kept = [
  { fav_id: 1, msg_type: 'text', content: { text: '看 HTTPS://a.test' }, created_at: '3' },
  { fav_id: 2, msg_type: 'file', content: { name: '路线.pdf' }, created_at: '2', tags: [5] },
  { fav_id: 3, msg_type: 'text', content: { text: '路线在哪' }, created_at: '1' },
  { fav_id: 4, msg_type: 'transfer', created_at: '0' },
];

describe('the favourites page', () => {
  const toast = vi.fn();
  const api = {
    favoriteList: vi.fn(async () => kept as JsonMap[]),
    updateFavorite: vi.fn(async () => ({ from_service: 1 }) as JsonMap),
    deleteFavorite: vi.fn(async (_id: string) => {}),
  };
  // `enter` starts the first load, so a reply meant for that load must be set before calling this.
  const open = async () => {
    const store = new FavoritesStore(api, toast);
    store.enter();
    await vi.waitFor(() => expect(store.state.isLoading).toBe(false));
    return store;
  };
  const ids = ({ listed }: FavoritesStore) => listed.map(idOf).join('');
  // Clears the recorded calls, not the implementations: one set without `Once` lasts into the
  // tests after it.
  beforeEach(() => vi.clearAllMocks());

  it('knows a list that failed from an empty one', async () => {
    api.favoriteList.mockRejectedValueOnce(new Error('不行'));
    const store = await open();
    expect(store.state).toMatchObject({ items: [], hasFailed: true });
    await store.load();
    expect(store.state).toMatchObject({ items: kept, hasFailed: false });
  });

  // 路线 is in the name of the second and the text of the third. Kind 1 then leaves the file only.
  it('searches within the chosen kind', async () => {
    const store = await open();
    store.search('路线');
    expect(ids(store)).toBe('23');
    store.choose(1);
    expect(ids(store)).toBe('2');
  });

  it('moves starred ones up, and leaves everything as it was when the service refuses', async () => {
    const store = await open();
    await store.toggleStar(kept[2]!);
    expect(ids(store)).toBe('3124');
    expect(store.state.items[0]).toMatchObject({ starred: true, from_service: 1 });
    // The service refuses, so no star may appear: order 3124 stays, and the error is what the
    // toast says.
    api.updateFavorite.mockRejectedValueOnce(new Error('不行'));
    await store.toggleStar(kept[1]!);
    expect(ids(store)).toBe('3124');
    expect(toast).toHaveBeenLastCalledWith('不行', 4000);
  });

  it('keeps a star though an older list arrives after it', async () => {
    const store = await open();
    let answer = (_: JsonMap[]) => {};
    // Keeps the reply to the refresh open until `answer` is called, so that the star is set while
    // a list is on its way.
    api.favoriteList.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
    const refresh = store.load();
    // For the load that `merge` starts on seeing the refresh still running. It has to be set
    // before the star is toggled.
    api.favoriteList.mockResolvedValueOnce([{ ...kept[2]!, starred: true }]);
    await store.toggleStar(kept[2]!);
    // The older list, without the star, arrives only now and must not win.
    answer([kept[2]!]);
    await refresh;
    await vi.waitFor(() => expect(store.state.isLoading).toBe(false));
    expect(store.state.items).toEqual([expect.objectContaining({ starred: true })]);
  });

  it('takes up to eight tags apart', async () => {
    const store = await open();
    await store.saveTags(kept[1]!, ' 一，二,三  四 5 6 7 8 9');
    // The ids in `kept` are numbers, but the service gets them as text. The ninth tag is cut off.
    expect(api.updateFavorite).toHaveBeenCalledWith('2', { tags: [...'一二三四5678'] });
  });

  it('stops deleting at the first failure, and shows what is left', async () => {
    const store = await open();
    store.select(kept[0]!);
    store.toggle(kept[1]!);
    store.toggle(kept[2]!);
    api.deleteFavorite.mockImplementation(async (id) => {
      if (id === '2') throw new Error('不行');
    });
    api.favoriteList.mockResolvedValue(kept.slice(1));
    await store.deleteSelected();
    // The first is deleted, the second fails and the third isn't tried.
    expect(api.deleteFavorite).toHaveBeenCalledTimes(2);
    expect(toast.mock.calls).toEqual([['不行', 4000]]);
    // All three ids stay chosen, but the first is no longer in the list, so only two favourites
    // are found for them.
    expect([ids(store), store.state.selected?.length, store.selectedItems.length]).toEqual(['234', 3, 2]);

    // The first one is gone, and the second try must get past it.
    api.deleteFavorite.mockImplementation(async (id) => {
      if (id === '1') throw new ApiException(404, '收藏不存在');
    });
    await store.deleteSelected();
    // The first two calls belong to the try before. This one starts again with the id that is gone
    // and goes on past its 404.
    expect(api.deleteFavorite.mock.calls.slice(2).flat()).toEqual(['1', '2', '3']);
    expect(store.state.selected).toBeNull();
  });
});

// The fourth, a transfer, is missing under every tab. The first counts as a link though its
// address is in capitals, and therefore isn't a note.
it('offers only what can be sent, by kinds', async () => {
  const pick = new FavoritePick({ favoriteList: async () => kept as JsonMap[] });
  pick.enter();
  await vi.waitFor(() => expect(pick.state.isLoading).toBe(false));
  const listed = filters.map((filter) => {
    pick.choose(filter);
    return pick.listed.map(idOf).join('');
  });
  expect(listed).toEqual(['123', '3', '', '1', '2', '']);
});
