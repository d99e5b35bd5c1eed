import { debugLog, isMap, LatestAnswer, lineOf, Store } from '@/base';
import type { ApiClient } from '@/service';

const defaultDeviceName = 'Windows 电脑';

interface PcSessionState {
  /** Undefined until the service has said. */
  online: boolean | undefined;
  deviceName: string;
}

/** Whether the user is also signed in on a desktop client. */
export class PcSessionStore extends Store<PcSessionState> {
  private readonly answers = new LatestAnswer();

  constructor(private readonly api: Pick<ApiClient, 'get'>) {
    super({ online: undefined, deviceName: defaultDeviceName });
  }

  applyOnline(deviceName = ''): void {
    this.answers.overtake();
    this.update({ online: true, deviceName: deviceName.trim() || this.state.deviceName });
  }

  applyOffline(): void {
    this.answers.overtake();
    this.update({ online: false });
  }

  clear(): void {
    this.answers.overtake();
    this.update({ online: undefined, deviceName: defaultDeviceName });
  }

  /** Never fails. Of two questions at once, one that fails leaves the other's answer. */
  async refresh(): Promise<void> {
    const question = this.answers.ask();
    try {
      const data = await this.api.get('/api/login/pcSession');
      if (!isMap(data) || !this.answers.take(question)) return;
      const deviceName = lineOf(data.device_name).trim() || this.state.deviceName;
      this.update({ online: data.online === true, deviceName });
    } catch (error) {
      debugLog('[pc_session]', 'refresh failed:', error);
    }
  }
}
