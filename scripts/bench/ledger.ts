/*
 * Fills one scope of the ledger with made-up sales, then times the store's paging and writing
 * beside hand-written SQL on the table ledger_rows. The pages come first, because they do the
 * filling that the writes then add to. Both sides take their records from the same generator.
 */
import { businessModuleLedgerStore } from '@/apps/korvel/offline/store/businessModuleLedgerStore';
import { openDatabase } from '@/platform/sqlite';
import { type Comparison, compare, report } from './compare';

// What the ledger of sales costs beside the same work in plain SQL, on the same database.

const FILE = 'business-module-projections.db';
const scope = { module: 'commerce', businessId: 'b1', branchId: 'main', dataset: 'sales' };
/**
 * The values of scope in order, joined by colons. The plain SQL finds and writes its rows by this
 * key, so a change to scope has to be made here too.
 */
const SCOPE_KEY = 'commerce:b1:main:sales';
const RECORDS = 100_000;
const LIMIT = 1.5;

/**
 * The number alone decides the whole record. Each sale comes a minute after the one before and its
 * id is padded to seven digits, so time and id sort alike: sale(50000) is sale-0050000 at
 * 2026-02-04T17:20:00.000Z.
 */
function sale(number: number) {
  return {
    id: `sale-${String(number).padStart(7, '0')}`,
    createdAt: new Date(Date.UTC(2026, 0, 1) + number * 60_000).toISOString(),
    status: number % 50 === 0 ? 'voided' : 'completed',
    customerId: number % 3 === 0 ? `customer-${number % 500}` : undefined,
    receiptNumber: `RCP-20260101-ABC123-${number}`,
    transactionNumber: `TX-20260101-ABC123-${number}`,
    total: (number % 900) + 0.5,
    items: [1, 2, 3].map((line) => ({
      productId: `product-${number % 97}-${line}`,
      quantity: line,
      price: 25,
    })),
  };
}

const batch = (from: number, size: number) => Array.from({ length: size }, (_, index) => sale(from + index));

async function fill() {
  for (let from = 0; from < RECORDS; from += 5000) {
    await businessModuleLedgerStore.upsert(scope, batch(from, 5000));
  }
}

/** Pages of 100 sales, newest first, against the same rows asked for and decoded by hand. */
export async function pageOfLedger(): Promise<Comparison[]> {
  await fill();
  const database = await openDatabase(FILE);
  const read = async (where: string, params: string[]) => {
    const rows = await database.all<{ value: string }>(
      `SELECT value FROM ledger_rows WHERE ${where} ORDER BY created_at DESC, entity_id DESC LIMIT 100`,
      params,
    );
    return rows.map(({ value }) => JSON.parse(value));
  };
  const middle = sale(RECORDS / 2);
  // The cursor names the middle sale by time and id. No two sales share a minute, so the plain
  // query can go by time alone: it gets sales 49,999 down to 49,900.
  const after = JSON.stringify([middle.createdAt, middle.id]);
  return [
    await compare(`The newest 100 of ${RECORDS} sales`, {
      limit: LIMIT,
      plain: () => read('scope_key = ?', [SCOPE_KEY]),
      ours: () => businessModuleLedgerStore.pageAfter(scope, { limit: 100 }),
    }),
    await compare(`100 from the middle of ${RECORDS} sales`, {
      limit: LIMIT,
      plain: () => read('scope_key = ? AND created_at < ?', [SCOPE_KEY, middle.createdAt]),
      ours: () => businessModuleLedgerStore.pageAfter(scope, { limit: 100, after }),
    }),
  ];
}

const COLUMNS =
  'scope_key, entity_id, created_at, status, customer_id, receipt_norm, transaction_norm, value, updated_at';

/** 250 new sales in one call, against plain inserts of the same rows into the same table. */
export async function writeToLedger(): Promise<Comparison> {
  const database = await openDatabase(FILE);
  let next = RECORDS;
  const take = () => {
    // Both sides draw from this one counter, so no batch repeats an id of this run: the first
    // starts at 100,250, the next at 100,500.
    next += 250;
    return batch(next, 250);
  };
  return compare('Writing 250 sales', {
    limit: LIMIT,
    plain: () =>
      database.runMany(
        `INSERT INTO ledger_rows (${COLUMNS}) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)`,
        take().map((record) => [
          SCOPE_KEY,
          record.id,
          record.createdAt,
          record.status,
          record.customerId ?? null,
          record.receiptNumber,
          record.transactionNumber,
          JSON.stringify(record),
          0,
        ]),
      ),
    ours: () => businessModuleLedgerStore.upsert(scope, take()),
  });
}

export const ledgerComparisons = async (): Promise<Comparison[]> => [
  ...(await pageOfLedger()),
  await writeToLedger(),
];

if (require.main === module) void ledgerComparisons().then(report);
