import { decodeJson, intOf, isMap, type JsonMap, longToastMs, requiredMap, Store, textOf } from '@/base';
import type { Preferences } from '@/platform';
import type { ImApiService } from '@/service';
import { sessionEpoch } from '../sessionResets';
import { sessionSlots } from '../sessionSlots';
import type { HotPatchStore } from './HotPatchStore';

const seenKey = 'im_feature_red_dot_seen_v1';

interface Flag {
  visible: boolean;
  enabled: boolean;
  tip: string;
  redDot: boolean;
  redDotVersion: number;
  redDotText: string;
}

type Flags = ReadonlyMap<string, Flag>;

interface FeatureState {
  server: Flags;
  /** Entries of the configuration patch. Each stands in place of the server's whole entry. */
  hot: Flags;
  /** The highest version of each feature's dot that the user has seen. */
  seen: ReadonlyMap<string, number>;
}

/** Which features are shown and usable. A feature that nobody mentions is both. */
export class FeatureFlags extends Store<FeatureState> {
  private isSeenLoaded = false;

  constructor(
    private readonly preferences: Preferences,
    private readonly api: Pick<ImApiService, 'clientFeatures'>,
    private readonly hotPatch: HotPatchStore,
  ) {
    super({ server: new Map(), hot: new Map(), seen: new Map() });
  }

  /** Never fails: without an answer, which gives false, all stays as it was. */
  async reload(): Promise<boolean> {
    const epoch = sessionEpoch();
    await this.ensureSeenLoaded();
    const answer = await this.api
      .clientFeatures()
      .then((data) => flagsOf(requiredMap(data).features))
      .catch(() => undefined);
    if (epoch !== sessionEpoch()) return false;
    const hot = flagsOf(this.hotPatch.state.hotFeatures);
    this.update({ server: answer ?? this.state.server, hot });
    return answer !== undefined;
  }

  /** Called after the patch store took the same features over. */
  applyHotFeatures(features: JsonMap): void {
    this.update({ hot: flagsOf(features) });
  }

  visible(key: string): boolean {
    return this.flag(key)?.visible ?? true;
  }

  enabled(key: string): boolean {
    return this.flag(key)?.enabled ?? true;
  }

  tip(key: string): string {
    return this.flag(key)?.tip || '该功能暂不可用';
  }

  redDotText(key: string): string {
    return this.flag(key)?.redDotText ?? '';
  }

  hasRedDot(key: string): boolean {
    const flag = this.flag(key);
    return !!flag?.redDot && flag.redDotVersion > this.seenVersion(key);
  }

  anyRedDot(keys: readonly string[]): boolean {
    return keys.some((key) => this.hasRedDot(key));
  }

  async markRedDotSeen(key: string): Promise<void> {
    await this.ensureSeenLoaded();
    const version = this.flag(key)?.redDotVersion ?? 0;
    if (version <= this.seenVersion(key)) return;
    const seen = new Map(this.state.seen).set(key, version);
    this.update({ seen });
    await this.preferences.set(seenKey, JSON.stringify(Object.fromEntries(seen))).catch(() => {});
  }

  /** To be asked before a feature is used. A refusal is shown to the user. */
  allow(key: string): boolean {
    if (!this.enabled(key)) {
      sessionSlots.toast(this.tip(key), longToastMs);
      return false;
    }
    if (this.hasRedDot(key)) void this.markRedDotSeen(key);
    return true;
  }

  private flag(key: string): Flag | undefined {
    return this.state.hot.get(key) ?? this.state.server.get(key);
  }

  private seenVersion(key: string): number {
    return this.state.seen.get(key) ?? 0;
  }

  private async ensureSeenLoaded(): Promise<void> {
    await this.preferences.load();
    if (this.isSeenLoaded) return;
    this.isSeenLoaded = true;
    try {
      const stored = requiredMap(decodeJson(this.preferences.getString(seenKey) || '{}'));
      const versions = Object.entries(stored).map(([key, version]) => [key, intOf(version)] as const);
      this.update({ seen: new Map(versions.filter(([, version]) => version > 0)) });
    } catch {
      // Unreadable: every dot counts as unseen.
    }
  }
}

function flagsOf(features: unknown): Flags {
  const flags = new Map<string, Flag>();
  for (const [key, entry] of Object.entries(isMap(features) ? features : {}))
    if (isMap(entry)) flags.set(key, flagOf(entry));
  return flags;
}

function flagOf(entry: JsonMap): Flag {
  const status = textOf(entry.status, 'on');
  const { visible = null, enabled = null, red_dot: redDot } = entry;
  return {
    visible: visible === null ? status !== 'hidden' : visible === true,
    enabled: enabled === null ? status === 'on' : enabled === true,
    tip: textOf(entry.tip).trim(),
    redDot: redDot === 1 || textOf(redDot) === 'true',
    redDotVersion: Math.max(0, intOf(entry.red_dot_version)),
    redDotText: textOf(entry.red_dot_text).trim(),
  };
}
