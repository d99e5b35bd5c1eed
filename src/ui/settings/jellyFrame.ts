import { clamp } from '@/base';
export const switchWidth = 52;
export const switchHeight = 32;

const margin = 2.5;
const overshoot = 1.70158;

interface JellyFrame {
  /** How green the track is, 0 to 1. */
  on: number;
  knobLeft: number;
  knobWidth: number;
}

/** The switch at a progress between 0 (off) and 1 (on): the knob swings past its end and is widest half-way. */
export function jellyFrame(progress: number): JellyFrame {
  const u = progress - 1;
  const spring = 1 + (overshoot + 1) * u ** 3 + overshoot * u ** 2;
  const side = switchHeight - 2 * margin;
  const knobWidth = side * (1 + 0.62 * Math.sin(Math.PI * progress));
  const left = (switchWidth - 2 * margin - knobWidth) * spring + margin;
  return {
    on: clamp(spring, 0, 1),
    knobLeft: clamp(left, 1, switchWidth - knobWidth - 1),
    knobWidth,
  };
}
