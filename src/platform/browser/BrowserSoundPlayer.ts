import type { SoundOptions, SoundPlayer } from '../SoundPlayer';

export class BrowserSoundPlayer implements SoundPlayer {
  private context: AudioContext | undefined;
  private readonly sounds = new Map<string, Promise<AudioBuffer>>();

  unlockAtFirstTouch(): void {
    const events = ['pointerup', 'keydown'];
    const unlock = () => {
      for (const event of events) window.removeEventListener(event, unlock, true);
      this.running().catch(() => {});
    };
    for (const event of events) window.addEventListener(event, unlock, true);
  }

  async play(url: string, { volume = 1, isLooping = false }: SoundOptions = {}): Promise<() => void> {
    const context = await this.running();
    const source = new AudioBufferSourceNode(context, {
      buffer: await this.sound(url, context),
      loop: isLooping,
    });
    source.connect(new GainNode(context, { gain: volume })).connect(context.destination);
    source.start();
    return () => source.stop();
  }

  async beep(): Promise<void> {
    const context = await this.running();
    const tone = new OscillatorNode(context, { frequency: 880 });
    tone.connect(new GainNode(context, { gain: 0.2 })).connect(context.destination);
    tone.start();
    tone.stop(context.currentTime + 0.12);
  }

  /** Phones suspend the context while another app plays. */
  private async running(): Promise<AudioContext> {
    // A context that was made before the first touch stays silent for good on some phones.
    if (navigator.userActivation?.hasBeenActive === false) throw new Error('no sound before the first touch');
    this.context ??= new AudioContext({ latencyHint: 'interactive' });
    if (this.context.state !== 'running') await this.context.resume();
    return this.context;
  }

  private sound(url: string, context: AudioContext): Promise<AudioBuffer> {
    const known = this.sounds.get(url);
    if (known) return known;
    const loading = fetch(url)
      .then((reply) => reply.arrayBuffer())
      .then((bytes) => context.decodeAudioData(bytes));
    this.sounds.set(url, loading);
    // The next call tries again.
    loading.catch(() => this.sounds.delete(url));
    return loading;
  }
}
