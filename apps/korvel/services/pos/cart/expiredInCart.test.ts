import { recordStock } from '@/apps/korvel/offline/inventory/stockLedger';
import type { CartLine } from '@/apps/korvel/offline/pos/types';
import { setClock } from '@/apps/korvel/testing/clock';
import { expiredInCart } from './expiredInCart';

const branch = { businessId: 'shop', branchId: 'main' };
const tablets = (qty: number, more: Partial<CartLine> = {}) =>
  ({ catalogItemId: 'amox', productId: 'amox', name: 'Amox', qty, baseUnitQuantity: 1, ...more }) as CartLine;
const box = { unit: 'box', baseUnitQuantity: 100 };

test.each([
  ['good goods', [tablets(60)], []],
  ['more than is good', [tablets(70)], [{ quantity: 10, good: 60, isWhole: false }]],
  ['a box, of which too few are good', [tablets(1, box)], [{ quantity: 40, good: 0, isWhole: false }]],
  ['two lines that share what is good', [tablets(50), tablets(20)], [{ quantity: 10, good: 10 }]],
  [
    'the expired batch, which the customer holds',
    [tablets(5, { batchId: 'old' })],
    [{ good: 0, isWhole: true, hasOther: true }],
  ],
  ['what the kitchen has', [tablets(70, { isSent: true })], []],
])('whoever sells %s is told of what has expired', async (_, cart, told) => {
  setClock('2026-12-29T09:00:00+08:00');
  const lot = (lotId: string, quantityDelta: number, expiryDate: string) => ({
    lotId,
    quantityDelta,
    details: { expiryDate, source: 'purchase' as const, receivedAt: '2026-01-01T00:00:00Z' },
  });
  const lots = [lot('old', 200, '11/2026'), lot('new', 60, '2027-05-31')];
  await recordStock([{ ...branch, productId: 'amox', type: 'purchase', quantityDelta: 260, lots }]);
  const found = await expiredInCart(branch, cart);
  expect(found).toMatchObject(told.map((each) => ({ expiryDate: '11/2026', ...each })));
  expect(found).toHaveLength(told.length);
});
