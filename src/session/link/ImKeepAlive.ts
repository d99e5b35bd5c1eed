import { debugLog } from '@/base';
import type { HostBridge } from '@/platform';

const channel = 'brento/im';

/** Asks the shell to keep the app's connection alive in the background. A plain browser has no say in that. */
export class ImKeepAlive {
  constructor(private readonly host: HostBridge) {}

  start(): void {
    this.ask('startKeepAlive', 'keepAlive start:');
  }

  stop(): void {
    this.ask('stopKeepAlive', 'keepAlive stop:');
  }

  async isBatteryOptimized(): Promise<boolean> {
    if (!this.host.has(channel)) return false;
    return this.host.invoke(channel, 'isBatteryOptimized', undefined).then(
      (answer) => answer === true,
      () => false,
    );
  }

  requestBatteryUnrestricted(): void {
    this.ask('requestBatteryUnrestricted', 'battery unrestricted:');
  }

  private ask(
    method: 'startKeepAlive' | 'stopKeepAlive' | 'requestBatteryUnrestricted',
    failure: string,
  ): void {
    if (!this.host.has(channel)) return;
    this.host.invoke(channel, method, undefined).catch((error) => debugLog('[im]', failure, error));
  }
}
