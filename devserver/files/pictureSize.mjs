/** The size of a picture of a known type, from its first bytes. */
export function pictureSize(type, bytes) {
  if (type === 'png') return { width: bytes.readUInt32BE(16), height: bytes.readUInt32BE(20) };
  if (type === 'gif') return { width: bytes.readUInt16LE(6), height: bytes.readUInt16LE(8) };
  return type === 'webp' ? webpSize(bytes) : jpegSize(bytes);
}

function webpSize(bytes) {
  switch (bytes.toString('latin1', 12, 16)) {
    case 'VP8X':
      return { width: bytes.readUIntLE(24, 3) + 1, height: bytes.readUIntLE(27, 3) + 1 };
    case 'VP8L': {
      const bits = bytes.readUInt32LE(21);
      return { width: (bits & 0x3fff) + 1, height: ((bits >> 14) & 0x3fff) + 1 };
    }
    default:
      return { width: bytes.readUInt16LE(26) & 0x3fff, height: bytes.readUInt16LE(28) & 0x3fff };
  }
}

/** Walks the segments up to the frame header. A photo taken upright may lie on its side, as its orientation says. */
function jpegSize(bytes) {
  let isTurned = false;
  for (let at = 2; at + 9 < bytes.length && bytes[at] === 0xff; at += 2 + bytes.readUInt16BE(at + 2)) {
    const marker = bytes[at + 1];
    if (marker === 0xe1)
      isTurned = orientation(bytes.subarray(at + 4, at + 2 + bytes.readUInt16BE(at + 2))) > 4;
    const isFrame = marker >= 0xc0 && marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker);
    if (!isFrame) continue;
    const height = bytes.readUInt16BE(at + 5);
    const width = bytes.readUInt16BE(at + 7);
    return isTurned ? { width: height, height: width } : { width, height };
  }
  return { width: 0, height: 0 };
}

function orientation(exif) {
  if (exif.length < 16 || exif.toString('latin1', 0, 6) !== 'Exif\0\0') return 1;
  const tiff = exif.subarray(6);
  const isLittle = tiff.toString('latin1', 0, 2) === 'II';
  const uint16 = (at) =>
    at + 2 > tiff.length ? 0 : isLittle ? tiff.readUInt16LE(at) : tiff.readUInt16BE(at);
  const directory = isLittle ? tiff.readUInt32LE(4) : tiff.readUInt32BE(4);
  // The directory may claim more entries than its segment holds.
  const end = Math.min(tiff.length, directory + 2 + uint16(directory) * 12);
  for (let at = directory + 2; at < end; at += 12) {
    if (uint16(at) === 0x0112) return uint16(at + 8);
  }
  return 1;
}
