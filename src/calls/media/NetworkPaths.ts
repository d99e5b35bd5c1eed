import type { HostBridge } from '@/platform';

/** What phones' browsers add to the connection that all of them know. */
type Connection = EventTarget & { type?: string };

/** Tells when the device goes over to another kind of network, such as from Wi-Fi to the mobile one. */
export class NetworkPaths {
  constructor(private readonly host: HostBridge) {}

  watch(onSwitch: () => void): () => void {
    const connection = (navigator as { connection?: Connection }).connection;
    let last = this.host.has('host/networks') ? undefined : pathOf([connection?.type]);
    const hear = (networks: readonly (string | undefined)[]) => {
      const path = pathOf(networks);
      const isSwitch = last !== undefined && path !== last;
      last = path;
      if (isSwitch) onSwitch();
    };
    if (this.host.has('host/networks')) return this.host.listen('host/networks', hear);
    const onChange = () => hear([connection?.type]);
    connection?.addEventListener('change', onChange);
    return () => connection?.removeEventListener('change', onChange);
  }
}

function pathOf(networks: readonly (string | undefined)[]): string {
  return ['wifi', 'cellular'].filter((kind) => networks.includes(kind)).join('+');
}
