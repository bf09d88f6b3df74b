import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import type { Order } from '@/apps/korvel/offline/orders/types';
import {
  customerAudit,
  customerHistory,
  customerSummary,
} from '@/apps/korvel/services/quotations/receivables/customerHistory';
import { paperMoney } from '@/apps/korvel/services/quotations/receivables/paperMoney';
import { plenboAccountingRepository } from '@/apps/korvel/services/quotations/receivables/plenboAccountingRepository';
import { slowOf } from '@/apps/korvel/testing/slowOf';
import { plenboLifecycleRepository } from './plenboLifecycleRepository';
import { plenboQuotationRepository } from './plenboQuotationRepository';

const branch = { businessId: 'b', branchId: 'main' };
const COUNT = 5000;
const LINES = 30;

const COOPERATIVE = 'cooperative';

/** Makes a quotation. Each second one was accepted by the same customer, and is owed since. */
function orderOf(number: number): Order {
  const at = new Date(Date.UTC(2026, 0, 1) + number * 3_600_000).toISOString();
  const item = (id: string, seq: number) => ({ id: `${number}:${id}`, seq, at, deviceId: 'office' });
  const customerId = number % 2 ? COOPERATIVE : `customer-${number % 90}`;
  const details = {
    customerId,
    customerName: customerId,
    quotationDate: at.slice(0, 10),
  };
  const lines = Array.from({ length: LINES }, (_, index) => ({
    ...item(`line-${index}`, index + 2),
    catalogItemId: '',
    productId: '',
    inventoryPolicy: 'none' as const,
    group: `${number}:pump`,
    type: 'custom' as const,
    name: `Spare part ${index}`,
    quantity: 2,
    unitPrice: 100,
  }));
  return {
    ...branch,
    id: `quotation-${number}`,
    kind: 'quotation',
    vertical: 'duvozoz',
    number: '',
    resetEpoch: 0,
    deviceId: 'office',
    createdAt: at,
    updatedAt: '',
    lines,
    sends: [],
    payments: [],
    releases: [],
    turns: [],
    receipts: [],
    changes: [{ ...item('details', 1), set: details }],
    issues: [
      {
        ...item('issue', 40),
        revision: 0,
        number: `Q-${number}`,
        details,
        shares: Object.fromEntries(lines.map(({ id }) => [id, 200])),
        policy: { owedFrom: 'quotation_acceptance', dueDays: 30, stockAt: 'completed' },
      },
    ],
    answers: number % 2 ? [{ ...item('answer', 41), of: `${number}:issue`, kind: 'accepted' }] : [],
  };
}

test('among 5,000 quotations the lists, their searches and one quotation open at once', async () => {
  for (let from = 0; from < COUNT; from += 500) {
    await orders.save(Array.from({ length: 500 }, (_, index) => orderOf(from + index)));
  }
  const { searchQuotes, getDraft } = plenboQuotationRepository;
  const { searchReceivables, sumReceivables } = plenboAccountingRepository;
  expect((await searchQuotes({ ...branch, search: 'q-4999' })).records).toMatchObject([
    { quotationNumber: 'Q-4999', status: 'accepted', totals: { grandTotal: 6000 } },
  ]);
  // A sign like "%" that people type is no pattern.
  expect((await searchQuotes({ ...branch, search: '%' })).records).toEqual([]);
  expect(await sumReceivables(branch)).toMatchObject({ open: 15_000_000 });
  const [paid] = await orders.getMany(branch, ['quotation-4999']);
  const payment = { id: 'paid', seq: 42, at: '2026-08-03T02:00:00.000Z', deviceId: 'office', tenders: [] };
  const payments = [
    { ...payment, kind: 'payment' as const, amount: 700 },
    { ...payment, id: 'before', kind: 'payment' as const, amount: 90, paidOn: '2026-07-30' },
  ];
  if (paid) await orders.save([{ ...paid, payments }]);
  const august = { from: '2026-08-01', until: '2026-08-31' };
  expect(await paperMoney(branch, august)).toMatchObject({ collected: 700, owed: 14_999_210 });
  const asked = {
    'what was collected': () => paperMoney(branch, august),
    quotations: () => searchQuotes(branch),
    'those of one state': () => searchQuotes({ ...branch, status: 'rejected' }),
    'a search without a match': () => searchQuotes({ ...branch, search: 'nobody' }),
    receivables: () => searchReceivables(branch),
    'late ones': () => searchReceivables({ ...branch, agingBucket: '31_60' }),
    'a search among them': () => searchReceivables({ ...branch, search: 'nobody' }),
    sums: () => sumReceivables(branch),
    'job orders': () => plenboLifecycleRepository.searchJobOrders(branch),
    one: () => getDraft(branch, 'quotation-7'),
    'what a customer owes': () => customerSummary(branch, COOPERATIVE),
    'the account of one': () => customerHistory({ ...branch, customerId: COOPERATIVE }),
    'who did what with it': () => customerAudit(branch, COOPERATIVE),
  };
  expect(await slowOf(asked, 50)).toEqual({});
});
