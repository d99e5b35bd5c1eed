import { dataAddress } from './dataAddress';
import type { HostBridge } from './HostBridge';
import type { LocalFile } from './LocalFile';

/** The device's pictures and videos. */
export interface Gallery {
  /** Asks the user when need be. */
  requestAccess(): Promise<boolean>;
  save(file: LocalFile, album: string): Promise<void>;
}

/** A multiple of three, so that each piece ends with whole bytes. */
const pieceBytes = 3 * 256 * 1024;

/** A page alone reaches no albums; what it saves goes to the downloads, without asking. */
export class DeviceGallery implements Gallery {
  private lastFile = 0;

  constructor(private readonly host: HostBridge) {}

  async requestAccess(): Promise<boolean> {
    return !this.host.has('host/album') || this.host.invoke('host/album', 'requestAccess', undefined);
  }

  async save(localFile: LocalFile, album: string): Promise<void> {
    const { host } = this;
    if (!host.has('host/album')) return saveAsDownload(localFile);
    const { blob, name } = localFile;
    const file = ++this.lastFile;
    try {
      // A video may be too large for one message.
      for (let start = 0; start < blob.size; start += pieceBytes) {
        const address = await dataAddress(blob.slice(start, start + pieceBytes));
        const data = address.slice(address.indexOf(',') + 1);
        await host.invoke('host/album', 'append', { file, data });
      }
      await host.invoke('host/album', 'save', { file, name, type: blob.type, album });
    } catch (error) {
      await host.invoke('host/album', 'drop', { file }).catch(() => {});
      throw error;
    }
  }
}

export function saveAsDownload(file: LocalFile): void {
  const address = URL.createObjectURL(file.blob);
  saveAddress(address, file.name);
  setTimeout(() => URL.revokeObjectURL(address), 60_000);
}

/** Saves what lies at an address of the page's own origin. Browsers ignore the name for any other. */
export function saveAddress(address: string, name: string): void {
  const link = document.createElement('a');
  link.href = address;
  link.download = name || 'file';
  link.click();
}
