import { parseUrl, sleep, systemClock } from '@/base';
import { saveAddress, saveAsDownload } from './Gallery';
import type { HostBridge } from './HostBridge';
import { type LocalFile, localFile } from './LocalFile';

/** A larger file is left to the browser, which doesn't hold it in memory. */
const mostHeld = 50_000_000;
/** By then an app that was asked for covers the browser. */
const appStartMs = 1500;

export interface WebFile {
  url: string;
  name: string;
  /** In bytes, as far as it is known. */
  size: number;
}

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

  /** Hands a payment over. False when nothing opened, as far as one can tell. */
  async openPayment(url: string): Promise<boolean> {
    const protocol = parseUrl(url)?.protocol ?? '';
    if (!/^(https|alipays?):$/.test(protocol)) return false;
    if (this.host.has('host/apps')) {
      if (!(await this.host.invoke('host/apps', 'canOpen', { url }))) return false;
      await this.host.invoke('host/apps', 'open', { url });
      return true;
    }
    if (protocol !== 'https:') return openPhoneApp(url);
    if (navigator.userActivation?.isActive === false) return false;
    window.open(url, '_blank', 'noopener,noreferrer');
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

  /**
   * Saves a file of the web under its name, or hands it to another app of the device. Works inside a tap only. Fails when
   * nothing opened.
   */
  async openWebFile({ url, name, size }: WebFile): Promise<void> {
    const { origin, protocol } = new URL(url);
    if (this.host.has('host/apps') || !/^https?:$/.test(protocol)) return this.open(url);
    if (origin === location.origin) return saveAddress(url, name);
    const content = size <= mostHeld && (await contentOf(url).catch(() => undefined));
    if (!content) return this.open(url);
    saveAsDownload(localFile(content, name));
  }

  /** Opens a file as the browser does. False when it only saves files of the kind. Works inside a tap only. */
  openFile(file: LocalFile): boolean {
    const isShown = file.blob.type === 'application/pdf' && navigator.pdfViewerEnabled;
    if (isShown) {
      // The address holds for as long as the app is open: the other tab needs it to reload or to save the file.
      window.open(URL.createObjectURL(file.blob), '_blank', 'noopener');
    } else saveAsDownload(file);
    return isShown;
  }
}

async function contentOf(url: string): Promise<Blob> {
  const reply = await fetch(url, { referrerPolicy: 'no-referrer' });
  if (!reply.ok) throw new Error(`no file: ${reply.status}`);
  return reply.blob();
}

/**
 * Starts the app that an address of its own kind is for, soon after a tap. Browsers don't let frames do that. False when
 * no app has come to the front.
 */
async function openPhoneApp(url: string): Promise<boolean> {
  // Computers have no payment apps, and some of their browsers ask about one until the user answers.
  if (/iPhone|iPad/.test(navigator.userAgent)) {
    // The page stays there, even if the app is missing.
    location.assign(url);
    return isSoonHidden();
  }
  if (!/Android/.test(navigator.userAgent)) return false;
  // Here the page would give way to an error if the app is missing.
  const tab = window.open(url, '_blank');
  if (!tab) return false;
  tab.opener = null;
  // It is empty, or becomes that error. Either way the user needn't come back to it.
  const { document: empty } = tab;
  empty.addEventListener('visibilitychange', () => empty.hidden && tab.close());
  await sleep(systemClock, appStartMs);
  return tab.closed && document.hidden;
}

function isSoonHidden(): Promise<boolean> {
  return new Promise((resolve) => {
    const check = () => document.hidden && resolve(true);
    document.addEventListener('visibilitychange', check);
    setTimeout(() => {
      document.removeEventListener('visibilitychange', check);
      resolve(document.hidden);
    }, appStartMs);
  });
}
