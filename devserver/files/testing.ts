/**
 * Builds upload bodies and media files in memory, the latter claiming far more content than they
 * hold, so that tests can see how readers cope. The boundary here and the one written out in
 * `formOf` must stay the same.
 */
export const formType = 'multipart/form-data; boundary=b';

/** The body of an upload. */
export function formOf(file: Buffer): Buffer {
  const head = '--b\r\nContent-Disposition: form-data; name="file"; filename="a.bin"\r\n\r\n';
  return Buffer.concat([Buffer.from(head), file, Buffer.from('\r\n--b--\r\n')]);
}

/** A JPEG of 40 by 30, filled with Exif segments of 20 bytes that each claim 65,535 entries. */
export function claimingJpeg(bytes: number): Buffer {
  // `jpegSize` steps on by 2 plus the length 0x0012, 20 bytes in all, and so lands on the next
  // segment.
  const segment = 'ffe100124578696600004d4d002a00000008ffff';
  // `bytes` counts the segments alone and should be a multiple of 20, since `repeat` drops
  // fractions.
  return Buffer.from(`ffd8${segment.repeat(bytes / 20)}ffc0001108001e00280300`, 'hex');
}

/** A small MP4 whose 20 fragments each claim 2^20 samples. */
export function claimingMp4(): Buffer {
  const zeros = (count: number) => Array<number>(count).fill(0);
  const matrix = [0x10000, 0, 0, 0, 0x10000, 0, 0, 0, 0x40000000];
  // 0x280_0168 holds two 16-bit numbers, the width 640 and the height 360.
  const entry = box('vp08', 0, 1, ...zeros(4), 0x280_0168, ...zeros(12), Buffer.alloc(2));
  const tables = [box('stts', 0, 0), box('stsc', 0, 0), box('stsz', 0, 0, 0), box('stco', 0, 0)];
  const media = box(
    'mdia',
    box('mdhd', 0, 0, 0, 1000, 0, 0),
    box('hdlr', 0, 0, Buffer.from('vide'), ...zeros(4)),
    box('minf', box('stbl', box('stsd', 0, 1, entry), ...tables)),
  );
  const movie = box(
    'moov',
    box('mvhd', 0, 0, 0, 1000, ...zeros(21)),
    box('trak', box('tkhd', 3, 0, 0, 1, ...zeros(6), ...matrix, 640 << 16, 360 << 16), media),
    box('mvex', box('trex', 0, 1, 1, 40, 1, 0)),
  );
  const fragments = Array.from({ length: 20 }, (_, at) =>
    box('moof', box('mfhd', 0, at + 1), box('traf', box('tfhd', 0x20000, 1), box('trun', 1, 2 ** 20, 0))),
  );
  return Buffer.concat([box('ftyp', Buffer.from('isom'), 0, Buffer.from('isom')), movie, ...fragments]);
}

/** Numbers take four bytes each. */
function box(type: string, ...parts: (number | Buffer)[]): Buffer {
  // Big-endian, and right only for whole numbers from 0 to 2^32 - 1.
  const bytesOf = (part: number | Buffer) =>
    typeof part === 'number' ? Buffer.from(part.toString(16).padStart(8, '0'), 'hex') : part;
  const content = Buffer.concat(parts.map(bytesOf));
  // The size includes itself and the type, so a box of two numbers says 16.
  return Buffer.concat([bytesOf(8 + content.length), Buffer.from(type), content]);
}
