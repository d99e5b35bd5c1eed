/*
 * QR codes of any text, at the highest error correction: 30 % of a code may be hidden, by a logo for instance.
 * The text is stored as UTF-8 bytes. Levels, masks and the order of modules follow ISO/IEC 18004.
 */

/** By version, 1 to 40: check bytes of a block, and number of blocks. */
const checkBytes = [
  17, 28, 22, 16, 22, 28, 26, 26, 24, 28, 24, 28, 22, 24, 24, 30, 28, 28, 26, 28, 30, 24, 30, 30, 30, 30, 30,
  30, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30,
] as const;
const blockCounts = [
  1, 1, 2, 4, 4, 4, 5, 6, 8, 8, 11, 11, 16, 16, 18, 16, 19, 21, 25, 25, 25, 34, 30, 32, 35, 37, 40, 42, 45,
  48, 51, 54, 57, 60, 63, 66, 70, 74, 77, 81,
] as const;

const masks: readonly ((x: number, y: number) => boolean)[] = [
  (x, y) => (x + y) % 2 === 0,
  (_, y) => y % 2 === 0,
  (x) => x % 3 === 0,
  (x, y) => (x + y) % 3 === 0,
  (x, y) => (Math.floor(x / 3) + Math.floor(y / 2)) % 2 === 0,
  (x, y) => ((x * y) % 2) + ((x * y) % 3) === 0,
  (x, y) => (((x * y) % 2) + ((x * y) % 3)) % 2 === 0,
  (x, y) => (((x + y) % 2) + ((x * y) % 3)) % 2 === 0,
];

type Matrix = boolean[][];

/** Rows of modules, true for a dark one, in the smallest version that holds the text; none when too long. */
export function qrMatrix(text: string): Matrix | undefined {
  const bytes = new TextEncoder().encode(text);
  for (let version = 1; version <= 40; version++) {
    const room = dataBytes(version);
    const lengthBits = version < 10 ? 8 : 16;
    if (4 + lengthBits + bytes.length * 8 > room * 8) continue;
    return draw(version, addChecks(version, pack(bytes, lengthBits, room)));
  }
  return undefined;
}

/** Modules left for data and checks beside the fixed patterns. */
function freeModules(version: number): number {
  const marks = version === 1 ? 0 : Math.floor(version / 7) + 2;
  const alignment = version === 1 ? 0 : (25 * marks - 10) * marks - 55;
  return (16 * version + 128) * version + 64 - alignment - (version >= 7 ? 36 : 0);
}

function dataBytes(version: number): number {
  return Math.floor(freeModules(version) / 8) - checkBytes[version - 1]! * blockCounts[version - 1]!;
}

function pack(bytes: Uint8Array, lengthBits: number, room: number): number[] {
  let bits = `0100${bytes.length.toString(2).padStart(lengthBits, '0')}`;
  for (const byte of bytes) bits += byte.toString(2).padStart(8, '0');
  bits = bits.padEnd(Math.min(room * 8, bits.length + 4), '0');
  bits = bits.padEnd(Math.ceil(bits.length / 8) * 8, '0');
  const packed = (bits.match(/.{8}/g) ?? []).map((byte) => Number.parseInt(byte, 2));
  for (let filler = 0xec; packed.length < room; filler ^= 0xec ^ 0x11) packed.push(filler);
  return packed;
}

/** Splits the data into blocks, gives each its check bytes, and deals all of them out in turn. */
function addChecks(version: number, data: number[]): number[] {
  const count = blockCounts[version - 1]!;
  const checks = checkBytes[version - 1]!;
  const short = Math.floor(data.length / count);
  const longFrom = count - (data.length % count);
  const divisor = checkDivisor(checks);
  const blocks: number[][] = [];
  for (let index = 0, at = 0; index < count; index++) {
    const length = short + (index >= longFrom ? 1 : 0);
    blocks.push(data.slice(at, at + length));
    at += length;
  }
  const deal = (parts: number[][]) =>
    Array.from({ length: Math.max(...parts.map((part) => part.length)) }, (_, at) =>
      parts.flatMap((part) => part[at] ?? []),
    ).flat();
  return [...deal(blocks), ...deal(blocks.map((block) => remainder(block, divisor)))];
}

/** Product in the field of 256 elements over x^8 + x^4 + x^3 + x^2 + 1. */
function multiply(a: number, b: number): number {
  let product = 0;
  for (let bit = 7; bit >= 0; bit--) {
    product = (product << 1) ^ (product >> 7 ? 0x11d : 0);
    if ((b >> bit) & 1) product ^= a;
  }
  return product;
}

function checkDivisor(degree: number): number[] {
  const divisor: number[] = new Array(degree).fill(0);
  divisor[degree - 1] = 1;
  for (let step = 0, root = 1; step < degree; step++, root = multiply(root, 2)) {
    for (let at = 0; at < degree; at++) divisor[at] = multiply(divisor[at]!, root) ^ (divisor[at + 1] ?? 0);
  }
  return divisor;
}

function remainder(data: number[], divisor: number[]): number[] {
  let rest: number[] = divisor.map(() => 0);
  for (const byte of data) {
    const factor = byte ^ rest[0]!;
    rest = divisor.map((value, at) => (rest[at + 1] ?? 0) ^ multiply(value, factor));
  }
  return rest;
}

function draw(version: number, bytes: number[]): Matrix {
  const size = version * 4 + 17;
  const matrix: Matrix = Array.from({ length: size }, () => new Array(size).fill(false));
  const isFixed: Matrix = matrix.map((row) => [...row]);
  const fix = (x: number, y: number, isDark: boolean) => {
    if (x < 0 || y < 0 || x >= size || y >= size) return;
    matrix[y]![x] = isDark;
    isFixed[y]![x] = true;
  };
  /** Rings around a centre, dark but for the given ones. */
  const rings = (x: number, y: number, radius: number, lightRings: readonly number[]) => {
    for (let dy = -radius; dy <= radius; dy++) {
      for (let dx = -radius; dx <= radius; dx++) {
        fix(x + dx, y + dy, !lightRings.includes(Math.max(Math.abs(dx), Math.abs(dy))));
      }
    }
  };

  for (let at = 0; at < size; at++) {
    fix(6, at, at % 2 === 0);
    fix(at, 6, at % 2 === 0);
  }
  const marks = alignmentAt(version, size);
  const last = marks.length - 1;
  marks.forEach((x, column) => {
    marks.forEach((y, row) => {
      const isCorner = (column === 0 && (row === 0 || row === last)) || (column === last && row === 0);
      if (!isCorner) rings(x, y, 2, [1]);
    });
  });
  for (const [x, y] of [
    [3, 3],
    [size - 4, 3],
    [3, size - 4],
  ] as const) {
    rings(x, y, 4, [2, 4]);
  }
  if (version >= 7) {
    const bits = (version << 12) | bitRemainder(version, 12, 0x1f25);
    for (let bit = 0; bit < 18; bit++) {
      const [near, far] = [Math.floor(bit / 3), size - 11 + (bit % 3)];
      fix(near, far, ((bits >> bit) & 1) === 1);
      fix(far, near, ((bits >> bit) & 1) === 1);
    }
  }
  const drawMaskNumber = (mask: number) => {
    // Level H is 0b10.
    const value = (0b10 << 3) | mask;
    const bits = ((value << 10) | bitRemainder(value, 10, 0x537)) ^ 0x5412;
    for (let bit = 0; bit < 15; bit++) {
      const isDark = ((bits >> bit) & 1) === 1;
      fix(8, bit < 6 ? bit : bit < 8 ? bit + 1 : size - 15 + bit, isDark);
      fix(bit < 8 ? size - 1 - bit : bit === 8 ? 7 : 14 - bit, 8, isDark);
    }
    fix(8, size - 8, true);
  };
  drawMaskNumber(0);

  let bit = 0;
  for (let right = size - 1; right > 0; right -= right === 8 ? 3 : 2) {
    const isUpward = ((right + 1) & 2) === 0;
    for (let step = 0; step < size; step++) {
      const y = isUpward ? size - 1 - step : step;
      for (const x of [right, right - 1]) {
        if (isFixed[y]![x]) continue;
        matrix[y]![x] = (((bytes[bit >> 3] ?? 0) >> (7 - (bit & 7))) & 1) === 1;
        bit++;
      }
    }
  }

  const candidates = masks.map((mask, number) => {
    drawMaskNumber(number);
    return matrix.map((row, y) => row.map((isDark, x) => (isFixed[y]![x] ? isDark : isDark !== mask(x, y))));
  });
  const scores = candidates.map(penalty);
  return candidates[scores.indexOf(Math.min(...scores))]!;
}

function bitRemainder(value: number, degree: number, divisor: number): number {
  let rest = value;
  for (let step = 0; step < degree; step++) rest = (rest << 1) ^ ((rest >> (degree - 1)) * divisor);
  return rest;
}

function alignmentAt(version: number, size: number): number[] {
  if (version === 1) return [];
  const count = Math.floor(version / 7) + 2;
  const step = Math.floor((version * 8 + count * 3 + 5) / (count * 4 - 4)) * 2;
  return [6, ...Array.from({ length: count - 1 }, (_, index) => size - 7 - (count - 2 - index) * step)];
}

/** How hard a code is to read: long runs, squares, look-alikes of the corner patterns, too much of one colour. */
function penalty(matrix: Matrix): number {
  const size = matrix.length;
  const columns = matrix.map((_, x) => matrix.map((row) => row[x]!));
  const lines = [...matrix, ...columns].map((line) => line.map((isDark) => (isDark ? '1' : '0')).join(''));
  let points = 0;
  for (const line of lines) {
    for (const [run] of line.matchAll(/0{5,}|1{5,}/g)) points += run.length - 2;
    points += 40 * [...line.matchAll(/(?=10111010000|00001011101)/g)].length;
  }
  let dark = 0;
  for (let y = 0; y < size; y++) {
    for (let x = 0; x < size; x++) {
      const isDark = matrix[y]![x];
      if (isDark) dark++;
      if (x === 0 || y === 0) continue;
      if (matrix[y - 1]![x] === isDark && matrix[y]![x - 1] === isDark && matrix[y - 1]![x - 1] === isDark) {
        points += 3;
      }
    }
  }
  return points + 10 * Math.floor(Math.abs((dark * 20) / size ** 2 - 10));
}
