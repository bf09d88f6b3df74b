import { cartTotalsOf, discountAmountOf, posCartLineKey } from '@/apps/korvel/offline/pos/cartTotals';
import type {
  CartLine,
  CheckoutCharge,
  PaymentMethodKey,
  PosDiscount,
  TransactionDraft,
} from '@/apps/korvel/offline/pos/types';
import { lineTotalOf } from '@/apps/korvel/offline/sales/transactionTotals';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import type { BusinessProfile } from '@/apps/korvel/offline/workspace/types';
import { paymentsOfSplit, remainingFor } from '@/apps/korvel/services/pos/payments/splitPayment';
import { receiptTextOf } from '@/apps/korvel/services/printing/saleReceipt';
import { checkSettlement } from '@/apps/korvel/services/sales/settlement';
import { addProductToCart, setLineQuantity } from './cartLines';
import { addCheckoutCharges, classifyCheckoutCharges } from './checkoutCharges';
import { defaultPosLocalState, draftForCheckout } from './posLocalState';

const profile = (rules: Partial<BusinessProfile>): BusinessProfile => ({
  businessId: 'b1',
  businessName: 'Aling Nena',
  ...rules,
});
const cartOf = (...lines: Array<[price: number, qty: number]>): CartLine[] =>
  lines.reduce<CartLine[]>((cart, [price, qty], index) => {
    const id = `p${index}`;
    const product = { id, productId: id, name: id, price, status: 'available', unit: 'kg' } as const;
    const added = addProductToCart(cart, product, false);
    return setLineQuantity(added, posCartLineKey(added.at(-1) as CartLine), qty);
  }, []);

test.each<[string, PosDiscount | undefined, number, number]>([
  ['no discount', undefined, 100, 0],
  ['half a centavo, up', { type: 'senior', rate: 10 }, 12.25, 1.23],
  ['half a centavo of a quarter', { type: 'manual', kind: 'percentage', rate: 25 }, 0.58, 0.15],
  ['a subtotal below the minimum', { type: 'senior', rate: 10, minimumSubtotal: 500 }, 499.99, 0],
  ['the minimum itself', { type: 'pwd', rate: 10, minimumSubtotal: 500 }, 500, 50],
  ['a member without a rate', { type: 'member' }, 200, 20],
  ['more pesos than the sale', { type: 'manual', kind: 'fixed', amount: 500 }, 300, 300],
  ['more than everything', { type: 'manual', kind: 'percentage', rate: 150 }, 300, 300],
])('takes off for %s', (_, discount, subtotal, amount) => {
  expect(discountAmountOf(discount, subtotal)).toBe(amount);
});

test.each([
  ['inclusive', { taxTotal: 42.86, total: 440 }],
  ['exclusive', { taxTotal: 48, total: 488 }],
] as const)('adds up discount, charge and %s tax', (taxPriceMode, expected) => {
  const rules = {
    serviceChargeEnabled: true,
    serviceChargeRate: 10,
    taxEnabled: true,
    taxRate: 12,
    taxPriceMode,
  };
  const totals = cartTotalsOf(cartOf([500, 1]), { type: 'senior', rate: 20 }, 'dine_in', profile(rules));
  expect(totals).toMatchObject({ subtotal: 500, discountTotal: 100, serviceChargeTotal: 40, ...expected });
});

const draftOf = (cart: CartLine[], discount?: PosDiscount, rules = {}) =>
  draftForCheckout(
    { ...defaultPosLocalState, cart, discount },
    cartTotalsOf(cart, discount, 'dine_in', profile(rules)),
  ) as TransactionDraft;

test('charges go into the price of their line, or stand by themselves, or leave with their line', () => {
  const cart = cartOf([50, 3], [20, 1]);
  const [first] = cart.map(posCartLineKey);
  const charges: CheckoutCharge[] = [
    { id: '1', label: 'Cutting', amount: 10, catalogItemId: first, receiptVisibility: 'included' },
    { id: '2', label: 'Discount · Dent', amount: -5, catalogItemId: first, receiptVisibility: 'line_item' },
    { id: '3', label: 'Delivery', amount: 30 },
    { id: '4', label: 'Gone', amount: 99, catalogItemId: 'gone' },
  ];
  expect(classifyCheckoutCharges(charges.slice(0, 3))).toMatchObject({ total: 35, included: [{ id: '1' }] });
  const draft = addCheckoutCharges(draftOf(cart), charges);
  expect(draft.items.map(({ name, price, qty }) => [name, price, qty])).toEqual([
    ['p0', 53.33, 3],
    ['p1', 20, 1],
    ['Discount · Dent', -5, 1],
    ['Delivery', 30, 1],
    ['Rounding', 0.01, 1],
  ]);
  expect(draft).toMatchObject({ subtotal: 205, total: 205, payments: [{ method: 'cash', amount: 205 }] });
});

/** The same numbers on each run. */
function createRandom(seed: number) {
  let state = seed;
  const next = () => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return state / 2 ** 32;
  };
  return {
    whole: (from: number, to: number) => from + Math.floor(next() * (to - from + 1)),
    chance: (share: number) => next() < share,
  };
}

const centavos = (amount: number) => Math.round(amount * 100);
const sumOfCentavos = (amounts: number[]) => amounts.reduce((sum, amount) => sum + centavos(amount), 0);

/** The amounts that a customer reads on the receipt: the lines, and what is between them and the total. */
function printedAmounts(draft: TransactionDraft) {
  const items = draft.items.map((item) => ({
    ...item,
    id: item.catalogItemId,
    lineTotal: lineTotalOf(item),
  }));
  const sale = { ...draft, items, payments: [], syncStatus: 'pending' } as unknown as SaleTransaction;
  // A tax that the prices hold is told, and not added.
  const text = receiptTextOf({ sale, time: '', isFoodService: false }).replace(/.*\(included\).*/, '');
  const [, , lines = '', totals = ''] = text.split(/-{32}/);
  const amountsOf = (part: string) =>
    Array.from(part.matchAll(/(-?)₱(-?[\d.]+)$/gm), ([, minus, amount]) => Number(`${minus}${amount}`));
  return { lines: amountsOf(lines), below: amountsOf(totals).slice(0, -1) };
}

test('whatever is sold, the cart, the settlement and a receipt that is added up by hand agree to the centavo', () => {
  const random = createRandom(20261224);
  for (let round = 0; round < 1000; round += 1) {
    const cart = cartOf(
      ...Array.from({ length: random.whole(1, 12) }, (): [number, number] => [
        random.whole(5, 250_000) / 100,
        random.chance(0.5) ? random.whole(1, 40) : random.whole(1, 9999) / 1000,
      ]),
    );
    const percentage = random.chance(0.5);
    const discounts: Array<PosDiscount | undefined> = [
      undefined,
      { type: 'senior', rate: 20 },
      percentage
        ? { type: 'manual', kind: 'percentage', rate: random.whole(1, 999) / 10 }
        : { type: 'manual', kind: 'fixed', amount: random.whole(1, 99_999) / 1000 },
    ];
    const charges = Array.from({ length: random.whole(0, 3) }, (_, id): CheckoutCharge => {
      const line = cart[random.whole(0, cart.length - 1)] as CartLine;
      const isIncluded = random.chance(0.6);
      return {
        id: String(id),
        label: 'Fee',
        amount: random.whole(1, 50_000) / 100,
        catalogItemId: isIncluded ? posCartLineKey(line) : undefined,
        receiptVisibility: isIncluded ? 'included' : 'line_item',
      };
    });
    const draft = addCheckoutCharges(
      draftOf(cart, discounts[random.whole(0, 2)], {
        serviceChargeEnabled: random.chance(0.5),
        serviceChargeRate: random.whole(0, 300) / 10,
        taxEnabled: random.chance(0.7),
        taxRate: random.whole(1, 200) / 10,
        taxPriceMode: random.chance(0.5) ? 'inclusive' : 'exclusive',
        taxApplyToServiceCharge: random.chance(0.5),
      }),
      charges,
    );

    // Half of the customers pay in several ways, and type halves of centavos.
    const rows = ['cash', 'gcash', 'maya'].map((method, index) => ({
      id: method,
      method: method as PaymentMethodKey,
      amount: index === 2 ? 0 : random.whole(0, Math.floor(draft.total * 500)) / 1000,
      referenceNumber: '77',
    }));
    rows[2] = { ...rows[2], amount: remainingFor(rows, draft.total, rows[2]) } as (typeof rows)[number];
    const payments = random.chance(0.5) ? draft.payments : paymentsOfSplit(rows, draft.total);

    const settlementKey = draft.settlementIdempotencyKey;
    const request = {
      ...draft,
      payments,
      businessId: 'b1',
      branchId: 'm1',
      tenderContext: { settlementKey, online: true },
    };
    expect(() => checkSettlement(request)).not.toThrow();
    expect(sumOfCentavos(payments.map(({ amount }) => amount))).toBe(centavos(draft.total));
    // The amounts are added up by hand: line by line, then what stands below them.
    const printed = printedAmounts(draft);
    expect(sumOfCentavos(printed.lines)).toBe(centavos(draft.subtotal));
    expect(sumOfCentavos(printed.below)).toBe(centavos(draft.total));
    const { subtotal, discountTotal, serviceChargeTotal, taxTotal, total } = draft;
    const shown = [subtotal, discountTotal, serviceChargeTotal, taxTotal, total];
    for (const amount of shown) expect(Number(amount.toFixed(2))).toBe(amount);
  }
});
