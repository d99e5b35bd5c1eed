import { saveAsDownload } from './Gallery';
import type { HostBridge } from './HostBridge';
import type { LocalFile } from './LocalFile';

/** Hands web addresses to the device's browser, or to whatever app opens them. */
export class OtherApps {
  constructor(private readonly host: HostBridge) {}

  /** Shows a place in a maps app, when the device has the one that the address is for. */
  async openMaps(url: string): Promise<boolean> {
    if (!/^(androidamap|iosamap|geo):$/.test(new URL(url).protocol))
      throw new Error('no address of a maps app');
    // A browser can't tell whether an app is there, and shows an error when it isn't.
    if (!this.host.has('host/apps') || !(await this.host.invoke('host/apps', 'canOpen', { url })))
      return false;
    await this.host.invoke('host/apps', 'open', { url });
    return true;
  }

  /** Works inside a tap only. Fails when nothing opened. */
  async open(url: string): Promise<void> {
    if (!/^https?:$/.test(new URL(url).protocol)) throw new Error('only web addresses open in other apps');
    if (this.host.has('host/apps')) return this.host.invoke('host/apps', 'open', { url });
    // A window that knows nothing of ours doesn't tell either whether it was let through.
    if (navigator.userActivation?.isActive === false) throw new Error('no window without a tap');
    window.open(url, '_blank', 'noopener,noreferrer');
  }

  /** Opens a file as the browser does. False when it only saves files of the kind. Works inside a tap only. */
  openFile(file: LocalFile): boolean {
    const isShown = file.blob.type === 'application/pdf' && navigator.pdfViewerEnabled;
    if (isShown) {
      const address = URL.createObjectURL(file.blob);
      window.open(address, '_blank', 'noopener');
      setTimeout(() => URL.revokeObjectURL(address), 60_000);
    } else saveAsDownload(file);
    return isShown;
  }
}
