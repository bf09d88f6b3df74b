import { recordStock } from '@/apps/korvel/offline/inventory/stockLedger';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import { operationalOrderOf } from '@/apps/korvel/services/orders/operationalOrder';
import { findOpenOrders, verticalPosService } from '@/apps/korvel/services/orders/verticalPosService';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { payTogether } from './payTogether';

const branch = { businessId: 'b1', branchId: 'main' };
const place = { ...branch, businessVertical: 'resto' as const };

const openBill = async (price: number, goods?: { productId: string }) => {
  const dish = { catalogItemId: 'd', productId: 'd', name: 'Lomi', price, retailPrice: price, qty: 1 };
  const fixed = { unit: 'pc', baseUnit: 'pc', baseUnitQuantity: 1, appliedPriceTier: 'retail' } as const;
  const made = { itemKind: 'menu_item', inventoryPolicy: goods ? 'direct' : 'none' } as const;
  const cart = [{ ...dish, ...fixed, ...made, ...goods }];
  return (await verticalPosService.createOrder({ ...branch, vertical: 'resto', cart })).id;
};

test('one guest pays two tables: each gets its receipt, and no peso is taken that is not owed', async () => {
  await enterWorkplace({ userId: 'nena', ...branch, role: 'owner', businessVertical: 'resto' });
  const ids = [await openBill(100), await openBill(250)];
  const gcash = { method: 'gcash', amount: 150, referenceNumber: 'R1' } as const;
  const paid = (cash: number) => ({
    payments: [gcash, { method: 'cash' as const, amount: cash }],
    tendered: 500,
  });
  await expect(payTogether(ids, paid(100), place)).rejects.toThrow('These bills have changed');
  expect(await salesLedger.count(branch)).toBe(0);

  const { sales, failure } = await payTogether(ids, paid(200), place);
  expect(failure).toBeUndefined();
  expect(sales.map(({ payments }) => payments.map(({ method, amount }) => [method, amount]))).toEqual([
    [['gcash', 100]],
    [
      ['gcash', 50],
      ['cash', 200],
    ],
  ]);
  // He gave 350 in cash.
  expect(sales[1]).toMatchObject({ amountTendered: 350, changeGiven: 150 });
  expect(await findOpenOrders(branch)).toEqual([]);
});

test('the change stands on the receipt that was paid in cash, wherever that comes', async () => {
  await enterWorkplace({ userId: 'nena', ...branch, role: 'owner', businessVertical: 'resto' });
  const gcash = { method: 'gcash' as const, amount: 250, referenceNumber: 'R1' };
  const money = { payments: [{ method: 'cash' as const, amount: 100 }, gcash], tendered: 750 };
  const { sales } = await payTogether([await openBill(100), await openBill(250)], money, place);
  expect(sales.map(({ amountTendered, changeGiven }) => [amountTendered, changeGiven])).toEqual([
    [500, 400],
    [undefined, undefined],
  ]);
});

test('the second of three tables is refused: the first is paid, and both others are named and still owe everything', async () => {
  await enterWorkplace({ userId: 'nena', ...branch, role: 'owner', businessVertical: 'resto' });
  const bangus = { productId: 'bangus' };
  await recordStock([{ ...branch, ...bangus, type: 'initial_stock', quantityDelta: 1 }]);
  const ids = [await openBill(100), await openBill(250, bangus), await openBill(50)];
  // Somebody has bought the last one meanwhile.
  await recordStock([{ ...branch, ...bangus, type: 'damaged', quantityDelta: -1 }]);
  const money = { payments: [{ method: 'cash' as const, amount: 400 }], tendered: 500 };
  const { sales, failure } = await payTogether(ids, money, place);
  expect(sales.map(({ total }) => total)).toEqual([100]);
  const open = (await findOpenOrders(branch)).map(operationalOrderOf);
  expect(open.map(({ id, balanceDue }) => [id, balanceDue]).sort()).toEqual(
    [
      [ids[1], 250],
      [ids[2], 50],
    ].sort(),
  );
  const { orderNumbers = [], message } = failure ?? {};
  expect([...orderNumbers].sort()).toEqual(open.map(({ orderNumber }) => orderNumber).sort());
  expect(message).toContain('Lomi');
});
