import type { HostBridge } from './HostBridge';

/** What was copied last, where the device lets the app look without asking the user; else an empty text. */
export async function peekClipboard(host: HostBridge): Promise<string> {
  if (host.has('host/clipboard')) return host.invoke('host/clipboard', 'readText', undefined);
  const name = 'clipboard-read' as PermissionName;
  // Not every browser knows this permission.
  const permission = await navigator.permissions?.query({ name }).catch(() => undefined);
  return permission?.state === 'granted' ? navigator.clipboard.readText() : '';
}
