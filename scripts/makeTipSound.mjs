// Writes the tone that tells of a new message: two soft bell notes, a fourth apart.
import { bells, writeSound } from './bells.mjs';

const seconds = 0.5;
const notes = [
  { at: 0, frequency: 880 },
  { at: 0.09, frequency: 1174.66 },
];

writeSound('message_tip.wav', { rate: 22050, seconds }, (time) => {
  const fadeOut = Math.min(1, (seconds - time) / 0.05);
  return bells(notes, time) * fadeOut;
});
