import type { JsonRecord } from './moduleSyncRecords';

const BUCKETS = {
  cash: 'cash',
  check: 'check',
  cheque: 'check',
  gcash: 'gcash',
  maya: 'maya',
  qrph: 'qrph',
  qr_ph: 'qrph',
  card: 'card',
  bank_transfer: 'bank_transfer',
  'bank transfer': 'bank_transfer',
  store_credit: 'store_credit',
  'store credit': 'store_credit',
  gift_card: 'gift_card',
  'gift card': 'gift_card',
  utang: 'utang',
  credit: 'utang',
  others: 'others',
  other: 'others',
} as const;

export type PaymentBucket = (typeof BUCKETS)[keyof typeof BUCKETS];
export type PaymentBreakdown = Partial<Record<PaymentBucket, number>>;

/** What a branch took in on one business day, as the cloud adds it up. */
export interface BranchSummary {
  businessDate: string;
  grossSales: number;
  netSales: number;
  transactionCount: number;
  voidCount: number;
  voidTotal: number;
  refundTotal: number;
  refundVoidTotal: number;
  byPaymentMethod: PaymentBreakdown;
  expectedCash: number;
  countedCash: number;
  unreadNotificationCount: number;
  serverUpdatedAt: string;
}

const isRecord = (value: unknown): value is JsonRecord =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

export function normalizePaymentBreakdown(value: unknown): PaymentBreakdown {
  const breakdown: PaymentBreakdown = {};
  if (!isRecord(value)) return breakdown;
  for (const [key, entry] of Object.entries(value)) {
    const amount = Number(entry);
    if (!Number.isFinite(amount)) continue;
    const name = key.trim().toLowerCase();
    const bucket = Object.hasOwn(BUCKETS, name) ? BUCKETS[name as keyof typeof BUCKETS] : 'others';
    breakdown[bucket] = (breakdown[bucket] ?? 0) + amount;
  }
  return breakdown;
}

export function parseBranchSummary(answer: unknown, unreadNotificationCount: number): BranchSummary {
  const row = isRecord(answer) ? answer : {};
  const read = (camel: string, snake: string) => row[camel] ?? row[snake];
  const amount = (camel: string, snake: string) => Number(read(camel, snake) ?? 0) || 0;
  const voidTotal = amount('voidTotal', 'void_total');
  const refundTotal = amount('refundTotal', 'refund_total');
  const refundVoidTotal = read('refundVoidTotal', 'refund_void_total');
  return {
    businessDate: String(read('businessDate', 'business_date') ?? ''),
    grossSales: amount('grossSales', 'gross_sales'),
    netSales: amount('netSales', 'net_sales'),
    transactionCount: amount('transactionCount', 'transaction_count'),
    voidCount: amount('voidCount', 'void_count'),
    voidTotal,
    refundTotal,
    refundVoidTotal: refundVoidTotal == null ? refundTotal + voidTotal : Number(refundVoidTotal) || 0,
    byPaymentMethod: normalizePaymentBreakdown(read('byPaymentMethod', 'by_payment_method')),
    expectedCash: amount('expectedCash', 'expected_cash'),
    countedCash: amount('countedCash', 'counted_cash'),
    unreadNotificationCount,
    serverUpdatedAt: String(read('serverUpdatedAt', 'server_updated_at') ?? new Date().toISOString()),
  };
}
