import type { SqlValue, Statement } from './Database';

/** A synchronous SQLite connection. */
export interface Connection {
  all(sql: string, params?: readonly SqlValue[]): object[];
  run(sql: string, params?: readonly SqlValue[]): void;
}

/**
 * Runs every batch in one transaction, each of them wholly or not at all. Gives the error of each batch, or none.
 * Fails when the transaction itself does; then no batch was written.
 */
export function runTogether(
  connection: Connection,
  batches: readonly (readonly Statement[])[],
): (Error | undefined)[] {
  connection.run('BEGIN IMMEDIATE');
  try {
    const errors = batches.map((statements) => runBatch(connection, statements));
    connection.run('COMMIT');
    return errors;
  } catch (error) {
    try {
      connection.run('ROLLBACK');
    } catch {
      // A full disk has ended the transaction already.
    }
    throw error;
  }
}

function runBatch(connection: Connection, statements: readonly Statement[]): Error | undefined {
  connection.run('SAVEPOINT batch');
  let failure: Error | undefined;
  try {
    for (const { sql, params } of statements) connection.run(sql, params);
  } catch (error) {
    failure = error instanceof Error ? error : new Error(String(error));
    connection.run('ROLLBACK TO batch');
  }
  connection.run('RELEASE batch');
  return failure;
}
