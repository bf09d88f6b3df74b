import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import { readOrder } from '@/apps/korvel/offline/orders/orderState';
import { statusOn } from '@/apps/korvel/offline/orders/quotations/readPaper';
import type { Order } from '@/apps/korvel/offline/orders/records';
import { type BusinessDocument, documents } from '@/apps/korvel/offline/printing/paperRecords';
import type { Item } from '@/apps/korvel/offline/store/recordKinds';
import type { Branch } from '@/apps/korvel/services/orders/changeOrder';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { roundMoney } from '@/platform/values/money';
import { receivableOf } from './receivable';

/** One line of what a customer and the branch had to do with each other. */
export interface PlenboHistoryRow {
  id: string;
  sourceId: string;
  customerId: string;
  customerName: string;
  branchId: string;
  documentType: string;
  documentNumber: string;
  /** "YYYY-MM-DD" */
  effectiveDate: string;
  amount: number;
  status: string;
  equipmentModel?: string;
  serialNumber?: string;
  repairDate?: string;
  /** Who wrote the paper, by name. */
  generatedBy?: string;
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
}

interface Machine {
  model?: string;
  name?: string;
  serialNumber?: string;
  repairDate?: string;
}

function equipmentOf(groups: readonly Machine[]) {
  const joined = (values: ReadonlyArray<string | undefined>) =>
    [...new Set(values.filter(Boolean))].join('; ') || undefined;
  return {
    equipmentModel: joined(groups.map(({ model, name }) => model || name)),
    serialNumber: joined(groups.map(({ serialNumber }) => serialNumber)),
    repairDate: groups.find(({ repairDate }) => repairDate)?.repairDate?.slice(0, 10),
  };
}

/** What became of each quotation, by the paper that counts. */
const statesOf = (own: readonly Order[]): ReadonlyMap<string, string> =>
  new Map(
    own.flatMap((order) => {
      const { paper } = readOrder(order);
      return paper?.issue ? [[paper.issue.id, statusOn(paper.quotation)] as const] : [];
    }),
  );

const rowOfPaper = (
  paper: BusinessDocument,
  states: ReadonlyMap<string, string>,
): Omit<PlenboHistoryRow, 'customerId'> => {
  const { id, sourceId, customerName, branchId, type, number, date, amount, events, snapshot } = paper;
  const isCancelled = events.some(({ kind }) => kind === 'cancelled');
  const { draft, preparedBy } = snapshot as { draft?: { groups?: Machine[] }; preparedBy?: string };
  return {
    ...{ id, sourceId, customerName, branchId, amount },
    documentType: type === 'accounts_receivable' ? 'sales_receipt' : type,
    documentNumber: number,
    effectiveDate: date,
    status: isCancelled ? 'cancelled' : (states.get(id) ?? 'generated'),
    generatedBy: preparedBy,
    ...equipmentOf(draft?.groups ?? []),
  };
};

function rowsOfOrder(order: Order, customerName: string): Array<Omit<PlenboHistoryRow, 'customerId'>> {
  const { branchId, id } = order;
  const receivable = receivableOf(order);
  const jobs = (readOrder(order).paper?.jobs ?? []).map((job) => ({
    ...{ id: `job:${job.id}`, sourceId: job.id, customerName, branchId },
    documentType: 'job_order',
    documentNumber: job.jobOrderNumber,
    effectiveDate: philippineBusinessDate(job.createdAt),
    amount: job.totalAmount,
    status: job.status,
    ...equipmentOf(job.lines.map(({ group }) => group)),
  }));
  if (!receivable) return jobs;
  const { receivableNumber, ledger } = receivable;
  const about = { sourceId: id, customerName, branchId };
  const payments = ledger
    .filter(({ entryType }) => entryType === 'payment')
    .map((payment, index) => ({
      ...about,
      id: `payment:${payment.id}`,
      documentType: 'payment',
      documentNumber: payment.reference || `PAY-${receivableNumber}-${String(index + 1).padStart(2, '0')}`,
      effectiveDate: payment.effectiveAt.slice(0, 10),
      amount: -payment.amount,
      status: 'paid',
    }));
  const owed = {
    ...about,
    id: `receivable:${id}`,
    documentType: 'receivable',
    documentNumber: receivableNumber,
    effectiveDate: philippineBusinessDate(receivable.createdAt),
    amount: receivable.originalAmount,
    status: receivable.status,
  };
  return [...jobs, owed, ...payments];
}

const ofCustomer = (branch: Branch, customerId: string) => {
  const { businessId, branchId } = branch;
  const scope = { businessId, branchId };
  const query = { where: 'customer_id = ?', params: [customerId] };
  return Promise.all([documents.find(scope, query), orders.find(scope, query)]);
};

const holds = (value: string | undefined, part: string | undefined) =>
  !part || (value ?? '').toLowerCase().includes(part.trim().toLowerCase());

/** All of one customer's, newest first. */
export async function customerHistory(query: HistoryQuery): Promise<PlenboHistoryRow[]> {
  const { customerId, documentType, status, search, dateFrom = '', dateTo = '9' } = query;
  const [papers, own] = await ofCustomer(query, customerId);
  const name = papers[0]?.customerName ?? (own[0] && readOrder(own[0]).details.customerName) ?? 'Customer';
  const states = statesOf(own);
  return [
    ...papers.map((paper) => rowOfPaper(paper, states)),
    ...own.flatMap((order) => rowsOfOrder(order, name)),
  ]
    .map((row) => ({ ...row, customerId }))
    .filter(
      (row) =>
        (!documentType || row.documentType === documentType) &&
        (!status || row.status === status) &&
        row.effectiveDate >= dateFrom &&
        row.effectiveDate <= dateTo &&
        holds(row.documentNumber, search) &&
        holds(row.serialNumber, query.serialNumber) &&
        holds(row.equipmentModel, query.equipmentModel),
    )
    .sort((a, b) => (a.effectiveDate < b.effectiveDate ? 1 : a.effectiveDate > b.effectiveDate ? -1 : 0));
}

/** What the top of a customer's page says. */
export async function customerSummary(branch: Branch, customerId: string) {
  const [papers, own] = await ofCustomer(branch, customerId);
  const owed = own.flatMap((order) => receivableOf(order) ?? []);
  const sumOf = (amounts: readonly number[]) => roundMoney(amounts.reduce((sum, amount) => sum + amount, 0));
  const countOf = (type: string) => papers.filter((paper) => paper.type === type).length;
  return {
    openReceivables: sumOf(owed.map(({ remainingBalance }) => remainingBalance)),
    overdueBalance: sumOf(
      owed.map(({ daysOverdue, remainingBalance }) => (daysOverdue > 0 ? remainingBalance : 0)),
    ),
    totalPaid: sumOf(
      owed.flatMap(({ ledger }) =>
        ledger.map(({ entryType, amount }) => (entryType === 'payment' ? -amount : 0)),
      ),
    ),
    quotationCount: own.filter((order) => readOrder(order).paper).length,
    jobOrderCount: own.reduce((sum, order) => sum + (readOrder(order).paper?.jobs.length ?? 0), 0),
    statementCount: countOf('statement'),
    documentCount: papers.length,
  };
}

/** Something that somebody did with a customer's papers or debts. */
export interface CustomerDeed {
  id: string;
  /** "quotation.accepted" */
  action: string;
  documentNumber: string;
  createdAt: string;
  /** Absent until the cloud has said who sent it. */
  actorName?: string;
  reason?: string;
}

type Done = Pick<Item, 'id' | 'at' | 'sentBy' | 'deviceId'>;

/** What comes through a link is the customer's own deed. */
const whoDid = ({ deviceId, sentBy }: Done) => (deviceId === 'cloud' ? 'Customer' : sentBy?.name);

function deedsIn(order: Order): CustomerDeed[] {
  const { issues = [], answers = [], sends, payments, changes } = order;
  const documentNumber = readOrder(order).details.number;
  const deed = (done: Done, action: string, reason?: string | null): CustomerDeed => ({
    ...{ id: done.id, action, documentNumber, createdAt: done.at, actorName: whoDid(done) },
    reason: reason || undefined,
  });
  return [
    ...issues.map((issue) =>
      deed(issue, issue.revision > 0 ? 'quotation.revised' : 'quotation.pdf_generated', issue.reason),
    ),
    ...answers.map((answer) => deed(answer, `quotation.${answer.kind}`, answer.notes ?? answer.name)),
    ...sends
      .filter(({ kind }) => kind === 'job')
      .map((job) => deed(job, 'quotation.converted_to_job_order', job.number)),
    ...payments.map((payment) => deed(payment, `receivable.${payment.kind ?? 'payment'}`, payment.note)),
    ...changes.flatMap((change) => {
      const { due, waived, revising } = change.set;
      if (typeof due === 'string') return deed(change, 'receivable.created');
      if (waived) return deed(change, 'receivable.cancelled', waived);
      return revising ? deed(change, 'quotation.revision_begun', revising) : [];
    }),
  ];
}

/** Who did what, newest first: the items of the orders and papers themselves say so, and nobody can change them. */
export async function customerAudit(branch: Branch, customerId: string): Promise<CustomerDeed[]> {
  const [papers, own] = await ofCustomer(branch, customerId);
  const ofPapers = papers.flatMap(({ number: documentNumber, type, events }) =>
    events.map((event): CustomerDeed => {
      const { id, at: createdAt, kind, details } = event;
      const reason = details.reason ?? details.notes ?? details.recipient ?? details.name;
      return {
        ...{ id, action: `${type}.${kind}`, documentNumber, createdAt, actorName: whoDid(event) },
        reason: typeof reason === 'string' ? reason : undefined,
      };
    }),
  );
  return [...own.flatMap(deedsIn), ...ofPapers].sort((a, b) => (a.createdAt < b.createdAt ? 1 : -1));
}
