import { isMap } from '@/base';
import type { Preferences } from '@/platform';
import { decodeStored } from '@/session';

interface RestoreRequest {
  host: string;
  url: string;
  /** ISO 8601, UTC. */
  time: string;
}

/** The blocked pages that the users of this device asked to have back, each page once. */
export class RestoreRequests {
  constructor(private readonly preferences: Preferences) {}

  /** Fails when the device can't keep it. */
  async add(uid: number, request: RestoreRequest): Promise<void> {
    await this.preferences.load();
    const key = `link_restore_requests_${uid}`;
    const stored = decodeStored(this.preferences.getString(key) ?? '[]');
    const others = (Array.isArray(stored) ? stored : []).filter(
      (other) => isMap(other) && other.url !== request.url,
    );
    await this.preferences.set(key, JSON.stringify([...others, request]));
  }
}
