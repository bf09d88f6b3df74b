import { billsFeature, purchaseOrdersFeature } from './backOfficeFeatures';
import { cashboxFeature, inventoryFeature } from './commerceFeatures';
import { featureMoney, featureTime } from './featureFormats';

test('amounts and times read the same for everyone', () => {
  expect([1234.5, undefined, 'many'].map(featureMoney)).toEqual(['₱1,234.50', '₱0.00', '₱0.00']);
  // Also on a phone whose clock is set to another country.
  expect(featureTime('2026-03-01T16:05:00Z')).toBe('Mar 2, 12:05 AM');
  expect(featureTime('soon')).toBe('Time unavailable');
});

test('stock rows can be read back by the owner’s screen', () => {
  const item = {
    productId: 'p',
    name: 'Rice',
    categoryName: 'Grains',
    lowStockThreshold: 5,
    currentStock: 3,
    unit: 'kg',
    status: 'low',
  };
  const feature = inventoryFeature([item], { low: 'low', out: 'out', expired: 'expired' });
  expect(feature.rows[0]).toEqual({
    id: 'p:',
    title: 'Rice',
    subtitle: 'Grains · alert at 5',
    value: '3 kg',
    meta: 'No movement',
    status: 'low',
  });
  expect(feature.kpis.map(({ label, value }) => [label, value])).toEqual([
    ['Products', '1'],
    ['In stock', '1'],
    ['Low stock', '1'],
    ['Out of stock', '0'],
    ['Expired', '0'],
    ['Not counted yet', '0'],
  ]);
  // "0 kg" would say that there is none.
  const uncounted = { ...item, currentStock: 0, status: 'not_counted' };
  expect(inventoryFeature([uncounted], { low: 'low', out: 'out', expired: 'expired' }).rows[0]?.value).toBe(
    '',
  );
});

test('a drawer is balanced unless it has a variance', () => {
  const drawer = { posUnitId: 'till', shiftId: 'am', variance: 0, actualCash: Number.NaN, expectedCash: 500 };
  expect(cashboxFeature([drawer], [{ id: 'till', name: 'Front' }]).rows[0]).toMatchObject({
    id: 'till:am',
    title: 'Front',
    subtitle: 'No cashier · open',
    value: '₱0.00 counted',
    meta: '₱500.00 expected · Time unavailable',
    status: 'balanced',
  });
  expect(cashboxFeature([{ ...drawer, variance: -20 }], []).rows[0]).toMatchObject({
    title: 'till',
    status: 'variance',
  });
});

test('orders and bills tell what is due', () => {
  const record = { id: 'r', updatedAt: 'soon' };
  const order = {
    ...record,
    status: 'partially_received' as const,
    poNumber: 'PO-7',
    supplierName: 'Nena',
    totalAmount: 90,
  };
  const bill = {
    ...record,
    status: 'upcoming' as const,
    name: 'Meralco',
    category: 'Power',
    dueDate: '2026-03-15',
    amount: 1500,
  };
  const rows = [
    purchaseOrdersFeature([{ ...order, expectedDate: '2026-03-09' }, order]).rows,
    billsFeature([bill]).rows,
  ].flat();
  expect(
    rows.map(({ title, status, subtitle, value, meta }) => [title, status, subtitle, value, meta]),
  ).toEqual([
    ['PO-7', 'Partially received', 'Nena', '₱90.00', 'Arrives Mar 9, 2026'],
    ['PO-7', 'Partially received', 'Nena', '₱90.00', 'Time unavailable'],
    ['Meralco', 'Not paid yet', 'Power · Due Mar 15, 2026', '₱1,500.00', 'Time unavailable'],
  ]);
});
