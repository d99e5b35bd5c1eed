/*
 * Asks the service for a newer version and acts on the answer: a hot reply goes to `hotUpdate`,
 * any other becomes a verified package on the device that is later handed to the installer.
 * `start` sets the triggers: a timer after launch, a delayed check after each return to the
 * foreground, and an install attempt on each move to the background. The pending package is held
 * in memory and in preferences, so it outlasts a restart until the installed version has caught
 * up. The flags keep checks, downloads and installs from running into each other.
 */
import { type Clock, debugLog, intOf, isMap, type JsonMap, sleep, textOf } from '@/base';
import type { HostBridge, Lifecycle, Preferences } from '@/platform';
import { type ApiClient, MediaUrl } from '@/service';
import type { HotPatchStore } from '@/session';
import type { HotUpdate } from './HotUpdate';

interface Parts {
  clock: Clock;
  api: Pick<ApiClient, 'get'>;
  host: HostBridge;
  lifecycle: Lifecycle;
  preferences: Preferences;
  hotPatch: Pick<HotPatchStore, 'init' | 'state'>;
  hotUpdate: Pick<HotUpdate, 'apply'>;
  /** What runs without a shell. */
  webVersion: { code: number; name: string };
}

/**
 * What led to an install attempt. Only `cold_start` and `prefer` may open the installer again for
 * a version already offered.
 */
type Reason = 'background' | 'cold_start' | 'cooldown' | 'prefer';

/**
 * `package` and `code` are written together after a download. `offered` is the code last handed to
 * the installer and stays when the other two are cleared.
 */
const keys = {
  package: 'app_update_pending_apk',
  code: 'app_update_pending_code',
  offered: 'app_update_last_install_code',
};
/**
 * Counted from the beginning of a check, so one that fails uses up the pause as well.
 */
const shortestPauseMs = 15 * 60_000;

/**
 * Keeps the app up to date without asking before the device's installer opens. Packages need a native shell; new
 * settings arrive everywhere, and a browser gets new versions by itself.
 */
export class AppUpdateService {
  private isStarted = false;
  private isChecking = false;
  private isDownloading = false;
  private isInstalling = false;
  /**
   * Goes before the stored values in `tryInstall`. It is unset after a restart, when the
   * preferences take over.
   */
  private pending: { name: string; code: number } | undefined;
  private lastCheckMs: number | undefined;
  private stopWaiting = (): void => {};

  constructor(private readonly parts: Parts) {}

  async start(): Promise<void> {
    if (this.isStarted) return;
    this.isStarted = true;
    const { clock, lifecycle, hotPatch } = this.parts;
    // Registered before the first `await`, so a change during `hotPatch.init` is not missed.
    lifecycle.onForegroundChange((isForeground) => {
      if (!isForeground) return void this.tryInstall('background');
      this.stopWaiting();
      // Each return restarts the wait, so quick switching back and forth leads to one check. Going
      // to the background does not cancel it.
      this.stopWaiting = clock.after(8000, () => void this.checkQuietly());
    });
    await hotPatch.init();
    clock.after(1000, async () => {
      // A package left by an earlier run gets its turn before the network is asked. The check
      // after it is forced, so the pause can't hold it back.
      await this.tryInstall('cold_start');
      await this.checkQuietly({ force: true });
    });
  }

  /** Never fails. */
  async checkQuietly({ force = false } = {}): Promise<void> {
    const { clock, api, hotPatch, hotUpdate } = this.parts;
    if (this.isChecking || this.isDownloading) return;
    const now = clock.now();
    // Ten minutes after the last check, for example, no request goes out, but a package that is
    // waiting may still be installed.
    if (!force && this.lastCheckMs !== undefined && now - this.lastCheckMs < shortestPauseMs)
      return this.tryInstall('cooldown');
    // No `await` comes between the test of this flag and setting it, so two calls can't both get
    // through.
    this.isChecking = true;
    this.lastCheckMs = now;
    try {
      await hotPatch.init();
      const { code, name } = await this.version();
      const query = {
        platform: 'android',
        version_code: code,
        version_name: name,
        hot_patch_code: hotPatch.state.hotPatchCode,
      };
      const update = await api.get('/api/app/check-update', query, (data) => (isMap(data) ? data : {}));
      const type = textOf(update.update_type, 'full').trim().toLowerCase();
      // Only a real `true` counts, so 1 means no update. This is also where a package that has
      // been installed by now is dropped.
      if (update.has_update !== true) await this.forgetInstalled(code);
      else if (type === 'hot') await hotUpdate.apply(update);
      else if (this.hasShell) await this.applyFull(update, code);
    } catch (error) {
      debugLog('app_update check:', error);
    }
    this.isChecking = false;
  }

  private get hasShell(): boolean {
    return this.parts.host.has('host/app');
  }

  private async version(): Promise<{ code: number; name: string }> {
    const { host, webVersion } = this.parts;
    return this.hasShell ? host.invoke('host/app', 'version', undefined) : webVersion;
  }

  private async applyFull(update: JsonMap, installed: number): Promise<void> {
    const code = intOf(update.version_code);
    const url = MediaUrl.resolve(textOf(update.package_url));
    // The code may come as text: '11' with version 11 installed ends here, before any download.
    if (code <= installed || !url) return;
    const name = await this.ensureDownloaded(textOf(update.package_md5).trim().toLowerCase(), url, code);
    if (!name) return;
    // Set only after the digest matched, so an install attempt can't pick up a package that is
    // still on its way.
    this.pending = { name, code };
    await this.parts.preferences.write({ [keys.package]: name, [keys.code]: code });
    // Without `force` the package waits for the next move to the background, return or start.
    if (update.force !== true && update.force !== 1) return;
    await sleep(this.parts.clock, 800);
    await this.tryInstall('prefer');
  }

  /** Gives the package's name once it is there and proven to be what the service means. */
  private async ensureDownloaded(md5: string, url: string, code: number): Promise<string | undefined> {
    const { host } = this.parts;
    // Whoever could change a package on its way would own the device.
    if (!/^[0-9a-f]{32}$/.test(md5) || !isProtected(url)) {
      debugLog('app_update download:', 'refused, it could not be checked');
      return undefined;
    }
    const name = `ostrel_${code}.apk`;
    // The content arrives under a name that doesn't end in `.apk` and gets its final one only
    // after the digest matched, so a download that breaks off can't pass for a finished package.
    const part = `${name}.part`;
    // Failures are swallowed, as a file that can't be removed should not end the update.
    const remove = (file: string) => host.invoke('host/app', 'remove', { name: file }).catch(() => {});
    this.isDownloading = true;
    try {
      const known = await host.invoke('host/app', 'packages', undefined);
      if (known.includes(name)) {
        if ((await host.invoke('host/app', 'md5', { name })) === md5) return name;
        await remove(name);
      }
      // Runs before the download, so older packages and the new one don't take up room together.
      for (const old of known) if (old.endsWith('.apk') && old !== name) await remove(old);
      await remove(part);
      const limits = { connectTimeoutMs: 20_000, receiveTimeoutMs: 600_000 };
      await host.invoke('host/app', 'download', { url, name: part, ...limits });
      if ((await host.invoke('host/app', 'md5', { name: part })) !== md5) {
        await remove(part);
        return undefined;
      }
      await host.invoke('host/app', 'rename', { from: part, to: name });
      return name;
    } catch (error) {
      debugLog('app_update download:', error);
      return undefined;
    } finally {
      // Runs for the early returns too. A flag left set would block later checks and installs.
      this.isDownloading = false;
    }
  }

  /** Opens the installer once for each version, and again when the app starts or the service insists. */
  private async tryInstall(reason: Reason): Promise<void> {
    const { host, preferences } = this.parts;
    if (this.isInstalling || this.isDownloading || !this.hasShell) return;
    this.isInstalling = true;
    try {
      await preferences.load();
      const name = this.pending?.name ?? preferences.getString(keys.package) ?? '';
      const code = this.pending?.code ?? preferences.getNumber(keys.code) ?? 0;
      if (!name || code < 1) return;
      const installed = (await this.version()).code;
      // `return await` keeps a failure inside this `try` and holds `isInstalling` until the
      // clearing is done.
      if (installed >= code) return await this.forgetInstalled(installed);
      const isRepeated = preferences.getNumber(keys.offered) === code;
      if (isRepeated && reason !== 'prefer' && reason !== 'cold_start') return;
      // The file may have vanished since it was recorded. Without its name later attempts stop
      // early, until a check downloads it again.
      if (!(await host.invoke('host/app', 'packages', undefined)).includes(name)) {
        this.pending = undefined;
        return await preferences.remove(keys.package);
      }
      await host.invoke('host/app', 'requestInstallPermission', undefined);
      const outcome = await host.invoke('host/app', 'install', { name });
      debugLog(`app_update install(${reason}):`, outcome);
      // Comes after `install` has resolved, whatever the outcome. If the call throws, the code
      // isn't recorded and a later attempt can still count as the first.
      await preferences.set(keys.offered, code);
    } catch (error) {
      debugLog('app_update install:', error);
    } finally {
      this.isInstalling = false;
    }
  }

  /** Throws the package away once the app is at least as new. */
  private async forgetInstalled(installed: number): Promise<void> {
    const { host, preferences } = this.parts;
    await preferences.load();
    const code = preferences.getNumber(keys.code) ?? 0;
    // With code 12 stored, 11 installed keeps the package, and 12 or more clears it.
    if (code < 1 || installed < code) return;
    const name = preferences.getString(keys.package);
    if (name && this.hasShell) await host.invoke('host/app', 'remove', { name }).catch(() => {});
    this.pending = undefined;
    await preferences.write({ [keys.package]: null, [keys.code]: null });
  }
}

/**
 * Plain http passes only for the device itself, where nothing crosses a network. `hostname` keeps
 * the brackets of an IPv6 address, hence '[::1]'. An address that can't be parsed throws, which
 * ends in the `catch` of `checkQuietly`.
 */
function isProtected(url: string): boolean {
  const { protocol, hostname } = new URL(url);
  return protocol === 'https:' || ['localhost', '127.0.0.1', '[::1]'].includes(hostname);
}
