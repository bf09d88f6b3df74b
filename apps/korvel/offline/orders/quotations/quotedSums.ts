import { roundMoneyHalfUp as rounded } from '@/platform/values/money';
import type {
  PlenboDiscount,
  PlenboQuotation,
  PlenboQuotationGroup,
  PlenboQuotationLine,
  PlenboQuotationTotals,
} from './quotation';

// The money of a quotation, to the centavo. What it is asked for was checked when it was entered: a copy that another version has
// written must not keep the order from being read.

const positive = (value: number) => (value > 0 && Number.isFinite(value) ? value : 0);
const sumOf = <T>(items: readonly T[], amountOf: (item: T) => number) =>
  rounded(items.reduce((sum, item) => sum + amountOf(item), 0));

/** What a discount takes off: never more than there is. */
export function discountOf(base: number, { type, value }: PlenboDiscount): number {
  if (!type) return 0;
  return rounded(Math.min(base, type === 'percent' ? (base * positive(value)) / 100 : positive(value)));
}

export function sumsOfLine({ lineType, quantity, finalUnitPrice, discount }: PlenboQuotationLine) {
  const base = lineType === 'note' ? 0 : rounded(positive(quantity) * positive(finalUnitPrice));
  const off = discountOf(base, discount);
  return { base, discount: off, net: rounded(base - off) };
}

export function sumsOfGroup({ lines, discount }: Pick<PlenboQuotationGroup, 'lines' | 'discount'>) {
  const sums = lines.map(sumsOfLine);
  const left = sumOf(sums, ({ net }) => net);
  const off = discountOf(left, discount);
  return {
    subtotal: sumOf(sums, ({ base }) => base),
    lineDiscountTotal: sumOf(sums, ({ discount: own }) => own),
    groupDiscountTotal: off,
    net: rounded(left - off),
  };
}

type Priced = Pick<PlenboQuotation, 'groups' | 'documentDiscount' | 'taxMode' | 'taxRate'>;

export function totalsOf({ groups, documentDiscount, taxMode, taxRate }: Priced): PlenboQuotationTotals {
  const sums = groups.map(sumsOfGroup);
  const left = sumOf(sums, ({ net }) => net);
  const documentDiscountTotal = discountOf(left, documentDiscount);
  const lineDiscountTotal = sumOf(sums, (group) => group.lineDiscountTotal);
  const groupDiscountTotal = sumOf(sums, (group) => group.groupDiscountTotal);
  const amountAfterDiscounts = rounded(left - documentDiscountTotal);
  const rate = positive(taxRate) / 100;
  const taxTotal = {
    non_vat: 0,
    vat_exclusive: amountAfterDiscounts * rate,
    vat_inclusive: amountAfterDiscounts - amountAfterDiscounts / (1 + rate),
  }[taxMode];
  return {
    subtotal: sumOf(sums, ({ subtotal }) => subtotal),
    lineDiscountTotal,
    groupDiscountTotal,
    documentDiscountTotal,
    discountTotal: rounded(lineDiscountTotal + groupDiscountTotal + documentDiscountTotal),
    amountAfterDiscounts,
    taxTotal: rounded(taxTotal),
    grandTotal: rounded(amountAfterDiscounts + (taxMode === 'vat_exclusive' ? rounded(taxTotal) : 0)),
  };
}

/**
 * What each line costs with its part of all discounts and VAT. The last one takes the difference, whichever lines are asked for
 * later: parts that are billed one by one add up to what was agreed.
 */
export function sharesOf(quotation: Priced): Record<string, number> {
  const { grandTotal } = totalsOf(quotation);
  const nets = quotation.groups.flatMap(({ lines }) =>
    lines.map((line) => ({ id: line.id, net: sumsOfLine(line).net })),
  );
  const sum = nets.reduce((all, { net }) => all + net, 0);
  const shares = new Map(nets.map(({ id, net }) => [id, sum > 0 ? rounded((grandTotal * net) / sum) : 0]));
  let rest = rounded(grandTotal - [...shares.values()].reduce((all, share) => all + share, 0));
  for (const { id, net } of nets.reverse()) {
    if (rest === 0 || net === 0) continue;
    const share = shares.get(id) ?? 0;
    const taken = Math.max(rest, -share);
    shares.set(id, rounded(share + taken));
    rest = rounded(rest - taken);
  }
  return Object.fromEntries(shares);
}
