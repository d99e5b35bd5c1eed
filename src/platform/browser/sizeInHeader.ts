import type { PixelSize } from '../ImageCodec';

/** Enough for the metadata that cameras put before a JPEG's size. */
export const headerBytes = 512 * 1024;

/** The size, upright, that a PNG, GIF, WebP or JPEG tells in its first bytes; none for anything else. */
export function sizeInHeader(bytes: DataView): PixelSize | undefined {
  try {
    const size = readers.find(({ matches }) => matches(bytes))?.read(bytes);
    return size && size.width > 0 && size.height > 0 ? size : undefined;
  } catch (error) {
    // The file ends within its header.
    if (error instanceof RangeError) return undefined;
    throw error;
  }
}

const readers: { matches(bytes: DataView): boolean; read(bytes: DataView): PixelSize | undefined }[] = [
  {
    matches: (bytes) => hasText(bytes, 1, 'PNG'),
    read: (bytes) => ({ width: bytes.getUint32(16), height: bytes.getUint32(20) }),
  },
  {
    matches: (bytes) => hasText(bytes, 0, 'GIF8'),
    read: (bytes) => ({ width: bytes.getUint16(6, true), height: bytes.getUint16(8, true) }),
  },
  {
    matches: (bytes) => hasText(bytes, 0, 'RIFF') && hasText(bytes, 8, 'WEBP'),
    read: readWebp,
  },
  {
    matches: (bytes) => bytes.byteLength > 2 && bytes.getUint16(0) === 0xffd8,
    read: readJpeg,
  },
];

function hasText(bytes: DataView, offset: number, text: string): boolean {
  if (bytes.byteLength < offset + text.length) return false;
  return [...text].every((letter, index) => bytes.getUint8(offset + index) === letter.charCodeAt(0));
}

function readWebp(bytes: DataView): PixelSize | undefined {
  if (hasText(bytes, 12, 'VP8X')) {
    const read24 = (offset: number) => bytes.getUint16(offset, true) + (bytes.getUint8(offset + 2) << 16);
    return { width: read24(24) + 1, height: read24(27) + 1 };
  }
  if (hasText(bytes, 12, 'VP8L')) {
    const bits = bytes.getUint32(21, true);
    return { width: (bits & 0x3fff) + 1, height: ((bits >>> 14) & 0x3fff) + 1 };
  }
  return { width: bytes.getUint16(26, true) & 0x3fff, height: bytes.getUint16(28, true) & 0x3fff };
}

function readJpeg(bytes: DataView): PixelSize | undefined {
  let isTurned = false;
  for (let offset = 2; bytes.getUint8(offset) === 0xff; ) {
    const marker = bytes.getUint8(offset + 1);
    if (marker === 0xff) {
      // Padding.
      offset++;
      continue;
    }
    const isFrame = marker >= 0xc0 && marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker);
    if (isFrame) {
      const [height, width] = [bytes.getUint16(offset + 5), bytes.getUint16(offset + 7)];
      return isTurned ? { width: height, height: width } : { width, height };
    }
    const end = offset + 2 + bytes.getUint16(offset + 2);
    if (marker === 0xe1 && hasText(bytes, offset + 4, 'Exif'))
      isTurned = exifOrientation(bytes, offset + 10, end) >= 5;
    offset = end;
  }
  return undefined;
}

/** 1 to 8; from 5 on the picture lies on its side. `start` is where the TIFF block begins, `end` where its segment ends. */
function exifOrientation(bytes: DataView, start: number, end: number): number {
  const isLittle = bytes.getUint16(start) === 0x4949;
  const directory = start + bytes.getUint32(start + 4, isLittle);
  // The directory may claim more entries than its segment holds.
  const last = Math.min(end - 12, directory + 2 + (bytes.getUint16(directory, isLittle) - 1) * 12);
  for (let entry = directory + 2; entry <= last; entry += 12) {
    if (bytes.getUint16(entry, isLittle) === 0x0112) return bytes.getUint16(entry + 8, isLittle);
  }
  return 1;
}
