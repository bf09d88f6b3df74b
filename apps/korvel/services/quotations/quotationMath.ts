import type {
  PlenboDiscount,
  PlenboQuotation,
  PlenboQuotationGroup,
  PlenboQuotationLine,
  PlenboQuotationTotals,
} from '@/apps/korvel/offline/orders/quotations/quotation';
import { discountOf, totalsOf } from '@/apps/korvel/offline/orders/quotations/quotedSums';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { roundMoneyHalfUp } from '@/platform/values/money';

export const roundQuotationMoney = roundMoneyHalfUp;

function requirePositive(value: number, message: string): void {
  if (!Number.isFinite(value) || value < 0) throw new UserActionError(message);
}

function checkDiscount({ type, value }: PlenboDiscount): void {
  requirePositive(value, 'Discount must be zero or greater.');
  if (type === 'percent' && value > 100) throw new UserActionError('Percentage discount cannot exceed 100%.');
}

export function calculateDiscount(base: number, discount: PlenboDiscount): number {
  requirePositive(base, 'Discount base must be zero or greater.');
  checkDiscount(discount);
  return discountOf(base, discount);
}

function checkLine({ lineType, quantity, finalUnitPrice, discount }: PlenboQuotationLine): void {
  if (lineType === 'note') return;
  requirePositive(quantity, 'Quantity must be zero or greater.');
  requirePositive(finalUnitPrice, 'Unit price must be zero or greater.');
  checkDiscount(discount);
}

function checkGroup({ lines, discount }: PlenboQuotationGroup): void {
  lines.forEach(checkLine);
  checkDiscount(discount);
}

type Priced = Pick<PlenboQuotation, 'groups' | 'documentDiscount' | 'taxMode' | 'taxRate'>;

export function calculateQuotationTotals(quotation: Priced): PlenboQuotationTotals {
  quotation.groups.forEach(checkGroup);
  checkDiscount(quotation.documentDiscount);
  requirePositive(quotation.taxRate, 'Tax rate must be zero or greater.');
  return totalsOf(quotation);
}

/** Exchanges the group with the one that many places further on. */
export function reorderQuotationGroups(
  groups: readonly PlenboQuotationGroup[],
  groupId: string,
  offset: number,
): PlenboQuotationGroup[] {
  const sorted = [...groups].sort((a, b) => a.sortOrder - b.sortOrder);
  const from = sorted.findIndex(({ id }) => id === groupId);
  const [moved, other] = [sorted[from], sorted[from + offset]];
  if (!moved || !other) return sorted;
  sorted[from] = other;
  sorted[from + offset] = moved;
  return sorted.map((group, sortOrder) => ({ ...group, sortOrder }));
}

/** Checks a quotation before it is reviewed or put on paper. */
export function assertQuotationDraftReady(quotation: PlenboQuotation): void {
  const lines = quotation.groups.flatMap((group) => group.lines);
  const fault = !quotation.customerId
    ? 'Select a customer before reviewing the quotation.'
    : quotation.groups.length === 0
      ? 'Add at least one equipment or job group.'
      : !lines.some(({ lineType }) => lineType !== 'note')
        ? 'Add at least one product, service, custom, or labor line.'
        : quotation.taxMode !== 'non_vat' && !(quotation.taxRate > 0)
          ? 'Enter the configured VAT rate.'
          : undefined;
  if (fault) throw new UserActionError(fault);
  calculateQuotationTotals(quotation);
}
