/*
 * Runs the chat album from listing to sending against a FakePhotoLibrary: paging, choosing,
 * thumbnails, preview with editing, and the readable file that goes out. A fresh library and an
 * empty toast list are set up before each test, and the stores report to the user through `toast`,
 * so a test can compare the texts. `openAlbum` gives a store whose first load is done, and
 * `openPreview` puts a preview over it whose selection returns to the album only through `adopt`.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { localFile } from '@/platform';
import { editDocument } from '../editor/ChatImageEditDocument';
import type { openImageEditor } from '../editor/openImageEditor';
import { AlbumPreviewStore } from './AlbumPreviewStore';
import { AlbumStore } from './AlbumStore';
import { pickedFrom } from './ChatPickedImage';
import { FakePhotoLibrary } from './FakePhotoLibrary';
import { formatVideoDuration } from './formatVideoDuration';
import { materializeLocalFile } from './materializeLocalFile';
import { Thumbnails } from './Thumbnails';

let library: FakePhotoLibrary;
let toasts: string[];
const toast = (text: string) => void toasts.push(text);

beforeEach(() => {
  library = new FakePhotoLibrary();
  toasts = [];
  isLeft = false;
});

async function openAlbum(limit = 99): Promise<AlbumStore> {
  const album = new AlbumStore(library, limit, toast);
  await album.load();
  return album;
}

/**
 * Read anew at each check, so a test can leave the preview while an edit is still under way.
 */
let isLeft: boolean;
const openPreview = (album: AlbumStore, index: number, openEditor: typeof openImageEditor = vi.fn()) =>
  new AlbumPreviewStore(album, index, openEditor, toast, () => () => !isLeft);

/**
 * Toggles in the order given; naming the same index twice takes the asset out and puts it back at
 * the end.
 */
const choose = (album: AlbumStore, ...indexes: number[]) => {
  for (const index of indexes) album.toggle(album.state.assets[index]!);
};
const ids = (album: AlbumStore) => album.picked().map(({ assetId }) => assetId);

describe('the album', () => {
  test.each([
    [120, [0]],
    [121, [0, 1]],
  ])('with %i assets loads pages %j, each once', async (count, pages) => {
    library = new FakePhotoLibrary(count);
    const album = await openAlbum();
    // Two calls at once must not ask for the same page twice. A page holds 120 assets, so 121 need
    // pages 0 and 1, while with 120 page 1 is never asked for.
    await Promise.all([album.loadMore(), album.loadMore()]);
    await album.loadMore();
    expect([album.state.assets.length, library.pagesAsked]).toEqual([count, pages]);
  });

  test.each([
    ['需要相册权限才能选择图片和视频', { isAllowed: false }],
    ['相册为空', { hasAlbum: false }],
  ])('says "%s"', async (error, state) => {
    // Has to come before `openAlbum`, whose load meets the refusal or the missing album.
    Object.assign(library, state);
    expect((await openAlbum()).state).toMatchObject({ error, isLoading: false });
  });

  test('gives what was chosen in its order, and no more than the limit', async () => {
    const album = await openAlbum(3);
    // With a limit of 3, assets 4, 2 and 7 are taken and 5 is turned down with a toast.
    choose(album, 4, 2, 7, 5);
    expect([ids(album), toasts]).toEqual([['4', '2', '7'], ['最多选择 3 个']]);
    // Off and on again moves 4 behind the others: 4, 2, 7 becomes 2, 7, 4.
    choose(album, 4, 4);
    expect(ids(album)).toEqual(['2', '7', '4']);
    // The limit is kept within 1 and 99, so 0 becomes 1 and 150 becomes 99.
    expect([0, 150].map((limit) => new AlbumStore(library, limit, toast).limit)).toEqual([1, 99]);
  });

  test('the switch holds for pictures only, and leaves those alone that were switched one by one', async () => {
    const album = await openAlbum();
    choose(album, 0, 9);
    const preview = openPreview(album, 1);
    // Switching the original on also chooses the shown asset 1, which is why four items come out
    // below although only 0, 9 and 2 were toggled. Asset 9 is a video and stays without an
    // original.
    preview.toggleOriginal();
    album.adopt(preview.state.selection);
    expect(album.state.isOriginal).toBe(true);
    choose(album, 2);
    expect(album.picked().map(({ original }) => original)).toEqual([true, false, true, true]);
  });
});

test('thumbnails are made for what is shown, the latest first, and none twice', async () => {
  // Holds each started thumbnail with the function that finishes it, so the test decides when one
  // is done.
  const making: [string, () => void][] = [];
  const thumbnails = new Thumbnails(
    (id) => new Promise((resolve) => making.push([id, () => resolve(undefined)])),
  );
  const made: string[] = [];
  // One signal serves the whole batch; aborting it withdraws those of its ids that haven't been
  // started.
  const show = async (...ids: string[]) => {
    const end = new AbortController();
    for (const id of ids) void thumbnails.get(id, end.signal).then(() => made.push(id));
    await Promise.resolve();
    return end;
  };
  await show('1', '2', '3');
  const passed = await show('4', '5');
  // 6 and 7 overtake the waiting 3, and 2 joins the request already made for it. So 2 is started
  // once but answered twice, and 4 and 5, aborted before their turn, are never started.
  await show('6', '7', '2');
  passed.abort();
  // The length is read on each turn because finishing one thumbnail lets the next one start, which
  // makes the list grow.
  for (let turn = 0; turn < making.length; turn++) {
    making[turn]![1]();
    await vi.waitFor(() => expect(made).toContain(making[turn]![0]));
  }
  expect(making.map(([id]) => id)).toEqual(['1', '2', '6', '7', '3']);
  expect(made).toEqual(['1', '2', '2', '6', '7', '3']);
});

describe('the preview', () => {
  const edited = localFile(new Blob(['edited']), 'edited.png');
  // Shared by the tests of this group, so calls of an earlier test can still be in it; those that
  // expect none clear it first.
  const openEditor = vi.fn<typeof openImageEditor>(async () => ({
    file: edited,
    document: editDocument(edited),
  }));

  test('an edited picture goes on from its last version and never brings its original', async () => {
    const album = await openAlbum();
    const preview = openPreview(album, 3, openEditor);
    preview.toggleOriginal();
    await preview.edit();
    await preview.edit();
    // The first edit gets the library's original and no document, the second gets the file and
    // document that the first one returned.
    expect(openEditor.mock.calls.map(([file, document]) => [file, document?.sourceFile])).toEqual([
      [expect.objectContaining({ name: '3 original.jpg' }), undefined],
      [edited, edited],
    ]);
    expect(preview.item).toMatchObject({ editedFile: edited, original: false });
    // Taking the picture out of the selection drops its edited version as well.
    preview.toggleSelect();
    expect(preview.item.editedFile).toBeUndefined();
    expect(ids(album)).toEqual([]);
  });

  test('sends the shown asset when none is chosen, and edits nothing beyond the limit', async () => {
    const album = await openAlbum(1);
    const preview = openPreview(album, 5, openEditor);
    // The asset sent this way uses up the limit of 1, so editing asset 6 afterwards ends in a
    // toast instead of the editor.
    expect([...preview.forSending().keys()]).toEqual(['5']);
    openEditor.mockClear();
    preview.show(6);
    await preview.edit();
    expect([openEditor.mock.calls, toasts]).toEqual([[], ['最多选择 1 个']]);
  });

  test('opens no editor once it was left', async () => {
    const preview = openPreview(await openAlbum(), 3, openEditor);
    openEditor.mockClear();
    // Not awaited yet, so that the page is left between the start of the edit and the opening of
    // the editor.
    const editing = preview.edit();
    isLeft = true;
    await editing;
    expect([openEditor.mock.calls, preview.state.selection.size]).toEqual([[], 0]);
  });

  test('near the end of what is loaded it fetches more', async () => {
    const preview = openPreview(await openAlbum(), 115);
    expect(library.pagesAsked).toEqual([0]);
    // With 120 assets loaded, index 115 is still too far from the end to fetch page 1, but 116 is
    // near enough.
    preview.show(116);
    await vi.waitFor(() => expect(preview.album.state.assets).toHaveLength(121));
    preview.show(120);
    expect(preview.asset.id).toBe('120');
  });
});

describe('the file to send', () => {
  const picture = pickedFrom({ id: '1', isVideo: false, seconds: 0 });
  // Can be sliced, but reading its bytes fails, as with a file that was deleted after it was
  // chosen.
  const gone = { slice: () => ({ arrayBuffer: () => Promise.reject(new Error('gone')) }) } as never as Blob;
  const lost = { id: 'x', name: 'x.png', size: 5, blob: gone };

  // A readable edited file needs nothing from the library, whereas a file that can no longer be
  // read is fetched again by its asset id.
  test.each([
    [picture, ['1']],
    [{ ...picture, original: true }, ['1 original']],
    [pickedFrom({ id: '9', isVideo: true, seconds: 9 }), ['9']],
    [{ ...picture, editedFile: localFile(new Blob(['e'])) }, []],
    [{ ...picture, file: lost }, ['1']],
  ])('of %j is fetched as %j', async (item, asked) => {
    const ready = await materializeLocalFile(item, library);
    expect([library.filesAsked, (ready.editedFile ?? ready.file)?.size]).toEqual([asked, expect.any(Number)]);
  });

  test('without an original it is the one that the device shows', async () => {
    // The request for the original fails first, and the plain file of the same asset takes its
    // place.
    library.unreadable.add('1 original');
    const { file } = await materializeLocalFile({ ...picture, original: true }, library);
    expect(file?.name).toBe('1.jpg');
  });

  // Asset 9 gets the text for videos although the item says picture, because the library's own
  // answer counts too.
  test.each([
    ['找不到所选媒体，请重新选择', picture],
    ['无法读取图片文件', { ...picture, assetId: '2' }],
    ['无法读取视频文件', { ...picture, assetId: '9' }],
    // The picture without the edits shows what was to be hidden.
    ['无法读取图片文件', { ...picture, assetId: '3', editedFile: lost }],
  ])('fails with "%s"', async (message, item) => {
    library.gone.add('1');
    for (const id of ['2', '9']) library.unreadable.add(id);
    await expect(materializeLocalFile(item, library)).rejects.toThrow(message);
    // Matters for the last case: a lost edit must fail before the library is asked for the
    // unedited picture.
    expect(library.filesAsked).not.toContain('3');
  });
});

// 3725 is 1 hour, 2 minutes and 5 seconds; 400,000 lies above the cap and reads as 99 hours.
test.each([
  [5, '00:05'],
  [75, '01:15'],
  [3725, '1:02:05'],
  [400_000, '99:00:00'],
])('%i s read %s', (seconds, text) => expect(formatVideoDuration(seconds)).toBe(text));
