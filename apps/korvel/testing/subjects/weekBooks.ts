import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';

export const bookModules = () => ({
  ...(require('@/apps/korvel/offline/payroll/payRecords') as typeof import('@/apps/korvel/offline/payroll/payRecords')),
  ...(require('@/apps/korvel/offline/payroll/payState') as typeof import('@/apps/korvel/offline/payroll/payState')),
  ...(require('@/apps/korvel/offline/purchasing/purchaseOrderRecords') as typeof import('@/apps/korvel/offline/purchasing/purchaseOrderRecords')),
  ...(require('@/apps/korvel/offline/purchasing/purchaseOrderState') as typeof import('@/apps/korvel/offline/purchasing/purchaseOrderState')),
  ...(require('@/apps/korvel/offline/purchasing/supplierRecords') as typeof import('@/apps/korvel/offline/purchasing/supplierRecords')),
  ...(require('@/apps/korvel/services/customers/loyaltyService') as typeof import('@/apps/korvel/services/customers/loyaltyService')),
  ...(require('@/apps/korvel/services/employees/employeeService') as typeof import('@/apps/korvel/services/employees/employeeService')),
  ...(require('@/apps/korvel/services/payroll/payRun') as typeof import('@/apps/korvel/services/payroll/payRun')),
  ...(require('@/apps/korvel/services/payroll/payWindow') as typeof import('@/apps/korvel/services/payroll/payWindow')),
  ...(require('@/apps/korvel/services/purchasing/billService') as typeof import('@/apps/korvel/services/purchasing/billService')),
  ...(require('@/apps/korvel/services/purchasing/expenseService') as typeof import('@/apps/korvel/services/purchasing/expenseService')),
  ...(require('@/apps/korvel/services/purchasing/purchaseOrderService') as typeof import('@/apps/korvel/services/purchasing/purchaseOrderService')),
  ...(require('@/platform/values/businessDate') as typeof import('@/platform/values/businessDate')),
});
type Own = ReturnType<typeof bookModules>;

const SUPPLIER = '3e8f7a52-0c4e-4b7a-9e11-5a6b7c8d9e55';
const centavos = (pesos: number) => Math.round(pesos * 100);
const oneOf = <T>(list: readonly T[], random: () => number) => list[Math.floor(random() * list.length)];

/** The amounts are in centavos; what is paid to staff stands by each time that it was paid. */
export interface Books {
  expenses: number;
  bills: number;
  wages: ReadonlyMap<string, number>;
  points: ReadonlyMap<string, number>;
}

export const linesOfBooks = ({ expenses, bills, wages }: Record<'expenses' | 'bills' | 'wages', number>) => [
  `${expenses} spent`,
  `${bills} of bills paid`,
  `${wages} paid to staff`,
];

/**
 * Keeps the books of what a shop does beside selling: it pays its bills and staff, buys goods, and gives
 * something for points.
 */
export function keepBooks(
  branch: BranchScope,
  products: readonly string[],
  takeCash: (pesos: number) => void,
) {
  const wages = new Map<string, number>();
  const points = new Map<string, number>();
  const books = { expenses: 0, bills: 0, wages, points };
  let isHired = false;

  async function spend(own: Own, random: () => number) {
    const amount = Math.ceil(random() * 5000) / 100;
    const date = own.businessDateIn(0);
    if (random() < 0.5) {
      const ice = { ...branch, categoryId: 'supplies', categoryName: 'Supplies', description: 'Yelo' };
      await own.expenseService.addExpense({ ...ice, amount, date, cashSource: 'cash_drawer' });
      books.expenses += centavos(amount);
    } else {
      const bill = await own.billService.addBill({ ...branch, name: 'Meralco', amount, dueDate: date });
      await own.billService.markPaid(branch, bill.id, { cashSource: 'cash_drawer' });
      books.bills += centavos(amount);
    }
    takeCash(-amount);
  }

  async function buy(own: Own, random: () => number) {
    const known = await own.purchaseOrders.find(branch, { order: 'created_at DESC, id', limit: 5 });
    const open = oneOf(known.map(own.readPurchaseOrder), random);
    // Somebody else has received a part of it, or the same.
    if (open && open.status !== 'received' && random() < 0.5) {
      await own.purchaseOrderService.receive(open.id);
      return;
    }
    const orderedQty = Math.ceil(random() * 20);
    const items = [
      {
        productId: oneOf(products, random) ?? '',
        productName: 'Goods',
        unit: 'pc',
        orderedQty,
        unitCost: Math.ceil(random() * 100) / 4,
      },
    ];
    const { id: purchaseOrderId, items: lines } = await own.purchaseOrderService.createDraft({
      supplierId: SUPPLIER,
      items,
    });
    const quantity = Math.ceil(random() * orderedQty);
    await own.purchaseOrderService.receivePartial({
      purchaseOrderId,
      lines: [{ itemId: lines[0]?.id ?? '', quantity }],
    });
    if (random() < 0.5) return;
    const paid = await own.purchaseOrderService.markPaid({ purchaseOrderId, paymentMethod: 'cash' });
    takeCash(-paid.totalAmount);
  }

  async function payStaff(own: Own, random: () => number) {
    const window = own.payWindowOn(own.businessDateIn(-7 * Math.ceil(random() * 4)), 'weekly');
    const { rows } = await own.payRunService.list([branch], window);
    const results = await own.payRunService.release(
      rows.filter(({ isReady }) => isReady),
      window,
      { method: 'cash' },
    );
    for (const { pay } of results) {
      for (const { id, amount } of pay ? own.payStateOf(pay.record).payments : [])
        wages.set(id, centavos(amount));
    }
  }

  async function giveForPoints(own: Own, customerId: string) {
    const held =
      (await own.loyaltyService.getBalanceMap(branch.businessId, [customerId])).get(customerId) ?? 0;
    if (held < 1) return;
    await own.loyaltyService.redeemPoints({ ...branch, customerId, points: 1, reason: 'Mug' });
    points.set(customerId, (points.get(customerId) ?? 0) + 1);
  }

  return {
    books,
    spend,
    buy,
    payStaff,
    giveForPoints,
    async open(own: Own) {
      const createdAt = '2026-12-01T00:00:00.000Z';
      const supplier = { id: SUPPLIER, ...branch, name: 'Dagupan Trading', status: 'active' as const };
      if (!(await own.suppliers.get(branch, SUPPLIER)))
        await own.suppliers.save([{ ...supplier, createdAt, updatedAt: '' }]);
      if (isHired) return;
      isHired = true;
      await own.employeeService.createEmployee({
        ...branch,
        fullName: 'Ana Cruz',
        role: 'cashier',
        payrollEnabled: true,
        salaryType: 'fixed_salary',
        salaryAmount: 3000,
        hireDate: '2026-01-05',
        attendanceEnabled: false,
      });
    },
  };
}

/** Answers the books as the reports add them up. */
export async function shownBooks(
  own: Own & { sumsOf: typeof import('@/apps/korvel/offline/figures/figures')['sumsOf'] },
  branch: BranchScope,
) {
  const period = { from: own.businessDateIn(-9), until: own.businessDateIn(9) };
  const sums = await own.sumsOf(branch, period, ['expenses', 'bills', 'wages']);
  const of = (part: string) => centavos(sums.get(part)?.amount ?? 0);
  return linesOfBooks({ expenses: of('expenses'), bills: of('bills'), wages: of('wages') });
}

/** Answers how much arrived of each product, by the orders themselves. */
export async function boughtBy(own: Own, branch: BranchScope): Promise<ReadonlyMap<string, number>> {
  const bought = new Map<string, number>();
  for (const order of await own.purchaseOrders.find(branch)) {
    for (const { productId = '', receivedQty = 0 } of own.readPurchaseOrder(order).items)
      bought.set(productId, (bought.get(productId) ?? 0) + receivedQty);
  }
  return bought;
}
