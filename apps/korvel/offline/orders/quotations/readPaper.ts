import type {
  KitchenStep,
  Order,
  OrderDetails,
  OrderLine,
  QuotedDetails,
  Send,
} from '@/apps/korvel/offline/orders/types';
import { inOrder } from '@/apps/korvel/offline/sync/joinLists';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { roundMoneyHalfUp } from '@/platform/values/money';
import type { IssueState } from './issues';
import type {
  PlenboDiscount,
  PlenboQuotation,
  PlenboQuotationGroup,
  PlenboQuotationLine,
  QuotationStatus,
  QuotationTaxMode,
} from './quotation';
import { totalsOf } from './quotedSums';

export type JobOrderStatus = 'scheduled' | 'in_progress' | 'completed' | 'closed' | 'cancelled';

/** A part of an accepted quotation, handed to the workshop. */
export interface PlenboJobOrder {
  id: string;
  businessId: string;
  branchId: string;
  customerId?: string;
  customerName?: string;
  sourceQuotationId: string;
  jobOrderNumber: string;
  /** Cancelled: another tablet had handed over the same lines before. */
  status: JobOrderStatus;
  totalAmount: number;
  createdAt: string;
  lines: Array<{ group: PlenboQuotationGroup; line: PlenboQuotationLine; allocatedTotal: number }>;
}

/** A quotation that is put before its customer on paper, with what followed from it. */
export interface Paper extends IssueState {
  /** Whatever the day: see `statusOn`. */
  quotation: PlenboQuotation;
  jobs: readonly PlenboJobOrder[];
}

/** The part of a line's state that is needed here. */
interface Line {
  line: OrderLine;
  place: string;
  isCancelled: boolean;
  sent?: Send;
  kitchen?: KitchenStep;
}

export const JOB_STEPS: Readonly<Record<Exclude<JobOrderStatus, 'cancelled'>, KitchenStep>> = {
  scheduled: 'queued',
  in_progress: 'preparing',
  completed: 'ready',
  closed: 'completed',
};
const STATUSES = Object.keys(JOB_STEPS) as Array<keyof typeof JOB_STEPS>;
const statusOfStep = (step: KitchenStep = 'queued'): JobOrderStatus =>
  STATUSES.find((status) => JOB_STEPS[status] === step) ?? 'completed';

const NONE: PlenboDiscount = { value: 0 };
const isPriced = ({ lineType }: PlenboQuotationLine) => lineType !== 'note';

const groupOf = ({ line, place }: Line): PlenboQuotationGroup => ({
  ...line.equipment,
  id: place,
  type: 'equipment',
  name: line.name,
  discount: line.discount ?? NONE,
  sortOrder: line.sort ?? 0,
  lines: [],
});

const lineOf = ({ line, place }: Line): PlenboQuotationLine => ({
  id: place,
  groupId: line.group ?? '',
  catalogItemId:
    line.type === 'product' || line.type === 'service' ? line.catalogItemId || undefined : undefined,
  lineType: line.type === 'equipment' || !line.type ? 'custom' : line.type,
  description: line.name,
  quantity: line.quantity,
  unit: line.unit,
  presetPricing: line.preset,
  taxMode: line.taxMode,
  finalUnitPrice: line.unitPrice,
  discount: line.discount ?? NONE,
  sortOrder: line.sort ?? 0,
});

const bySort = <T extends { sortOrder: number; id: string }>(a: T, b: T) =>
  a.sortOrder - b.sortOrder || (a.id < b.id ? -1 : 1);

/**
 * Sorts lines under their machines. Somebody who removed a machine on one tablet did not know of the line
 * that another was adding to it: the machine comes back with that line.
 */
function groupsOf(lines: readonly Line[]): PlenboQuotationGroup[] {
  const isGroup = ({ line }: Line) => line.type === 'equipment';
  const groups = new Map<string, PlenboQuotationGroup>();
  for (const each of lines) {
    if (isGroup(each) && !each.isCancelled) groups.set(each.place, groupOf(each));
  }
  for (const each of lines) {
    if (isGroup(each) || each.isCancelled) continue;
    const line = lineOf(each);
    if (!groups.has(line.groupId)) {
      const removed = lines.findLast((other) => isGroup(other) && other.place === line.groupId);
      groups.set(line.groupId, removed ? groupOf(removed) : { ...groupOf(each), id: line.groupId, name: '' });
    }
    groups.get(line.groupId)?.lines.push(line);
  }
  return [...groups.values()].sort(bySort).map((group) => ({ ...group, lines: group.lines.sort(bySort) }));
}

function discountOf({ discount }: QuotedDetails): PlenboDiscount {
  if (!discount) return NONE;
  const isFixed = discount.kind !== 'percentage';
  return { type: isFixed ? 'fixed' : 'percent', value: (isFixed ? discount.amount : discount.rate) ?? 0 };
}

function taxModeOf({ rules }: QuotedDetails): QuotationTaxMode {
  if (!rules?.taxEnabled) return 'non_vat';
  return rules.taxPriceMode === 'exclusive' ? 'vat_exclusive' : 'vat_inclusive';
}

function jobsOf(order: Order, quotation: PlenboQuotation, lines: readonly Line[], { issue }: IssueState) {
  const standing = lines.filter(({ isCancelled }) => !isCancelled);
  return order.sends
    .filter(({ kind }) => kind === 'job')
    .sort(inOrder)
    .map((job): PlenboJobOrder => {
      const own = new Map(
        standing.filter(({ sent }) => sent?.id === job.id).map((each) => [each.place, each]),
      );
      const handed = quotation.groups.flatMap((group) =>
        group.lines.flatMap((line) => {
          const found = own.get(line.id);
          return found ? { group, line, allocatedTotal: issue?.shares[found.line.id] ?? 0 } : [];
        }),
      );
      const steps = STATUSES.map((status) => JOB_STEPS[status]);
      const least = Math.min(...[...own.values()].map(({ kitchen = 'queued' }) => steps.indexOf(kitchen)));
      return {
        id: job.id,
        businessId: order.businessId,
        branchId: order.branchId,
        customerId: quotation.customerId,
        customerName: quotation.customerName,
        sourceQuotationId: order.id,
        jobOrderNumber: job.number ?? '',
        status: own.size > 0 ? statusOfStep(steps[least]) : 'cancelled',
        totalAmount: roundMoneyHalfUp(handed.reduce((sum, { allocatedTotal }) => sum + allocatedTotal, 0)),
        createdAt: job.at,
        lines: handed,
      };
    });
}

function statusOf(
  order: Order,
  state: IssueState,
  isHandedOver: (line: PlenboQuotationLine) => boolean,
  lines: PlenboQuotationLine[],
): QuotationStatus {
  const { issue, acceptance, cancellation, revising } = state;
  if (cancellation) return 'cancelled';
  if (!issue) return 'draft';
  if (acceptance) {
    const priced = lines.filter(isPriced);
    if (priced.every(isHandedOver)) return 'converted';
    return priced.some(isHandedOver) ? 'partially_converted' : 'accepted';
  }
  if (revising) return 'revision_draft';
  const told = new Set((order.answers ?? []).filter(({ of }) => of === issue.id).map(({ kind }) => kind));
  const last = (['rejected', 'viewed', 'sent'] as const).find((kind) => told.has(kind));
  return last ?? (issue.revision > 0 ? 'revised' : 'generated');
}

/** Reads a quotation from the lists of its order. `details`: as they were changed last. */
export function readPaper(
  order: Order,
  state: IssueState,
  details: Partial<OrderDetails>,
  lines: readonly Line[],
): Paper {
  const { issue, revising } = state;
  const said: QuotedDetails = issue && !revising ? issue.details : details;
  const groups = groupsOf(lines);
  const priced = {
    groups,
    taxMode: taxModeOf(said),
    taxRate: said.rules?.taxRate ?? 0,
    documentDiscount: discountOf(said),
  };
  const handed = new Set(
    lines.filter(({ sent, isCancelled }) => sent && !isCancelled).map(({ place }) => place),
  );
  const quotation: PlenboQuotation = {
    ...priced,
    id: order.id,
    businessId: order.businessId,
    branchId: order.branchId,
    customerId: said.customerId,
    customerName: said.customerName,
    status: statusOf(
      order,
      state,
      ({ id }) => handed.has(id),
      groups.flatMap((group) => group.lines),
    ),
    quotationNumber: issue?.number,
    currentRevision: issue?.revision ?? 0,
    revisionReason: revising ?? issue?.reason,
    quotationDate: said.quotationDate ?? philippineBusinessDate(order.createdAt),
    terms: said.terms ?? {},
    totals: totalsOf(priced),
    preparedBy: said.preparedBy,
    createdAt: order.createdAt,
    updatedAt: order.updatedAt,
    createdBy: order.createdBy,
    deviceId: order.deviceId,
  };
  return { ...state, quotation, jobs: jobsOf(order, quotation, lines, state) };
}
