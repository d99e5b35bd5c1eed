import { registerAacEncoder } from '@mediabunny/aac-encoder';
import {
  AudioSample,
  AudioSampleSource,
  BufferTarget,
  canEncodeAudio,
  Mp4OutputFormat,
  Output,
} from 'mediabunny';

const numberOfChannels = 2;
const bitrate = 128_000;

/** A sound file that grows while it is being recorded. */
export class M4aFile {
  private readonly target = new BufferTarget();
  private readonly output = new Output({ format: new Mp4OutputFormat(), target: this.target });
  private readonly source = new AudioSampleSource({ codec: 'aac', bitrate });
  private frames = 0;

  private constructor(private readonly sampleRate: number) {
    this.output.addAudioTrack(this.source);
  }

  static async create(sampleRate: number): Promise<M4aFile> {
    // Most browsers on computers and some on phones have no encoder of their own for it.
    if (!(await canEncodeAudio('aac', { numberOfChannels, sampleRate, bitrate }))) registerAacEncoder();
    const file = new M4aFile(sampleRate);
    await file.output.start();
    return file;
  }

  /** Both channels, sample by sample in turns. To be called again only when the last call is done. */
  async add(data: Float32Array<ArrayBuffer>): Promise<void> {
    const { sampleRate } = this;
    const timestamp = this.frames / sampleRate;
    this.frames += data.length / numberOfChannels;
    const sample = new AudioSample({ data, format: 'f32', numberOfChannels, sampleRate, timestamp });
    await this.source.add(sample);
    sample.close();
  }

  async finish(): Promise<Blob> {
    if (this.frames === 0) throw new Error('没有录到声音，请重试');
    await this.output.finalize();
    return new Blob([this.target.buffer!], { type: 'audio/mp4' });
  }

  async discard(): Promise<void> {
    await this.output.cancel();
  }
}
