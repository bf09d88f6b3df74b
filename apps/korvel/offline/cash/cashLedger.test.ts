import type { SaleTransaction } from '@/apps/korvel/offline/sales/records';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import { remittances, unremittedSales } from './cashLedger';
import type { Remittance } from './records';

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
    payments: [{ method: 'cash', amount: cash }],
    ...change,
  }) as SaleTransaction;
const handOver = (id: string, sales: string[], change: Partial<Remittance> = {}) =>
  ({
    ...branch,
    id,
    createdAt: '2026-03-02T09:00:00.000Z',
    updatedAt: '',
    status: 'pending_owner_approval',
    shift: {},
    coveredTransactions: sales.map((transactionId) => ({ transactionId })),
    ...change,
  }) as Remittance;
const left = async (posUnitId?: string) =>
  (await unremittedSales({ ...branch, posUnitId })).map(({ sale: id, cash }) => `${id}=${cash}`);

test('cash is to be handed over until a hand-over that holds covers its receipt', async () => {
  await salesLedger.save([
    sale('1', 100),
    sale('2', 50, { posUnitId: 'till 2' }),
    sale('3', 80),
    sale('4', 30, { payments: [] }),
  ]);
  expect(await left()).toEqual(['1=100', '2=50', '3=80']);
  expect(await left('till 1')).toEqual(['1=100', '3=80']);

  const [first] = await remittances.save([handOver('a', ['1', '2'])]);
  expect(await left()).toEqual(['3=80']);
  if (first) await remittances.save([{ ...first, status: 'rejected' }]);
  expect(await left()).toEqual(['1=100', '2=50', '3=80']);
  await remittances.save([handOver('b', ['1'])]);

  await salesLedger.save([
    sale('1', 100, { status: 'voided' }),
    sale('2', 50, { status: 'voided' }),
    sale('3', 80, { status: 'partially_refunded', refundedTotal: 30 }),
  ]);
  expect(await left()).toEqual(['3=50']);
});
