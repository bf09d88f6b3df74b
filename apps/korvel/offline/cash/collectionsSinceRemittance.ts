import type { PaymentMethodKey } from '@/apps/korvel/offline/pos/types';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import { readRows, type Together } from '@/apps/korvel/offline/store/businessFile';
import { remittances } from './cashLedger';
import { cashLeftByKind, type Drawer } from './drawerCashRecords';

/** The money taken since the last hand-over. Cash counts until it is handed over, however old it is. */
export interface CollectionsSinceRemittance {
  cashTotal: number;
  otherPaymentTotal: number;
  totalSales: number;
  cashTransactionCount: number;
  transactionCount: number;
  byPaymentMethod: Partial<Record<PaymentMethodKey, number>>;
  latestRemittanceAt?: string;
}

/** A shop that never hands over would have all its years added up on every look. */
const LOOKS_BACK_MS = 31 * 24 * 60 * 60 * 1000;

export async function summarizeCollectionsSinceLastRemittance(
  drawer: Drawer,
  until = new Date().toISOString(),
  together?: Together,
): Promise<CollectionsSinceRemittance> {
  const { businessId, branchId, posUnitId = null } = drawer;
  const ofUnit = '(? IS NULL OR unit IS NULL OR unit = ?)';
  const [latest] = await remittances.select<{ cutoff: string }>(
    'cutoff',
    { businessId, branchId },
    {
      where: `is_effective = 1 AND cutoff <= ? AND ${ofUnit}`,
      params: [until, posUnitId, posUnitId],
      order: 'cutoff DESC',
      limit: 1,
    },
    together,
  );
  const since = latest?.cutoff ?? new Date(Date.parse(until) - LOOKS_BACK_MS).toISOString();
  const period = [businessId, branchId, since, until, posUnitId, posUnitId];
  const tenders = await readRows<{ method: PaymentMethodKey; amount: number }>(
    `SELECT method, sum(amount) AS amount FROM (
       SELECT json_extract(p.value, '$.method') AS method, json_extract(p.value, '$.amount') AS amount
       FROM sales, json_each(sales.value, '$.payments') p
       WHERE business_id = ? AND branch_id = ? AND created_at > ? AND created_at <= ? AND counts = 1 AND ${ofUnit}
       UNION ALL
       SELECT json_extract(p.value, '$.method'), -json_extract(p.value, '$.amount')
       FROM sale_refunds r, json_each(r.value, '$.tenderAllocations') p
         JOIN sales s ON s.business_id = r.business_id AND s.id = r.sale
       WHERE r.business_id = ? AND r.branch_id = ? AND r.created_at > ? AND r.created_at <= ?
         AND (? IS NULL OR s.unit IS NULL OR s.unit = ?)
     ) WHERE method <> 'cash' GROUP BY method`,
    [...period, ...period],
    together,
  );
  const withoutCash = await salesLedger.count(
    { businessId, branchId },
    {
      where: `created_at > ? AND created_at <= ? AND counts = 1 AND cash = 0 AND ${ofUnit}`,
      params: period.slice(2),
    },
    together,
  );
  const cash = await cashLeftByKind(drawer, until, together);
  const sumOf = (list: ReadonlyArray<{ amount: number }>) =>
    list.reduce((sum, { amount }) => sum + Math.round(amount * 100), 0) / 100;
  const cashTotal =
    cash.reduce((sum, { kind, amount }) => (kind === 'sale' || kind === 'refund' ? sum + amount : sum), 0) /
    100;
  const cashTransactionCount = cash.reduce(
    (sum, { kind, count }) => (kind === 'sale' ? sum + count : sum),
    0,
  );
  const otherPaymentTotal = sumOf(tenders);
  return {
    cashTotal,
    otherPaymentTotal,
    totalSales: (Math.round(cashTotal * 100) + Math.round(otherPaymentTotal * 100)) / 100,
    cashTransactionCount,
    transactionCount: cashTransactionCount + withoutCash,
    byPaymentMethod: {
      ...Object.fromEntries(tenders.map(({ method, amount }) => [method, sumOf([{ amount }])])),
      cash: cashTotal,
    },
    latestRemittanceAt: latest?.cutoff,
  };
}
