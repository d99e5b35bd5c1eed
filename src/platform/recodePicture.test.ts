/*
 * Runs `recodePicture` against a fake codec, once with a picture it can decode and once with one
 * it can't.
 */
import { expect, it } from 'vitest';
import { FakeImageCodec } from './fakes/FakeImageCodec';
import { localFile } from './LocalFile';
import { recodePicture } from './recodePicture';

it('makes a picked picture a JPEG of the wanted width, and leaves what it cannot read', async () => {
  const codec = new FakeImageCodec();
  const wide = localFile(codec.add(new Blob(['x']), 1600, 1200), 'me.png');
  expect((await recodePicture(codec, wide, { quality: 85, maxWidth: 800 })).name).toBe('me.jpg');
  // The limit of 800 halves the width of 1600, so the height goes from 1200 to 600.
  expect(codec.encodings).toEqual([{ type: 'image/jpeg', quality: 85, width: 800, height: 600 }]);
  expect(codec.held).toBe(0);
  const unreadable = localFile(new Blob(['y']), 'me.heic');
  // `toBe` asks for the very same file object, not a copy.
  expect(await recodePicture(codec, unreadable, { quality: 85 })).toBe(unreadable);
});
