import { customers } from '@/apps/korvel/offline/customers/customerBook';
import { inventoryRepository } from '@/apps/korvel/offline/inventory/inventoryRepository';
import { suppliers } from '@/apps/korvel/offline/purchasing/supplierRecords';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import { sayOfClock } from '@/apps/korvel/offline/store/believedClock';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/types';
import { cashDrawerService } from '@/apps/korvel/services/cash/cashDrawerService';
import { createProduct } from '@/apps/korvel/services/catalog/goodsWrites';
import { productService } from '@/apps/korvel/services/catalog/productService';
import { adjustValue } from '@/apps/korvel/services/customers/correctCard';
import { creditService } from '@/apps/korvel/services/customers/creditService';
import { owedBy } from '@/apps/korvel/services/customers/customerDebts';
import { customerService } from '@/apps/korvel/services/customers/customerService';
import { loyaltyService } from '@/apps/korvel/services/customers/loyaltyService';
import { readHome } from '@/apps/korvel/services/dashboard/readHome';
import { employeeService } from '@/apps/korvel/services/employees/employeeService';
import { changeStock, countStock } from '@/apps/korvel/services/inventory/stockCommands';
import { settleCart } from '@/apps/korvel/services/orders/bills/settleCart';
import { payRunService } from '@/apps/korvel/services/payroll/payRun';
import { payrollService } from '@/apps/korvel/services/payroll/payrollService';
import { payWindowOn } from '@/apps/korvel/services/payroll/payWindow';
import { createPosCart, type PosCart } from '@/apps/korvel/services/pos/cart/posCart';
import {
  newPaymentEntry,
  type PaymentEntry,
  readPayment,
} from '@/apps/korvel/services/pos/payments/paymentEntry';
import { findPosProduct } from '@/apps/korvel/services/pos/posCatalog';
import { billService } from '@/apps/korvel/services/purchasing/billService';
import { expenseService } from '@/apps/korvel/services/purchasing/expenseService';
import { purchaseOrderService as purchases } from '@/apps/korvel/services/purchasing/purchaseOrderService';
import { supplierBills } from '@/apps/korvel/services/purchasing/supplierBills';
import { plainRecordService } from '@/apps/korvel/services/records/plainRecordService';
import { reviewRemittance } from '@/apps/korvel/services/remittance/reviewRemittance';
import { submitRemittance } from '@/apps/korvel/services/remittance/submitRemittance';
import { computeLiveReports } from '@/apps/korvel/services/reports/liveReports';
import { voidSale } from '@/apps/korvel/services/sales/takeBack';
import { salonService } from '@/apps/korvel/services/salon/salonService';
import { getKorvelPermissions } from '@/apps/korvel/services/session/rights/permissionTable';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { approvedBy } from '@/apps/korvel/testing/approvedBy';
import { setClock } from '@/apps/korvel/testing/clock';
import { businessDateIn, philippineBusinessDate } from '@/platform/values/businessDate';
import { newUuid } from '@/platform/values/newUuid';

// What is taken back, on the next day and by somebody else, has never been: stock, cash, debts, points, pay, reports and reminders are as
// before. An act is a row, with the calls that its screens make.

const phone = '09171234567';
const goTo = async (time: string) => {
  setClock(`${time}+08:00`);
  await sayOfClock(true);
};

async function stock(
  branch: BranchScope,
  name: string,
  sellingPrice: number,
  costPrice: number,
  expiryDate?: string,
) {
  const listed = { ...branch, name, unit: 'pcs', categoryId: '', sellingPrice, costPrice };
  const { id: productId } = await createProduct(listed);
  const delivery = { type: 'purchase' as const, quantityDelta: 20, reason: 'Delivery', expiryDate };
  await changeStock({ ...branch, productId }, delivery);
  return productId;
}

/** A shop of two days, with something of everything. */
async function open(businessVertical: BusinessVerticalId = 'retail') {
  const branch = { businessId: newUuid(), branchId: 'main' };
  const place = { ...branch, businessVertical };
  await goTo('2026-11-02T09:00:00');
  await enterWorkplace({ userId: 'nena', ...place, role: 'owner' });
  const luz = await customerService.createCustomer({ ...branch, customerName: 'Luz', phone });
  const pay = {
    payrollEnabled: true,
    salaryType: 'fixed_salary',
    salaryAmount: 3000,
    paySchedule: 'weekly',
  } as const;
  const file = { ...branch, ...pay, fullName: 'Ana Cruz', role: 'cashier', hireDate: '2026-01-05' } as const;
  const shop = {
    branch,
    place,
    luz,
    ana: await employeeService.createEmployee(file),
    rice: await stock(branch, 'Rice', 25, 18),
    milk: await stock(branch, 'Milk', 30, 22, '2027-06-01'),
    supplier: await plainRecordService.save(suppliers, branch, { name: 'Dagupan Trading', status: 'active' }),
  };
  await sell(shop, shop.rice, { method: 'utang' });
  await goTo('2026-11-04T09:00:00');
  await sell(shop, shop.milk);
  return shop;
}
type Shop = Awaited<ReturnType<typeof open>>;

async function sell(
  { branch, place, luz }: Pick<Shop, 'branch' | 'place' | 'luz'>,
  productId: string,
  entry: Partial<PaymentEntry> = {},
  change?: (cart: PosCart, line: string) => unknown,
): Promise<SaleTransaction> {
  const product = await findPosProduct(branch, productId);
  if (!product) throw new Error('It is not sold here.');
  const cart = createPosCart(branch.businessId);
  cart.addProduct(product);
  const line = cart.view().cart[0]?.cartLineId ?? '';
  cart.updateQty(line, 5);
  cart.setCustomer(luz);
  change?.(cart, line);
  const about = { due: cart.view().due, customer: luz, creditTermDays: 30 };
  const payment = readPayment({ ...newPaymentEntry(), reference: '12', ...entry }, about);
  if ('problem' in payment) throw new Error(payment.problem);
  const sale = await settleCart(cart, payment, place);
  if (!sale) throw new Error('Nothing was sold.');
  return sale;
}

const WEEK = payWindowOn('2026-10-30', 'weekly');

/** What the shop's pages say. */
async function told({ branch, luz }: Shop) {
  const days = await Promise.all(
    [businessDateIn(-1), philippineBusinessDate()].map(async (day) => {
      const { sales, spent, customers: people } = await computeLiveReports(branch, { from: day, until: day });
      const { netSales, cost, profit, salesByMethod, products } = sales;
      return { netSales, cost, profit, salesByMethod, products, spent, people };
    }),
  );
  const { records: goods } = await inventoryRepository.page(branch, { limit: 50 });
  const drawers = await cashDrawerService.listBranchDrawers(branch.businessId, branch.branchId);
  const pays = await payRunService.list([branch], WEEK);
  const home = await readHome(branch, getKorvelPermissions('owner'));
  const people = (await customers.find(branch)).map(({ id }) => id);
  return {
    days,
    goods: goods.map(({ name, currentStock, unitCost, status, batches }) => [
      ...[name, currentStock, unitCost, status],
      ...batches.map(({ expiryDate, quantity }) => [expiryDate, quantity]),
    ]),
    cash: drawers.map(({ expectedCash }) => expectedCash),
    owed: [...(await owedBy(branch, people))].map(([id, { total, dueDate }]) => [id, total, dueDate]),
    points: await loyaltyService.getBalance(branch.businessId, luz.id),
    pays: pays.rows.map(({ due, payslip }) => [due, payslip.net]),
    staffOwes: (await payrollService.listDeductionSchedules(branch)).map(({ owed }) => owed),
    bills: await billService.getSummary(branch.businessId, branch.branchId),
    reminders: home.reminders?.map(({ title, message }) => [title, message]),
  };
}

type WayBack = () => Promise<unknown>;
const voided = (sale: SaleTransaction) => () => voidSale(sale, 'Wrong', approvedBy('Nena'));

/** Each does something, and answers the way back. */
const acts: Record<string, (shop: Shop) => Promise<WayBack>> = {
  'a sale': async (shop) => voided(await sell(shop, shop.milk)),
  'a sale on utang': async (shop) => voided(await sell(shop, shop.rice, { method: 'utang' })),
  'a sale by check': async (shop) => voided(await sell(shop, shop.rice, { method: 'check' })),
  async 'utang that was written down by hand'({ branch, luz }) {
    const { id = '' } = (await creditService.accountOf(branch, luz.id)) ?? {};
    await creditService.charge(id, 50, 'Ice', undefined, { sourceId: newUuid() });
    const [charge] = await creditService.listTransactions(id, 1);
    return async () => charge && creditService.cancelCharge(charge, 'Wrong');
  },
  async 'a payment of utang'({ branch, luz }) {
    const { id = '' } = (await creditService.accountOf(branch, luz.id)) ?? {};
    await creditService.recordPayment(id, 60);
    const [payment] = await creditService.listTransactions(id, 1);
    return async () => payment && creditService.takeBackPayment(payment);
  },
  async 'a haircut'(shop) {
    const { branch, ana } = shop;
    const service = { itemKind: 'service', inventoryPolicy: 'none', unit: 'service' } as const;
    const listed = { ...branch, ...service, name: 'Haircut', categoryId: '', sellingPrice: 300 };
    const { id } = await createProduct(listed);
    await salonService.saveRate({ ...branch, mode: 'percentage', value: 20 });
    const by = { employeeId: ana.id, employeeName: ana.fullName, role: 'main', splitMode: 'preset' } as const;
    return voided(await sell(shop, id, {}, (cart, line) => cart.setCartItemTechnician(line, [by])));
  },
  async 'a meal on a wage'(shop) {
    const { id: employeeId, fullName: employeeName } = shop.ana;
    return voided(await sell(shop, shop.milk, { staff: { employeeId, employeeName } }));
  },
  async 'an expense'({ branch }) {
    const bought = { amount: 45, categoryId: 'supplies', categoryName: 'Supplies', description: 'Ice' };
    const when = { date: philippineBusinessDate(), cashSource: 'cash_drawer' } as const;
    const { id } = await expenseService.addExpense({ ...branch, ...bought, ...when });
    return () => expenseService.deleteExpense(branch, id);
  },
  async 'a bill and its payment'({ branch }) {
    const due = { name: 'Meralco', amount: 100, dueDate: philippineBusinessDate() };
    const { id } = await billService.addBill({ ...branch, ...due });
    await billService.markPaid(branch, id, { cashSource: 'cash_drawer' });
    return () => billService.deleteBill(branch, id);
  },
  async 'a supplier’s bill, paid in part'({ branch }) {
    const billDate = philippineBusinessDate();
    const bill = { supplierName: 'Dagupan Trading', billNumber: 'INV-7', amount: 150, billDate };
    const { id } = await supplierBills.create({ ...branch, ...bill });
    const way = { key: newUuid(), cashSource: 'cash_drawer' } as const;
    await supplierBills.pay(branch, id, [{ amount: 100, method: 'cash' }], way);
    return async () => {
      await billService.takeBackPayment(branch, id, `${way.key}:0`);
      await supplierBills.cancel(branch, id, 'Wrong supplier');
    };
  },
  async 'a delivery, paid from the drawer'({ branch, supplier, rice }) {
    const ordered = { productId: rice, productName: 'Rice', orderedQty: 5, unitCost: 20, unit: 'pcs' };
    const line = { ...ordered, catalogSource: 'inventory', customerName: 'Ana' } as const;
    const { id } = await purchases.createDraft({ supplierId: supplier.id, items: [line] });
    const { items } = await purchases.receive(id);
    const { expenseId = '' } = await purchases.addAsExpense({ purchaseOrderId: id, deductCashDrawer: true });
    const item = items[0];
    const allocationId = item?.customerAllocations?.[0]?.id ?? '';
    return async () => {
      await expenseService.deleteExpense(branch, expenseId);
      const of = { purchaseOrderId: id, itemId: item?.id ?? '', allocationId };
      await purchases.undoCustomerAllocationReceipt(of);
    };
  },
  async 'a count'({ branch, milk: productId }) {
    await countStock({ ...branch, productId }, 3, 'Count');
    return () => countStock({ ...branch, productId }, 15, 'Count');
  },
  async 'goods that are not sold any more'({ branch, milk }) {
    await productService.archive(branch, milk);
    return () => productService.restore(branch, milk);
  },
  async 'a pay'({ branch }) {
    const { rows } = await payRunService.list([branch], WEEK);
    const [released] = await payRunService.release(rows, WEEK, { method: 'cash' });
    const id = released?.id ?? '';
    return async () => {
      await payrollService.cancelPayroll(id, 'Wrong week');
      await payrollService.revisePayrollToDraft(id);
    };
  },
  async 'points as a gift'({ branch, luz }) {
    const card = { ...branch, customerId: luz.id, customerName: 'Luz', kind: 'points' } as const;
    await adjustValue(card, 9);
    const [gift] = await loyaltyService.listHistory({ ...branch, customerId: luz.id });
    return () => loyaltyService.reverseEntry({ loyaltyEntryId: gift?.id ?? '', reason: 'Wrong card' });
  },
  async 'a customer'({ branch }) {
    const { id } = await customerService.createCustomer({ ...branch, customerName: 'Mia' });
    return () => customerService.deleteCustomer(id);
  },
  async 'a hand-over'({ branch }) {
    const { expectedCash } = await cashDrawerService.readDrawer(branch);
    const recipient = { destination: 'owner', recipientName: 'Nena', location: 'Store' } as const;
    const counted = { expectedCash, actualRemittance: expectedCash, varianceItems: [], recipient };
    const { id } = await submitRemittance({ ...branch, ...counted, idempotencyKey: newUuid() });
    return () => reviewRemittance(branch.businessId, id, { decision: 'disapprove_no_remittance' });
  },
};

const NEXT_DAY = '2026-11-05T09:00:00';

test.each(Object.entries(acts))('%s, taken back, has never been', async (name, act) => {
  const shop = await open(name === 'a haircut' ? 'salon' : 'retail');
  await goTo(NEXT_DAY);
  const before = await told(shop);
  await goTo('2026-11-04T10:00:00');
  const takeBack = await act(shop);
  await goTo(NEXT_DAY);
  await enterWorkplace({ userId: 'ben', ...shop.place, role: 'owner' });
  expect(await told(shop)).not.toEqual(before);
  await takeBack();
  expect(await told(shop)).toEqual(before);
});
