import { decodeJson, encodeJson, isMap, type JsonMap, Store } from '@/base';
import type { Preferences } from '@/platform';

interface HotPatch {
  /** 0 when no patch was applied. */
  hotPatchCode: number;
  hotFeatures: JsonMap;
  hotConfig: JsonMap;
}

/** The last configuration patch of the service. It holds data only, and outlasts restarts and sign-outs. */
export class HotPatchStore extends Store<HotPatch> {
  private isLoaded = false;

  constructor(private readonly preferences: Preferences) {
    super({ hotPatchCode: 0, hotFeatures: {}, hotConfig: {} });
  }

  async init(): Promise<void> {
    const { preferences } = this;
    await preferences.load();
    if (this.isLoaded) return;
    this.isLoaded = true;
    this.update({
      hotPatchCode: preferences.getNumber('app_hot_patch_code') ?? 0,
      hotFeatures: decodeMap(preferences.getString('app_hot_features_json')),
      hotConfig: decodeMap(preferences.getString('app_hot_config_json')),
    });
  }

  /** A map that the patch doesn't carry stays as it was. */
  async applyInline(
    code: number,
    config: JsonMap | null,
    features: JsonMap | null,
    name: string,
  ): Promise<void> {
    await this.init();
    await this.preferences.write({
      ...(features && { app_hot_features_json: encodeJson(features) }),
      ...(config && { app_hot_config_json: encodeJson(config) }),
      app_hot_patch_code: code,
      app_hot_patch_name: name,
    });
    this.update({
      hotPatchCode: code,
      ...(features && { hotFeatures: features }),
      ...(config && { hotConfig: config }),
    });
  }
}

function decodeMap(text: string | undefined): JsonMap {
  try {
    const map = decodeJson(text || '{}');
    return isMap(map) ? map : {};
  } catch {
    return {};
  }
}
