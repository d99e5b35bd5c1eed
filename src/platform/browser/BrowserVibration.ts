import type { Vibration } from '../Vibration';

export class BrowserVibration implements Vibration {
  vibrate(pattern: number | number[]): void {
    // Before the first touch the browser refuses, and says so on the console.
    if (navigator.userActivation?.hasBeenActive !== false) navigator.vibrate?.(pattern);
  }
}
