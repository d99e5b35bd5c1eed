// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { FakeHostBridge } from './fakes/FakeHostBridge';
import { DeviceGallery } from './Gallery';
import { localFile } from './LocalFile';

/**
 * A byte array keeps each index modulo 256, so the content runs 0 to 255 over and over.
 */
const bytes = new Uint8Array(2_000_000).map((_, index) => index);
const video = localFile(new Blob([bytes], { type: 'video/mp4' }), 'a.mp4');

it('hands a large video to the shell in pieces that make up the file', async () => {
  const pieces: string[] = [];
  // Two million bytes make three pieces: two of 786,432 bytes and a last one of 427,136.
  const host = new FakeHostBridge({
    'host/album': { append: ({ data }: { data: string }) => void pieces.push(data), save: () => {} },
  });
  await new DeviceGallery(host).save(video, '澜朵');
  expect(pieces.length).toBeGreaterThan(1);
  // Joined base64 decodes as one text only because padding can occur in the last piece alone.
  expect(Buffer.from(pieces.join(''), 'base64').equals(bytes)).toBe(true);
  expect(host.calls.at(-1)?.argument).toEqual({ file: 1, name: 'a.mp4', type: 'video/mp4', album: '澜朵' });
});

it('tells of a file that could not be saved, and has the shell forget its pieces', async () => {
  // The refusal comes at `save`, after the pieces were taken, so there is something to drop. The
  // caller still gets this error, since `drop` runs before it is thrown on.
  const refuse = () => Promise.reject(new Error('空间不足'));
  const host = new FakeHostBridge({ 'host/album': { append: () => {}, save: refuse, drop: () => {} } });
  await expect(new DeviceGallery(host).save(video, '澜朵')).rejects.toThrow('空间不足');
  expect(host.calls.at(-1)).toMatchObject({ method: 'drop', argument: { file: 1 } });
});
