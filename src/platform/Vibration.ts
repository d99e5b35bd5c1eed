export interface Vibration {
  /** Milliseconds on, off, on, …; 0 stops. Devices that can't vibrate ignore it. */
  vibrate(pattern: number | number[]): void;
}
