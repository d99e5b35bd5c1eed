import { debugLog, WorkerClient } from '@/base';
import type { Database, Databases, SqlValue, Statement } from '../Database';
import type { DatabaseFunctions } from './databaseWorker';
import { pageEnd } from './pageEnd';

declare global {
  /** Started by the page's head, so that SQLite loads beside the app's script. */
  var databaseWorker: Worker | undefined;
}

type Upgrade = (fromVersion: number) => readonly string[];
type Client = WorkerClient<DatabaseFunctions>;

/** SQLite files in the browser's private file system, all in one worker. */
export class BrowserDatabases implements Databases {
  private readonly worker: Client = new WorkerClient<DatabaseFunctions>(() => {
    pageEnd.throwIfAborted();
    const started = globalThis.databaseWorker;
    globalThis.databaseWorker = undefined;
    return started ?? new Worker(new URL('./databaseWorker.ts', import.meta.url), { type: 'module' });
  });

  constructor() {
    // A page that the browser keeps for its back button would keep the files from the next one.
    pageEnd.addEventListener('abort', () => this.worker.stop());
  }

  async open(name: string, version: number, upgrade: Upgrade): Promise<Database> {
    const database = new BrowserDatabase(this.worker, name, version, upgrade);
    await database.open();
    return database;
  }
}

interface Run {
  statements: readonly Statement[];
  resolve(): void;
  reject(error: unknown): void;
}

class BrowserDatabase implements Database {
  isDurable = false;
  private opened: Promise<void> = Promise.resolve();
  private waiting: Run[] = [];
  private writesUnderWay = 0;

  constructor(
    private readonly worker: Client,
    private readonly name: string,
    private readonly version: number,
    private readonly upgrade: Upgrade,
  ) {}

  open(): Promise<void> {
    return this.orAnew(() => this.openFile(false));
  }

  all<Row extends object>(sql: string, params?: readonly SqlValue[]): Promise<Row[]> {
    // The worker works in order, so a read sees every write that was sent before it.
    void this.sendWrites();
    return this.orAnew(() => this.worker.call('all', { name: this.name, sql, params })) as Promise<Row[]>;
  }

  /**
   * A transaction costs about as much as a hundred rows. So runs of one moment are sent together, and while a
   * transaction is under way the next ones gather.
   */
  run(...statements: Statement[]): Promise<void> {
    return new Promise((resolve, reject) => {
      this.waiting.push({ statements, resolve, reject });
      queueMicrotask(() => {
        if (this.writesUnderWay === 0) void this.sendWrites();
      });
    });
  }

  private async sendWrites(): Promise<void> {
    const runs = this.waiting;
    if (runs.length === 0) return;
    this.waiting = [];
    this.writesUnderWay++;
    try {
      const batches = runs.map(({ statements }) => statements);
      const errors = await this.orAnew(() => this.worker.call('write', { name: this.name, batches }));
      for (const [index, { resolve, reject }] of runs.entries()) {
        if (errors[index] === undefined) resolve();
        else reject(new Error(errors[index]));
      }
    } catch (error) {
      for (const { reject } of runs) reject(error);
    }
    this.writesUnderWay--;
    if (this.writesUnderWay === 0) void this.sendWrites();
  }

  /** Does the work, once more on an empty file when the old one proves damaged. */
  private async orAnew<T>(work: () => Promise<T>): Promise<T> {
    const { opened } = this;
    try {
      return await work();
    } catch (error) {
      if (!(error instanceof Error) || error.name !== 'DamagedFile') throw error;
      if (this.opened === opened) {
        debugLog('[database]', this.name, 'is damaged and starts anew');
        this.opened = this.openFile(true);
      }
      await this.opened;
      return work();
    }
  }

  private async openFile(isFresh: boolean): Promise<void> {
    const { version, isDurable } = await this.worker.call('open', { name: this.name, isFresh });
    this.isDurable = isDurable;
    if (version >= this.version) return;
    const statements = [...this.upgrade(version), `PRAGMA user_version = ${this.version}`];
    const batches = [statements.map((sql) => ({ sql }))];
    const [error] = await this.worker.call('write', { name: this.name, batches });
    if (error) throw new Error(`${this.name} could not be upgraded: ${error}`);
  }
}
