import type { Clock } from '@/base';
import type { Preferences } from '@/platform';
import { hashPin, newSalt } from './minor/hashPin';

interface Parts {
  preferences: Preferences;
  clock: Clock;
  viewerUid: () => number;
}

/** Kept for as long as the minor mode of an account is on. */
interface Guard {
  salt: string;
  hash: string;
  /** Wrong PINs in a row. */
  misses: number;
  /** Epoch milliseconds. */
  lockedUntil: number;
}

const freeMisses = 3;
const firstWaitMs = 30_000;
const longestWaitMs = 3600_000;

/** The minor mode of each account on this device, which only the guardian's PIN ends. */
export class AccountSecurityStore {
  constructor(private readonly parts: Parts) {}

  async minorModeEnabled(): Promise<boolean> {
    await this.parts.preferences.load();
    return this.parts.preferences.getString(this.key) !== undefined;
  }

  /** True when the minor mode rules out what is asked for; `tell` gets the words for the user. */
  async blockIfMinorMode(tell: (message: string) => void): Promise<boolean> {
    const isBlocked = await this.minorModeEnabled();
    if (isBlocked) tell('未成年人模式下不可使用此功能');
    return isBlocked;
  }

  /** Turns the mode on, or gives it another PIN. */
  async guardWith(pin: string): Promise<void> {
    const { key } = this;
    const salt = newSalt();
    await this.write(key, { salt, hash: await hashPin(pin, salt), misses: 0, lockedUntil: 0 });
  }

  async turnOff(): Promise<void> {
    await this.parts.preferences.remove(this.key);
  }

  /** Why the PIN is not accepted; undefined when it is right. Wrong ones make the user wait, longer each time. */
  async refusalOf(pin: string): Promise<string | undefined> {
    const { key } = this;
    const { clock } = this.parts;
    const guard = this.read(key);
    if (!guard) return undefined;
    const waitMs = guard.lockedUntil - clock.now();
    if (waitMs > 0) return `错误次数过多，请 ${waitText(waitMs)}后再试`;
    const misses = guard.misses + 1;
    const nextWaitMs =
      misses < freeMisses ? 0 : Math.min(firstWaitMs * 2 ** (misses - freeMisses), longestWaitMs);
    // Counted before it is checked: leaving the app in between must not save anybody a miss.
    await this.write(key, { ...guard, misses, lockedUntil: clock.now() + nextWaitMs });
    if ((await hashPin(pin, guard.salt)) !== guard.hash) return '监护人密码错误';
    await this.write(key, { ...guard, misses: 0, lockedUntil: 0 });
    return undefined;
  }

  private get key(): string {
    return `im_minor_mode_${this.parts.viewerUid()}`;
  }

  private read(key: string): Guard | undefined {
    const stored = this.parts.preferences.getString(key);
    return stored === undefined ? undefined : (JSON.parse(stored) as Guard);
  }

  private write(key: string, guard: Guard): Promise<void> {
    return this.parts.preferences.set(key, JSON.stringify(guard));
  }
}

function waitText(ms: number): string {
  const seconds = Math.ceil(ms / 1000);
  return seconds < 60 ? `${seconds} 秒` : `${Math.ceil(seconds / 60)} 分钟`;
}
