import { expect, test } from 'vitest';
import type { JsonMap } from '@/base';
import { localFile } from '@/platform';
import { MemoryPreferences } from '@/platform/testing';
import { FriendUser } from '@/service';
import { FriendExtraStore } from './FriendExtraStore';
import { FriendRemarkEditPageState } from './FriendRemarkEditPageState';

const friend = new FriendUser({ id: 7, remark: '阿七', tags: '星标,同事' });
const photo = localFile(new Blob(['x']), 'a.jpg');

async function openEditor({
  stored = '',
  uploadImage = async (): Promise<JsonMap> => ({ path: '/p.jpg' }),
} = {}) {
  const extras = new FriendExtraStore(new MemoryPreferences({ friend_extra_1_7: stored }), () => 1);
  const log: unknown[] = [];
  const editor = new FriendRemarkEditPageState(friend, {
    api: {
      remarkFriend: async (id, remark) => void log.push({ id, remark }),
      setFriendPerm: async (id, perm) => {
        log.push({ id, ...perm });
        return {};
      },
      uploadImage,
    },
    friends: { changeFriend: async (_uid, _change, save) => void (await save()) },
    extras,
    refreshHome: async () => {},
    toast: (text) => log.push(text),
    close: () => log.push('closed'),
  });
  editor.enter();
  await extras.load(7);
  return { editor, extras, log };
}

test('saves only what changed, and a number that is still being typed', async () => {
  const { editor, extras, log } = await openEditor({
    stored: '{"phones":["1|2"],"memo":"老友","photos":[]}',
  });
  expect(editor.isDirty).toBe(false);
  editor.edit({ phoneDraft: ' 3 ' });
  await editor.save();
  expect(log).toEqual(['closed']);
  expect(await extras.load(7)).toEqual({ phones: ['1|2', '3'], memo: '老友', photos: [] });
});

test('tells one number from two that read alike when joined', async () => {
  const { editor } = await openEditor({ stored: '{"phones":["1|2"]}' });
  editor.removePhone('1|2');
  for (const phoneDraft of ['1', '2']) {
    editor.edit({ phoneDraft });
    editor.commitPhoneDraft();
  }
  expect(editor.isDirty).toBe(true);
});

test('a starred friend stays starred under other tags', async () => {
  const { editor, log } = await openEditor({ stored: 'broken' });
  editor.setTags(['家人']);
  editor.edit({ remark: ' ' });
  await editor.save();
  expect(log).toEqual([{ id: 7, remark: '' }, { id: 7, tags: '星标,家人' }, 'closed']);
});

test('a photo that is still being uploaded is saved as well, and its failure keeps the page open', async () => {
  let finish: (reply: JsonMap) => void = () => {};
  const { editor, extras, log } = await openEditor({
    uploadImage: () =>
      new Promise((resolve) => {
        finish = resolve;
      }),
  });
  editor.addPhoto(photo);
  const failed = editor.save();
  finish({});
  await failed;
  expect(log).toEqual(['上传失败']);
  editor.addPhoto(photo);
  const saved = editor.save();
  finish({ path: '/p.jpg' });
  await saved;
  expect(log).toEqual(['上传失败', 'closed']);
  expect((await extras.load(7)).photos).toEqual(['/p.jpg']);
});
