import {
  type Clock,
  debugLog,
  decodeJson,
  encodeJson,
  errorText,
  intOf,
  isMap,
  type JsonMap,
  randomId,
  Store,
  sleep,
  withTimeLimit,
} from '@/base';
import { type FileStore, type LocalFile, localFile, type Preferences, type Tabs } from '@/platform';
import { UserCardMessage } from '@/service';
import {
  countFailure,
  type ImClient,
  isHopeless,
  type Outbox,
  type Outcome,
  retryPauseMs,
  sessionEpoch,
} from '@/session';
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

type Changes = Parameters<MassSendStore['put']>[1];

interface MassSenderParts {
  clock: Clock;
  preferences: Preferences;
  tabs: Pick<Tabs, 'isOwner' | 'onTurn' | 'callOwner' | 'takeOver'>;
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
/** A device that takes longer to keep a message's files sends them from the tab that has them. */
const keepingLimitMs = 1000;

/**
 * Sends sets of messages, one message after another, each when the one before has arrived or was refused. A reload
 * or a later visit of the same user goes on where it stopped: messages have ids of their record, under which the
 * service takes each once. Of several tabs the owner sends, and another goes on when it leaves.
 */
export class MassSender extends Store<MassSenderState> {
  private running: { readonly epoch: number } | undefined;

  constructor(private readonly parts: MassSenderParts) {
    super({ recordId: '', done: 0 });
    const { tabs, im } = parts;
    tabs.onTurn(() => {
      if (!tabs.isOwner) this.stop();
      void this.run();
    });
    // The user may just have come back to this tab.
    im.subscribe(() => tabs.isOwner || void this.run());
  }

  async send(composed: readonly NewItem[], targets: readonly MassSendTarget[]): Promise<void> {
    const { clock, files, store, tabs, myUid } = this.parts;
    const epoch = sessionEpoch();
    const now = clock.now();
    const id = `${now}_${randomId().slice(0, 8)}`;
    const keeping = Promise.all(
      composed.map((item) => item.file && files.put(fileKey(myUid(), { id }, item), item.file.blob)),
    ).then(
      () => true,
      (error) => {
        debugLog('[mass send]', 'the file ends with the page:', error);
        return false;
      },
    );
    const items = composed.map(({ file, ...item }) => ({ ...item, fileName: file && (file.name || 'file') }));
    const record: MassSendRecord = {
      id,
      createdAt: new Date(now).toISOString(),
      items,
      targets,
      todo: everything({ items, targets }),
      failures: [],
    };
    const before = store.state.records;
    void this.isStored(store.putQuietly(encodeRecord(record)));
    for (const { id, items } of before.flatMap((old) => (this.isGone(old) ? (decodeRecord(old) ?? []) : [])))
      this.forgetFiles(id, items);
    const isKept = await withTimeLimit(clock, keepingLimitMs, keeping, false);
    // The user's next session sends it.
    if (epoch !== sessionEpoch()) return;
    // No other tab can read the files.
    if (!isKept && !tabs.isOwner) tabs.takeOver();
    store.tell(store.state.records.find((stored) => stored.id === id));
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
    const { tabs } = this.parts;
    if (!tabs.isOwner) {
      if (this.nextRecord()) tabs.callOwner();
      return;
    }
    const epoch = sessionEpoch();
    if (this.running?.epoch === epoch) return;
    const run = { epoch };
    this.running = run;
    const isCurrent = () => this.running === run && epoch === sessionEpoch();
    try {
      for (let next = this.nextRecord(); next; next = this.nextRecord()) {
        await this.sendRecord(next, isCurrent);
        if (!isCurrent()) return;
      }
    } finally {
      if (this.running === run) this.stop();
    }
  }

  /** How many of a record's messages are done; none while it waits for others. */
  doneOf(id: string): number | undefined {
    const { recordId, done } = this.state;
    return recordId === id ? done : this.progressOf(this.progressKey(id)).next || undefined;
  }

  private stop(): void {
    this.running = undefined;
    this.update({ recordId: '', done: 0 });
  }

  private async sendRecord({ id, todo = [] }: MassSendRecord, isCurrent: () => boolean): Promise<void> {
    const { clock, store } = this.parts;
    const progressKey = this.progressKey(id);
    let { next, failures } = this.progressOf(progressKey);
    /** What couldn't be uploaded isn't tried again for every target. */
    const broken = new Map<string, string>();
    for (; next < todo.length; next++) {
      this.update({ recordId: id, done: next });
      const at = todo[next]!;
      const error = await this.sendOne(id, at, broken, isCurrent);
      if (!isCurrent()) return;
      if (error !== undefined) failures = [...failures, { at, error }];
      const progress = { next: next + 1, failures: encodeFailures(failures) };
      void this.isStored(store.put(undefined, { [progressKey]: encodeJson(progress) }));
      await sleep(clock, paceMs);
      if (!isCurrent()) return;
    }
    const record = this.find(id);
    if (record) void this.change({ ...record, todo: undefined, failures }, { [progressKey]: null });
  }

  /** Gives why the message didn't arrive. */
  private async sendOne(
    recordId: string,
    at: number,
    broken: Map<string, string>,
    isCurrent: () => boolean,
  ): Promise<string | undefined> {
    const record = this.find(recordId);
    const target = record?.targets[Math.floor(at / record.items.length)];
    const item = record?.items[at % record.items.length];
    if (!item || !target) return '消息已损坏';
    if (broken.has(item.id)) return broken.get(item.id);
    let { content } = item;
    if (item.fileName) {
      try {
        content = await this.upload(record, item, isCurrent);
      } catch (error) {
        broken.set(item.id, errorText(error));
        return errorText(error);
      }
      if (!isCurrent()) return undefined;
    }
    const post = (msgType: string, content: JsonMap, suffix = ''): Promise<Outcome> => {
      const clientMsgId = `c_mass_${recordId}_${at}${suffix}`;
      return this.parts.outbox.post(target, msgType, content, {}, { isRequest: true, clientMsgId }).outcome;
    };
    let outcome = await post(item.msgType, content);
    if (!isCurrent()) return undefined;
    // A service that knows no cards takes a text that carries one.
    if (item.msgType === 'user_card' && UserCardMessage.isUnsupportedUserCardError(outcome.error))
      outcome = await post('text', UserCardMessage.textEnvelope(content), '_text');
    return outcome.message || outcome.isWithdrawn ? undefined : outcome.error || '发送失败';
  }

  /** The file goes to the service once, for all targets. Waits for as long as there is no network. */
  private async upload(
    record: MassSendRecord,
    item: MassSendItem,
    isCurrent: () => boolean,
  ): Promise<JsonMap> {
    const { outbox, im, files, myUid } = this.parts;
    const main = await this.fileOf(record, item);
    const { msgType, content } = item;
    const isBatch = record.items.filter((other) => other.msgType === 'image').length > 1;
    let failures = 0;
    while (isCurrent()) {
      try {
        const finished = await outbox.uploadContent({ msgType, content, files: { main }, isBatch }, () => {});
        if (!isCurrent()) break;
        const now = this.find(record.id) ?? record;
        const uploaded = { ...item, content: finished, fileName: undefined };
        const items = now.items.map((other) => (other.id === item.id ? uploaded : other));
        const key = fileKey(myUid(), record, item);
        void this.change({ ...now, items }).then((isKept) => {
          if (isKept) void files.remove(key).catch(() => {});
        });
        return finished;
      } catch (error) {
        failures = countFailure(failures, error, im.isUp);
        if (isHopeless(error, failures, im.isUp)) throw error;
        if (await this.isNetworkBack(retryPauseMs(failures))) failures = 0;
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

  private isGone({ id }: JsonMap): boolean {
    return !this.parts.store.state.records.some((record) => record.id === id);
  }

  private change(record: MassSendRecord, more?: Changes): Promise<boolean> {
    return this.isStored(this.parts.store.put(encodeRecord(record), more));
  }

  /** False when the device refuses it. */
  private async isStored(writing: Promise<void>): Promise<boolean> {
    try {
      await writing;
      return true;
    } catch (error) {
      debugLog('[mass send]', 'the history ends with the page:', error);
      return false;
    }
  }

  private progressKey(id: string): string {
    return `mass_send_progress_v1_${this.parts.myUid()}_${id}`;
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
