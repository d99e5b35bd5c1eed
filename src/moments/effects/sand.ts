import { clamp } from '@/base';

/** A grain with the colour of the picture where it lay, in px of the element. */
export interface SandParticle {
  x: number;
  y: number;
  colour: string;
  alpha: number;
  size: number;
  /** How far it drifts, and turns, until it is gone. */
  vx: number;
  vy: number;
  spin: number;
}

interface Pixels {
  width: number;
  height: number;
  data: Uint8ClampedArray;
}

const looked = 4500;
const mostGrains = 1500;
const leastAlpha = 27;

/** Breaks a picture of an element, `size` large on the page, into grains. The same picture gives the same ones. */
export function sampleParticles(pixels: Pixels, size: { width: number; height: number }): SandParticle[] {
  const { width, height, data } = pixels;
  if (width < 1 || height < 1) return [];
  const step = Math.max(1, Math.floor(Math.sqrt((width * height) / looked)));
  const candidates: number[] = [];
  for (let y = 0; y < height; y += step) {
    for (let x = 0; x < width; x += step) {
      const pixel = y * width + x;
      if (data[pixel * 4 + 3]! > leastAlpha) candidates.push(pixel);
    }
  }
  const random = randomFrom(candidates.length ? candidates.length ^ width ^ height : 42);
  if (candidates.length === 0) return dust(pixels, size, random);

  const [sx, sy] = [size.width / width, size.height / height];
  const scale = clamp((sx + sy) / 2, 0.7, 1.4);
  return choose(candidates, random).map((pixel) => {
    const [colour, alpha] = colourAt(data, pixel);
    return {
      x: ((pixel % width) + 0.5) * sx,
      y: (Math.floor(pixel / width) + 0.5) * sy,
      colour,
      alpha,
      size: (1.1 + 1.8 * random()) * scale,
      vx: 32 + 100 * random(),
      vy: -(24 + 80 * random()),
      spin: (random() - 0.5) * 1.4,
    };
  });
}

/** Spread over the whole picture, with some left to chance so that no pattern shows. */
function choose(candidates: readonly number[], random: () => number): readonly number[] {
  const last = candidates.length - 1;
  if (last < mostGrains) return candidates;
  return Array.from({ length: mostGrains }, (_, at) => {
    const even = Math.round((at / mostGrains) * last);
    return candidates[random() < 0.35 ? Math.floor(random() * candidates.length) : even]!;
  });
}

/** For a picture with nothing to see in it. */
function dust(
  { width, height, data }: Pixels,
  size: { width: number; height: number },
  random: () => number,
) {
  const [colour] = colourAt(data, Math.floor(height / 2) * width + Math.floor(width / 2));
  return Array.from({ length: 400 }, () => ({
    x: random() * size.width,
    y: random() * size.height,
    colour,
    alpha: 1,
    size: 1.2 + 1.6 * random(),
    vx: 36 + 90 * random(),
    vy: -(28 + 72 * random()),
    spin: (random() - 0.5) * 1.2,
  }));
}

function colourAt(data: Uint8ClampedArray, pixel: number): [colour: string, alpha: number] {
  const [red, green, blue, alpha] = data.subarray(pixel * 4, pixel * 4 + 4);
  return [`rgb(${red} ${green} ${blue})`, alpha! / 255];
}

function randomFrom(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}
