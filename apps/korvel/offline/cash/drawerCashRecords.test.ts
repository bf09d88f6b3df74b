import { refundsLedger, salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import type { SaleTransaction, TransactionRefund } from '@/apps/korvel/offline/sales/types';
import { cashShifts, drawerCollections, drawerDeductions, remittances } from './cashLedger';
import { cashLeft, cashLeftByKind } from './drawerCashRecords';
import type { CashShift, DrawerCollection, DrawerDeduction, Remittance } from './types';

const branch = { businessId: 'shop', branchId: 'main' };
const sale = (id: string, cash: number, change: Partial<SaleTransaction> = {}) =>
  ({
    ...branch,
    id,
    posUnitId: 'till 1',
    createdAt: `2026-03-02T0${id}:00:00.000Z`,
    updatedAt: '',
    status: 'completed',
    transactionNumber: '',
    total: cash,
    items: [],
    payments: [{ method: 'cash', amount: cash }],
    ...change,
  }) as SaleTransaction;
const refund = (id: string, transactionId: string, cash: number) =>
  ({
    ...branch,
    id,
    transactionId,
    posUnitId: 'till 2',
    amount: cash + 7,
    createdAt: '2026-03-02T08:00:00.000Z',
    updatedAt: '',
    tenderAllocations: [
      { method: 'cash', amount: cash },
      { method: 'gcash', amount: 7 },
    ],
  }) as unknown as TransactionRefund;
const handOver = (id: string, sales: Record<string, number>, change: Partial<Remittance> = {}) =>
  ({
    ...branch,
    id,
    createdAt: '2026-03-02T09:00:00.000Z',
    updatedAt: '',
    status: 'pending_owner_approval',
    shift: {},
    coveredTransactions: Object.entries(sales).map(([transactionId, cashAmount]) => ({
      transactionId,
      cashAmount,
    })),
    ...change,
  }) as Remittance;
async function left(posUnitId?: string) {
  const drawer = { ...branch, posUnitId };
  // The kept sums are those of the entries, whatever happened.
  expect(await cashLeftByKind(drawer)).toEqual(await cashLeftByKind(drawer, '9999'));
  return (await cashLeft(drawer)).map(({ entry, amount }) => `${entry}=${amount}`);
}

test('cash stays in its drawer until a hand-over that holds takes it, and what is paid back later is missing in the next', async () => {
  await salesLedger.save([
    sale('1', 100),
    sale('2', 50.29, { posUnitId: 'till 2' }),
    sale('3', 80),
    sale('4', 30, { payments: [] }),
  ]);
  expect(await left()).toEqual(['1=10000', '2=5029', '3=8000']);
  expect(await left('till 1')).toEqual(['1=10000', '3=8000']);

  const [first] = await remittances.save([handOver('a', { 1: 100, 2: 50.29 })]);
  expect(await left()).toEqual(['3=8000']);
  await refundsLedger.save([refund('back', '1', 30), refund('of gcash', '4', 12)]);
  // Paid by the other till, and missing there.
  expect([await left('till 1'), await left('till 2')]).toEqual([
    ['3=8000'],
    ['back=-3000', 'of gcash=-1200'],
  ]);
  const second = handOver('b', { 1: -30 });
  const [receipt] = second.coveredTransactions;
  if (receipt) receipt.refunds = [{ id: 'back', amount: 30 }];
  await remittances.save([second]);
  expect(await left()).toEqual(['3=8000', 'of gcash=-1200']);

  // The first one was no hand-over after all: its cash is in the drawer, less what the second did without.
  if (first) await remittances.save([{ ...first, status: 'rejected' }]);
  expect(await left()).toEqual(['1=10000', '2=5029', '3=8000', 'of gcash=-1200']);
  // Two devices that were apart have handed over the same.
  await remittances.save([handOver('c', { 1: 100, 2: 50.29 }), handOver('d', { 1: 100 })]);
  expect(await left()).toEqual(['3=8000', 'of gcash=-1200']);
  await salesLedger.save([sale('2', 50.29, { posUnitId: 'till 2', status: 'voided' })]);
  expect(await left('till 2')).toEqual(['2=-5029', 'of gcash=-1200']);
});

test('an expense is taken out of one hand-over, and one that is deleted after that was paid all the same', async () => {
  const paid: DrawerDeduction = {
    ...branch,
    id: 'ice',
    sourceType: 'expense',
    label: 'Ice',
    paymentMethod: 'cash',
    amount: 45,
    createdAt: '2026-03-02T05:00:00.000Z',
    updatedAt: '',
  };
  await drawerDeductions.save([
    paid,
    { ...paid, id: 'by card', paymentMethod: 'card' },
    { ...paid, id: 'own purse', affectsCashDrawer: false },
  ]);
  expect(await left()).toEqual(['ice=-4500']);
  const both = [handOver('a', {}, { deductions: [paid] }), handOver('b', {}, { deductions: [paid] })];
  await remittances.save(both);
  expect(await left()).toEqual([]);
  await drawerDeductions.remove(branch, ['ice']);
  expect(await left()).toEqual([]);
});

test('what was paid out of a drawer is missing there until its own hand-over, or that of all, has counted it', async () => {
  const [till, other] = ['till 1', 'till 2'].map((posUnitId) => ({ shift: { posUnitId } }));
  const paid = {
    ...branch,
    id: 'fan',
    posUnitId: 'till 1',
    paymentMethod: 'cash',
    amount: 60,
    createdAt: '2026-03-02T05:00:00.000Z',
  } as DrawerDeduction;
  // Before any till was open.
  const early = { ...paid, id: 'early', posUnitId: 'morning', shiftId: 'morning' };
  await drawerDeductions.save([paid, early]);
  await salesLedger.save([sale('7', 40, { status: 'voided' })]);
  await remittances.save([handOver('with it', { 7: 40 }, till)]);
  const named = { deductions: [paid, early] };
  await remittances.save([handOver('past the app', { 7: -40 }, { ...other, ...named })]);
  expect(await left()).toEqual(['fan=-6000', '7=-4000']);
  await remittances.save([handOver('own', { 7: -40 }, { ...till, ...named })]);
  expect(await left()).toEqual([]);
});

test('a hand-over that took the cash of a sale is heard of after the void of that sale: it is missing all the same', async () => {
  await salesLedger.save([sale('5', 40, { status: 'voided' })]);
  expect(await left()).toEqual([]);
  await remittances.save([handOver('late', { 5: 40 })]);
  expect(await left()).toEqual(['5=-4000']);
});

test('the cash of a void that a hand-over had made up for is missing again once the owner refuses that one', async () => {
  const wrong = sale('6', 40, { status: 'voided' });
  await remittances.save([handOver('with it', { 6: 40 }), handOver('without it', { 6: -40 })]);
  // A restore or a pull writes the sale so, when nothing is missing.
  await salesLedger.save([wrong]);
  await remittances.save([handOver('without it', { 6: -40 }, { status: 'rejected' })]);
  expect(await left()).toEqual(['6=-4000']);
});

test('what is counted into a float after its hand-over is handed over by the next one, and not again by each after that', async () => {
  const shift = (openingBalance: number, id = 'shift') =>
    ({
      ...branch,
      id,
      posUnitId: 'till 1',
      status: 'remitted',
      updatedAt: '',
      openingBalance,
      openedAt: '2026-03-02T00:00:00.000Z',
    }) as CashShift;
  const handOverFloat = (id: string, amount: number, shiftId = 'shift') =>
    remittances.save([handOver(id, {}, { openingFloats: [{ shiftId, amount }] })]);
  await cashShifts.save([shift(25)]);
  // Two devices that were apart.
  for (const id of ['a', 'b']) await handOverFloat(id, 25);
  expect(await left()).toEqual([]);
  await cashShifts.save([shift(29)]);
  expect(await left()).toEqual(['shift=400']);
  await handOverFloat('c', 4);
  expect(await left()).toEqual([]);
  // As much came on top as had been there.
  await cashShifts.save([shift(25, 'doubled')]);
  await handOverFloat('d', 25, 'doubled');
  await cashShifts.save([shift(50, 'doubled')]);
  await handOverFloat('e', 25, 'doubled');
  expect(await left()).toEqual([]);
  // Corrected to nothing and back, and then two devices were apart again.
  await cashShifts.save([shift(25, 'typed')]);
  for (const [id, amount] of [25, -25, 25, 25].entries()) await handOverFloat(`typed ${id}`, amount, 'typed');
  expect(await left()).toEqual([]);
});

test('the cash of a void comes back to its drawer once, also where an earlier version wrote it down for each till', async () => {
  const back = (id: string, hour: number, amount = 100): DrawerCollection => ({
    ...branch,
    id,
    sourceType: 'other',
    sourceId: 'void:sale',
    label: 'Cash in',
    paymentMethod: 'cash',
    amount,
    createdAt: `2026-03-02T0${hour}:00:00.000Z`,
    updatedAt: '',
  });
  await drawerCollections.save([back('of the stall', 2)]);
  await drawerCollections.save([back('of the office', 1)]);
  expect(await left()).toEqual(['of the office=10000']);
  await drawerCollections.save([back('paid by its own till', 3, 0)]);
  expect(await left()).toEqual([]);
});
