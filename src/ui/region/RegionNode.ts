export interface RegionNode {
  readonly name: string;
  /** Empty for a street. */
  readonly children: readonly RegionNode[];
}

export function node(name: string, children: readonly RegionNode[] = []): RegionNode {
  return { name, children };
}

/** Stand in wherever a district's streets aren't known. */
export const streetFillIns: readonly RegionNode[] = ['城区街道', '城关镇', '其他'].map((name) => node(name));
