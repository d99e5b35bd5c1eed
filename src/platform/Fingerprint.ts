import type { HostBridge } from './HostBridge';

/** Whether the device's owner is there. Without a native shell nobody can tell. */
export class Fingerprint {
  constructor(private readonly host: HostBridge) {}

  /** False also when the check was left, or isn't there. `fallback` names the other way on the prompt. */
  async check(title: string, text: string, fallback: string): Promise<boolean> {
    if (!this.host.has('host/fingerprint')) return false;
    return this.host.invoke('host/fingerprint', 'check', { title, text, fallback }).catch(() => false);
  }
}
