import { debugLog, isMap, lineOf, Store } from '@/base';
import type { ApiClient } from '@/service';

const defaultDeviceName = 'Windows 电脑';

interface PcSessionState {
  online: boolean;
  deviceName: string;
}

/** Whether the user is also signed in on a desktop client. */
export class PcSessionStore extends Store<PcSessionState> {
  private refreshes = 0;

  constructor(private readonly api: Pick<ApiClient, 'get'>) {
    super({ online: false, deviceName: defaultDeviceName });
  }

  applyOnline(deviceName = ''): void {
    this.update({ online: true, deviceName: deviceName.trim() || this.state.deviceName });
  }

  applyOffline(): void {
    this.update({ online: false });
  }

  clear(): void {
    this.refreshes++;
    this.update({ online: false, deviceName: defaultDeviceName });
  }

  async refresh(): Promise<void> {
    const refresh = ++this.refreshes;
    try {
      const data = await this.api.get('/api/login/pcSession');
      if (refresh !== this.refreshes || !isMap(data)) return;
      const deviceName = lineOf(data.device_name).trim() || this.state.deviceName;
      this.update({ online: data.online === true, deviceName });
    } catch (error) {
      debugLog('[pc_session]', 'refresh failed:', error);
    }
  }
}
