/** Length and size of a video as its file tells them; 0 for what it doesn't tell. */
export async function readVideo(file: Blob): Promise<{ duration: number; width: number; height: number }> {
  const unknown = { duration: 0, width: 0, height: 0 };
  const { ALL_FORMATS, BlobSource, Input } = await import('mediabunny');
  const input = new Input({ source: new BlobSource(file), formats: ALL_FORMATS });
  try {
    const track = await input.getPrimaryVideoTrack();
    if (!track) return unknown;
    return {
      duration: Math.max(1, Math.round(await input.computeDuration())),
      width: await track.getDisplayWidth(),
      height: await track.getDisplayHeight(),
    };
  } catch {
    return unknown;
  } finally {
    input.dispose();
  }
}
