import { debugLog } from '@/base';
import type { Preferences } from '@/platform';
import type { ImApiService } from '@/service';

const key = 'push_registration_id';

/** Tells the service where to push. The id comes from a push provider, which stores it before `init`. */
export class PushClient {
  private isReady = false;
  private registrationId = '';

  constructor(
    private readonly preferences: Preferences,
    private readonly api: Pick<ImApiService, 'registerPush' | 'unregisterPush'>,
  ) {}

  async init(): Promise<void> {
    if (this.isReady) return;
    await this.preferences.load();
    this.isReady = true;
    this.registrationId = (this.preferences.getString(key) ?? '').trim();
    debugLog('[push]', 'the push provider has no key configured');
  }

  async syncToServer(): Promise<void> {
    if (this.registrationId.length <= 7) return;
    try {
      await this.api.registerPush(this.registrationId, 'android');
      debugLog('[push]', 'registered on server');
    } catch (error) {
      debugLog('[push]', 'register failed:', error);
    }
  }

  async unregisterFromServer(): Promise<void> {
    const id = this.registrationId;
    if (!id) return;
    // Forgotten before the service answers: a late answer must not touch what the next session registered.
    this.registrationId = '';
    const withdrawal = this.api.unregisterPush(id).catch(() => {});
    await this.preferences.remove(key);
    await withdrawal;
  }
}
