export interface SoundOptions {
  /** 0 to 1. */
  volume?: number;
  isLooping?: boolean;
}

/** Short sounds such as tones and rings. */
export interface SoundPlayer {
  /** Call once at start: browsers let sound out only after the user has touched the page. */
  unlockAtFirstTouch(): void;
  /** Starts the sound at once and gives the function that stops it. Fails when it can't be heard. */
  play(url: string, options?: SoundOptions): Promise<() => void>;
  /** A plain tone that needs no file. */
  beep(): Promise<void>;
}
