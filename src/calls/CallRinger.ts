import { type Clock, debugLog, Timer } from '@/base';
import type { HostBridge, HostMethods, SoundPlayer, Vibration } from '@/platform';

const tones = {
  ringtone: { url: '/sounds/call_ringtone.wav', volume: 1 },
  ringback: { url: '/sounds/call_ringback.wav', volume: 0.55 },
};
const heavyTapMs = 60;
const tapEveryMs = 1400;

type RingerParts = {
  clock: Clock;
  host: HostBridge;
  sounds: SoundPlayer;
  vibration: Vibration;
  isInBackground: () => boolean;
};

/** What is heard and felt of a call before it connects, and which way its sound takes. */
export class CallRinger {
  /** Rises whenever ringing starts or stops: what was begun before must not ring any more. */
  private round = 0;
  private stopTone = () => {};
  private readonly tapping: Timer;

  constructor(private readonly parts: RingerParts) {
    this.tapping = new Timer(parts.clock);
  }

  async ringIncoming(): Promise<void> {
    this.stop();
    const { round } = this;
    // In the background the notice rings.
    if (!this.parts.isInBackground()) {
      try {
        await this.parts.host.invoke('brento/call', 'playIncomingRing', undefined);
      } catch (error) {
        debugLog('[call]', 'native incoming ring failed:', error);
        if (round === this.round) await this.play('ringtone');
        return;
      }
      if (round !== this.round) {
        // The host may have begun after it was told to stop.
        this.tell('stopIncomingRing');
        return;
      }
    }
    this.startVibration();
  }

  async ringBack(): Promise<void> {
    this.stop();
    await this.play('ringback');
  }

  stop(): void {
    this.round++;
    this.tapping.cancel();
    this.tell('vibrateStop');
    this.tell('stopIncomingRing');
    this.stopTone();
    this.stopTone = () => {};
  }

  /** Makes the device's sound that of a call, in the loudspeaker or at the ear. */
  async routeAudio(speaker: boolean): Promise<void> {
    await this.parts.host.invoke('brento/call', 'prepareCommunicationAudio', { speaker }).catch(() => {});
  }

  private async play(tone: keyof typeof tones): Promise<void> {
    const { round } = this;
    const { url, volume } = tones[tone];
    try {
      const stop = await this.parts.sounds.play(url, { volume, isLooping: true });
      if (round === this.round) this.stopTone = stop;
      else stop();
    } catch (error) {
      debugLog('[call]', `${tone}:`, error);
    }
  }

  private startVibration(): void {
    this.tell('vibrateIncoming');
    const tap = () => this.parts.vibration.vibrate(heavyTapMs);
    tap();
    this.tapping.repeat(tapEveryMs, tap);
  }

  private tell(method: Exclude<keyof HostMethods['brento/call'], 'prepareCommunicationAudio'>): void {
    this.parts.host.invoke('brento/call', method, undefined).catch(() => {});
  }
}
