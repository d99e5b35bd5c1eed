/** The content behind an address. Stops at a file that is larger than told. */
export async function downloadWithin(url: string, maxBytes: number): Promise<Uint8Array<ArrayBuffer>> {
  // The signal covers reading the body too, so the whole transfer has five minutes.
  const reply = await fetch(url, { credentials: 'omit', signal: AbortSignal.timeout(300_000) });
  if (!reply.ok || !reply.body) throw new Error(`status ${reply.status}`);
  const pieces: Uint8Array<ArrayBuffer>[] = [];
  let bytes = 0;
  const reader = reply.body.getReader();
  for (let piece = await reader.read(); !piece.done; piece = await reader.read()) {
    bytes += piece.value.length;
    // Counts the bytes that really arrive, whatever length the server announced. A file of exactly
    // `maxBytes` passes, and one piece more than that is the most held in memory.
    if (bytes > maxBytes) {
      await reader.cancel();
      throw new Error('the file is too large');
    }
    pieces.push(piece.value);
  }
  return new Uint8Array(await new Blob(pieces).arrayBuffer());
}
