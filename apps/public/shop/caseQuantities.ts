/** How an item is sold to those who sell on. */
export interface CaseTerms {
  minimumQuantity: number;
  orderMultiple: number;
  allowPreorder: boolean;
  availableToOrder: number;
}

/** Whole multiples, never less than the minimum, and no more than there is. */
function allowed(terms: CaseTerms, wanted: number): number {
  const { minimumQuantity, orderMultiple, allowPreorder, availableToOrder } = terms;
  if (wanted <= 0) return 0;
  const normal = Math.max(minimumQuantity, Math.ceil(wanted / orderMultiple) * orderMultiple);
  return Math.min(normal, allowPreorder ? 999_999 : availableToOrder);
}

export const moreOf = (terms: CaseTerms, now: number): number =>
  allowed(terms, now > 0 ? now + terms.orderMultiple : terms.minimumQuantity);

export const lessOf = (terms: CaseTerms, now: number): number =>
  now <= terms.minimumQuantity ? 0 : allowed(terms, now - terms.orderMultiple);

export const canOrder = ({ allowPreorder, availableToOrder, minimumQuantity }: CaseTerms): boolean =>
  allowPreorder || availableToOrder >= minimumQuantity;
