import { openDatabase, type SqlDatabase, type SqlExecutor } from '@/platform/storage/sqlite';
import { keepWriteAheadLog } from '@/platform/storage/writeAheadLog';

export interface StoreDatabase {
  /** The opened file, shared by everyone who asks. One that would not open is tried again next time. */
  open(): Promise<SqlDatabase>;
  forget(): void;
}

export function storeDatabase(fileName: string): StoreDatabase {
  let opened: Promise<SqlDatabase> | undefined;

  async function openOnce(): Promise<SqlDatabase> {
    const database = await openDatabase(fileName);
    await keepWriteAheadLog(database);
    return database;
  }

  return {
    open() {
      const opening = opened ?? openOnce();
      opened = opening;
      opening.catch(() => {
        if (opened === opening) opened = undefined;
      });
      return opening;
    },
    forget() {
      opened = undefined;
    },
  };
}

/** Gives files of earlier versions the columns that they do not have yet. */
export async function addMissingColumns(
  database: SqlExecutor,
  table: string,
  columns: readonly string[],
  type = 'TEXT',
): Promise<void> {
  const present = await database.all<{ name: string }>(`PRAGMA table_info(${table})`);
  for (const column of columns) {
    if (present.some(({ name }) => name === column)) continue;
    await database.run(`ALTER TABLE ${table} ADD COLUMN ${column} ${type}`);
  }
}

/** Ids that one statement may name. */
export const IDS_OF_A_STATEMENT = 1000;

export function inSlices<T>(items: readonly T[], size: number): T[][] {
  const slices: T[][] = [];
  for (let start = 0; start < items.length; start += size) slices.push(items.slice(start, start + size));
  return slices;
}

export const placeholders = (count: number): string => Array(count).fill('?').join(', ');

/** Removes what a table notes about these records of a kind. */
export async function deleteNotes(
  sql: SqlExecutor,
  table: string,
  { kind, businessId, ids }: { kind: string; businessId: string; ids: readonly string[] },
): Promise<void> {
  for (const slice of inSlices(ids, IDS_OF_A_STATEMENT)) {
    await sql.run(
      `DELETE FROM ${table} WHERE business_id = ? AND kind = ? AND id IN (${placeholders(slice.length)})`,
      [businessId, kind, ...slice],
    );
  }
}
