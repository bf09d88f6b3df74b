import { declareTable, readRows, writeTogether } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import './stockLedger';

// The stock of each item, and of each of its expiry batches, as it was when the morning's report was made:
// the evening's begins there. Only the last morning of a branch is kept, and only on the device that made the
// report.
declareTable({
  name: 'morning_stock',
  async prepare(sql) {
    await sql.run(`CREATE TABLE IF NOT EXISTS morning_stock (
      business_id TEXT NOT NULL, branch_id TEXT NOT NULL, item TEXT NOT NULL, quantity REAL NOT NULL,
      taken_at TEXT NOT NULL, PRIMARY KEY (business_id, branch_id, item)) WITHOUT ROWID`);
  },
});

export async function keepMorningStock({ businessId, branchId }: BranchScope): Promise<void> {
  const branch = [businessId, branchId];
  await writeTogether(async ({ sql }) => {
    // A delivery that came in while the report was made is in these numbers.
    const takenAt = new Date().toISOString();
    await sql.run('DELETE FROM morning_stock WHERE business_id = ? AND branch_id = ?', branch);
    await sql.run(
      `INSERT INTO morning_stock
       SELECT business_id, branch_id, item || ':' || lot.key, json_extract(lot.value, '$.quantity'), ?
       FROM stock_levels level, json_each(level.value, '$.lots') lot
       WHERE business_id = ? AND branch_id = ? AND entered_at IS NOT NULL
       UNION ALL
       SELECT business_id, branch_id, item || ':', round(quantity - (
         SELECT total(json_extract(lot.value, '$.quantity')) FROM json_each(level.value, '$.lots') lot), 6), ?
       FROM stock_levels level WHERE business_id = ? AND branch_id = ? AND entered_at IS NOT NULL`,
      [takenAt, ...branch, takenAt, ...branch],
    );
  });
}

export interface MorningStock {
  takenAt: string;
  /**
   * The quantities by item and batch, "<item>:<batch>"; what was never in stock, or never counted, is
   * missing.
   */
  quantities: ReadonlyMap<string, number>;
}

/** Null without a report since then. */
export async function morningStockSince(
  { businessId, branchId }: BranchScope,
  since: string,
): Promise<MorningStock | null> {
  const rows = await readRows<{ item: string; quantity: number; taken_at: string }>(
    'SELECT item, quantity, taken_at FROM morning_stock WHERE business_id = ? AND branch_id = ? AND taken_at >= ?',
    [businessId, branchId, since],
  );
  const [first] = rows;
  return first
    ? { takenAt: first.taken_at, quantities: new Map(rows.map(({ item, quantity }) => [item, quantity])) }
    : null;
}
