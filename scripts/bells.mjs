import { mkdirSync, writeFileSync } from 'node:fs';

/** Overtones of a bar that is struck: how high, how loud, how soon gone. */
const partials = [
  { ratio: 1, level: 1, decay: 9 },
  { ratio: 2, level: 0.25, decay: 14 },
  { ratio: 3.93, level: 0.12, decay: 30 },
];

/** The sound of notes struck on a soft bell, at a moment of its time. `ring` is how much longer than 1 they last. */
export function bells(notes, time, ring = 1) {
  let sum = 0;
  for (const { at, frequency } of notes) {
    const age = time - at;
    if (age < 0) continue;
    const attack = Math.min(1, age / 0.004);
    for (const { ratio, level, decay } of partials)
      sum +=
        attack * level * Math.exp((-decay * age) / ring) * Math.sin(2 * Math.PI * frequency * ratio * age);
  }
  return sum;
}

/** Writes a sound of the app. `wave` gives the sound at a moment; its loudest one is brought to the same level. */
export function writeSound(name, { rate, seconds }, wave) {
  const samples = Float64Array.from({ length: rate * seconds }, (_, index) => wave(index / rate));
  const peak = samples.reduce((highest, sample) => Math.max(highest, Math.abs(sample)), 0);

  const file = Buffer.alloc(44 + samples.length * 2);
  file.write('RIFF', 0);
  file.writeUInt32LE(file.length - 8, 4);
  file.write('WAVEfmt ', 8);
  file.writeUInt32LE(16, 16);
  file.writeUInt16LE(1, 20);
  file.writeUInt16LE(1, 22);
  file.writeUInt32LE(rate, 24);
  file.writeUInt32LE(rate * 2, 28);
  file.writeUInt16LE(2, 32);
  file.writeUInt16LE(16, 34);
  file.write('data', 36);
  file.writeUInt32LE(samples.length * 2, 40);
  for (const [index, sample] of samples.entries())
    file.writeInt16LE(Math.round((sample / peak) * 0.7 * 32767), 44 + index * 2);

  const folder = new URL('../public/sounds/', import.meta.url);
  mkdirSync(folder, { recursive: true });
  writeFileSync(new URL(name, folder), file);
}
