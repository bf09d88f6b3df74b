import { lineTotalOf } from '@/apps/korvel/offline/sales/transactionTotals';
import type { SaleTransaction, TransactionRefund } from '@/apps/korvel/offline/sales/types';
import { planRefund, remainingQuantity } from './refunds';

/** The same numbers on each run. */
function createRandom(seed: number) {
  let state = seed;
  return (from: number, to: number) => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return from + Math.floor((state / 2 ** 32) * (to - from + 1));
  };
}

const centavos = (amount: number) => Math.round(amount * 100);

const soldLine = (id: string, price: number, qty = 1) => {
  const line = { price, qty, id, productId: id, catalogItemId: id, name: id };
  return { ...line, lineTotal: lineTotalOf(line) };
};
const feeOf = ({ id, amount }: { id: string; amount: number }) => soldLine(`checkout-fee:${id}`, amount);

test.each([
  // The dent was in one of the two lamps, and that one comes back.
  ['its own discount', { id: 'dent', amount: -20, catalogItemId: 'lamp' }, 180, 80],
  ['its share of a reward', { id: 'reward', amount: -50 }, 150, 75],
  ['the rest of what a deposit has left to pay', { id: 'deposit', amount: -120, isDeposit: true }, 80, 80],
])('pays back for one thing what was paid for it, with %s', (_, charge, total, expected) => {
  const sale = {
    status: 'completed',
    items: [soldLine('lamp', 100), soldLine('fan', 100), feeOf(charge)],
    additionalCharges: [charge],
    total,
    payments: [{ method: 'cash', amount: total, intentId: 'i' }],
  } as unknown as SaleTransaction;
  const lineOf = (transactionItemId: string) => ({ transactionItemId, quantity: 1, restock: true });
  expect(planRefund(sale, [], { lines: [lineOf('lamp')] }).amount).toBe(expected);
  expect(planRefund(sale, [], { lines: [lineOf('lamp'), lineOf('fan')] })).toMatchObject({
    amount: total,
    isFull: true,
  });
  expect(() => planRefund(sale, [], { lines: [lineOf(`checkout-fee:${charge.id}`)] })).toThrow(
    'does not belong',
  );
});

test('a discount was on the goods: one of them brings back 90 of 100, and the delivery what it had cost', () => {
  const sale = {
    status: 'completed',
    items: [soldLine('lamp', 100, 2), feeOf({ id: 'delivery', amount: 50 })],
    total: 230,
    payments: [{ method: 'cash', amount: 230, intentId: 'i' }],
  } as unknown as SaleTransaction;
  const back = (transactionItemId: string) =>
    planRefund(sale, [], { lines: [{ transactionItemId, quantity: 1, restock: true }] }).amount;
  expect([back('lamp'), back('checkout-fee:delivery')]).toEqual([90, 50]);
});

test('a gift card is paid back last: few keep one that was used up', () => {
  const sale = {
    status: 'completed',
    items: [soldLine('lamp', 100, 6)],
    total: 600,
    payments: [
      { method: 'gift_card', amount: 500, intentId: 'card' },
      { method: 'cash', amount: 100, intentId: 'cash' },
    ],
  } as unknown as SaleTransaction;
  const back = (quantity: number) =>
    planRefund(sale, [], { lines: [{ transactionItemId: 'lamp', quantity, restock: true }] })
      .tenderAllocations;
  expect(back(1)).toMatchObject([{ method: 'cash', amount: 100 }]);
  expect(back(6)).toMatchObject([
    { method: 'cash', amount: 100 },
    { method: 'gift_card', amount: 500 },
  ]);
});

test('however a sale is brought back, bit by bit, all that was paid is paid back, and not a centavo more', () => {
  const random = createRandom(20261223);
  for (let round = 0; round < 1000; round += 1) {
    const items = Array.from({ length: random(1, 6) }, (_, index) => {
      const qty = random(0, 1) ? random(1, 12) : random(200, 9999) / 1000;
      return soldLine(String(index), random(100, 50_000) / 100, qty);
    });
    const [first] = items as [ReturnType<typeof soldLine>];
    const charges = [
      { id: 'dent', amount: -random(0, centavos(first.lineTotal)) / 100, catalogItemId: first.id },
      { id: 'rounding', amount: random(-9, 9) / 100 },
    ];
    const subtotal = [...items, ...charges.map(feeOf)].reduce(
      (sum, { lineTotal }) => sum + centavos(lineTotal),
      0,
    );
    // Discounts, a service charge, a tax on top.
    const total = Math.max(1, Math.round((subtotal * random(50, 130)) / 100));
    const inCash = random(0, total);
    const sale = {
      id: 'sale',
      status: 'completed',
      items: [...items, ...charges.map(feeOf)],
      additionalCharges: charges.slice(0, 1),
      total: total / 100,
      payments: [inCash, total - inCash]
        .filter((amount) => amount > 0)
        .map((amount, index) => ({
          method: index ? 'gcash' : 'cash',
          amount: amount / 100,
          intentId: `i${index}`,
        })),
    } as unknown as SaleTransaction;

    const refunds: TransactionRefund[] = [];
    for (
      let left = items;
      left.length > 0;
      left = items.filter((item) => remainingQuantity(item as never, refunds) > 0)
    ) {
      const lines = left
        .filter((_, index) => index === 0 || random(0, 1))
        .map((item) => {
          const remaining = remainingQuantity(item as never, refunds);
          const part = Math.round(remaining * random(300, 700)) / 1000;
          const quantity = refunds.length > 2 || random(0, 2) === 0 ? remaining : part;
          return { transactionItemId: item.id, quantity, restock: true };
        });
      const plan = planRefund(sale, refunds, { lines });
      refunds.push({ ...plan, transactionId: 'sale', status: 'confirmed' } as unknown as TransactionRefund);
    }
    const paidBack = (id?: string) =>
      refunds
        .flatMap(({ tenderAllocations }) => tenderAllocations)
        .reduce(
          (sum, tender) => (!id || tender.originalIntentId === id ? sum + centavos(tender.amount) : sum),
          0,
        );
    expect(refunds.reduce((sum, { amount }) => sum + centavos(amount), 0)).toBe(total);
    for (const { intentId, amount } of sale.payments) expect(paidBack(intentId)).toBe(centavos(amount));
  }
});
