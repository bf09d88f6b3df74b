import type { Remittance, RemittanceVarianceItem } from '@/apps/korvel/offline/cash/types';
import { isStoredBefore } from '@/apps/korvel/offline/store/tableLayouts';
import type { SqlExecutor } from '@/platform/storage/sqlite';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { namedUuid } from '@/platform/values/namedUuid';
import type { Expense, StoredBill } from './types';

// Cash that was missing because something was paid with it. The hand-over has counted it, so no drawer pays for it again.

const VARIANCE = 'Remittance variance';

const postingOf = (item: RemittanceVarianceItem, remittance: Remittance) => {
  const { id, businessId, branchId, businessDate, createdAt, approvedAt } = remittance;
  const at = approvedAt ?? new Date().toISOString();
  return {
    day: item.occurredOn || businessDate || philippineBusinessDate(createdAt),
    record: {
      businessId,
      branchId,
      amount: item.amount,
      paymentMethod: 'cash' as const,
      paymentNotes: [
        item.notes,
        item.referenceNumber && `Reference: ${item.referenceNumber}`,
        `Linked remittance: ${id}`,
      ]
        .filter(Boolean)
        .join('\n'),
      createdAt: at,
      updatedAt: at,
    },
  };
};

/**
 * The expense that explains missing cash. Its id follows from the item's: however many approve it, on
 * whichever devices, it is booked once.
 */
export function expenseOfVariance(item: RemittanceVarianceItem, remittance: Remittance): Expense {
  const { day: date, record } = postingOf(item, remittance);
  return {
    ...record,
    id: namedUuid('remittance expense', item.id),
    categoryId: 'remittance-variance',
    categoryName: VARIANCE,
    date,
    description: item.title,
    // An expense keeps the name, as somebody types it; a bill keeps the account.
    paidBy: remittance.shift.cashierName,
  };
}

export function billOfVariance(item: RemittanceVarianceItem, remittance: Remittance): StoredBill {
  const { day: dueDate, record } = postingOf(item, remittance);
  return {
    ...record,
    id: namedUuid('remittance bill', item.id),
    name: item.entityName || item.title,
    dueDate,
    category: VARIANCE,
    isRecurring: false,
    paidAt: record.createdAt,
    paidBy: remittance.approvedBy,
    notes: item.title,
  };
}

/** Books what was approved before there were expenses and bills, once. */
export async function takeApprovedVariances<R>(
  sql: SqlExecutor,
  type: 'expense' | 'bill',
  recordOf: (item: RemittanceVarianceItem, remittance: Remittance) => R,
  store: (records: R[]) => Promise<unknown>,
): Promise<void> {
  const part = `${type} variances`;
  if (await isStoredBefore(sql, part, 'taken')) return;
  const exists = await sql.first("SELECT name FROM sqlite_schema WHERE name = 'remittances'");
  const approved = exists
    ? await sql.all<{ value: string }>("SELECT value FROM remittances WHERE status = 'approved'")
    : [];
  const records = approved.flatMap(({ value }) => {
    const remittance: Remittance = JSON.parse(value);
    const open = (remittance.varianceItems ?? []).filter(
      (item) => item.type === type && !item.linkedLedgerId,
    );
    return open.map((item) => recordOf(item, remittance));
  });
  if (records.length > 0) await store(records);
  await sql.run('INSERT OR REPLACE INTO layouts VALUES (?, ?)', [part, 'taken']);
}
