/*
 * Builds the media services once, when the module loads, and hands them the platform's readers,
 * codec and stores. Importers share these same instances, and with them one media cache.
 */
import { systemClock } from '@/base';
import { filePicker, hostBridge, imageCodec, imageStore, videoReader } from '@/platform';
import { HostPhotoLibrary } from './album/HostPhotoLibrary';
import type { PhotoLibrary } from './album/PhotoLibrary';
import { PickedPhotoLibrary } from './album/PickedPhotoLibrary';
import { ChatMediaCache } from './ChatMediaCache';
import { BrowserCamera } from './camera/BrowserCamera';
import type { Camera } from './camera/Camera';
import { VideoCover } from './video/VideoCover';

/**
 * Chosen once at loading: the host's photos when its bridge offers them, otherwise files that the
 * user picks.
 */
export const photoLibrary: PhotoLibrary = hostBridge.has('host/photos')
  ? new HostPhotoLibrary(hostBridge, imageCodec)
  : new PickedPhotoLibrary(filePicker, imageCodec, videoReader);

/** A native shell's web view offers its cameras in the same way as a browser. */
export const camera: Camera = new BrowserCamera();

export const videoCover = new VideoCover(videoReader);

export const chatMediaCache = new ChatMediaCache({
  clock: systemClock,
  fetch: (source) => imageStore.file(source),
  async decode(source) {
    const address = await imageStore.load(source);
    // Without an address there is nothing to decode, and the call ends quietly.
    if (!address) return;
    const picture = new Image();
    picture.src = address;
    // Rejects when the picture can't be decoded, and so does the whole call.
    await picture.decode();
  },
});
