import { ALL_FORMATS, FilePathSource, Input } from 'mediabunny';

/** Length and size of a video as its file tells them. */
export async function readVideo(path) {
  const input = new Input({ source: new FilePathSource(path), formats: ALL_FORMATS });
  try {
    const track = await input.getPrimaryVideoTrack();
    if (!track) return {};
    return {
      duration: Math.max(1, Math.round(await input.computeDuration())),
      width: await track.getDisplayWidth(),
      height: await track.getDisplayHeight(),
    };
  } finally {
    input.dispose();
  }
}
