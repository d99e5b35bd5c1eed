/** Hands the device's capabilities to platform.spec.ts, which tries them in a real browser. */
import * as room from '@/platform';

declare global {
  var platform: typeof room;
}

globalThis.platform = room;
