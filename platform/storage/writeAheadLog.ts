import type { SqlDatabase } from './sqlite.types';

/** Writers append to a log instead of copying pages twice, and readers need not wait for them. */
export async function keepWriteAheadLog(database: SqlDatabase, isFullySynced: boolean): Promise<void> {
  await database.first('PRAGMA journal_mode = WAL');
  await database.first(`PRAGMA synchronous = ${isFullySynced ? 'FULL' : 'NORMAL'}`);
}
