/** A voice without words: syllables of a falling and rising tone, as a WAV file with 8 bits at 8 kHz. */
export function murmur(seconds: number): Buffer {
  const rate = 8000;
  const samples = Buffer.alloc(rate * seconds);
  let phase = 0;
  for (let at = 0; at < samples.length; at++) {
    const time = at / rate;
    // 4.2 syllables a second, of which every seventh is silent.
    const syllable = (time * 4.2) % 1;
    const isPause = Math.floor(time * 4.2) % 7 === 6;
    const pitch =
      150 + 34 * Math.sin(time * 2.1) + 22 * Math.sin(syllable * Math.PI * (Math.floor(time * 4.2) % 3));
    // Adding up the phase keeps the wave unbroken while the pitch changes; computing it from
    // `time` alone would make jumps that click.
    phase += (2 * Math.PI * pitch) / rate;
    const open = 0.5 + 0.5 * Math.sin(time * 9);
    const tone = Math.sin(phase) + 0.6 * open * Math.sin(3 * phase) + 0.4 * (1 - open) * Math.sin(7 * phase);
    const loudness = isPause ? 0 : Math.sin(syllable * Math.PI) ** 0.6;
    // 128 is silence in unsigned 8-bit sound. The tone stays within ±1.6, so samples lie between
    // 56 and 200 and cannot overflow.
    samples[at] = 128 + Math.round(tone * loudness * 45);
  }
  const header = Buffer.alloc(44);
  header.write('RIFF');
  // This size leaves out the first 8 bytes of the file: 44 - 8 = 36, so 3 seconds give 24036.
  header.writeUInt32LE(36 + samples.length, 4);
  header.write('WAVEfmt ', 8);
  header.writeUInt32LE(16, 16);
  header.writeUInt16LE(1, 20);
  header.writeUInt16LE(1, 22);
  header.writeUInt32LE(rate, 24);
  header.writeUInt32LE(rate, 28);
  header.writeUInt16LE(1, 32);
  header.writeUInt16LE(8, 34);
  header.write('data', 36);
  header.writeUInt32LE(samples.length, 40);
  return Buffer.concat([header, samples]);
}
