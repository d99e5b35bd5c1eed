// Writes the two tones of calls, which are played in a loop.
import { bells, writeSound } from './bells.mjs';

// Somebody calls: a figure of bells that rises and falls, and a rest in which the last notes fade.
const [d5, a5, b5, d6, fSharp6] = [587.33, 880, 987.77, 1174.66, 1479.98];
const beat = 0.16;
const figure = [d5, a5, d6, fSharp6, d6, b5, a5, d6];
const melody = figure.map((frequency, index) => ({ at: index * beat, frequency }));
const ringSeconds = 2.8;
writeSound('call_ringtone.wav', { rate: 16000, seconds: ringSeconds }, (time) => {
  const fadeOut = Math.min(1, (ringSeconds - time) / 0.1);
  return bells(melody, time, 2.2) * fadeOut;
});

// The other side's phone rings: the tone that callers in China know, one second in five.
writeSound('call_ringback.wav', { rate: 8000, seconds: 5 }, (time) => {
  const swell = Math.max(0, Math.min(1, time / 0.02, (1 - time) / 0.02));
  return swell * Math.sin(2 * Math.PI * 450 * time);
});
