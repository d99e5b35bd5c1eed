/*
 * Checks the store of exported records against files held in memory, then how CourseRecord reads
 * old data and labels sizes, and how file names are made. Each test starts with empty files and a
 * new store. Making a second store over the same files stands for a restart, since only what was
 * written can come back.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { MemoryFileStore } from '@/platform/testing';
import { safeFileName } from '../file/exportFiles';
import { isPasswordOf } from './accessPassword';
import { CourseRecord } from './CourseRecord';
import { CourseRecordStore } from './CourseRecordStore';

let files: MemoryFileStore;
let store: CourseRecordStore;

beforeEach(() => {
  files = new MemoryFileStore();
  store = new CourseRecordStore(files);
});

/**
 * Reads the store anew at each call, so it follows a store that a test has replaced.
 */
const ids = () => store.state.records.map(({ id }) => id);

/**
 * Puts a file in place as well, because removing and purging records are checked against it.
 * Fields in more come last and win over the defaults.
 */
async function record(id: string, more: Partial<CourseRecord> = {}): Promise<CourseRecord> {
  const filePath = `/course_exports/${id}.pdf`;
  await files.put(filePath, new Blob(['pdf']));
  return new CourseRecord({ id, filePath, title: id, ...more });
}

it('each user has a list of their own, which outlives the page', async () => {
  await store.ensureLoaded(1);
  // The second add starts without waiting for the first to finish, so this also shows that neither
  // overwrites the other.
  await Promise.all([store.add(1, await record('a')), store.add(1, await record('b'))]);
  await store.add(2, await record('c'));
  await store.replace(1, await record('a', { title: '新' }));
  // The newest comes first. Adding for user 2 left the list of user 1 on show, and replacing 'a'
  // kept its place.
  expect(ids()).toEqual(['b', 'a']);

  store = new CourseRecordStore(files);
  await store.ensureLoaded(1);
  expect(store.state.records.map(({ title }) => title)).toEqual(['b', '新']);
  await store.remove(1, 'a');
  expect([ids(), await files.get('/course_exports/a.pdf')]).toEqual([['b'], undefined]);
  await store.ensureLoaded(2);
  expect(ids()).toEqual(['c']);
});

it('a change leaves the long words of other records whole', async () => {
  const long = { title: '标'.repeat(300), remarks: '记'.repeat(5000) };
  await store.add(1, await record('a', long));
  await store.add(1, await record('b'));
  // Reloading compares what was written, not what was still in memory. Record 'a' is at index 1
  // because 'b' was added later.
  await store.reload(1);
  expect(store.state.records[1]).toMatchObject(long);
});

it('a list that arrives after its user has gone is dropped', async () => {
  await store.add(1, await record('a'));
  // Not awaited yet, so the reset falls between the start of loading and its end.
  const loading = store.ensureLoaded(1);
  store.resetSession();
  await loading;
  expect(ids()).toEqual([]);
});

it('drops a record whose file is gone, but none while the device cannot tell', async () => {
  await store.add(1, await record('a'));
  await store.add(1, await record('b'));
  await store.ensureLoaded(1);
  await files.remove('/course_exports/a.pdf');
  // The file of 'a' is already gone at this point, yet a failing lookup must not count as a
  // missing file: both records stay until a lookup succeeds.
  const find = vi.spyOn(files, 'find').mockRejectedValue(new Error('busy'));
  await expect(store.purgeMissingFiles(1)).rejects.toThrow('busy');
  expect(ids()).toEqual(['b', 'a']);
  find.mockRestore();
  await store.purgeMissingFiles(1);
  expect(ids()).toEqual(['b']);
});

it('a password that was kept as typed is sealed when the list is read', async () => {
  const old = { id: 'a', filePath: 'a.pdf', isPublic: false, password: '春天 123' };
  await files.put('course_records_v1_1', new Blob([JSON.stringify([old])]));
  await store.ensureLoaded(1);
  const { password } = store.state.records[0]!;
  // The sealed form must reach the stored list as well, not just the state in memory.
  expect(await (await files.get('course_records_v1_1'))!.text()).not.toContain('春天');
  expect(await Promise.all(['春天 123', '春天', ''].map((typed) => isPasswordOf(password, typed)))).toEqual([
    true,
    false,
    false,
  ]);
});

it('reads what earlier versions wrote', () => {
  // The text '12' isn't taken as a number and gives 0, the blank title gives way to the one in
  // historyContent, and a missing isPublic means public.
  const old = {
    format: 'PDF',
    createdAtMs: '12',
    thumbnail: '/a.jpg',
    forbidDissemination: true,
    title: ' ',
  };
  expect(CourseRecord.fromJson({ ...old, historyContent: { title: '周会' } })).toMatchObject({
    format: 'pdf',
    createdAtMs: 0,
    listThumbUrl: 'file:///a.jpg',
    forbidForward: true,
    isPublic: true,
    displayTitle: '周会',
  });
});

// The unit changes at a tenth of a megabyte, 104,857.6 bytes: 104,857 / 1024 rounds to 102.4KB,
// while one byte more makes 0.10MB.
it.each([
  [104_857, '102.4KB'],
  [104_858, '0.10MB'],
])('%i bytes are %s', (fileSizeBytes, label) => {
  expect(new CourseRecord({ fileSizeBytes }).fileSizeLabel).toBe(label);
});

// In the last case the emoji takes two UTF-16 units, 47 + 2 = 49. It is dropped whole, so no half
// of it stays at the end of the name.
it.each([
  ['a/b:c', 'a_b_c'],
  [' 周 会 ', '_周_会_'],
  ['', 'chat_export'],
  [`${'字'.repeat(47)}😀`, '字'.repeat(47)],
])('"%s" is saved as "%s"', (title, name) => {
  expect(safeFileName(title)).toBe(name);
});
