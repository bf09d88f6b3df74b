import type { BranchEpochs, CloudRow, UploadAnswer } from '@/apps/korvel/offline/store/kindOptions';
import { sendEntries } from '@/apps/korvel/offline/sync/sendEntries';
import { roundMoney } from '@/platform/values/money';
import type { PaymentIntent, SaleTransaction, TransactionPayment, TransactionRefund } from './types';

interface Sent {
  sales?: readonly SaleTransaction[];
  refunds?: readonly TransactionRefund[];
  intents?: readonly PaymentIntent[];
}

interface Answer {
  failures?: ReadonlyArray<{ kind: string; id: string; error: string; code?: string }>;
}

const LONGEST_WAIT_MS = 20_000;

/** Stands between the key of a bill and the id of a sale that paid it once more. */
export const AGAIN = ':again:';
const IS_SETTLED = /^This payment was settled already/;

/** The key of the bill, whichever of its sales this is. */
export const billKeyOf = ({ idempotencyKey = '' }: Pick<SaleTransaction, 'idempotencyKey'>): string =>
  idempotencyKey.split(AGAIN)[0] ?? '';

/** Sends what belongs to sales. The cloud takes in each record that adds up, and names the others. */
export async function sendSales(sent: Sent, epochs: BranchEpochs, sittings?: string): Promise<UploadAnswer> {
  const refused = await send(sent, epochs, sittings);
  const again = (sent.sales ?? []).filter(({ id }) => IS_SETTLED.test(refused.get(id)?.message ?? ''));
  if (again.length === 0) return { refused };
  // Another till was paid for the same bill. Both have the money: the owner decides which of the sales is voided.
  for (const { id } of again) refused.delete(id);
  const sales = again.map((sale) => ({
    ...sale,
    idempotencyKey: `${billKeyOf(sale)}${AGAIN}${sale.id}`,
  }));
  for (const [id, refusal] of await send({ sales }, epochs, sittings)) refused.set(id, refusal);
  return { refused };
}

async function send(
  { sales = [], refunds = [], intents = [] }: Sent,
  epochs: BranchEpochs,
  sittings: string | undefined,
) {
  const given = {
    p_transactions: sales.map((sale) => ({
      ...sale,
      idempotencyKey: sale.idempotencyKey ?? `transaction:${sale.id}`,
    })),
    p_refunds: refunds,
    // The trail sends its events itself.
    p_events: [],
    p_payment_intents: intents,
    p_epochs: epochs,
  };
  const of = sales[0] ?? refunds[0] ?? intents[0];
  const data = await sendEntries('korvel_sync_pos_batch', given, {
    of,
    sittings,
    longestMs: LONGEST_WAIT_MS,
  });
  const { failures = [] } = (data ?? {}) as Answer;
  return new Map(failures.map(({ id, error: message, code = 'P0001' }) => [id, { message, code }]));
}

const numberOf = (...values: unknown[]): number => {
  const found = values.find((value) => value !== null && value !== undefined);
  const number = Number(found ?? 0);
  return Number.isFinite(number) ? number : 0;
};
const textOf = (...values: unknown[]): string | undefined => {
  const found = values.find((value) => value !== null && value !== undefined && value !== '');
  return found === undefined ? undefined : String(found);
};
const objectsIn = (value: unknown): CloudRow[] =>
  (Array.isArray(value) ? value : [value]).filter((entry) => typeof entry === 'object' && entry !== null);

function paymentsOf(row: CloudRow, payload: CloudRow): TransactionPayment[] {
  const total = roundMoney(numberOf(row.total, payload.total));
  const source = row.payment_details ?? payload.payments ?? [];
  const payments = objectsIn(source).flatMap((entry, index) => {
    const method = textOf(entry.method, entry.payment_method)?.trim().toLowerCase();
    if (!method) return [];
    return {
      ...entry,
      method,
      amount: roundMoney(numberOf(entry.amount, entry.value, total)),
      idempotencyKey: textOf(entry.idempotencyKey, entry.idempotency_key) ?? `remote:${row.id}:${index}`,
      referenceNumber: textOf(entry.referenceNumber, entry.reference_number),
    } as TransactionPayment;
  });
  const method = textOf(row.payment_method)?.trim().toLowerCase();
  if (payments.length > 0 || !method) return payments;
  return [{ method, amount: total, idempotencyKey: `remote:${row.id}:fallback` } as TransactionPayment];
}

/** A sale of the cloud, wherever it was made. */
export function toSale(row: CloudRow): SaleTransaction {
  const payload = (row.record_payload ?? {}) as CloudRow;
  const createdAt = textOf(row.completed_at, row.created_at) ?? new Date().toISOString();
  const sale: Record<keyof SaleTransaction, unknown> | CloudRow = {
    ...payload,
    id: textOf(row.local_id, row.id),
    transactionNumber: textOf(payload.transactionNumber, row.local_id, row.receipt_number),
    receiptNumber: row.receipt_number,
    businessId: row.business_id,
    branchId: row.branch_id,
    userId: textOf(payload.userId, row.created_by),
    deviceId: row.device_id,
    posUnitId: textOf(row.pos_unit_id, payload.posUnitId),
    shiftId: textOf(row.shift_id, payload.shiftId),
    customerId: textOf(row.customer_id, payload.customerId),
    items: Array.isArray(row.items) ? row.items : [],
    payments: paymentsOf(row, payload),
    subtotal: numberOf(row.subtotal),
    discountTotal: numberOf(row.discount_total),
    taxTotal: numberOf(row.tax_total),
    total: numberOf(row.total),
    serviceChargeTotal: numberOf(payload.serviceChargeTotal),
    status: row.status === 'held' || row.status === 'draft' ? 'completed' : row.status,
    syncStatus: 'synced',
    createdAt: new Date(createdAt).toISOString(),
    updatedAt: new Date(textOf(row.updated_at) ?? createdAt).toISOString(),
    operationalOrderId: textOf(row.operational_order_id),
    idempotencyKey: textOf(row.idempotency_key),
  };
  return sale as unknown as SaleTransaction;
}
