import {
  errorText,
  isMap,
  type JsonMap,
  lineOf,
  longToastMs,
  PageState,
  parseTime,
  type Toast,
  textOf,
} from '@/base';
import type { ImApiService } from '@/service';
import { dayText } from '@/ui';

interface Parts {
  api: Pick<ImApiService, 'appealReport' | 'reportList'>;
  toast: Toast;
  /** Starts with the text. Gives what the user has to say, or none when they leave. */
  askForAppeal: (text: string) => Promise<string | undefined>;
}

/** The complaints about one person or group that the user may know of. */
export class ComplaintRecords extends PageState<{ records?: readonly JsonMap[]; isLoading: boolean }> {
  /** An appeal that couldn't be sent. */
  private unsent = '';

  constructor(
    private readonly target: { targetKind: string; targetId: string },
    private readonly parts: Parts,
  ) {
    super({ isLoading: true });
  }

  override enter(): void {
    super.enter();
    void this.load();
  }

  async appeal(): Promise<void> {
    const { api, askForAppeal } = this.parts;
    const text = await askForAppeal(this.unsent);
    if (text === undefined || !this.isShown) return;
    this.unsent = text;
    if (!this.state.records) await this.load();
    const { records } = this.state;
    if (!records) return;
    const record = records.find((other) => !isWithdrawn(other)) ?? records[0];
    if (!record) return this.tell('暂无可申诉记录');
    try {
      await api.appealReport(textOf(record.report_id), text.trim());
      this.unsent = '';
      this.tell('申诉已提交');
      await this.load();
    } catch (error) {
      this.tell(errorText(error));
    }
  }

  async load(): Promise<void> {
    const { targetKind, targetId } = this.target;
    this.update({ isLoading: true });
    try {
      this.update({ records: await this.parts.api.reportList(targetKind, targetId) });
    } catch (error) {
      this.tell(errorText(error));
    }
    this.update({ isLoading: false });
  }

  private tell(message: string): void {
    if (this.isShown) this.parts.toast(message, longToastMs);
  }
}

export const isWithdrawn = (record: JsonMap) => textOf(record.status) === 'withdrawn';

/** The day on the user's own calendar. */
export function dateOf({ created_at }: JsonMap): string {
  const text = textOf(created_at);
  const ms = parseTime(text);
  return ms === undefined ? text.slice(0, 10) || '-' : dayText(new Date(ms));
}

/** The service names only those whom the user may know. */
export function reporterName({ reporter, user_id }: JsonMap): string {
  const name = isMap(reporter) ? lineOf(reporter.nickname ?? reporter.username).trim() : '';
  return name || `用户${textOf(user_id)}`;
}
