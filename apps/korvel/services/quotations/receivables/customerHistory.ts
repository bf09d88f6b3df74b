import { customerById } from '@/apps/korvel/offline/customers/customerBook';
import {
  countDealings,
  type DealingQuery,
  pageOfDealings,
  sumsOfCustomer,
} from '@/apps/korvel/offline/orders/quotations/customerDealings';
import type { AccountDetails, DeedDetails } from '@/apps/korvel/offline/orders/quotations/dealings';
import type { RecordPage } from '@/apps/korvel/offline/store/businessRecord';
import type { Branch } from '@/apps/korvel/services/orders/changeOrder';
import { searchForm } from '@/platform/values/searchForm';
import { plenboAccountingRepository } from './plenboAccountingRepository';

/** One line of what a customer and the branch had to do with each other. */
export interface PlenboHistoryRow extends AccountDetails {
  id: string;
  customerId: string;
  customerName: string;
  branchId: string;
  documentType: string;
  documentNumber: string;
  /** "YYYY-MM-DD" */
  effectiveDate: string;
  amount: number;
  status: string;
  /** Known to whoever shows or prints the rows. */
  branchName?: string;
}

export interface HistoryQuery extends Branch {
  customerId: string;
  documentType?: string;
  status?: string;
  /** Part of a number. */
  search?: string;
  dateFrom?: string;
  dateTo?: string;
  serialNumber?: string;
  equipmentModel?: string;
  repairDate?: string;
}

interface Page {
  after?: string | null;
  limit?: number;
}

const asStored = (query: HistoryQuery): DealingQuery => ({
  businessId: query.businessId,
  branchId: query.branchId,
  customerId: query.customerId,
  type: query.documentType,
  status: query.status,
  from: query.dateFrom,
  until: query.dateTo,
  number: searchForm(query.search),
  model: searchForm(query.equipmentModel),
  serial: searchForm(query.serialNumber),
  repaired: query.repairDate,
});

/** Newest first. */
export async function customerHistory(
  query: HistoryQuery,
  { after, limit = 25 }: Page = {},
): Promise<RecordPage<PlenboHistoryRow>> {
  const { customerId, branchId } = query;
  const [{ records, next }, customer] = await Promise.all([
    pageOfDealings('account', asStored(query), { after, limit }),
    customerById(customerId),
  ]);
  const customerName = customer?.customerName ?? 'Customer';
  const rows = records.map(({ id, type, number, place, centavos, status, more }) => ({
    ...more,
    id,
    customerId,
    customerName,
    branchId,
    documentType: type,
    documentNumber: number,
    effectiveDate: place.slice(0, 10),
    amount: (centavos ?? 0) / 100,
    status: status ?? '',
  }));
  return { records: rows, next };
}

export const countHistory = (query: HistoryQuery): Promise<number> => countDealings(asStored(query));

/** The figures at the top of a customer's page. */
export async function customerSummary({ businessId, branchId }: Branch, customerId: string) {
  const branch = { businessId, branchId };
  const [{ open, late }, sums] = await Promise.all([
    plenboAccountingRepository.sumReceivables(branch, { customerId }),
    sumsOfCustomer(branch, customerId),
  ]);
  const countOf = (type: string) => sums.get(type)?.count ?? 0;
  return {
    openReceivables: open,
    overdueBalance: late,
    totalPaid: (sums.get('payment')?.centavos ?? 0) / 100,
    quotationCount: countOf('quotation'),
    jobOrderCount: countOf('job_order'),
    statementCount: countOf('statement'),
    documentCount: ['quotation', 'statement', 'sales_receipt', 'transaction_history'].reduce(
      (sum, type) => sum + countOf(type),
      0,
    ),
  };
}

export interface CustomerDeed extends DeedDetails {
  id: string;
  /** "quotation.accepted" */
  action: string;
  documentNumber: string;
  createdAt: string;
}

/** Who did what, newest first: the items of the orders and papers themselves say so, and nobody can change them. */
export async function customerAudit(
  { businessId, branchId }: Branch,
  customerId: string,
  { after, limit = 25 }: Page = {},
): Promise<RecordPage<CustomerDeed>> {
  const { records, next } = await pageOfDealings(
    'deed',
    { businessId, branchId, customerId },
    { after, limit },
  );
  return {
    records: records.map(({ id, type: action, number: documentNumber, place: createdAt, more }) => ({
      id,
      action,
      documentNumber,
      createdAt,
      ...more,
    })),
    next,
  };
}
