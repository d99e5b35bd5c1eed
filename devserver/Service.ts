import type { Database } from 'node-sqlite3-wasm';

export type Json = string | number | boolean | null | Json[] | { [key: string]: Json | undefined };
export type JsonMap = { [key: string]: Json | undefined };

export interface Packet {
  type: string;
  data: JsonMap;
  code?: number;
  msg?: string;
}

/** What every family of operations works with. */
export interface Service {
  readonly db: Database;
  /** The folder of the database and of everything else that outlives the process. */
  readonly dataDir: string;
  readonly isTest: boolean;
  /** Whether replies carry the SMS codes that no phone will receive here. */
  readonly showsCodes: boolean;
  /** Epoch milliseconds by the service's clock, which the test controls can shift. */
  now(): number;
  /** The time now as 2024-05-06T12:34:56.000Z. */
  timestamp(): string;
  /** Sends a packet to every socket of a user and gives the tokens of those sockets. */
  push(uid: number, packet: Packet, onlyToken?: string): string[];
  isConnected(uid: number): boolean;
  /** Closes the sockets of one sign-in, after a last packet that says why. */
  disconnect(token: string, lastPacket?: Packet): void;
  /** Runs `work` in one transaction: all of its writes or none. */
  transaction<T>(work: () => T): T;
}

/** One request or socket packet of a signed-in user. Nothing of the input may say who the caller is. */
export interface Call {
  service: Service;
  /** 0 when nobody is signed in, which only open operations see. */
  uid: number;
  /** Names the caller's sign-in, and so the device. It is not the secret itself and may be stored. */
  token: string;
  input: JsonMap;
  /** Sends a packet back on the socket that the call came from; nothing on a REST call. */
  reply(packet: Packet): void;
  /** Sends a packet to the caller's other sockets: other devices, and other tabs of this one. */
  pushElsewhere(packet: Packet): void;
}

type Result = Json | undefined | void;
export type Operation = (call: Call) => Result | Promise<Result>;

/** A subject of the service: its tables, its operations, and its part of the sample data. */
export interface Family {
  /** A change moves the stored rows into the new tables, so a new column needs a default. */
  schema?: string;
  /** By verb and path, such as "GET /api/im/friend/list". */
  operations?: Record<string, Operation>;
  /** As `operations`, for callers without a token. */
  openOperations?: Record<string, Operation>;
  /** By packet type, such as "chat.send". */
  packets?: Record<string, Operation>;
  /** What the sender of a packet hears when it is refused, by the packet's type; without it, a "sys" packet. */
  refusals?: Record<string, (input: JsonMap, refusal: Refusal) => Packet>;
  /** Fills the tables of the schema. It runs when they begin empty, perhaps beside the data that people made. */
  seed?(service: Service): void;
  /** Does what has become due; called every second. */
  tick?(service: Service): void;
}

/** A refusal that the user is meant to read. */
export class Refusal extends Error {
  constructor(
    message: string,
    readonly code = 400,
  ) {
    super(message);
  }
}
