import { type Clock, debugLog, errorText, isMap, textOf, withTimeLimit } from '@/base';
import type { Preferences } from '@/platform';
import { decodeStored } from '@/session';
import type { GuardianApi, MinorModeState } from './minor/GuardianApi';
import { hashPin, newSalt } from './minor/hashPin';

interface Parts {
  preferences: Preferences;
  clock: Clock;
  api: Pick<GuardianApi, 'state' | 'check' | 'turnOn' | 'turnOff'>;
  viewerUid: () => number;
}

/** What the device keeps while the mode is on. */
interface Guard {
  salt: string;
  /** Only where the mode was turned on before the service knew of it. */
  hash?: string;
}

const longestWaitMs = 300;

/**
 * The minor mode of the account, which only the guardian's PIN ends. The service keeps it, and refuses what it rules
 * out; the device remembers it, so that the user hears of it at once and without a network.
 */
export class AccountSecurityStore {
  private changes = 0;

  constructor(private readonly parts: Parts) {}

  async minorModeEnabled(): Promise<boolean> {
    const { preferences, clock } = this.parts;
    const { key } = this;
    await preferences.load();
    const asked = this.refresh();
    // Only a device that has never heard of it has to wait.
    if (preferences.getString(key) === undefined) await withTimeLimit(clock, longestWaitMs, asked, false);
    return this.read(key) !== undefined;
  }

  /** Asks the service. Never fails: without an answer everything stays as it was. */
  async refresh(): Promise<boolean> {
    const { api, preferences, viewerUid } = this.parts;
    const { key, changes } = this;
    if (viewerUid() < 1) return false;
    try {
      await preferences.load();
      const { salt, hash } = this.read(key) ?? {};
      let state = await api.state();
      if (!state.isOn && salt && hash) state = await api.turnOn(salt, hash);
      if (changes === this.changes) await this.keep(key, state);
    } catch (error) {
      debugLog('[security]', 'the minor mode was not refreshed:', error);
    }
    return this.read(key) !== undefined;
  }

  /** True when the minor mode rules out what is asked for; `tell` gets the words for the user. */
  async blockIfMinorMode(tell: (message: string) => void): Promise<boolean> {
    const isBlocked = await this.minorModeEnabled();
    if (isBlocked) tell('未成年人模式下不可使用此功能');
    return isBlocked;
  }

  /** Turns the mode on, or gives it another PIN in place of `current`. */
  async guardWith(pin: string, current?: string): Promise<void> {
    const { key } = this;
    const salt = newSalt();
    const earlier = current && (await this.hash(current));
    await this.keep(key, await this.parts.api.turnOn(salt, await hashPin(pin, salt), earlier));
  }

  async turnOff(pin: string): Promise<void> {
    const { key } = this;
    await this.keep(key, await this.parts.api.turnOff(await this.hash(pin)));
  }

  /** Why the PIN is not accepted; undefined when it is right. */
  async refusalOf(pin: string): Promise<string | undefined> {
    const secret = await this.hash(pin);
    return this.parts.api.check(secret).then(() => undefined, errorText);
  }

  private get key(): string {
    return `im_minor_mode_${this.parts.viewerUid()}`;
  }

  private hash(pin: string): Promise<string> {
    return hashPin(pin, this.read(this.key)?.salt ?? '');
  }

  private read(key: string): Guard | undefined {
    const text = this.parts.preferences.getString(key);
    if (!text) return undefined;
    // A damaged text still says that the mode is on; the service has the salt.
    const stored = decodeStored(text);
    return isMap(stored) ? { salt: textOf(stored.salt), hash: textOf(stored.hash) } : { salt: '' };
  }

  /** An empty text says that the mode is known to be off. */
  private keep(key: string, { isOn, salt }: MinorModeState): Promise<void> {
    this.changes++;
    return this.parts.preferences.set(key, isOn ? JSON.stringify({ salt }) : '');
  }
}
