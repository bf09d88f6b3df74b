import type { KeyValueStore } from './keyValueStore.types';
import { openDatabase } from './sqlite';
import { createSqlKeyValueStore } from './sqlKeyValueStore';

export type { KeyValueChanges, KeyValueStore } from './keyValueStore.types';

export const keyValueStore: KeyValueStore = createSqlKeyValueStore(async () => {
  const database = await openDatabase('key-value.db');
  // Writers append to a log instead of copying pages twice: a sale is stored in a fraction of the time.
  await database.first('PRAGMA journal_mode = WAL');
  return database;
});
