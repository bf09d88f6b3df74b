import type { CatalogProduct, PricedGoods } from '@/apps/korvel/offline/catalog/records';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { roundMoneyHalfUp } from '@/platform/values/money';

// A price is what somebody has entered, or follows from what the goods cost.

export type PricingMode = NonNullable<CatalogProduct['pricingMode']>;

export interface PlenboPricingPreset {
  /** As it was entered: many pieces cost less than a centavo. */
  internalCost: number;
  pricingMode: PricingMode;
  /** Whole percent. Kept while the price is fixed, for the way back. */
  defaultMarkupPercent: number;
  /** The selling price, in either mode. */
  fixedSellingPrice: number;
  /** Of the selling price over the cost; null for what costs nothing. */
  equivalentMarkupPercent: number | null;
}

export interface PlenboPricingState extends PlenboPricingPreset {
  lastEdited: 'mode' | 'cost' | 'fixed_price' | 'markup';
}

export type PlenboPricingEdit =
  | { type: 'mode'; value: PricingMode }
  | { type: 'cost' | 'fixed_price' | 'markup' | 'markup_delta'; value: number };

export const roundMoney = roundMoneyHalfUp;

function requireAmount(value: number, what: 'Cost' | 'Markup' | 'Selling price'): void {
  if (!Number.isFinite(value) || value < 0) throw new UserActionError(`${what} must be zero or greater.`);
}

export function normalizeWholeMarkup(markup: number): number {
  requireAmount(markup, 'Markup');
  return Math.round(markup);
}

export function calculateSellingPrice(cost: number, markupPercent: number): number {
  requireAmount(cost, 'Cost');
  return roundMoney(cost + (cost * normalizeWholeMarkup(markupPercent)) / 100);
}

export function calculateEquivalentMarkup(cost: number, sellingPrice: number): number | null {
  requireAmount(cost, 'Cost');
  requireAmount(sellingPrice, 'Selling price');
  if (cost === 0) return null;
  return Math.round((((sellingPrice - cost) / cost) * 100 + 2 ** -52) * 10_000) / 10_000;
}

const withEquivalent = (state: Omit<PlenboPricingState, 'equivalentMarkupPercent'>): PlenboPricingState => ({
  ...state,
  equivalentMarkupPercent: calculateEquivalentMarkup(state.internalCost, state.fixedSellingPrice),
});

export function createPricingState(preset: Partial<PlenboPricingPreset> = {}): PlenboPricingState {
  const internalCost = preset.internalCost ?? 0;
  const pricingMode = preset.pricingMode ?? 'fixed';
  requireAmount(internalCost, 'Cost');
  const defaultMarkupPercent = normalizeWholeMarkup(preset.defaultMarkupPercent ?? 0);
  const given = preset.fixedSellingPrice ?? 0;
  requireAmount(given, 'Selling price');
  const fixedSellingPrice =
    pricingMode === 'cost_plus_markup'
      ? calculateSellingPrice(internalCost, defaultMarkupPercent)
      : roundMoney(given);
  return withEquivalent({
    internalCost,
    pricingMode,
    defaultMarkupPercent,
    fixedSellingPrice,
    lastEdited: 'mode',
  });
}

const byMarkup = (state: PlenboPricingState, markup: number): PlenboPricingState => {
  const defaultMarkupPercent = normalizeWholeMarkup(markup);
  return withEquivalent({
    ...state,
    defaultMarkupPercent,
    fixedSellingPrice: calculateSellingPrice(state.internalCost, defaultMarkupPercent),
    pricingMode: 'cost_plus_markup',
    lastEdited: 'markup',
  });
};

export function applyPricingEdit(state: PlenboPricingState, edit: PlenboPricingEdit): PlenboPricingState {
  switch (edit.type) {
    case 'mode': {
      const next = { ...state, pricingMode: edit.value, lastEdited: 'mode' } as const;
      return edit.value === 'cost_plus_markup'
        ? { ...byMarkup(next, state.defaultMarkupPercent), lastEdited: 'mode' }
        : withEquivalent(next);
    }
    case 'cost': {
      requireAmount(edit.value, 'Cost');
      const next = { ...state, internalCost: edit.value, lastEdited: 'cost' } as const;
      return state.pricingMode === 'cost_plus_markup'
        ? { ...byMarkup(next, state.defaultMarkupPercent), lastEdited: 'cost' }
        : withEquivalent(next);
    }
    case 'fixed_price':
      requireAmount(edit.value, 'Selling price');
      return withEquivalent({
        ...state,
        fixedSellingPrice: roundMoney(edit.value),
        pricingMode: 'fixed',
        lastEdited: 'fixed_price',
      });
    case 'markup_delta':
      return byMarkup(state, Math.max(0, state.defaultMarkupPercent + edit.value));
    default:
      return byMarkup(state, edit.value);
  }
}

export const toPricingPreset = ({ lastEdited: _, ...preset }: PlenboPricingState): PlenboPricingPreset =>
  preset;

type Marked = Pick<PricedGoods, 'sellingPrice' | 'costPrice'> &
  Pick<CatalogProduct, 'pricingMode' | 'markupPercent'>;

/**
 * Goods after a change, wherever it was made. A price that follows from the cost goes along with it; one that somebody enters stands
 * from then on.
 */
export function withPriceFromCost<Goods extends Marked>(before: Marked | undefined, after: Goods): Goods {
  const { costPrice, markupPercent = 0, sellingPrice } = after;
  // Without a cost there is nothing to add to: it would be given away.
  if (after.pricingMode !== 'cost_plus_markup' || !costPrice) return after;
  const wasMarked = before?.pricingMode === 'cost_plus_markup';
  const isSamePrice = before?.sellingPrice === sellingPrice;
  const isSameBasis = before?.costPrice === costPrice && (before.markupPercent ?? 0) === markupPercent;
  if (wasMarked && isSamePrice && isSameBasis) return after;
  const price = calculateSellingPrice(costPrice, markupPercent);
  if (price === sellingPrice) return after;
  return wasMarked && !isSamePrice ? { ...after, pricingMode: 'fixed' } : { ...after, sellingPrice: price };
}
