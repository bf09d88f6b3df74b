import { remittances } from '@/apps/korvel/offline/cash/cashLedger';
import type { Remittance, RemittanceRecipient, RemittanceStatus } from '@/apps/korvel/offline/cash/records';
import type { RecordPage } from '@/apps/korvel/offline/store/recordKinds';
import type { SqlValue } from '@/platform/sqlite';
import { deleteDeductionsForSource, recordCollection, recordDeduction } from './cashMovements';
import { reviewRemittance } from './reviewRemittance';
import { submitRemittance } from './submitRemittance';

export interface RemittanceFilters {
  /** "YYYY-MM-DD", both included. */
  from?: string;
  to?: string;
  cashierId?: string;
  status?: RemittanceStatus;
  destination?: RemittanceRecipient['destination'];
  difference?: 'balanced' | 'shortage' | 'overage';
  search?: string;
}

const SIGN = { balanced: '= 0', shortage: '< 0', overage: '> 0' } as const;

/** One page of a branch's hand-overs, newest first. */
export async function pageRemittances(
  { businessId, branchId }: { businessId: string; branchId: string },
  filters: RemittanceFilters = {},
  { after, limit = 20 }: { after?: string | null; limit?: number } = {},
): Promise<RecordPage<Remittance>> {
  const { from, to, cashierId, status, destination, difference, search } = filters;
  const conditions: Array<[condition: string, ...params: Array<SqlValue | undefined>]> = [
    ['business_date >= ?', from],
    ['business_date <= ?', to],
    ['cashier = ?', cashierId],
    // One whose receipts were handed over twice waits for the owner as well.
    [`status ${status === 'pending_owner_approval' ? "IN (?, 'needs_review')" : '= ?'}`, status],
    ['destination = ?', destination],
    ['instr(search, ?) > 0', search?.trim().toLowerCase() || undefined],
  ];
  const given = conditions.filter(([, value]) => value !== undefined);
  return remittances.page(
    { businessId, branchId },
    {
      by: 'created_at',
      descending: true,
      where: [
        ...given.map(([condition]) => condition),
        ...(difference ? [`difference ${SIGN[difference]}`] : []),
      ].join(' AND '),
      params: given.map(([, value]) => value ?? null),
      after,
      limit,
    },
  );
}

export const remittanceService = {
  submit: submitRemittance,
  review: reviewRemittance,
  page: pageRemittances,
  get: (businessId: string, id: string) => remittances.get({ businessId }, id),
  recordDeduction,
  deleteDeductionsForSource,
  recordCollection,
};
