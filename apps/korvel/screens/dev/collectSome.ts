import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import type { Order } from '@/apps/korvel/offline/orders/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { customerService } from '@/apps/korvel/services/customers/customerService';
import { supplierBills } from '@/apps/korvel/services/purchasing/supplierBills';
import {
  type PaymentPart,
  plenboAccountingRepository,
} from '@/apps/korvel/services/quotations/receivables/plenboAccountingRepository';
import { businessDateIn } from '@/platform/values/businessDate';
import { newUuid } from '@/platform/values/newUuid';

const COOPERATIVE = 'Nagkakaisang Magsasaka ng Barangay Sto. Niño 2nd Multi-Purpose Cooperative';
const PHONES: Readonly<Record<string, string>> = {
  [COOPERATIVE]: '0998 555 0177',
  'Villa Rosario Layer Farm': '0917 555 0311',
  'Rogelio Pascual': '0920 555 0142',
};

interface Account {
  customerName: string;
  amount: number;
  reference: string;
  /** Days ago. */
  since: number;
  /** Days from now. */
  due?: number;
  payments?: ReadonlyArray<{ ago: number } & Omit<PaymentPart, 'paidAt'>>;
  credit?: readonly [amount: number, notes: string];
}

const ACCOUNTS: readonly Account[] = [
  {
    customerName: COOPERATIVE,
    amount: 18650,
    reference: 'Hog grower pellets, 12 sacks',
    since: 142,
    due: -112,
  },
  { customerName: COOPERATIVE, amount: 12480, reference: 'Hand tractor, spare parts', since: 71, due: -41 },
  {
    customerName: 'Villa Rosario Layer Farm',
    amount: 84300,
    reference: 'Layer mash, 60 sacks',
    since: 52,
    due: -22,
  },
  {
    customerName: COOPERATIVE,
    amount: 128400,
    since: 45,
    due: -15,
    reference: 'Urea, 60 bags; complete 14-14-14, 20 bags',
    payments: [
      { ago: 34, amount: 50000, method: 'cash' },
      { ago: 19, amount: 40000, method: 'gcash', reference: '9018 220 417 330' },
    ],
    credit: [3180, 'Two torn bags taken back'],
  },
  { customerName: 'Rogelio Pascual', amount: 6850, reference: 'Vaccines and syringes', since: 33, due: -3 },
  {
    customerName: 'Norma Evangelista-Villanueva',
    amount: 23400,
    reference: 'Grass cutter',
    since: 26,
    due: 4,
  },
  {
    customerName: 'Abar Hog Raisers',
    amount: 41250,
    reference: 'Starter feeds, 30 sacks',
    since: 1,
    due: 29,
  },
  {
    customerName: 'Rogelio Pascual',
    amount: 4200,
    reference: 'Knapsack sprayer',
    since: 60,
    due: -30,
    payments: [{ ago: 31, amount: 4200, method: 'bank_transfer', reference: 'LSB 0041' }],
  },
];

const DAY_MS = 24 * 60 * 60 * 1000;

/** Makes an order look as if all of it had been written so many days ago. */
const aged = (order: Order, days: number): Order =>
  JSON.parse(JSON.stringify(order), (name, value) =>
    name === 'at' || name === 'createdAt' ? new Date(Date.parse(value) - days * DAY_MS).toISOString() : value,
  );

/** Farms that owe on account, some of them for long. */
export async function collectSome(branch: BranchScope): Promise<void> {
  if ((await plenboAccountingRepository.countReceivables(branch)) > 0) return;
  for (const { customerName, since, due, payments = [], credit, ...account } of ACCOUNTS) {
    const phone = PHONES[customerName];
    const customer = await customerService.findOrCreateCustomer({ ...branch, customerName, phone });
    const { receivable } = await plenboAccountingRepository.createManualReceivable({
      ...branch,
      ...account,
      customerId: customer.id,
      dueDate: due === undefined ? undefined : businessDateIn(due),
    });
    const made = await orders.get(branch, receivable.id);
    if (made) await orders.save([aged(made, since)]);
    for (const { ago, ...payment } of payments) {
      const paidAt = businessDateIn(-ago);
      await plenboAccountingRepository.recordPayments(receivable, [{ ...payment, paidAt }], newUuid());
    }
    if (credit) {
      const [amount, notes] = credit;
      await plenboAccountingRepository.recordEntry(receivable, { type: 'credit', amount, notes });
    }
  }
}

const BILLS = [
  {
    supplierName: 'Luzon Feeds Corporation',
    billNumber: 'LFC-20881',
    amount: 86400,
    since: 44,
    due: -14,
    paid: 40000,
  },
  { supplierName: 'San Jose Machine Parts', billNumber: 'SJ-1407', amount: 12750, since: 20, due: 3 },
  { supplierName: 'VetMed Distributors', billNumber: 'VM-0093', amount: 31980.5, since: 6, due: 24 },
  {
    supplierName: 'Luzon Feeds Corporation',
    billNumber: 'LFC-20733',
    amount: 52000,
    since: 75,
    due: -45,
    paid: 52000,
  },
];

/** Adds bills that the shop owes its own suppliers. */
export async function billSome(branch: BranchScope): Promise<void> {
  if ((await supplierBills.count(branch)) > 0) return;
  for (const { since, due, paid, ...bill } of BILLS) {
    const dates = { billDate: businessDateIn(-since), dueDate: businessDateIn(due) };
    const { id } = await supplierBills.create({ ...branch, ...bill, ...dates });
    if (!paid) continue;
    const part = { amount: paid, method: 'bank_transfer', reference: 'LSB 7714' } as const;
    await supplierBills.pay(branch, id, [{ ...part, paidAt: businessDateIn(-9) }], { key: newUuid() });
  }
}
