import {
  branchPartOfScopeKey,
  type ProjectionScope,
  stateScopeKey,
} from '@/apps/korvel/offline/store/projectionScope';
import { addMissingColumns, placeholders, storeDatabase } from '@/apps/korvel/offline/store/storeDatabase';
import { registerStore } from '@/apps/korvel/offline/store/storeRegistry';
import type { SqlExecutor, SqlValue } from '@/platform/sqlite';

export type { ProjectionScope } from '@/apps/korvel/offline/store/projectionScope';

export interface StateRowIndex {
  sortAt?: string;
  groupId?: string;
  kind?: string;
  status?: string;
  searchText?: string;
}

export interface StateRowChange {
  table: string;
  entityId: string;
  /** Absent for a deletion. */
  record?: object | null;
  deleted?: boolean;
  updatedAt?: string;
  index?: StateRowIndex;
}

export interface StateRow<R = Record<string, unknown>> {
  table: string;
  entityId: string;
  record: R;
  updatedAt: string;
  sortAt: string;
  groupId?: string;
  kind?: string;
  status?: string;
  searchText?: string;
}

export interface StatePage<R = Record<string, unknown>> {
  rows: StateRow<R>[];
  nextCursor: string | null;
}

export interface StateQuery extends ProjectionScope {
  table: string;
  limit?: number;
  after?: string | null;
  groupId?: string;
  kind?: string;
  status?: string;
  statuses?: readonly string[];
  /** Compared with `sortAt`; a date alone includes the whole of that day. */
  from?: string;
  to?: string;
  search?: string;
}

const INDEX_COLUMNS = ['sort_at', 'group_id', 'kind', 'status', 'search_text'];
const NEWEST_FIRST = 'sort_at DESC, entity_id DESC';

/** Holds all that a search compares, so that it reads no records but those it has found. */
const TIME_INDEX = `CREATE INDEX state_scope_table_time_idx ON state_rows (scope_key, table_name, ${NEWEST_FIRST},
  group_id, kind, status, search_text)`;

async function prepare(database: SqlExecutor) {
  await database.run(`CREATE TABLE IF NOT EXISTS state_rows (
    scope_key TEXT NOT NULL, table_name TEXT NOT NULL, entity_id TEXT NOT NULL, updated_at TEXT NOT NULL,
    sort_at TEXT NOT NULL, group_id TEXT, kind TEXT, status TEXT, search_text TEXT, value TEXT NOT NULL,
    PRIMARY KEY (scope_key, table_name, entity_id))`);
  await addMissingColumns(database, 'state_rows', INDEX_COLUMNS);
  const timeIndex = await database.first<{ sql: string }>(
    "SELECT sql FROM sqlite_schema WHERE type = 'index' AND name = 'state_scope_table_time_idx'",
  );
  // Earlier versions had an index of this name over other columns.
  if (timeIndex?.sql !== TIME_INDEX) {
    await database.run('DROP INDEX IF EXISTS state_scope_table_time_idx');
    await database.run(TIME_INDEX);
  }
  for (const column of ['group_id', 'kind', 'status']) {
    await database.run(`CREATE INDEX IF NOT EXISTS state_scope_table_${column.replace('_id', '')}_time_idx
      ON state_rows (scope_key, table_name, ${column}, ${NEWEST_FIRST})`);
  }
  // Found through the index: a search of the table would read every record of the device at every start.
  await database.run(`UPDATE state_rows SET sort_at = updated_at WHERE rowid IN (
    SELECT rowid FROM state_rows INDEXED BY state_scope_table_time_idx WHERE sort_at IS NULL OR sort_at = '')`);
}

const file = storeDatabase({ fileName: 'business-module-state.db', prepare, writeAheadLog: true });

const UPSERT = `INSERT INTO state_rows (scope_key, table_name, entity_id, updated_at, sort_at, group_id, kind,
    status, search_text, value) VALUES (${placeholders(10)})
  ON CONFLICT (scope_key, table_name, entity_id) DO UPDATE SET updated_at = excluded.updated_at,
    sort_at = excluded.sort_at, group_id = excluded.group_id, kind = excluded.kind, status = excluded.status,
    search_text = excluded.search_text, value = excluded.value`;

function toRow(scopeKey: string, change: StateRowChange): SqlValue[] {
  const { table, entityId, record, index = {}, updatedAt = new Date().toISOString() } = change;
  return [
    scopeKey,
    table,
    entityId,
    updatedAt,
    index.sortAt ?? updatedAt,
    index.groupId ?? null,
    index.kind ?? null,
    index.status ?? null,
    index.searchText?.toLowerCase() ?? null,
    JSON.stringify(record),
  ];
}

interface FoundRow {
  entity_id: string;
  updated_at: string;
  sort_at: string;
  group_id: string | null;
  kind: string | null;
  status: string | null;
  search_text: string | null;
  value: string;
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

function parseCursor(after: string | null | undefined): { sortAt: string; entityId: string } | null {
  const cursor = parse(after ?? '') as { sortAt?: unknown; entityId?: unknown } | null | undefined;
  const { sortAt, entityId } = cursor ?? {};
  return typeof sortAt === 'string' && typeof entityId === 'string' ? { sortAt, entityId } : null;
}

/** The newest rows of one status, or of whatever status. */
function placesOf(query: StateQuery, status: string | undefined, limit: number) {
  const conditions = ['scope_key = ?', 'table_name = ?'];
  const params: SqlValue[] = [stateScopeKey(query), query.table];
  const add = (condition: string, ...values: SqlValue[]) => {
    conditions.push(condition);
    params.push(...values);
  };
  if (query.groupId) add('group_id = ?', query.groupId);
  if (query.kind) add('kind = ?', query.kind);
  if (query.status) add('status = ?', query.status);
  if (status) add('status = ?', status);
  if (query.from) add('sort_at >= ?', query.from);
  if (query.to) add('sort_at <= ?', `${query.to}\uffff`);
  const search = query.search?.trim().toLowerCase();
  if (search) add('search_text LIKE ?', `%${search}%`);
  const cursor = parseCursor(query.after);
  if (cursor) add('(sort_at, entity_id) < (?, ?)', cursor.sortAt, cursor.entityId);
  return {
    sql: `SELECT rowid AS place, sort_at, entity_id FROM state_rows ${search ? 'INDEXED BY state_scope_table_time_idx' : ''}
      WHERE ${conditions.join(' AND ')} ORDER BY ${NEWEST_FIRST} LIMIT ?`,
    params: [...params, limit],
  };
}

function toStateRow<R>(table: string, found: FoundRow): StateRow<R>[] {
  const record = parse(found.value);
  if (record === undefined) return [];
  return [
    {
      table,
      entityId: found.entity_id,
      record: record as R,
      updatedAt: found.updated_at,
      sortAt: found.sort_at,
      groupId: found.group_id ?? undefined,
      kind: found.kind ?? undefined,
      status: found.status ?? undefined,
      searchText: found.search_text ?? undefined,
    },
  ];
}

/** Records of many kinds with just enough beside them to be listed, filtered, searched and paged. */
export const businessModuleStateStore = {
  /** All changes of a call or none of them. */
  async apply(scope: ProjectionScope, changes: readonly StateRowChange[]): Promise<void> {
    if (changes.length === 0) return;
    const scopeKey = stateScopeKey(scope);
    await (await file.open()).transaction(async (tx) => {
      for (const change of changes) {
        if (change.record && !change.deleted) await tx.run(UPSERT, toRow(scopeKey, change));
        else {
          await tx.run('DELETE FROM state_rows WHERE scope_key = ? AND table_name = ? AND entity_id = ?', [
            scopeKey,
            change.table,
            change.entityId,
          ]);
        }
      }
    });
  },

  async page<R = Record<string, unknown>>(query: StateQuery): Promise<StatePage<R>> {
    const limit = Math.max(1, Math.min(500, Math.floor(query.limit ?? 100) || 1));
    const statuses = [...new Set(query.statuses?.filter(Boolean))];
    // Each status is read off its index. Asked for all at once, SQLite would sort every row that has one of them.
    const places = (statuses.length > 0 ? statuses : [undefined]).map((status) =>
      placesOf(query, status, limit),
    );
    const found = await (await file.open()).all<FoundRow>(
      `SELECT entity_id, updated_at, sort_at, group_id, kind, status, search_text, value
       FROM state_rows WHERE rowid IN (
         SELECT place FROM (${places.map(({ sql }) => `SELECT * FROM (${sql})`).join(' UNION ALL ')})
         ORDER BY ${NEWEST_FIRST} LIMIT ?)
       ORDER BY ${NEWEST_FIRST}`,
      [...places.flatMap(({ params }) => params), limit],
    );
    // The last row that was read, even if its record is unreadable: the paging must get past it.
    const last = found.length === limit ? found.at(-1) : undefined;
    return {
      rows: found.flatMap((row) => toStateRow<R>(query.table, row)),
      nextCursor: last ? JSON.stringify({ sortAt: last.sort_at, entityId: last.entity_id }) : null,
    };
  },

  async clearScope(scope: ProjectionScope): Promise<void> {
    await (await file.open()).run('DELETE FROM state_rows WHERE scope_key = ?', [stateScopeKey(scope)]);
  },

  /** Rows without a status are counted under the empty text. */
  async statusCounts(query: ProjectionScope & { table: string }): Promise<Record<string, number>> {
    const found = await (await file.open()).all<{ status: string | null; count: number }>(
      `SELECT status, COUNT(*) AS count FROM state_rows
       WHERE scope_key = ? AND table_name = ? GROUP BY status`,
      [stateScopeKey(query), query.table],
    );
    const counts: Record<string, number> = {};
    for (const { status, count } of found) counts[status ?? ''] = (counts[status ?? ''] ?? 0) + Number(count);
    return counts;
  },
};

const COLUMNS = ['scope_key', 'table_name', 'entity_id', 'updated_at', ...INDEX_COLUMNS, 'value'];
const ROWS_OF_A_COPY = 500;

/** Lists that a business keeps when the records of one of its branches are reset. */
const DEFINITION_TABLES = ['menu_items', 'modifier_groups', 'laundry_services'];

registerStore({
  name: 'state',
  async copyOut(after) {
    const [scopeKey = '', table = '', entityId = ''] = JSON.parse(after ?? '[]') as string[];
    const found = await (await file.open()).all<Record<string, SqlValue>>(
      `SELECT ${COLUMNS.join(', ')} FROM state_rows WHERE (scope_key, table_name, entity_id) > (?, ?, ?)
       ORDER BY scope_key, table_name, entity_id LIMIT ?`,
      [scopeKey, table, entityId, ROWS_OF_A_COPY],
    );
    const rows = found.map((row) => {
      const columns = COLUMNS.map((column) => row[column]);
      return [JSON.stringify(columns.slice(0, 3)), JSON.stringify(columns)] as const;
    });
    return { rows, next: found.length === ROWS_OF_A_COPY ? (rows.at(-1)?.[0] ?? null) : null };
  },
  async putBack(rows) {
    const readable = rows
      .map(([, columns]) => parse(columns))
      .filter((row): row is SqlValue[] => Array.isArray(row) && row.length === COLUMNS.length);
    await (await file.open()).runMany(UPSERT, readable);
  },
  async empty(branch) {
    const database = await file.open();
    if (!branch) {
      await database.run('DELETE FROM state_rows');
      return;
    }
    // A record that names no branch belongs to the whole business, and so does a damaged one for all we know.
    await database.run(
      `DELETE FROM state_rows WHERE instr(scope_key, ?) > 0
         AND table_name NOT IN (${placeholders(DEFINITION_TABLES.length)})
         AND CASE WHEN json_valid(value)
           THEN COALESCE(json_extract(value, '$.branchId'), json_extract(value, '$.branch_id')) END = ?`,
      [branchPartOfScopeKey(branch), ...DEFINITION_TABLES, branch.branchId],
    );
  },
  forget: file.forget,
});
