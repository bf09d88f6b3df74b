import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import type { Order } from '@/apps/korvel/offline/orders/records';
import { purchaseOrders } from '@/apps/korvel/offline/purchasing/purchaseOrderRecords';
import type { StoredPurchaseOrder } from '@/apps/korvel/offline/purchasing/records';
import {
  commissionReleases,
  type SalonCommission,
  type SalonCommissionRelease,
  salonCommissions,
} from '@/apps/korvel/offline/salon/commissionRecords';
import { pageOfVisits, readDays } from '@/apps/korvel/services/clinic/visits';
import {
  pagePurchaseOrders,
  purchaseOrderStatusCounts,
} from '@/apps/korvel/services/purchasing/purchaseOrderList';
import { plenboLifecycleRepository } from '@/apps/korvel/services/quotations/plenboLifecycleRepository';
import { plenboQuotationRepository } from '@/apps/korvel/services/quotations/plenboQuotationRepository';
import { plenboAccountingRepository } from '@/apps/korvel/services/quotations/receivables/plenboAccountingRepository';
import { salonService } from '@/apps/korvel/services/salon/salonService';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { storeRecords } from './storeRecords';

// What offices, clinics and salons look through, after a week and after years. What is open is as much in both.

const inBusiness = (businessId: string) => ({ businessId, branchId: 'main' });
const clinic = inBusiness('clinic');
const office = inBusiness('office');
const salon = inBusiness('salon');
const OPEN = 50;

const timeOf = (index: number) => new Date(Date.UTC(2020, 0, 1) + index * 1_800_000).toISOString();
const item = (index: number, id: string, seq = 1) => ({
  id: `${index}:${id}`,
  seq,
  at: timeOf(index),
  deviceId: 'desk',
});
const head = (index: number) => ({
  ...{ id: `order-${index}`, createdAt: timeOf(index), updatedAt: timeOf(index) },
  ...{ number: `ORD-${index}`, resetEpoch: 0, deviceId: 'desk' },
  ...{ sends: [], payments: [], releases: [], turns: [], receipts: [] },
});

function visit(index: number): Order {
  const date = timeOf(index).slice(0, 16);
  const times = [{ taken: 'lim', lineId: `${index}:line`, name: 'Dr. Lim', from: date, to: date }];
  // Each patient comes ten times.
  const patient = Math.floor(index / 10);
  const set = { customerId: `p${patient}`, customerName: `Patient ${patient}`, times, stage: 'scheduled' };
  const line = {
    catalogItemId: 'check-up',
    productId: 'check-up',
    name: 'Check-up',
    quantity: 1,
    unitPrice: 500,
  };
  return {
    ...{ ...clinic, ...head(index), kind: 'clinic', vertical: 'clinic' },
    lines: [{ ...item(index, 'line'), ...line, itemKind: 'service', providerId: 'lim' }],
    changes: [{ ...item(index, 'change'), far: 0, set }],
  } as Order;
}

function quotation(index: number, count: number): Order {
  const details = {
    customerId: `c${index % 90}`,
    customerName: `Customer ${index % 90}`,
    quotationDate: timeOf(index).slice(0, 10),
  };
  const line = {
    ...item(index, 'line', 2),
    catalogItemId: '',
    productId: '',
    inventoryPolicy: 'none',
    group: `${index}:pump`,
  };
  const issue = { ...item(index, 'issue', 3), revision: 0, number: `Q-${index}`, details };
  const policy = { owedFrom: 'quotation_acceptance', dueDays: 30, stockAt: 'completed' };
  return {
    ...{ ...office, ...head(index), kind: 'quotation', vertical: 'duvozoz' },
    lines: [{ ...line, type: 'custom', name: 'Spare part', quantity: 2, unitPrice: 100 }],
    changes: [{ ...item(index, 'change'), set: details }],
    issues: [{ ...issue, shares: { [line.id]: 200 }, policy }],
    answers: index >= count - OPEN ? [{ ...item(index, 'answer', 4), of: issue.id, kind: 'accepted' }] : [],
  } as unknown as Order;
}

const purchase = (index: number): StoredPurchaseOrder =>
  ({
    ...{ ...office, id: `po-${index}`, poNumber: `PO-${index}`, resetEpoch: 0 },
    ...{ createdAt: timeOf(index), updatedAt: timeOf(index) },
    lines: [
      {
        ...{
          ...item(index, 'line', 2),
          catalogSource: 'inventory',
          productId: 'beef',
          productName: 'Corned beef',
        },
        ...{ orderedQty: 5, unitCost: 12.5, unit: 'pcs' },
      },
    ],
    ...{ reservations: [], arrivals: [], handovers: [] },
    changes: [{ ...item(index, 'begun'), set: { supplierName: `Supplier ${index % 40}` } }],
  }) as StoredPurchaseOrder;

const stylist = (index: number) => `stylist-${index % 5}`;
const commission = (index: number): SalonCommission => ({
  ...{ ...salon, id: `commission-${index}`, updatedAt: timeOf(index), earnedAt: timeOf(index) },
  ...{ serviceId: 'cut', serviceName: 'Haircut', servicePrice: 300, quantity: 1 },
  ...{ employeeId: stylist(index), employeeName: 'Mia', assignmentRole: 'main' },
  ...{ commissionMode: 'percentage', commissionRate: 10, calculatedAmount: 30 },
});

/** Hands out what one stylist has earned with so many services. */
function release(index: number, services: number): SalonCommissionRelease {
  const [round, person] = [Math.floor(index / 5), index % 5];
  const ids = Array.from(
    { length: services },
    (_, place) => `commission-${(round * services + place) * 5 + person}`,
  );
  return {
    ...{ ...salon, id: `release-${index}`, updatedAt: timeOf(index), releaseNumber: `R-${index}` },
    ...{
      employeeId: stylist(person),
      employeeName: 'Mia',
      paid: Object.fromEntries(ids.map((id) => [id, 30])),
    },
    ...{
      periodFrom: '',
      periodTo: '',
      totalReleased: 30 * services,
      releasedAt: timeOf(index),
      releasedBy: 'ana',
    },
  };
}

const enter = (branch: typeof clinic) => enterWorkplace({ userId: 'ana', ...branch, role: 'owner' });

async function expectSome(found: Promise<{ records: readonly unknown[] }>) {
  if ((await found).records.length === 0) throw new Error('Nothing found.');
}

const works = {
  'The newest visits of a clinic': () => expectSome(pageOfVisits(clinic)),
  'The visits of a patient': () => expectSome(pageOfVisits({ ...clinic, patientId: 'p3' })),
  'A day of a clinic': async () => {
    const { visits } = await readDays(clinic, '2020-01-02');
    if (visits.length === 0) throw new Error('An empty day.');
  },
  'The newest quotations': () => expectSome(plenboQuotationRepository.searchQuotes(office)),
  'A quotation by its number': () =>
    expectSome(plenboQuotationRepository.searchQuotes({ ...office, search: 'q-77' })),
  'The job orders': () => plenboLifecycleRepository.searchJobOrders(office),
  'What customers owe': () => expectSome(plenboAccountingRepository.searchReceivables(office)),
  'All that customers owe': () => plenboAccountingRepository.sumReceivables(office),
  'The newest purchase orders': () => expectSome(pagePurchaseOrders(office)),
  'A purchase order by its supplier': () => expectSome(pagePurchaseOrders(office, { search: 'supplier 7' })),
  'Purchase orders by their state': () => purchaseOrderStatusCounts(office),
  'The commissions to hand out': () => salonService.listOpen(salon),
  'The commissions that were handed out': () => salonService.listReleases(salon),
};

export type ListWork = keyof typeof works;

const lists = {
  names: () => Object.keys(works) as ListWork[],

  async fill(count: number) {
    await storeRecords(orders, count, visit);
    await storeRecords(orders, count, (index) => quotation(index, count));
    await storeRecords(purchaseOrders, count, purchase);
    await storeRecords(salonCommissions, count, commission);
    const services = count > 1000 ? 50 : 1;
    await storeRecords(commissionReleases, (count - OPEN) / services, (index) => release(index, services));
  },

  async read(name: ListWork) {
    await enter(
      name.includes('commission')
        ? salon
        : name.includes('visit') || name.includes('clinic')
          ? clinic
          : office,
    );
    const start = performance.now();
    await works[name]();
    return performance.now() - start;
  },
};

export type Lists = typeof lists;

Object.assign(globalThis, { lists });
