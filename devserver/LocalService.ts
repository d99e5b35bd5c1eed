import { mkdtempSync, rmSync } from 'node:fs';
import { mkdir } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Database } from 'node-sqlite3-wasm';
import { findSignIn } from './accounts/signIns';
import { dropTables, openDatabase, updateTables } from './database';
import { collect, families } from './families';
import { holdFolder } from './holdFolder';
import { rows } from './query';
import { RequestLog } from './requestLog';
import { type Json, type JsonMap, type Packet, Refusal, type Service } from './Service';
import { type Answers, type Caller, Sockets } from './Sockets';

export interface ServiceOptions {
  /** Without a folder nothing outlives the service. */
  dataDir?: string;
  testControls?: boolean;
  showsCodes?: boolean;
  pingTimeoutMs?: number;
}

export interface Answer {
  code: number;
  msg: string;
  data?: Json;
}

const schemas = Object.entries(families).map(([name, { schema = '' }]): [string, string] => [name, schema]);
const operations = collect(families, 'operations', 'openOperations');
const openOperations = collect(families, 'openOperations');
const packets = collect(families, 'packets');
const refusals = new Map(Object.values(families).flatMap((family) => Object.entries(family.refusals ?? {})));

export class LocalService implements Service {
  readonly log = new RequestLog();
  readonly sockets: Sockets;
  clockOffsetMs = 0;
  private readonly ticking = setInterval(() => this.tick(), 1000).unref();

  private constructor(
    readonly db: Database,
    readonly dataDir: string,
    readonly isTest: boolean,
    readonly showsCodes: boolean,
    pingTimeoutMs: number,
    private readonly release: () => void,
  ) {
    this.sockets = new Sockets(
      {
        authenticate: (token) => this.callerOf(token),
        receive: (...frame) => this.receive(...frame),
        sent: (uid, packet) => this.logFrame('frame_out', uid, packet),
      },
      pingTimeoutMs,
    );
  }

  static async open(options: ServiceOptions = {}): Promise<LocalService> {
    const dataDir = options.dataDir ?? mkdtempSync(join(tmpdir(), 'vemo-'));
    await mkdir(dataDir, { recursive: true });
    const letGo = await holdFolder(dataDir);
    const service = new LocalService(
      openDatabase(dataDir),
      dataDir,
      options.testControls ?? false,
      options.showsCodes ?? false,
      options.pingTimeoutMs ?? 90_000,
      () => {
        letGo();
        if (!options.dataDir) rmSync(dataDir, { recursive: true, force: true });
      },
    );
    service.prepareTables();
    return service;
  }

  close(): void {
    clearInterval(this.ticking);
    this.sockets.drop();
    this.db.close();
    this.release();
  }

  /** Back to the sample data. */
  reset(): void {
    this.sockets.drop();
    this.clockOffsetMs = 0;
    this.log.entries = [];
    rmSync(join(this.dataDir, 'uploads'), { recursive: true, force: true });
    this.prepareTables({ isReset: true });
  }

  now(): number {
    return Date.now() + this.clockOffsetMs;
  }

  timestamp(): string {
    return new Date(this.now()).toISOString();
  }

  push(uid: number, packet: Packet, onlyToken?: string): string[] {
    return this.sockets.push(uid, packet, (_, token) => !onlyToken || token === onlyToken);
  }

  isConnected(uid: number): boolean {
    return this.sockets.isConnected(uid);
  }

  disconnect(token: string, lastPacket?: Packet): void {
    this.sockets.disconnect(token, lastPacket);
  }

  transaction<T>(work: () => T): T {
    if (this.db.inTransaction) return work();
    this.db.exec('BEGIN');
    try {
      const result = work();
      this.db.exec('COMMIT');
      return result;
    } catch (error) {
      if (this.db.inTransaction) this.db.exec('ROLLBACK');
      throw error;
    }
  }

  /** The signed-in caller, or why the token is not accepted. */
  callerOf(token: string): Caller | string {
    if (!token) return '请先登录';
    const signIn = findSignIn(this, token);
    if (!signIn) return '登录已过期，请重新登录';
    return signIn.end_reason ?? { uid: signIn.uid, token: signIn.id };
  }

  /** Runs the operation of a verb and path, such as "GET /api/user/info". */
  async answer(name: string, token: string, input: JsonMap): Promise<Answer> {
    const operation = operations.get(name);
    if (!operation) return { code: 404, msg: '接口不存在' };
    const caller = this.callerOf(token);
    if (typeof caller === 'string' && !openOperations.has(name)) return { code: 332, msg: caller };
    const { uid, token: id } = typeof caller === 'string' ? { uid: 0, token: '' } : caller;
    try {
      const data = await operation({
        service: this,
        uid,
        token: id,
        input,
        reply: () => {},
        pushElsewhere: (packet) => this.push(uid, packet),
      });
      return { code: 200, msg: 'ok', data: data ?? null };
    } catch (error) {
      return failed(name, error);
    }
  }

  private async receive(caller: Caller, packet: Packet, answers: Answers, refused?: Refusal): Promise<void> {
    const { type, data: input } = packet;
    try {
      this.logFrame('frame_in', caller.uid, packet);
      const operation = packets.get(type);
      const isSignedIn = rows(this.db, 'SELECT 1 FROM sign_ins WHERE id = ? AND end_reason IS NULL', [
        caller.token,
      ]).length;
      if (!isSignedIn) return;
      if (refused) throw refused;
      await operation?.({ service: this, ...caller, input, ...answers });
    } catch (error) {
      const refusal = refusalOf(type, error);
      const { code, message: msg } = refusal;
      const answer = refusals.get(type)?.(input, refusal);
      answers.reply(answer ?? { type: 'sys', code, msg, data: { event: 'refused', type } });
    }
  }

  logRequest(name: string, token: string, code: number, input: JsonMap): void {
    if (!this.isTest) return;
    const caller = this.callerOf(token);
    const uid = typeof caller === 'string' ? 0 : caller.uid;
    this.log.add({ at: this.timestamp(), kind: 'request', name, uid, code, input });
  }

  private tick(): void {
    for (const family of Object.values(families)) {
      try {
        family.tick?.(this);
      } catch (error) {
        console.error('Work that was due failed:', error);
      }
    }
  }

  private logFrame(kind: 'frame_in' | 'frame_out', uid: number, packet: Packet): void {
    if (!this.isTest) return;
    this.log.add({
      at: this.timestamp(),
      kind,
      name: packet.type,
      uid,
      code: packet.code,
      input: packet.data,
    });
  }

  /** Tables that begin empty are filled with sample data. */
  private prepareTables({ isReset = false } = {}): void {
    this.db.exec('PRAGMA foreign_keys = OFF');
    this.transaction(() => {
      if (isReset) dropTables(this.db);
      for (const family of updateTables(this.db, schemas)) families[family]!.seed?.(this);
    });
    this.db.exec('PRAGMA foreign_keys = ON');
  }
}

/** What the caller of an operation that failed is told. Only a refusal gives its reason away. */
function refusalOf(name: string, error: unknown): Refusal {
  if (error instanceof Refusal) return error;
  console.error(`${name} failed:`, error);
  return new Refusal('服务器开小差了，请稍后重试', 500);
}

export function failed(name: string, error: unknown): Answer {
  const { code, message: msg } = refusalOf(name, error);
  return { code, msg };
}
