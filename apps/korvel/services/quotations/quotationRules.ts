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
const CANCELLABLE = [...REVISABLE, 'accepted', 'partially_converted'];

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

interface Point {
  x: number;
  y: number;
}

/** What was drawn on the pad, as a small picture of lines. */
export function signatureSvgDataUri(
  strokes: ReadonlyArray<readonly Point[]>,
  width: number,
  height: number,
): string {
  const [right, bottom] = [width, height].map((size) => Math.max(1, Math.round(size) || 0)) as [
    number,
    number,
  ];
  const within = (value: number, most: number) => Math.min(most, Math.max(0, Number(value) || 0)).toFixed(1);
  const paths = strokes
    .filter(({ length }) => length > 1)
    .map((points) => `M ${points.map(({ x, y }) => `${within(x, right)} ${within(y, bottom)}`).join(' L ')}`);
  if (paths.length === 0) throw new UserActionError('Ask the customer to sign before accepting.');
  const drawn = paths.map((path) => `<path d="${path}"/>`).join('');
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${right}" height="${bottom}" viewBox="0 0 ${right} ${bottom}"><rect width="100%" height="100%" fill="white"/><g fill="none" stroke="#17372f" stroke-width="2.4" stroke-linecap="round" stroke-linejoin="round">${drawn}</g></svg>`;
  return `data:image/svg+xml;charset=utf-8,${encodeURIComponent(svg)}`;
}
