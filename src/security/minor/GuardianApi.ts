import { type JsonMap, textOf } from '@/base';
import type { ApiClient } from '@/service';

export interface MinorModeState {
  isOn: boolean;
  /** What the guardian's PIN is hashed with. */
  salt: string;
}

const readState = (answer: unknown): MinorModeState => {
  const { is_on, salt } = answer as JsonMap;
  return { isOn: is_on === true, salt: textOf(salt) };
};

/** The minor mode as the service keeps it. The PIN itself stays on the device; the service gets its hash. */
export class GuardianApi {
  constructor(private readonly api: Pick<ApiClient, 'get' | 'post'>) {}

  state(): Promise<MinorModeState> {
    return this.api.get('/api/im/minor_mode', {}, readState);
  }

  check(secret: string): Promise<unknown> {
    return this.api.post('/api/im/minor_mode/check', { secret });
  }

  /** `current` is the hash of the PIN that the new one replaces, if any. */
  turnOn(salt: string, secret: string, current?: string): Promise<MinorModeState> {
    return this.api.post('/api/im/minor_mode/on', { salt, secret, current_secret: current }, readState);
  }

  turnOff(secret: string): Promise<MinorModeState> {
    return this.api.post('/api/im/minor_mode/off', { secret }, readState);
  }
}
