import { debugLog } from '@/base';
import type { HostBridge } from '../HostBridge';
import { MemoryPreferences } from '../MemoryPreferences';
import type { PreferenceValue } from '../Preferences';
import { PreferenceFile } from './PreferenceFile';
import { pageEnd } from './pageEnd';
import { isSealed, Seal } from './Seal';

type Changes = Readonly<Record<string, PreferenceValue | null>>;

/**
 * Preferences in IndexedDB. The texts of `secretKeys` are sealed there and clear only in memory; where the browser
 * can't seal, they are not stored at all and end with the page. Each tab goes on with what it loaded: of two tabs
 * that change the same key, the later one's value stays for the next start.
 */
export class BrowserPreferences extends MemoryPreferences {
  private loading: Promise<void> | undefined;
  private isLoaded = false;
  private file: PreferenceFile | undefined;
  private readonly seal: Seal;
  private lastWrite: Promise<void> = Promise.resolve();
  private watched: { key: string; tabs: BroadcastChannel } | undefined;

  constructor(
    private readonly secretKeys: readonly string[],
    host: HostBridge,
  ) {
    super();
    this.seal = new Seal(host, () => this.file!.sealingKey());
  }

  /** False where secrets end with the page. */
  get keepsSecrets(): boolean {
    return this.seal.isAvailable;
  }

  override load(): Promise<void> {
    this.loading ??= this.readFile()
      .catch((error) => debugLog('[preferences]', 'working from memory:', error))
      .then(() => {
        this.isLoaded = true;
      });
    return this.loading;
  }

  /**
   * Runs `overtaken` when another tab has given the key another value. What this tab knows is out of date then, so
   * it stores nothing any more.
   */
  watchOtherTabs(key: string, overtaken: () => void): void {
    const tabs = new BroadcastChannel('preferences');
    this.watched = { key, tabs };
    tabs.onmessage = ({ data }: MessageEvent<PreferenceValue | null>) => {
      if (data === (this.values.get(key) ?? null)) return;
      this.file = undefined;
      overtaken();
    };
  }

  /** Memory changes at once. When the device refuses the write it fails, and the change ends with the page. */
  override async write(changes: Changes): Promise<void> {
    if (!this.isLoaded) await this.load();
    void super.write(changes);
    // One after the other, because sealing takes longer for some than for others.
    const write = this.lastWrite.then(() => this.store(changes));
    this.lastWrite = write.catch(() => {});
    return write;
  }

  /** What the device has now, with what other tabs have written since this one started. Secrets stay sealed. */
  async storedEntries(): Promise<[string, unknown][]> {
    await this.lastWrite;
    const file = await PreferenceFile.open();
    const stored = await file.readAll();
    file.close();
    return stored;
  }

  private async readFile(): Promise<void> {
    this.file = await PreferenceFile.open();
    const clear: Record<string, string> = {};
    for (const [key, stored] of await this.file.readAll()) {
      if (isSealed(stored)) {
        try {
          this.values.set(key, await this.seal.open(stored));
        } catch (error) {
          debugLog('[preferences]', key, 'can no longer be unsealed:', error);
        }
        continue;
      }
      this.values.set(key, stored as PreferenceValue);
      if (this.secretKeys.includes(key) && typeof stored === 'string') clear[key] = stored;
    }
    if (Object.keys(clear).length > 0 && this.seal.isAvailable) {
      this.lastWrite = this.store(clear).catch((error) => debugLog('[preferences]', 'left unsealed:', error));
    }
  }

  private async store(changes: Changes): Promise<void> {
    if (!this.file || pageEnd.aborted) return;
    const entries = await Promise.all(
      Object.entries(changes).map(async ([key, value]) => [key, await this.storedForm(key, value)] as const),
    );
    try {
      await this.file.write(entries);
    } catch {
      // Phones cut a page's connection to its storage while it sleeps.
      this.file = await PreferenceFile.open();
      await this.file.write(entries);
    }
    const { key, tabs } = this.watched ?? {};
    if (key && key in changes) tabs?.postMessage(changes[key]);
  }

  private async storedForm(key: string, value: PreferenceValue | null): Promise<unknown> {
    if (value === null) return undefined;
    if (typeof value !== 'string' || !this.secretKeys.includes(key)) return value;
    return this.seal.isAvailable ? this.seal.close(value) : undefined;
  }
}
