import type { SqlExecutor, SqlValue } from '@/platform/sqlite';
import { branchPartOfScopeKey, ledgerScopeKey, type ProjectionScope } from './projectionScope';
import { addMissingColumns, inSlices, placeholders, storeDatabase } from './storeDatabase';
import { registerStore } from './storeRegistry';

export interface LedgerRecord {
  id: string;
  /** ISO text; orders every page. */
  createdAt: string;
  status?: string;
  customerId?: string;
  groupId?: string;
  receiptNumber?: string | number;
  transactionNumber?: string | number;
}

export interface LedgerQuery {
  status?: string;
  customerId?: string;
  groupId?: string;
  limit?: number;
  /** Without a cursor only. */
  offset?: number;
  after?: string | null;
}

export interface LedgerPage<R> {
  rows: R[];
  nextCursor: string | null;
}

const IDS_OF_A_STATEMENT = 400;

const INDEXES = {
  ledger_scope_time_idx: 'scope_key, created_at DESC, entity_id DESC',
  ledger_scope_status_time_idx: 'scope_key, status, created_at DESC, entity_id DESC',
  ledger_scope_customer_time_idx: 'scope_key, customer_id, created_at DESC, entity_id DESC',
  ledger_scope_group_time_idx: 'scope_key, group_id, created_at DESC, entity_id DESC',
  ledger_scope_receipt_idx: 'scope_key, receipt_norm',
  ledger_scope_transaction_idx: 'scope_key, transaction_norm',
};

async function prepare(database: SqlExecutor) {
  await database.run(`CREATE TABLE IF NOT EXISTS ledger_rows (
    scope_key TEXT NOT NULL, entity_id TEXT NOT NULL, created_at TEXT NOT NULL,
    status TEXT, customer_id TEXT, group_id TEXT, receipt_norm TEXT, transaction_norm TEXT,
    value TEXT NOT NULL, updated_at INTEGER NOT NULL, PRIMARY KEY (scope_key, entity_id))`);
  await addMissingColumns(database, 'ledger_rows', ['group_id', 'receipt_norm', 'transaction_norm']);
  for (const [name, columns] of Object.entries(INDEXES)) {
    await database.run(`CREATE INDEX IF NOT EXISTS ${name} ON ledger_rows (${columns})`);
  }
}

const file = storeDatabase({ fileName: 'business-module-projections.db', prepare });

const UPSERT = `INSERT INTO ledger_rows (scope_key, entity_id, created_at, status, customer_id, group_id,
    receipt_norm, transaction_norm, value, updated_at) VALUES (${placeholders(10)})
  ON CONFLICT (scope_key, entity_id) DO UPDATE SET created_at = excluded.created_at, status = excluded.status,
    customer_id = excluded.customer_id, group_id = excluded.group_id, receipt_norm = excluded.receipt_norm,
    transaction_norm = excluded.transaction_norm, value = excluded.value, updated_at = excluded.updated_at`;

/** A number as people type it: "rcp 12 a" finds RCP-12-A. */
const normalizeReference = (reference: unknown): string =>
  String(reference ?? '')
    .toLowerCase()
    .replace(/[^a-z0-9]/g, '');

const toRow = (scopeKey: string, record: LedgerRecord, value = JSON.stringify(record)): SqlValue[] => [
  scopeKey,
  record.id,
  record.createdAt,
  record.status ?? null,
  record.customerId ?? null,
  record.groupId ?? null,
  normalizeReference(record.receiptNumber) || null,
  normalizeReference(record.transactionNumber) || null,
  value,
  Date.now(),
];

function parse<R>(value: string): R | null {
  try {
    return JSON.parse(value) as R;
  } catch {
    return null;
  }
}

function parsePair(text: string | null | undefined): [string, string] | null {
  const pair = parse<unknown>(text ?? '');
  if (!Array.isArray(pair)) return null;
  const [first, second] = pair;
  return typeof first === 'string' && typeof second === 'string' ? [first, second] : null;
}

const limitOf = ({ limit = 100 }: LedgerQuery): number => Math.max(1, Math.min(2000, Math.floor(limit) || 1));

type Cursor = [createdAt: string, id: string];

/** Reads the given columns of a page's rows, or of some of them. */
async function find<Row>(
  columns: string,
  scope: ProjectionScope,
  query: LedgerQuery,
  cursor: Cursor | null,
  part: { limit: number; offset: number },
): Promise<Row[]> {
  const conditions = ['scope_key = ?'];
  const params: SqlValue[] = [ledgerScopeKey(scope)];
  const filters = { status: query.status, customer_id: query.customerId, group_id: query.groupId };
  for (const [column, value] of Object.entries(filters)) {
    if (!value) continue;
    conditions.push(`${column} = ?`);
    params.push(value);
  }
  if (cursor) {
    conditions.push('(created_at, entity_id) < (?, ?)');
    params.push(...cursor);
  }
  return (await file.open()).all<Row>(
    `SELECT ${columns} FROM ledger_rows WHERE ${conditions.join(' AND ')}
     ORDER BY created_at DESC, entity_id DESC LIMIT ? OFFSET ?`,
    [...params, part.limit, part.offset],
  );
}

async function readPage<R extends LedgerRecord>(
  scope: ProjectionScope,
  query: LedgerQuery,
  cursor: Cursor | null,
): Promise<LedgerPage<R>> {
  const limit = limitOf(query);
  const offset = cursor ? 0 : Math.max(0, Math.floor(query.offset ?? 0) || 0);
  const found = await find<{ value: string }>('value', scope, query, cursor, { limit, offset });
  const records = found.map(({ value }) => parse<R>(value));
  const rows = records.filter((record) => record !== null);
  if (found.length < limit) return { rows, nextCursor: null };
  const last = records.at(-1);
  if (last) return { rows, nextCursor: JSON.stringify([last.createdAt, last.id]) };
  // The last record is unreadable, and the paging must get past it all the same.
  const [place] = await find<{ created_at: string; entity_id: string }>(
    'created_at, entity_id',
    scope,
    query,
    cursor,
    { limit: 1, offset: offset + limit - 1 },
  );
  return { rows, nextCursor: place ? JSON.stringify([place.created_at, place.entity_id]) : null };
}

/** Time-ordered records of a branch, served newest first in pages, however many there are. */
export const businessModuleLedgerStore = {
  async upsert(scope: ProjectionScope, records: readonly LedgerRecord[]): Promise<void> {
    if (records.length === 0) return;
    const scopeKey = ledgerScopeKey(scope);
    const rows = records.map((record) => toRow(scopeKey, record));
    await (await file.open()).runMany(UPSERT, rows);
  },

  async remove(scope: ProjectionScope, ids: readonly string[]): Promise<void> {
    if (ids.length === 0) return;
    await (await file.open()).transaction(async (tx) => {
      for (const slice of inSlices(ids, IDS_OF_A_STATEMENT)) {
        await tx.run(
          `DELETE FROM ledger_rows WHERE scope_key = ? AND entity_id IN (${placeholders(slice.length)})`,
          [ledgerScopeKey(scope), ...slice],
        );
      }
    });
  },

  async page<R extends LedgerRecord>(scope: ProjectionScope, query: LedgerQuery = {}): Promise<R[]> {
    return (await readPage<R>(scope, query, null)).rows;
  },

  pageAfter: <R extends LedgerRecord>(
    scope: ProjectionScope,
    query: LedgerQuery = {},
  ): Promise<LedgerPage<R>> => readPage<R>(scope, query, parsePair(query.after)),

  /** By receipt or transaction number, however it is typed. */
  async findByReference<R extends LedgerRecord>(
    scope: ProjectionScope,
    reference: string | number | null | undefined,
  ): Promise<R | null> {
    const normalized = normalizeReference(reference);
    if (!normalized) return null;
    const found = await (await file.open()).first<{ value: string }>(
      'SELECT value FROM ledger_rows WHERE scope_key = ?1 AND (receipt_norm = ?2 OR transaction_norm = ?2) LIMIT 1',
      [ledgerScopeKey(scope), normalized],
    );
    return found ? parse<R>(found.value) : null;
  },

  async clear(scope: ProjectionScope): Promise<void> {
    await (await file.open()).run('DELETE FROM ledger_rows WHERE scope_key = ?', [ledgerScopeKey(scope)]);
  },
};

const ROWS_OF_A_COPY = 1000;

registerStore({
  name: 'ledger',
  async copyOut(after) {
    const [scopeKey = '', entityId = ''] = parsePair(after) ?? [];
    const found = await (await file.open()).all<{ scope_key: string; entity_id: string; value: string }>(
      `SELECT scope_key, entity_id, value FROM ledger_rows WHERE (scope_key, entity_id) > (?, ?)
       ORDER BY scope_key, entity_id LIMIT ?`,
      [scopeKey, entityId, ROWS_OF_A_COPY],
    );
    const rows = found.map((row) => [JSON.stringify([row.scope_key, row.entity_id]), row.value] as const);
    return { rows, next: found.length === ROWS_OF_A_COPY ? (rows.at(-1)?.[0] ?? null) : null };
  },
  async putBack(rows) {
    const written = rows.flatMap(([id, value]) => {
      const place = parsePair(id);
      const record = parse<LedgerRecord>(value);
      return place && record ? [toRow(place[0], record, value)] : [];
    });
    await (await file.open()).runMany(UPSERT, written);
  },
  async empty(branch) {
    const database = await file.open();
    if (!branch) await database.run('DELETE FROM ledger_rows');
    else
      await database.run('DELETE FROM ledger_rows WHERE instr(scope_key, ?) > 0', [
        branchPartOfScopeKey(branch),
      ]);
  },
  forget: file.forget,
});
