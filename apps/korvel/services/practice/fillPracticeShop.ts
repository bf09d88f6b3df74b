import { attendanceEntries } from '@/apps/korvel/offline/attendance/attendanceEntryRecords';
import { customers } from '@/apps/korvel/offline/customers/customerBook';
import { unitOfDevice } from '@/apps/korvel/offline/devices/posUnit';
import type { Employee } from '@/apps/korvel/offline/employees/types';
import { recordStock } from '@/apps/korvel/offline/inventory/stockLedger';
import { withScopeMark } from '@/apps/korvel/offline/notifications/notificationMarks';
import { notificationMarks } from '@/apps/korvel/offline/notifications/notificationStores';
import { suppliers } from '@/apps/korvel/offline/purchasing/supplierRecords';
import { practiceNumbers } from '@/apps/korvel/offline/sales/receiptNumberRecords';
import type { PermissionKey } from '@/apps/korvel/offline/session/permissionKeys';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { writeTogether } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import {
  onlineOrderLines,
  onlineOrders,
  onlineStoreOfRow,
  onlineStores,
} from '@/apps/korvel/offline/storefront/storefrontRecords';
import { newEntry } from '@/apps/korvel/services/attendance/dayEntries';
import { datesBetween, worksOn } from '@/apps/korvel/services/attendance/weekSheet';
import { cashDrawerService } from '@/apps/korvel/services/cash/cashDrawerService';
import { createCategory } from '@/apps/korvel/services/catalog/categoryWrites';
import { createProduct } from '@/apps/korvel/services/catalog/goodsWrites';
import { ensureSampleEnrollments } from '@/apps/korvel/services/customers/sampleCards';
import { posUnitService } from '@/apps/korvel/services/devices/posUnitService';
import { getBusinessVertical } from '@/apps/korvel/services/editions/businessVerticals';
import { employeeService } from '@/apps/korvel/services/employees/employeeService';
import { storeLowStockAlerts } from '@/apps/korvel/services/inventory/stockCommands';
import { createMenuConfiguration } from '@/apps/korvel/services/kitchen/menuService';
import { LATE_DAYS, payRunService } from '@/apps/korvel/services/payroll/payRun';
import { type PayWindow, payWindowOn, windowBefore } from '@/apps/korvel/services/payroll/payWindow';
import { billService } from '@/apps/korvel/services/purchasing/billService';
import { expenseService } from '@/apps/korvel/services/purchasing/expenseService';
import type { PurchaseOrderLineInput } from '@/apps/korvel/services/purchasing/purchaseLines';
import { purchaseOrderService } from '@/apps/korvel/services/purchasing/purchaseOrderService';
import { plainRecordService } from '@/apps/korvel/services/records/plainRecordService';
import { reviewRemittance } from '@/apps/korvel/services/remittance/reviewRemittance';
import { submitRemittance } from '@/apps/korvel/services/remittance/submitRemittance';
import { settleLocal } from '@/apps/korvel/services/sales/settlement';
import { whoMay } from '@/apps/korvel/services/session/rights/requireRight';
import {
  businessDateIn,
  dayAfter,
  philippineBusinessDate,
  startOfBusinessDay,
} from '@/platform/values/businessDate';
import { roundMoney } from '@/platform/values/money';
import { namedUuid } from '@/platform/values/namedUuid';
import {
  CLOSES_AT,
  GOODS,
  GOODS_KEYS,
  type GoodsKey,
  hourOn,
  priceOf,
  SALES,
  soldInAll,
  timesOfSales,
} from './practiceTrade';

// All of it is sold, paid and counted by the services of every shop, so that its books agree like those of one.

interface Practice {
  branch: BranchScope;
  session: KorvelSession;
  /** "YYYY-MM-DD" */
  today: string;
}

const DEBTOR = 'Aling Nena';
const TRAYS = 1;

const productIdOf = ({ branchId }: BranchScope, key: GoodsKey) => namedUuid('practice goods', branchId, key);
const customerIdOf = ({ branchId }: BranchScope) => namedUuid('practice customer', branchId);

const mayAll = async (...rights: PermissionKey[]): Promise<boolean> =>
  (await Promise.all(rights.map((right) => whoMay(right)))).every(Boolean);

async function fillShelf({ branch, today }: Practice): Promise<void> {
  const isDelivered = await mayAll('purchase_orders.manage');
  await writeTogether(async (together) => {
    const { id: categoryId } = await createCategory({ ...branch, name: 'Sample Products' }, together);
    for (const key of GOODS_KEYS) {
      const { goods, left, alert } = GOODS[key];
      const id = productIdOf(branch, key);
      await createProduct({ ...branch, ...goods, id, categoryId }, {}, together);
      await storeLowStockAlerts([{ ...branch, id, mode: 'fixed_quantity', value: alert }], together);
      const delivered = key === 'egg' && isDelivered ? TRAYS * GOODS.egg.goods.purchasePackQuantity : 0;
      const first = { ...branch, productId: id, type: 'initial_stock', sourceId: 'practice' } as const;
      const quantityDelta = left + soldInAll(key) - delivered;
      const createdAt = hourOn(dayAfter(today, -7), CLOSES_AT);
      await recordStock([{ ...first, quantityDelta, createdAt }], together);
    }
  });
  const customerId = customerIdOf(branch);
  await customers.save([
    {
      ...branch,
      id: customerId,
      customerName: DEBTOR,
      priceTier: 'retail',
      customerKind: 'regular',
      status: 'active',
      updatedAt: '',
    } as never,
  ]);
  await ensureSampleEnrollments({ ...branch, customerId, customerName: DEBTOR });
  await posUnitService.learn({ ...branch, id: await unitOfDevice(branch.branchId), name: 'Counter 1' });
  await posUnitService.create(branch.businessId, branch.branchId, 'Counter 2');
  // Events from before today are no news to whoever comes in.
  const updatedAt = new Date().toISOString();
  await notificationMarks.update((cache) =>
    withScopeMark(cache, { ...branch, readBefore: startOfBusinessDay(today), updatedAt }),
  );
}

async function sell({ branch, session }: Practice, index: number, soldAt: string): Promise<void> {
  const { sold, paid = 'cash' } = SALES[index] ?? { sold: {} };
  const items = GOODS_KEYS.flatMap((key) => {
    const qty = sold[key];
    if (!qty) return [];
    const { name, unit, sellingPrice, sku, barcode } = GOODS[key].goods;
    const price = priceOf(key, qty);
    const productId = productIdOf(branch, key);
    return {
      catalogItemId: productId,
      productId,
      name,
      unit,
      sku,
      barcode,
      qty,
      price,
      retailUnitPrice: sellingPrice,
      wholesaleSavings: roundMoney((sellingPrice - price) * qty),
      customerPriceTier: price < sellingPrice ? 'wholesale' : 'retail',
      itemKind: 'stock_item' as const,
      inventoryPolicy: 'direct' as const,
    };
  });
  const total = roundMoney(items.reduce((sum, { price, qty }) => sum + price * qty, 0));
  const key = `practice-sale-${index}`;
  await settleLocal({
    ...branch,
    soldAt,
    sessionContext: session,
    userId: session.userId,
    businessVertical: session.businessVertical,
    items,
    payments: [
      { method: paid, amount: total, ...(paid === 'gcash' && { referenceNumber: `SAMPLE${index + 1}` }) },
    ],
    subtotal: total,
    discountTotal: 0,
    taxTotal: 0,
    total,
    ...(paid === 'utang' && {
      customerId: customerIdOf(branch),
      customerName: DEBTOR,
      creditDueDate: businessDateIn(7),
    }),
    idempotencyKey: key,
    recordIdentity: { id: `${branch.branchId}-${key}`, ...practiceNumbers(soldAt, index + 1) },
    tenderContext: { settlementKey: key, online: true, createdBy: session.userId },
  });
}

async function handOver({ branch }: Practice, day: string, isApproved: boolean): Promise<void> {
  const posUnitId = await unitOfDevice(branch.branchId);
  const remittedAt = hourOn(day, CLOSES_AT);
  const { expectedCash } = await cashDrawerService.readDrawer({ ...branch, posUnitId }, remittedAt);
  const { id } = await submitRemittance({
    ...branch,
    posUnitId,
    remittedAt,
    expectedCash,
    actualRemittance: expectedCash,
    idempotencyKey: `practice-hand-over-${day}`,
    recipient: { destination: 'owner', recipientName: 'Sample Owner', location: 'Store' },
    varianceItems: [],
  });
  if (isApproved) await reviewRemittance(branch.businessId, id, { decision: 'approve_no_deduction' });
}

/** The cash of two days each: the last one waits for whoever approves them, as on any morning. */
const HANDED_OVER: readonly number[] = [5, 3, 1];

async function fillTill(practice: Practice): Promise<void> {
  const { branch, today } = practice;
  const [handsOver, approves] = await Promise.all([
    mayAll('remittance.submit'),
    mayAll('remittance.approve'),
  ]);
  const times = timesOfSales(today, Date.now());
  for (const [index, soldAt] of times.entries()) {
    await sell(practice, index, soldAt);
    const { daysAgo = 0 } = SALES[index] ?? {};
    const isLastOfDay = SALES[index + 1]?.daysAgo !== daysAgo;
    if (handsOver && isLastOfDay && HANDED_OVER.includes(daysAgo)) {
      await handOver(practice, dayAfter(today, -daysAgo), approves && daysAgo > 1);
    }
  }
  if (await mayAll('cash.manage')) {
    const posUnitId = await unitOfDevice(branch.branchId);
    await cashDrawerService.setOpeningBalance({ ...branch, posUnitId }, 500);
  }
}

const STAFF = [
  { fullName: 'Ana Sample', role: 'cashier', position: 'Cashier', salaryAmount: 520 },
  { fullName: 'Ben Sample', role: 'customer_service', position: 'Stock clerk', salaryAmount: 560 },
] as const;

function hoursOf(employee: Employee, { branch, session, today }: Practice, from: string) {
  const now = Date.now();
  return datesBetween(from, today).flatMap((date) => {
    if (!worksOn(employee, date)) return [];
    const clock = [
      { action: 'checked_in', at: hourOn(date, 8) },
      { action: 'checked_out', at: hourOn(date, 17) },
    ] as const;
    return clock.flatMap(({ action, at }) => {
      const time = Date.parse(at);
      if (time > now) return [];
      const entered = { date, action, attendanceType: 'manual' } as const;
      return newEntry(branch, employee, session, { now: time, isDoubtful: false }, entered);
    });
  });
}

/** On any day, wages wait to be paid: just after a payday, when hardly anybody has worked for the next one, they are the last one's. */
function lastPaid(today: string): PayWindow {
  const last = windowBefore(payWindowOn(today, 'semi_monthly'));
  return today > dayAfter(last.endsAt, LATE_DAYS) ? last : windowBefore(last);
}

async function fillStaff(practice: Practice): Promise<void> {
  const { branch, today } = practice;
  for (const person of STAFF) {
    const employee = await employeeService.createEmployee({
      ...branch,
      ...person,
      hireDate: dayAfter(today, -240),
      payrollEnabled: true,
      salaryType: 'daily_rate',
      paySchedule: 'semi_monthly',
    });
    await attendanceEntries.save(hoursOf(employee, practice, lastPaid(today).startsAt));
  }
}

async function fillPay({ branch, today }: Practice): Promise<void> {
  const paid = lastPaid(today);
  const { rows } = await payRunService.list([branch], paid);
  await payRunService.release(rows, paid, { method: 'cash' });
}

async function fillSpending({ branch, today }: Practice): Promise<void> {
  const bill = (name: string, category: string, amount: number, inDays: number) =>
    billService.addBill({ ...branch, name, category, amount, dueDate: dayAfter(today, inDays) });
  await bill('Electricity', 'Utilities', 1850, 4);
  await bill('Internet', 'Utilities', 1299, -2);
  const rent = await bill('Store rent', 'Rent', 5000, 0);
  await billService.markPaid(branch, rent.id);
  const spend = (
    categoryId: string,
    categoryName: string,
    description: string,
    amount: number,
    ago: number,
  ) => ({ ...branch, categoryId, categoryName, description, amount, date: dayAfter(today, -ago) });
  await expenseService.addExpense(spend('fuel', 'Fuel & Transport', 'Tricycle from the market', 120, 5));
  await expenseService.addExpense(spend('supplies', 'Supplies', 'Plastic bags', 85, 2));
  await expenseService.addExpense({
    ...spend('supplies', 'Supplies', 'Ice', 60, 0),
    cashSource: 'cash_drawer',
  });
}

async function fillPurchases({ branch, today }: Practice): Promise<void> {
  const { id: supplierId } = await plainRecordService.save(suppliers, branch, {
    name: 'Sample Supplier',
    status: 'active',
  });
  const order = (key: GoodsKey, line: Pick<PurchaseOrderLineInput, 'orderedQty' | 'unitCost' | 'unit'>) => {
    const { name: productName } = GOODS[key].goods;
    const items = [{ ...line, productId: productIdOf(branch, key), productName }];
    return { supplierId, poDate: today, expectedDate: dayAfter(today, 2), items };
  };
  const { purchasePackName: unit, purchasePackQuantity, purchasePackCost: unitCost } = GOODS.egg.goods;
  const eggs = order('egg', { orderedQty: TRAYS, unit, unitCost });
  const tray = await purchaseOrderService.createDraft({
    ...eggs,
    items: eggs.items.map((line) => ({
      ...line,
      purchasePackName: unit,
      purchasePackQuantity,
      stockUnit: 'pcs',
    })),
  });
  await purchaseOrderService.receive(tray.id);
  const rice = await purchaseOrderService.createDraft(
    order('rice', { orderedQty: 10, unit: 'bag', unitCost: GOODS.rice.goods.costPrice }),
  );
  await purchaseOrderService.markSent(rice.id);
  await purchaseOrderService.createDraft(
    order('can', { orderedQty: 24, unit: 'can', unitCost: GOODS.can.goods.costPrice }),
  );
}

/** Where food is made, one of the samples goes through the kitchen. */
async function fillMenu({ branch, session }: Practice): Promise<void> {
  if (!getBusinessVertical(session.businessVertical).food) return;
  const productId = productIdOf(branch, 'drink');
  await createMenuConfiguration({
    ...branch,
    productId,
    categoryName: 'Sample Products',
    preparationStation: 'kitchen',
  });
}

/** Nobody orders there, and no cloud answers for it: the order that waits is put into the shop as if the cloud had sent it. */
async function fillOnlineStore({ branch, session }: Practice): Promise<void> {
  const submittedAt = new Date(Date.now() - 10 * 60_000).toISOString();
  const record = { ...branch, updatedAt: submittedAt };
  const displayName = session.businessName ?? '';
  await onlineStores.save([
    {
      ...onlineStoreOfRow({}),
      ...record,
      id: namedUuid('practice store', branch.branchId),
      slug: 'sample',
      displayName,
      status: 'draft',
    },
  ]);
  const { name: productName, sellingPrice: unitPrice } = GOODS.drink.goods;
  const quantity = 2;
  const total = roundMoney(quantity * unitPrice);
  const orderId = namedUuid('practice order', branch.branchId);
  await onlineOrders.save([
    {
      ...record,
      id: orderId,
      orderNumber: 'SAMPLE-1',
      customerName: DEBTOR,
      customerPhone: '0917 555 0100',
      submittedAt,
      status: 'pending_store_approval',
      paymentMethod: 'cod',
      paymentStatus: 'unpaid',
      fulfilmentMethod: 'pickup',
      deliveryFee: 0,
      subtotal: total,
      total,
    },
  ]);
  const id = namedUuid('practice order line', branch.branchId);
  const productId = productIdOf(branch, 'drink');
  await onlineOrderLines.save([
    { ...record, id, orderId, productId, productName, quantity, unitPrice, lineTotal: total },
  ]);
}

/**
 * The parts of a practice shop. Learners see what they may see, and have made it by their own rights: what
 * they lack is added for the first who has them.
 */
const PARTS: ReadonlyArray<{
  name: string;
  needs: readonly PermissionKey[];
  fill(practice: Practice): Promise<void>;
}> = [
  { name: 'shelf', needs: [], fill: fillShelf },
  { name: 'till', needs: [], fill: fillTill },
  { name: 'staff', needs: ['payroll.view', 'payroll.create'], fill: fillStaff },
  { name: 'pay', needs: ['payroll.view', 'payroll.create', 'payroll.approve'], fill: fillPay },
  { name: 'spending', needs: ['bills.manage', 'expenses.manage'], fill: fillSpending },
  { name: 'purchases', needs: ['purchase_orders.manage'], fill: fillPurchases },
  { name: 'menu', needs: ['products.edit'], fill: fillMenu },
  { name: 'online', needs: ['customer_experience.manage'], fill: fillOnlineStore },
];

/** The parts that are still to come, and that whoever works here may add. */
export async function partsToFill(filled: readonly string[]): Promise<string[]> {
  const lacking = PARTS.filter(({ name }) => !filled.includes(name));
  const may = await Promise.all(lacking.map(({ needs }) => mayAll(...needs)));
  return lacking.flatMap(({ name }, index) => (may[index] ? [name] : []));
}

/** `session` is that of the practice shop. */
export async function fillPracticeShop(
  session: KorvelSession,
  branch: BranchScope,
  parts: readonly string[],
): Promise<void> {
  const practice = { branch, session, today: philippineBusinessDate() };
  for (const { name, fill } of PARTS) if (parts.includes(name)) await fill(practice);
}
