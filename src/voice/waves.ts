import { clamp } from '@/base';

/** Upright lines side by side, centred in a picture of that size. */
export function upright(lengths: readonly number[], width: number, height: number): string {
  return lengths
    .map((length, i) => {
      const x = ((i + 0.5) / lengths.length) * width;
      return `M${x.toFixed(2)} ${((height - length) / 2).toFixed(2)}v${length.toFixed(2)}`;
    })
    .join('');
}

export function glowWave(level: number, tickMs: number, height: number): number[] {
  return Array.from({ length: 22 }, (_, i) => {
    const swing = Math.sin(tickMs / 180 + i * 0.55) * 0.45 + 0.55;
    return clamp(Math.abs(((i % 5) * 2.2 + 8) * (level * 0.85 + 0.25) * swing + 3), 3, height);
  });
}

export function miniWave(level: number, height: number): number[] {
  return Array.from({ length: 5 }, (_, i) =>
    clamp(((i % 3) + 1) * 3.5 * (level * 0.9 + 0.35) + 4, 4, height),
  );
}

const barHeights = [8, 14, 22, 16, 26, 12, 20, 10];

export function waveBars(level: number, tickMs: number, isMirrored: boolean): number[] {
  const loudness = clamp(level, 0.08, 1) * 0.55 + 0.45;
  return (isMirrored ? barHeights.toReversed() : barHeights).map((height, i) => {
    const swing = (Math.sin(tickMs / 180 + i * 0.7) * 0.5 + 0.5) * 0.65 + 0.35;
    return clamp(height * loudness * swing, 5, 28);
  });
}
