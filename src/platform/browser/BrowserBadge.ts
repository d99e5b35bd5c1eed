/*
 * Shows a count through the host's badge service, or else through the browser's own badge where it
 * has one.
 */
import type { Badge } from '../Badge';
import type { HostBridge } from '../HostBridge';

export class BrowserBadge implements Badge {
  constructor(private readonly host: HostBridge) {}

  async show(count: number): Promise<void> {
    if (this.host.has('host/badge')) await this.host.invoke('host/badge', 'set', { count });
    else await navigator.setAppBadge?.(count);
  }
}
