export interface Bubble {
  /** Of the centre, as a part of the width. */
  x: number;
  /** Where in its rise and sway it starts, 0 to 1. */
  phase: number;
  /** Rise in one loop, as a part of its way. */
  speed: number;
  radius: number;
  /** As a part of the width. */
  sway: number;
  opacity: number;
}

export const loopMs = 18_000;

/** [least radius, radius range, least opacity, opacity range] of the large, medium and small ones. */
const tiers = [
  [28, 36, 0.22, 0.12],
  [16, 22, 0.16, 0.1],
  [8, 14, 0.1, 0.08],
] as const;

/** The same eighteen at every start. */
export function makeBubbles(): Bubble[] {
  let seed = 7;
  const random = () => {
    seed = (seed * 48271) % 2147483647;
    return seed / 2147483647;
  };
  for (let warmUp = 0; warmUp < 5; warmUp++) random();
  return Array.from({ length: 18 }, (_, index) => {
    const [radius, radiusRange, opacity, opacityRange] = tiers[Math.floor(index / 6)]!;
    return {
      x: random(),
      phase: random(),
      speed: 0.12 + 0.22 * random(),
      radius: radius + radiusRange * random(),
      sway: 0.012 + 0.028 * random(),
      opacity: opacity + opacityRange * random(),
    };
  });
}

/** Where a bubble is after so many loops, and how opaque. The loops count on: starting over would make it jump. */
export function bubbleAt(bubble: Bubble, loops: number, width: number, height: number) {
  const rise = (loops * bubble.speed + bubble.phase) % 1;
  const fade = rise > 0.85 ? 1 - (rise - 0.85) / 0.15 : Math.min(1, rise / 0.08);
  return {
    x: (bubble.x + Math.sin(2 * Math.PI * (loops + bubble.phase)) * bubble.sway) * width,
    y: height * (1.15 - 1.35 * rise),
    opacity: bubble.opacity * fade,
  };
}
