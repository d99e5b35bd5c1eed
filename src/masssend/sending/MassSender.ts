import {
  type Clock,
  debugLog,
  decodeJson,
  encodeJson,
  errorText,
  intOf,
  isMap,
  type JsonMap,
  Store,
  sleep,
} from '@/base';
import { type FileStore, type LocalFile, localFile, type Preferences } from '@/platform';
import { ApiException, UserCardMessage } from '@/service';
import { type ImClient, type Outbox, type Outcome, restMs, sessionEpoch } from '@/session';
import type { MassSendStore } from '../MassSendStore';
import {
  decodeFailures,
  decodeRecord,
  encodeFailures,
  encodeRecord,
  everything,
  type Failure,
  fileKey,
  type MassSendItem,
  type MassSendRecord,
  type MassSendTarget,
} from './MassSendRecord';

/** A message as it was composed, with the file that it is about. */
export interface NewItem extends MassSendItem {
  readonly file?: LocalFile;
}

type Changes = Parameters<MassSendStore['write']>[1];

interface MassSenderParts {
  clock: Clock;
  preferences: Preferences;
  files: FileStore;
  store: MassSendStore;
  outbox: Pick<Outbox, 'post' | 'uploadContent'>;
  im: Pick<ImClient, 'isUp' | 'subscribe'>;
  myUid: () => number;
}

/** How far the record is that goes out now. */
interface MassSenderState {
  recordId: string;
  done: number;
}

/** Between two messages. The service takes five a second. */
const paceMs = 300;
/** How often an upload may stay without an answer though the network is there. */
const mostUnanswered = 8;
/** Older records make room, but none that is still to be sent. */
const mostRecords = 100;

/**
 * Sends sets of messages, one message after another, each when the one before has arrived or was refused. A reload
 * or a later visit of the same user goes on where it stopped: messages have ids of their record, under which the
 * service takes each once.
 */
export class MassSender extends Store<MassSenderState> {
  private runningEpoch = -1;

  constructor(private readonly parts: MassSenderParts) {
    super({ recordId: '', done: 0 });
  }

  async send(composed: readonly NewItem[], targets: readonly MassSendTarget[]): Promise<void> {
    const { clock, files, store, myUid } = this.parts;
    const now = clock.now();
    const id = `${now}_${crypto.randomUUID().slice(0, 8)}`;
    for (const item of composed)
      if (item.file)
        files
          .put(fileKey(myUid(), { id }, item), item.file.blob)
          .catch((error) => debugLog('[mass send]', 'the file ends with the page:', error));
    const items = composed.map(({ file, ...item }) => ({ ...item, fileName: file && (file.name || 'file') }));
    const record: MassSendRecord = {
      id,
      createdAt: new Date(now).toISOString(),
      items,
      targets,
      todo: everything({ items, targets }),
      failures: [],
    };
    const records = [encodeRecord(record), ...store.state.records];
    void this.write(records.filter((stored, at) => at < mostRecords || stored.todo !== undefined));
    for (const { id, items } of records.slice(mostRecords).flatMap((old) => decodeRecord(old) ?? []))
      if (!this.find(id)) this.forgetFiles(id, items);
    await this.run();
  }

  /** Sends once more what didn't arrive. */
  async repeat({ id }: MassSendRecord): Promise<void> {
    const record = this.find(id);
    if (!record || record.todo || record.failures.length === 0) return;
    void this.change({ ...record, todo: record.failures.map(({ at }) => at), failures: [] });
    await this.run();
  }

  /** The record's messages, to be sent to others too. Fails when the device has lost a file. */
  async itemsOf(record: MassSendRecord): Promise<NewItem[]> {
    return Promise.all(
      record.items.map(async ({ fileName, ...item }) =>
        fileName ? { ...item, file: await this.fileOf(record, { ...item, fileName }) } : item,
      ),
    );
  }

  /** Sends what is left of all records, the oldest first. */
  async run(): Promise<void> {
    const epoch = sessionEpoch();
    if (this.runningEpoch === epoch) return;
    this.runningEpoch = epoch;
    try {
      for (let next = this.nextRecord(); next; next = this.nextRecord()) {
        await this.sendRecord(next, epoch);
        if (epoch !== sessionEpoch()) return;
      }
    } finally {
      if (this.runningEpoch === epoch) this.runningEpoch = -1;
    }
  }

  private async sendRecord({ id, todo = [] }: MassSendRecord, epoch: number): Promise<void> {
    const { clock, preferences, myUid } = this.parts;
    const progressKey = `mass_send_progress_v1_${myUid()}_${id}`;
    let { next, failures } = this.progressOf(progressKey);
    /** What couldn't be uploaded isn't tried again for every target. */
    const broken = new Map<string, string>();
    for (; next < todo.length; next++) {
      this.update({ recordId: id, done: next });
      const at = todo[next]!;
      const error = await this.sendOne(id, at, broken, epoch);
      if (epoch !== sessionEpoch()) return;
      if (error !== undefined) failures = [...failures, { at, error }];
      const progress = { next: next + 1, failures: encodeFailures(failures) };
      preferences
        .write({ [progressKey]: encodeJson(progress) })
        .catch((error) => debugLog('[mass send]', 'the progress ends with the page:', error));
      await sleep(clock, paceMs);
      if (epoch !== sessionEpoch()) return;
    }
    const record = this.find(id);
    if (record) void this.change({ ...record, todo: undefined, failures }, { [progressKey]: null });
  }

  /** Gives why the message didn't arrive. */
  private async sendOne(
    recordId: string,
    at: number,
    broken: Map<string, string>,
    epoch: number,
  ): Promise<string | undefined> {
    const record = this.find(recordId);
    const target = record?.targets[Math.floor(at / record.items.length)];
    const item = record?.items[at % record.items.length];
    if (!item || !target) return '消息已损坏';
    if (broken.has(item.id)) return broken.get(item.id);
    let { content } = item;
    if (item.fileName) {
      try {
        content = await this.upload(record, item, epoch);
      } catch (error) {
        broken.set(item.id, errorText(error));
        return errorText(error);
      }
      if (epoch !== sessionEpoch()) return undefined;
    }
    const post = (msgType: string, content: JsonMap, suffix = ''): Promise<Outcome> => {
      const clientMsgId = `c_mass_${recordId}_${at}${suffix}`;
      return this.parts.outbox.post(target, msgType, content, {}, { isRequest: true, clientMsgId }).outcome;
    };
    let outcome = await post(item.msgType, content);
    if (epoch !== sessionEpoch()) return undefined;
    // A service that knows no cards takes a text that carries one.
    if (item.msgType === 'user_card' && UserCardMessage.isUnsupportedUserCardError(outcome.error))
      outcome = await post('text', UserCardMessage.textEnvelope(content), '_text');
    return outcome.message ? undefined : outcome.error || '发送失败';
  }

  /** The file goes to the service once, for all targets. Waits for as long as there is no network. */
  private async upload(record: MassSendRecord, item: MassSendItem, epoch: number): Promise<JsonMap> {
    const { outbox, im, files, myUid } = this.parts;
    const main = await this.fileOf(record, item);
    const { msgType, content } = item;
    const isBatch = record.items.filter((other) => other.msgType === 'image').length > 1;
    let failures = 0;
    while (epoch === sessionEpoch()) {
      try {
        const finished = await outbox.uploadContent({ msgType, content, files: { main }, isBatch }, () => {});
        if (epoch !== sessionEpoch()) break;
        const now = this.find(record.id) ?? record;
        const uploaded = { ...item, content: finished, fileName: undefined };
        const items = now.items.map((other) => (other.id === item.id ? uploaded : other));
        const key = fileKey(myUid(), record, item);
        void this.change({ ...now, items }).then((isKept) => {
          if (isKept) void files.remove(key).catch(() => {});
        });
        return finished;
      } catch (error) {
        if (!(error instanceof ApiException && error.isUnreachable)) throw error;
        if (++failures >= mostUnanswered && im.isUp) throw error;
        if (await this.isNetworkBack(restMs(failures))) failures = 0;
      }
    }
    return content;
  }

  /** True as soon as it is; false when it isn't within the time, or was there all along. */
  private isNetworkBack(limitMs: number): Promise<boolean> {
    const { clock, im } = this.parts;
    return new Promise((resolve) => {
      let wasUp = im.isUp;
      const end = (isBack: boolean) => {
        cancel();
        stop();
        resolve(isBack);
      };
      const cancel = clock.after(limitMs, () => end(false));
      const stop = im.subscribe(() => {
        if (im.isUp && !wasUp) end(true);
        wasUp = im.isUp;
      });
    });
  }

  private async fileOf(record: MassSendRecord, item: MassSendItem): Promise<LocalFile> {
    const { files, myUid } = this.parts;
    const blob = await files.get(fileKey(myUid(), record, item)).catch(() => undefined);
    if (!blob) throw new Error('文件不存在，请重新选择');
    return localFile(blob, item.fileName);
  }

  private forgetFiles(id: string, items: readonly MassSendItem[]): void {
    const { files, myUid } = this.parts;
    const keys = items.filter(({ fileName }) => fileName).map((item) => fileKey(myUid(), { id }, item));
    if (keys.length > 0) void files.remove(...keys).catch(() => {});
  }

  private nextRecord(): MassSendRecord | undefined {
    const waiting = this.parts.store.state.records.filter(({ todo }) => todo !== undefined);
    return waiting.flatMap((record) => decodeRecord(record) ?? []).findLast(({ todo }) => todo);
  }

  private find(id: string): MassSendRecord | undefined {
    const stored = this.parts.store.state.records.find((record) => record.id === id);
    return stored && decodeRecord(stored);
  }

  private change(record: MassSendRecord, more?: Changes): Promise<boolean> {
    const { records } = this.parts.store.state;
    return this.write(
      records.map((stored) => (stored.id === record.id ? encodeRecord(record) : stored)),
      more,
    );
  }

  /** False when the device refuses it. */
  private async write(records: readonly JsonMap[], more?: Changes): Promise<boolean> {
    try {
      await this.parts.store.write(records, more);
      return true;
    } catch (error) {
      debugLog('[mass send]', 'the history ends with the page:', error);
      return false;
    }
  }

  private progressOf(key: string): { next: number; failures: readonly Failure[] } {
    try {
      const stored = decodeJson(this.parts.preferences.getString(key) ?? '{}');
      if (isMap(stored)) return { next: intOf(stored.next), failures: decodeFailures(stored.failures) };
    } catch {
      // From the start: the service takes no message twice.
    }
    return { next: 0, failures: [] };
  }
}
