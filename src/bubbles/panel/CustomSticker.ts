import { intOrNone, type JsonMap, textOf } from '@/base';

/** A picture on the service that the user keeps for sending again. */
export class CustomSticker {
  constructor(
    readonly id: string,
    readonly url: string,
    readonly path: string | null,
    readonly name: string | null,
    /** In bytes. */
    readonly size: number | null,
    /** Epoch milliseconds. */
    readonly createdAt: number,
  ) {}

  static fromJson(map: JsonMap): CustomSticker {
    const textOrNull = (value: unknown) => (value === null || value === undefined ? null : textOf(value));
    return new CustomSticker(
      textOf(map.id),
      textOf(map.url),
      textOrNull(map.path),
      textOrNull(map.name),
      intOrNone(map.size) ?? null,
      Number.isInteger(map.createdAt) ? Number(map.createdAt) : 0,
    );
  }

  toJson(): JsonMap {
    const { id, url, path, name, size, createdAt } = this;
    return { id, url, path, name, size, createdAt };
  }

  /** The same for two stickers of one picture. */
  get dedupeKey(): string {
    return this.path?.trim() || this.url.trim();
  }
}
