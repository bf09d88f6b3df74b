import { clinicRights } from '@/apps/korvel/offline/clinic/clinicRights';
import type { Period } from '@/apps/korvel/offline/figures/figures';
import { toSale } from '@/apps/korvel/offline/sales/salesCloud';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import type { RecordPage } from '@/apps/korvel/offline/store/businessRecord';
import type { CloudRow } from '@/apps/korvel/offline/store/kindOptions';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { nameInTrail } from '@/apps/korvel/services/customers/nameInTrail';
import { getBusinessVertical } from '@/apps/korvel/services/editions/businessVerticals';
import { whoMay } from '@/apps/korvel/services/session/rights/requireRight';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { openCloud } from '@/platform/cloud/openCloud';
import { startOfBusinessDay } from '@/platform/values/businessDate';

/** Whom a clinic treats is for those who see everybody's patients: an owner's phone watches the money. */
async function withoutPatients(sales: readonly SaleTransaction[]): Promise<SaleTransaction[]> {
  if (await whoMay(clinicRights.everyPatient)) return [...sales];
  return sales.map((sale) => {
    const { businessVertical, customerName } = sale;
    if (!customerName || !getBusinessVertical(businessVertical).hasPatients) return sale;
    const name = nameInTrail({ customerName }, sale);
    return { ...sale, customerName: name, customerId: undefined, discountIdRef: undefined, note: undefined };
  });
}

/** The newest receipts of a branch, as many as are looked at: from this device where they are here, else from the cloud. */
export async function pageMonitoredSales(
  branch: BranchScope,
  { from, until }: Period,
  { after, limit, isHere }: { after: string | null; limit: number; isHere: boolean },
): Promise<RecordPage<SaleTransaction>> {
  const [start, end] = [startOfBusinessDay(from), startOfBusinessDay(until, 1)];
  if (isHere) {
    const found = await salesLedger.page(branch, {
      by: 'created_at',
      descending: true,
      where: 'created_at >= ? AND created_at < ?',
      params: [start, end],
      after,
      limit,
    });
    return { ...found, records: await withoutPatients(found.records) };
  }
  const offset = Number(after ?? 0);
  const cloud = await openCloud();
  const answer = await cloud
    ?.from('korvel_transactions')
    .select('*')
    .eq('business_id', branch.businessId)
    .eq('branch_id', branch.branchId)
    .gte('sold_at', start)
    .lt('sold_at', end)
    .order('sold_at', { ascending: false })
    .order('id', { ascending: false })
    .range(offset, offset + limit - 1)
    .abortSignal(AbortSignal.timeout(15_000));
  if (!answer?.data) throw new UserActionError('The receipts of this branch need an internet connection.');
  const records = await withoutPatients((answer.data as CloudRow[]).map(toSale));
  return { records, next: records.length < limit ? null : String(offset + limit) };
}
