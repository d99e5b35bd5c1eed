import type { HostBridge, HostEvents, HostMethods } from '../HostBridge';

/**
 * What a native shell puts at `window.vemoHost` before the page's scripts run. Arguments, results and events are
 * plain JSON values.
 */
interface HostShell {
  /** The channels of `HostMethods` and `HostEvents` that the shell serves. */
  readonly channels: readonly string[];
  invoke(channel: string, method: string, argument: unknown): Promise<unknown>;
  listen(channel: string, listener: (event: unknown) => void): () => void;
}

declare global {
  var vemoHost: HostShell | undefined;
}

export class BrowserHostBridge implements HostBridge {
  has(channel: keyof HostMethods | keyof HostEvents): boolean {
    return globalThis.vemoHost?.channels.includes(channel) ?? false;
  }

  async invoke(channel: keyof HostMethods, method: string, argument: unknown): Promise<never> {
    if (!globalThis.vemoHost || !this.has(channel)) throw new Error(`the host has no channel ${channel}`);
    return (await globalThis.vemoHost.invoke(channel, method, argument)) as never;
  }

  listen<C extends keyof HostEvents>(channel: C, listener: (event: HostEvents[C]) => void): () => void {
    if (!globalThis.vemoHost || !this.has(channel)) return () => {};
    return globalThis.vemoHost.listen(channel, listener as (event: unknown) => void);
  }
}
