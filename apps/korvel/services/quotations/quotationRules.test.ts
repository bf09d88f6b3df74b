import { products } from '@/apps/korvel/offline/catalog/catalogKinds';
import type {
  PlenboDiscount,
  PlenboQuotation,
  PlenboQuotationLine,
} from '@/apps/korvel/offline/orders/quotations/quotation';
import { within } from '@/apps/korvel/offline/store/businessFile';
import { linesToQuote } from './quotationLines';
import { calculateDiscount, calculateQuotationTotals, reorderQuotationGroups } from './quotationMath';
import { selectJobOrderLines } from './quotationRules';

const line = (
  id: string,
  quantity: number,
  finalUnitPrice: number,
  more: Partial<PlenboQuotationLine> = {},
) => ({
  id,
  groupId: 'a',
  lineType: 'product' as const,
  description: id,
  quantity,
  finalUnitPrice,
  sortOrder: 0,
  discount: { value: 0 },
  ...more,
});

const quote = (
  lines: PlenboQuotationLine[],
  more: Partial<PlenboQuotation> = {},
  discount: PlenboDiscount = { value: 0 },
) =>
  ({
    taxMode: 'non_vat',
    taxRate: 0,
    documentDiscount: { value: 0 },
    status: 'accepted',
    groups: [{ id: 'a', type: 'equipment', name: 'Pump', discount, sortOrder: 0, lines }],
    ...more,
  }) as PlenboQuotation;

test('discounts follow one another, and VAT comes on top or is in the prices', () => {
  const lines = [line('feeds', 3, 250, { discount: { type: 'percent', value: 10 } })];
  const documentDiscount = { type: 'percent', value: 5 } as const;
  const totals = (taxMode: PlenboQuotation['taxMode']) =>
    calculateQuotationTotals(
      quote(lines, { documentDiscount, taxMode, taxRate: 12 }, { type: 'fixed', value: 25 }),
    );
  expect(totals('vat_exclusive')).toMatchObject({ discountTotal: 132.5, taxTotal: 74.1, grandTotal: 691.6 });
  expect(totals('vat_inclusive')).toMatchObject({
    amountAfterDiscounts: 617.5,
    taxTotal: 66.16,
    grandTotal: 617.5,
  });
});

test.each<[string, () => unknown, unknown]>([
  ['more than it is worth', () => calculateDiscount(750, { type: 'fixed', value: 900 }), 750],
  ['without a kind', () => calculateDiscount(750, { value: 50 }), 0],
  [
    'more than all of it',
    () => calculateDiscount(750, { type: 'percent', value: 100.01 }),
    'cannot exceed 100%',
  ],
  [
    'of a note that somebody gave a price',
    () => calculateQuotationTotals(quote([line('n', -1, 5, { lineType: 'note' })])).grandTotal,
    0,
  ],
  [
    'of fewer than none',
    () => calculateQuotationTotals(quote([line('a', -1, 5)])),
    'Quantity must be zero or greater.',
  ],
])('a discount %s', (_, work, outcome) => {
  if (typeof outcome === 'string') expect(work).toThrow(outcome);
  else expect(work()).toBe(outcome);
});

test('parts that are billed one by one add up to what was agreed, and no part is below nothing', () => {
  const draft = quote([line('a', 1, 10), line('b', 1, 10), line('c', 1, 10), line('free', 1, 0)], {
    documentDiscount: { type: 'percent', value: 33 },
  });
  const parts = ['a', 'b', 'c', 'free'].map(
    (id) => selectJobOrderLines({ draft, scope: 'lines', selectedLineIds: [id] }).totalAmount,
  );
  expect(parts).toEqual([6.7, 6.7, 6.7, 0]);
  const many = quote(
    Array.from({ length: 300 }, (_, index) => line(`${index}`, 1, 0.01)),
    {
      documentDiscount: { type: 'percent', value: 40 },
    },
  );
  const shares = selectJobOrderLines({ draft: many, scope: 'full' }).lines.map(
    ({ allocatedTotal }) => allocatedTotal,
  );
  expect(Math.min(...shares)).toBe(0);
  expect(shares.reduce((sum, share) => sum + share, 0)).toBeCloseTo(1.8);
});

test('a group that has no place to go to stays, and so do the others', () => {
  const groups = ['b', 'a'].map(
    (id, index) => ({ ...quote([]).groups[0], id, sortOrder: 1 - index }) as never,
  );
  const order = (offset: number) => reorderQuotationGroups(groups, 'a', offset).map(({ id }) => id);
  expect([order(-1), order(1)]).toEqual([
    ['a', 'b'],
    ['b', 'a'],
  ]);
});

test('whoever may not set prices edits a description, and the price and VAT of the goods stay', async () => {
  const branch = { businessId: 'b', branchId: 'm' };
  const goods = {
    itemKind: 'stock_item',
    inventoryPolicy: 'direct',
    status: 'active',
    availability: 'available',
  } as const;
  await products.save([
    {
      ...branch,
      ...goods,
      id: 'pump',
      name: 'Pump',
      categoryId: '',
      sellingPrice: 900,
      unit: 'unit',
      taxMode: 'vat_inclusive',
      updatedAt: '',
    },
  ]);
  const wanted = quote([
    line('a', 1, 0, { catalogItemId: 'pump', description: 'Pump, tested' }),
    line('b', 1, 50),
  ]);
  const written = (mayPrice: boolean) =>
    within(undefined, (together) => linesToQuote(branch, undefined, { wanted, mayPrice }, together));
  const priceOf = async (mayPrice: boolean) =>
    (await written(mayPrice)).lines?.find(({ name }) => name === 'Pump, tested')?.unitPrice;
  expect([await priceOf(false), await priceOf(true)]).toEqual([900, 0]);
  // Each line notes the VAT of its goods, or that of the quotation where it isn't from the catalogue.
  const modes = (await written(true)).lines?.flatMap(({ taxMode }) => taxMode ?? []);
  expect(modes).toEqual(['vat_inclusive', 'non_vat']);
});
