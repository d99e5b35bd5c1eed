import { clamp, errorText, Store } from '@/base';
import type { ChinaRegions } from './ChinaRegions';
import { type RegionNode, streetFillIns } from './RegionNode';

interface RegionPickerState {
  /** What is chosen so far, from the province down. */
  path: readonly RegionNode[];
  options: readonly RegionNode[];
  /** The region that the service knows the user by; empty when there is none. */
  lastRegion: string;
  locating: boolean;
  loading: boolean;
  error: string | null;
}

interface RegionPickerParts {
  regions: Pick<ChinaRegions, 'load' | 'cached'>;
  lastRegion: () => Promise<string>;
  /** Ends the choice, without a region when the user leaves. */
  close: (region?: string) => void;
  /** 1 province, 2 city, 3 district, 4 street. */
  maxLevel?: number;
}

const levelNames = ['省份/地区', '城市', '区县', '街道/乡镇'];

/** Walks down the region tree, one level at a time. */
export class RegionPicker extends Store<RegionPickerState> {
  private readonly limit: number;

  constructor(private readonly parts: RegionPickerParts) {
    super({ path: [], options: [], lastRegion: '', locating: true, loading: true, error: null });
    this.limit = clamp(parts.maxLevel ?? 2, 1, 4);
  }

  async bootstrap(): Promise<void> {
    this.update({ loading: true, locating: true, error: null });
    // The list doesn't wait for the service, which may be slow or away.
    const locating = this.parts.lastRegion().catch(() => '');
    try {
      this.update({ options: await this.parts.regions.load(), loading: false });
    } catch (error) {
      this.update({ loading: false, locating: false, error: `地区数据加载失败：${errorText(error)}` });
      return;
    }
    this.update({ lastRegion: await locating, locating: false });
  }

  select(node: RegionNode): void {
    const path = [...this.state.path, node];
    const isOnlyProvince = path.length === 1 && this.limit === 2 && cityLevelIsNominal(node);
    if (path.length >= this.limit || isOnlyProvince || node.children.length === 0) {
      this.parts.close(namesOf(path));
    } else {
      this.update({ path, options: node.children });
    }
  }

  selectLastRegion(): void {
    const { lastRegion, locating } = this.state;
    if (!locating && lastRegion) this.parts.close(this.limit > 2 ? lastRegion : clampToCity(lastRegion));
  }

  /** One level up; from the provinces, out. */
  backLevel(): void {
    if (this.state.path.length === 0) return this.parts.close();
    const path = this.state.path.slice(0, -1);
    const parent = path.at(-1);
    const options = parent ? parent.children : (this.parts.regions.cached ?? []);
    this.update({ path, options: parent && options.length === 0 ? streetFillIns : options });
  }
}

export function levelName(path: readonly RegionNode[]): string {
  return levelNames[Math.min(path.length, 3)]!;
}

export function namesOf(path: readonly RegionNode[]): string {
  return path.map(({ name }) => name).join(' ');
}

/** Some provinces are cities themselves: what the tree has below them names no city. */
function cityLevelIsNominal({ name, children }: RegionNode): boolean {
  return children.every((city) => isNominal(city.name, name));
}

function isNominal(city: string, province: string): boolean {
  return city === '市辖区' || city === '县' || city === province;
}

function clampToCity(region: string): string {
  const [province, city] = region.split(/\s+/).filter(Boolean);
  if (!province) return region;
  return !city || isNominal(city, province) ? province : `${province} ${city}`;
}
