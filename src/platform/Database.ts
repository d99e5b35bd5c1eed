export type SqlValue = string | number | null;

export interface Statement {
  sql: string;
  params?: readonly SqlValue[];
}

export interface Database {
  /** False when the rows last only as long as the page, as in a second tab: keep what they were made from then. */
  readonly isDurable: boolean;
  all<Row extends object>(sql: string, params?: readonly SqlValue[]): Promise<Row[]>;
  /** Runs the statements in order, all of them or none. Runs that come in one burst share a transaction. */
  run(...statements: Statement[]): Promise<void>;
}

export interface Databases {
  /** Opens a database file and brings a new or older one to `version` by `upgrade`'s statements. */
  open(name: string, version: number, upgrade: (fromVersion: number) => readonly string[]): Promise<Database>;
}
