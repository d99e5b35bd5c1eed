/*
 * Turns one hot reply into feature switches and settings. A package named in the reply is
 * downloaded, checked and stored whole, then features and settings are each chosen from its files
 * or the reply's inline maps and handed to the patch store with the new code. The stored code
 * decides whether a reply is new, so it is passed on only after the package was dealt with, and a
 * failure without inline maps leaves the reply open for another try.
 */
import { debugLog, intOf, isMap, type JsonMap, textOf } from '@/base';
import type { FileStore } from '@/platform';
import { MediaUrl } from '@/service';
import type { FeatureFlags, HotPatchStore } from '@/session';
import { md5Of } from './md5Of';
import { readPatch } from './readPatch';

interface Parts {
  /** Fails for a file that is too large. */
  download: (url: string) => Promise<Uint8Array<ArrayBuffer>>;
  files: Pick<FileStore, 'get' | 'put'>;
  hotPatch: Pick<HotPatchStore, 'applyInline' | 'state'>;
  features: Pick<FeatureFlags, 'applyHotFeatures'>;
}

/** The last package whole: it takes the place of the one before in a single step. */
const currentKey = 'hot_patch/current.zip';

const mapOrNull = (value: unknown): JsonMap | null => (isMap(value) ? value : null);
/**
 * An empty map counts as nothing, so it can't make up for a package that failed.
 */
const isFilled = (map: JsonMap | null) => map !== null && Object.keys(map).length > 0;

/** Takes over new feature switches and settings from the service. It changes data only, never code. */
export class HotUpdate {
  constructor(private readonly parts: Parts) {}

  async apply(update: JsonMap): Promise<void> {
    const { hotPatch, features: flags } = this.parts;
    const code = intOf(update.version_code);
    // Codes only go up: with 2 stored, replies with 1 or 2 end here, before any download.
    if (code <= hotPatch.state.hotPatchCode) return;
    const name = textOf(update.version_name, `hot-${code}`);
    const inline = mapOrNull(update.inline_payload) ?? {};
    let features = mapOrNull(inline.features);
    let config = mapOrNull(inline.config);

    const url = MediaUrl.resolve(textOf(update.package_url));
    const md5 = textOf(update.package_md5).trim().toLowerCase();
    // The package is fetched even when there are inline maps. They only decide whether the reply
    // survives its failure.
    if (url && !(await this.takePackage(url, md5)) && !isFilled(features) && !isFilled(config)) {
      debugLog('app_update hot zip failed and no inline');
      return;
    }

    const current = await this.readCurrent();
    // The first source that is there wins whole, and maps are not merged. An empty map wins too,
    // as `??` passes over only null and undefined.
    features = current['features.json'] ?? features ?? mapOrNull(current['manifest.json']?.features);
    config = current['config.json'] ?? config ?? mapOrNull(current['manifest.json']?.config);
    await hotPatch.applyInline(code, config, features, name);
    if (features) flags.applyHotFeatures(features);
    debugLog(`app_update hot applied code=${code} name=${name}`);
  }

  /** False leaves the former package in place. */
  private async takePackage(url: string, md5: string): Promise<boolean> {
    try {
      const content = await this.parts.download(url);
      if (md5 && md5Of(content) !== md5) {
        debugLog('hot zip md5 mismatch');
        return false;
      }
      // Called for its failure alone: an unreadable archive must throw before `put` replaces the
      // former package.
      readPatch(content);
      await this.parts.files.put(currentKey, new Blob([content]));
      return true;
    } catch (error) {
      debugLog('hot zip extract:', error);
      return false;
    }
  }

  private async readCurrent(): Promise<ReturnType<typeof readPatch>> {
    try {
      const content = await this.parts.files.get(currentKey);
      // A missing package reads as empty, just like an unreadable one below, which leaves the
      // reply's own maps.
      return content ? readPatch(new Uint8Array(await content.arrayBuffer())) : {};
    } catch {
      return {};
    }
  }
}
