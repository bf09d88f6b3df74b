import type {
  PlenboQuotation,
  PlenboQuotationGroup,
  PlenboQuotationLine,
} from '@/apps/korvel/offline/orders/quotations/quotation';
import { sharesOf } from '@/apps/korvel/offline/orders/quotations/quotedSums';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { fillText } from '@/platform/values/filledText';
import { calculateQuotationTotals, roundQuotationMoney } from './quotationMath';

const ACCEPTABLE: readonly string[] = ['generated', 'sent', 'viewed', 'revised'];
const REVISABLE = [...ACCEPTABLE, 'rejected', 'expired'];
const CANCELLABLE = [...REVISABLE, 'revision_draft', 'accepted', 'partially_converted'];

/** The steps that a quotation of this status can take; pages offer no others. */
export const stepsFrom = (status: string) => ({
  accept: ACCEPTABLE.includes(status),
  revise: REVISABLE.includes(status),
  cancel: CANCELLABLE.includes(status),
});

const SHORTEST_REASON = 3;

function requireStatus(status: string, allowed: readonly string[], message: string): void {
  if (!allowed.includes(status)) {
    throw new UserActionError(fillText(message, { status: status.replaceAll('_', ' ') }));
  }
}

export function requireReason(reason: string | undefined, message: string): string {
  const given = (reason ?? '').trim();
  if (given.length < SHORTEST_REASON) throw new UserActionError(message);
  return given;
}

export const assertQuotationCanBeAccepted = (status: string): void =>
  requireStatus(status, ACCEPTABLE, 'A quotation with status {status} cannot be accepted.');

export const assertQuotationCanBeRevised = (status: string): void =>
  requireStatus(status, REVISABLE, 'A quotation with status {status} cannot be revised.');

export function assertQuotationCanBeCancelled(status: string, reason: string): void {
  requireStatus(status, CANCELLABLE, 'A quotation with status {status} cannot be cancelled.');
  requireReason(reason, 'Enter a cancellation reason.');
}

export interface JobOrderRequest {
  draft: PlenboQuotation;
  /** "full", "selected_groups", "partial" (groups and lines), or any other word for single lines. */
  scope: string;
  selectedGroupIds?: readonly string[];
  selectedLineIds?: readonly string[];
}

export interface JobOrderLines {
  lines: Array<{ group: PlenboQuotationGroup; line: PlenboQuotationLine; allocatedTotal: number }>;
  totalAmount: number;
}

/** The lines of a job order, each with its part of all discounts and VAT. */
export function selectJobOrderLines({
  draft,
  scope,
  selectedGroupIds = [],
  selectedLineIds = [],
}: JobOrderRequest): JobOrderLines {
  if (draft.status !== 'accepted' && draft.status !== 'partially_converted') {
    throw new UserActionError('Only an accepted quotation can be converted to a Job Order.');
  }
  const isChosen = (group: PlenboQuotationGroup, line: PlenboQuotationLine) => {
    if (scope === 'full') return true;
    const isInGroup = selectedGroupIds.includes(group.id);
    if (scope === 'selected_groups') return isInGroup;
    return selectedLineIds.includes(line.id) || (scope === 'partial' && isInGroup);
  };
  const chosen = draft.groups.flatMap((group) =>
    group.lines
      .filter((line) => line.lineType !== 'note' && isChosen(group, line))
      .map((line) => ({ group, line })),
  );
  if (chosen.length === 0) throw new UserActionError('Select at least one priced quotation line.');
  calculateQuotationTotals(draft);
  const shares = sharesOf(draft);
  const lines = chosen.map((each) => ({ ...each, allocatedTotal: shares[each.line.id] ?? 0 }));
  return {
    lines,
    totalAmount: roundQuotationMoney(lines.reduce((sum, { allocatedTotal }) => sum + allocatedTotal, 0)),
  };
}
