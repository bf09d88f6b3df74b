import type { SqlDatabase } from './sqlite.types';

/**
 * Writers append to a log instead of copying pages twice, and readers need not wait for them. What was stored survives a power cut
 * in the same second.
 */
export async function keepWriteAheadLog(database: SqlDatabase): Promise<void> {
  await database.first('PRAGMA journal_mode = WAL');
  await database.first('PRAGMA synchronous = FULL');
}
