import { intOf, type JsonMap, textOf } from '@/base';
import type { ImApiService } from '@/service';

const editable = ['region', 'pat', 'ringtone'] as const;
const counts = ['vemo_id_change_remain', 'vemo_id_changes_per_year', 'vemo_id_change_count'] as const;

type ExtraKey =
  (typeof editable)[number] | (typeof counts)[number] | 'vemo_id_changed_at' | 'vemo_id_can_change';
type Extras = Readonly<Record<ExtraKey, string>>;

/** What the service keeps about the signed-in user beside the profile, as texts and in memory only. */
export class ProfileExtraStore {
  private cached: Extras | undefined;
  /** Counts whatever makes an answer on its way too old to be kept. */
  private generation = 0;

  constructor(private readonly api: Pick<ImApiService, 'profileExtra' | 'updateProfileExtra'>) {}

  async get(key: ExtraKey): Promise<string> {
    return (this.cached ?? (await this.reload()))[key];
  }

  /** Asks the service whatever is known. */
  reload(): Promise<Extras> {
    return this.take(this.api.profileExtra());
  }

  async set(key: (typeof editable)[number], value: string): Promise<void> {
    if (editable.includes(key)) await this.take(this.api.updateProfileExtra({ [key]: value }));
  }

  clear(): void {
    this.generation++;
    this.cached = undefined;
  }

  private async take(answer: Promise<JsonMap>): Promise<Extras> {
    const generation = ++this.generation;
    const extras = extrasOf(await answer);
    if (generation === this.generation) this.cached = extras;
    return extras;
  }
}

function extrasOf(data: JsonMap): Extras {
  const extras: Record<string, string> = {
    vemo_id_changed_at: localTime(intOf(data.vemo_id_changed_at)),
    vemo_id_can_change: data.vemo_id_can_change === true ? '1' : '0',
  };
  for (const key of editable) extras[key] = textOf(data[key]);
  for (const key of counts) extras[key] = textOf(data[key], '0');
  return extras as Extras;
}

/** As in 2026-05-06T20:05:00.000, by the clock on the wall. */
function localTime(ms: number): string {
  if (ms < 1) return '';
  const shifted = new Date(ms - new Date(ms).getTimezoneOffset() * 60_000);
  return Number.isNaN(shifted.getTime()) ? '' : shifted.toISOString().slice(0, -1);
}
