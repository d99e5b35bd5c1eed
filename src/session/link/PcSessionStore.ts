import { debugLog, isMap, lineOf, Store } from '@/base';
import type { ApiClient } from '@/service';

const defaultDeviceName = 'Windows 电脑';

interface PcSessionState {
  /** Undefined until the service has said. */
  online: boolean | undefined;
  deviceName: string;
}

/** Whether the user is also signed in on a desktop client. */
export class PcSessionStore extends Store<PcSessionState> {
  private lastAsked = 0;
  /** The newest question that has been answered, or overtaken by what the service told by itself. */
  private lastAnswered = 0;

  constructor(private readonly api: Pick<ApiClient, 'get'>) {
    super({ online: undefined, deviceName: defaultDeviceName });
  }

  applyOnline(deviceName = ''): void {
    this.lastAnswered = this.lastAsked;
    this.update({ online: true, deviceName: deviceName.trim() || this.state.deviceName });
  }

  applyOffline(): void {
    this.lastAnswered = this.lastAsked;
    this.update({ online: false });
  }

  clear(): void {
    this.lastAnswered = this.lastAsked;
    this.update({ online: undefined, deviceName: defaultDeviceName });
  }

  /** Never fails. Of two questions at once, one that fails leaves the other's answer. */
  async refresh(): Promise<void> {
    const asked = ++this.lastAsked;
    try {
      const data = await this.api.get('/api/login/pcSession');
      if (asked <= this.lastAnswered || !isMap(data)) return;
      this.lastAnswered = asked;
      const deviceName = lineOf(data.device_name).trim() || this.state.deviceName;
      this.update({ online: data.online === true, deviceName });
    } catch (error) {
      debugLog('[pc_session]', 'refresh failed:', error);
    }
  }
}
