import type { HostBridge } from '../HostBridge';

/** A sealed text as it stands in the store. */
type Sealed = { by: 'host'; text: string } | { by: 'key'; iv: Uint8Array; data: ArrayBuffer };

export function isSealed(value: unknown): value is Sealed {
  return typeof value === 'object' && value !== null && 'by' in value;
}

/** Seals texts with the host's keystore, or with a browser key that no script can read. */
export class Seal {
  private key: Promise<CryptoKey> | undefined;

  constructor(
    private readonly host: HostBridge,
    private readonly loadKey: () => Promise<CryptoKey>,
  ) {}

  /** Browsers offer no cryptography to pages from an insecure address. */
  get isAvailable(): boolean {
    return this.host.has('host/secrets') || globalThis.crypto?.subtle !== undefined;
  }

  async close(text: string): Promise<Sealed> {
    if (this.host.has('host/secrets')) {
      return { by: 'host', text: await this.host.invoke('host/secrets', 'seal', { text }) };
    }
    const iv = crypto.getRandomValues(new Uint8Array(12));
    const data = await crypto.subtle.encrypt(
      { name: 'AES-GCM', iv },
      await this.browserKey(),
      new TextEncoder().encode(text),
    );
    return { by: 'key', iv, data };
  }

  async open(sealed: Sealed): Promise<string> {
    if (sealed.by === 'host') return this.host.invoke('host/secrets', 'open', { sealed: sealed.text });
    const iv = new Uint8Array(sealed.iv);
    const data = await crypto.subtle.decrypt({ name: 'AES-GCM', iv }, await this.browserKey(), sealed.data);
    return new TextDecoder().decode(data);
  }

  private browserKey(): Promise<CryptoKey> {
    this.key ??= this.loadKey();
    return this.key;
  }
}
