/*
 * Stores made-up records for an office, a clinic, a salon, a laundry and a gym, then times the
 * lookups such a business makes. Makers turn an index into a record, so related records of one
 * index fit together and a search can name the record it expects. Callers work through the global
 * lists: fill stores a trade's records, names tells which lookups belong to it, and read runs one
 * and returns its milliseconds. Fill before reading, since many lookups throw when they find
 * nothing and the timeline's depend on the last count filled.
 */
import { auditEvents } from '@/apps/korvel/offline/audit/auditEventRecords';
import type { AuditEvent } from '@/apps/korvel/offline/audit/types';
import { patientRecords } from '@/apps/korvel/offline/clinic/clinicRecords';
import type { PatientRecord } from '@/apps/korvel/offline/clinic/types';
import { customers } from '@/apps/korvel/offline/customers/customerBook';
import type { StoredCustomer } from '@/apps/korvel/offline/customers/types';
import {
  type FitnessEntitlement,
  fitnessEntitlements,
} from '@/apps/korvel/offline/fitness/entitlementRecords';
import { stockMovements } from '@/apps/korvel/offline/inventory/stockLedger';
import type { InventoryMovement } from '@/apps/korvel/offline/inventory/types';
import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import type { Order } from '@/apps/korvel/offline/orders/types';
import { documents } from '@/apps/korvel/offline/printing/paperRecords';
import type { BusinessDocument } from '@/apps/korvel/offline/printing/types';
import { purchaseOrders } from '@/apps/korvel/offline/purchasing/purchaseOrderRecords';
import { bills, expenses } from '@/apps/korvel/offline/purchasing/spendingRecords';
import type { Expense, StoredBill, StoredPurchaseOrder } from '@/apps/korvel/offline/purchasing/types';
import {
  commissionReleases,
  type SalonCommission,
  type SalonCommissionRelease,
  salonCommissions,
} from '@/apps/korvel/offline/salon/commissionRecords';
import { cacheAsideService } from '@/apps/korvel/offline/store/cacheAsideService';
import { pageActivities } from '@/apps/korvel/services/activity/activityFeed';
import { pageOfBillings } from '@/apps/korvel/services/clinic/billings';
import { pageOfRecords } from '@/apps/korvel/services/clinic/medicalRecords';
import { pageOfPatients } from '@/apps/korvel/services/clinic/patients';
import { pageOfVisits, readDays } from '@/apps/korvel/services/clinic/visits';
import { findGymMembers, pageFitnessEntitlements } from '@/apps/korvel/services/fitness/fitnessEntitlements';
import { laundryTickets } from '@/apps/korvel/services/laundry/laundryTickets';
import { noticeDomains } from '@/apps/korvel/services/notifications/noticeSources';
import { notificationService } from '@/apps/korvel/services/notifications/notificationService';
import { listOverpaid } from '@/apps/korvel/services/orders/rows/orderRows';
import { billService } from '@/apps/korvel/services/purchasing/billService';
import { expenseService } from '@/apps/korvel/services/purchasing/expenseService';
import {
  pagePurchaseOrders,
  purchaseOrderStatusCounts,
} from '@/apps/korvel/services/purchasing/purchaseOrderList';
import { supplierBills } from '@/apps/korvel/services/purchasing/supplierBills';
import { plenboDocumentRepository } from '@/apps/korvel/services/quotations/papers/plenboDocumentRepository';
import { plenboLifecycleRepository } from '@/apps/korvel/services/quotations/plenboLifecycleRepository';
import { plenboQuotationRepository } from '@/apps/korvel/services/quotations/plenboQuotationRepository';
import { plenboAccountingRepository } from '@/apps/korvel/services/quotations/receivables/plenboAccountingRepository';
import { listTechnicians } from '@/apps/korvel/services/salon/listTechnicians';
import { salonService } from '@/apps/korvel/services/salon/salonService';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { storeRecords } from './storeRecords';

// Fills in what offices, clinics and salons look through, after a week or after years. As much is open in
// both.

const inBusiness = (businessId: string) => ({ businessId, branchId: 'main' });
/**
 * These ids are also the keys of trades. names compares the two, so a business whose id differs
 * from its trade's key would list no lookups.
 */
const clinic = inBusiness('clinic');
const office = inBusiness('office');
const salon = inBusiness('salon');
const laundry = inBusiness('laundry');
const gym = inBusiness('gym');
/**
 * How many records at the newest end are left open, whatever the count: quotations accepted, bills
 * unpaid, commissions not handed out. Of 1,000 bills, 950 to 999 are unpaid; of 100,000 it is
 * still fifty.
 */
const OPEN = 50;

/**
 * Records lie half an hour apart, 48 to a day, so record 48 falls on 2020-01-02T00:00:00.000Z. A
 * higher index is a later time, which makes the last records of a fill the newest.
 */
const timeOf = (index: number) => new Date(Date.UTC(2020, 0, 1) + index * 1_800_000).toISOString();
/**
 * A number as long for the first record as for the last: one text finds one of them, however many there are.
 */
const no = (index: number) => String(index).padStart(6, '0');
const item = (index: number, id: string, seq = 1) => ({
  id: `${index}:${id}`,
  seq,
  at: timeOf(index),
  deviceId: 'desk',
});
/**
 * Spread this before a maker's own fields, because later keys win: ticket puts its wash id over
 * the order id set here. Visits and quotations keep theirs, so visit 5 and quotation 5 are both
 * order-5, in different businesses.
 */
const head = (index: number) => ({
  id: `order-${index}`,
  createdAt: timeOf(index),
  updatedAt: timeOf(index),
  number: `ORD-${index}`,
  resetEpoch: 0,
  deviceId: 'desk',
  sends: [],
  payments: [],
  releases: [],
  turns: [],
  receipts: [],
});

function visit(index: number): Order {
  const date = timeOf(index).slice(0, 16);
  const times = [{ taken: 'lim', lineId: `${index}:line`, name: 'Dr. Lim', from: date, to: date }];
  // Each patient comes ten times.
  const patient = Math.floor(index / 10);
  // Visits 30 to 39 belong to p3, Patient 000003. The patient maker builds the same id and name,
  // so the two must change together.
  const set = {
    customerId: `p${patient}`,
    customerName: `Patient ${no(patient)}`,
    times,
    stage: 'scheduled',
  };
  const line = {
    catalogItemId: 'check-up',
    productId: 'check-up',
    name: 'Check-up',
    quantity: 1,
    unitPrice: 500,
  };
  return {
    ...clinic,
    ...head(index),
    kind: 'clinic',
    vertical: 'clinic',
    lines: [{ ...item(index, 'line'), ...line, itemKind: 'service', providerId: 'lim' }],
    changes: [{ ...item(index, 'change'), far: 0, set }],
  } as Order;
}

/**
 * Needs the count as well as the index, because the last fifty quotations alone get an answer. Of
 * 1,000, quotation 949 is issued without one and 950 is accepted.
 */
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
  // The line's share in this issue is its whole price, 2 × 100 = 200, and has to follow if the
  // quantity or the price changes. The answer points back to the issue by its id.
  const issue = { ...item(index, 'issue', 3), revision: 0, number: `Q-${no(index)}`, details };
  const policy = { owedFrom: 'quotation_acceptance', dueDays: 30, stockAt: 'completed' };
  return {
    ...office,
    ...head(index),
    kind: 'quotation',
    vertical: 'duvozoz',
    lines: [{ ...line, type: 'custom', name: 'Spare part', quantity: 2, unitPrice: 100 }],
    changes: [{ ...item(index, 'change'), set: details }],
    issues: [{ ...issue, shares: { [line.id]: 200 }, policy }],
    answers: index >= count - OPEN ? [{ ...item(index, 'answer', 4), of: issue.id, kind: 'accepted' }] : [],
  } as unknown as Order;
}

/**
 * Forty supplier names take turns, so Supplier 7 has orders 7, 47, 87 and so on: unlike a padded
 * number, this name belongs to more orders as the history grows.
 */
const purchase = (index: number): StoredPurchaseOrder =>
  ({
    ...office,
    id: `po-${index}`,
    poNumber: `PO-${index}`,
    resetEpoch: 0,
    createdAt: timeOf(index),
    updatedAt: timeOf(index),
    lines: [
      {
        ...item(index, 'line', 2),
        catalogSource: 'inventory',
        productId: 'beef',
        productName: 'Corned beef',
        orderedQty: 5,
        unitCost: 12.5,
        unit: 'pcs',
      },
    ],
    reservations: [],
    arrivals: [],
    handovers: [],
    changes: [{ ...item(index, 'begun'), set: { supplierName: `Supplier ${index % 40}` } }],
  }) as StoredPurchaseOrder;

/**
 * Commissions and releases both ask here, so a release goes to the stylist who earned its
 * commission: index 7 gives stylist-2 in both.
 */
const stylist = (index: number) => `stylist-${index % 5}`;
/**
 * The amount is written out, not calculated: 10% of 300 is 30, and the release of the same index
 * pays that 30. A change to the price or the rate has to reach both.
 */
const commission = (index: number): SalonCommission => ({
  ...salon,
  id: `commission-${index}`,
  updatedAt: timeOf(index),
  earnedAt: timeOf(index),
  serviceId: 'cut',
  serviceName: 'Haircut',
  servicePrice: 300,
  quantity: 1,
  employeeId: stylist(index),
  employeeName: 'Mia',
  assignmentRole: 'main',
  commissionMode: 'percentage',
  commissionRate: 10,
  calculatedAmount: 30,
});

/** Hands out what one service has earned. */
const release = (index: number): SalonCommissionRelease => ({
  ...salon,
  id: `release-${index}`,
  updatedAt: timeOf(index),
  releaseNumber: `R-${index}`,
  employeeId: stylist(index),
  employeeName: 'Mia',
  paid: { [`commission-${index}`]: 30 },
  periodFrom: '',
  periodTo: '',
  totalReleased: 30,
  releasedAt: timeOf(index),
  releasedBy: 'ana',
});

/**
 * The second change cancels the wash by its line's id, so each ticket ends with its one line
 * cancelled. The customer's name comes from the first change, padded so that customer 000077 is a
 * single person.
 */
const ticket = (index: number): Order =>
  ({
    ...laundry,
    ...head(index),
    id: `wash-${index}`,
    kind: 'laundry',
    vertical: 'laundry',
    lines: [
      {
        ...item(index, 'wash'),
        catalogItemId: 'wash',
        productId: 'wash',
        name: 'Wash and fold',
        itemKind: 'service',
        quantity: 1,
        unitPrice: 150,
      },
    ],
    changes: [
      { ...item(index, 'taken'), set: { customerName: `Customer ${no(index)}` } },
      { ...item(index, 'off', 2), of: [`${index}:wash`], set: { cancelled: true } },
    ],
  }) as unknown as Order;

/**
 * Visits and clinic papers point to these ids. The padded index also brings the phone number to
 * eleven digits: patient 77 gets 09170000077.
 */
const patient = (index: number) =>
  ({
    ...clinic,
    id: `p${index}`,
    customerName: `Patient ${no(index)}`,
    status: 'active',
    phone: `0917${String(index).padStart(7, '0')}`,
    createdAt: timeOf(index),
    updatedAt: timeOf(index),
  }) as StoredCustomer;

/**
 * The order decides which index has which kind: 78 divided by 3 leaves 0, a prescription, while 77
 * leaves 2, a file. That is why the medicine lookup searches for 000078 and not 000077.
 */
const KINDS = ['prescription', 'form', 'file'] as const;
const paperOfPatient = (index: number) =>
  ({
    ...clinic,
    id: `r${index}`,
    kind: KINDS[index % 3],
    patientId: `p${index % 90}`,
    createdAt: timeOf(index),
    updatedAt: timeOf(index),
    providerName: 'Dr. Lim',
    medication: `Medicine ${no(index)}`,
    dosage: '1',
    frequency: 'daily',
    templateName: `Form ${index}`,
    fileName: `scan-${index}.pdf`,
    fields: [],
    answers: {},
  }) as unknown as PatientRecord;

const plan = (index: number) =>
  ({
    ...gym,
    id: `plan-${index}`,
    customerId: `m${index}`,
    customerName: `Member ${no(index)}`,
    kind: 'membership',
    planName: 'Monthly',
    startsAt: '2020-01-01',
    expiresAt: '2020-02-01',
    changes: [],
    createdAt: timeOf(index),
    updatedAt: timeOf(index),
  }) as FitnessEntitlement;

const expense = (index: number) =>
  ({
    ...office,
    id: `expense-${index}`,
    amount: 50,
    categoryId: 'fuel',
    categoryName: 'Fuel',
    date: timeOf(index).slice(0, 10),
    description: `Trip ${no(index)}`,
    paymentMethod: 'cash',
    createdAt: timeOf(index),
    updatedAt: timeOf(index),
  }) as Expense;

function bill(index: number, count: number): StoredBill {
  // The last fifty bills fall due on the day of the fill and have no paidAt; older ones were due
  // and paid on the day they were made. The date is fixed when the bill is stored, so a fill kept
  // overnight no longer has bills due today.
  const isOpen = index >= count - OPEN;
  return {
    ...office,
    id: `bill-${index}`,
    name: `Supplier ${no(index)}`,
    amount: 900,
    category: 'Supplier',
    dueDate: isOpen ? philippineBusinessDate() : timeOf(index).slice(0, 10),
    isRecurring: false,
    billNumber: `INV-${no(index)}`,
    createdAt: timeOf(index),
    updatedAt: timeOf(index),
    paidAt: isOpen ? undefined : timeOf(index),
  };
}

/**
 * Belongs to the quotation of the same index: sourceId is that order's id, the number is the one
 * it was issued under, and the amount is its 2 × 100.
 */
const paper = (index: number): BusinessDocument => ({
  ...office,
  id: `paper-${index}`,
  type: 'quotation',
  sourceId: `order-${index}`,
  events: [],
  customerName: `Customer ${no(index)}`,
  number: `Q-${no(index)}`,
  filename: `Q-${index}.pdf`,
  amount: 200,
  date: timeOf(index).slice(0, 10),
  snapshot: {},
  createdBy: 'ana',
  createdAt: timeOf(index),
  updatedAt: timeOf(index),
});

const movement = (index: number): InventoryMovement => ({
  ...office,
  id: `moved-${index}`,
  productId: `product-${index % 40}`,
  type: 'purchase',
  quantityDelta: 5,
  sourceId: `po-${index}`,
  createdAt: timeOf(index),
  updatedAt: timeOf(index),
});

const deed = (index: number) =>
  ({
    ...office,
    id: `deed-${index}`,
    eventType: 'bill.paid',
    module: 'Bills',
    action: 'Paid a bill',
    summary: `Bill ${no(index)} paid`,
    entityType: 'bill',
    entityId: `bill-${index}`,
    actor: { name: 'Ana' },
    outcome: 'success',
    priority: 'routine',
    source: 'local_offline',
    syncStatus: 'synced',
    createdAt: timeOf(index),
    updatedAt: timeOf(index),
  }) as AuditEvent;

/**
 * Holds the count of the latest fill, whichever trade it was for, and is 0 again when the page is
 * loaded anew. After 10,000 deeds, monthAgo gives the time of record 8,560. Fill the office last
 * before reading the timeline, or the count of another trade moves that window.
 */
let filled = 0;
/** The days that the timeline's page opens with. */
const monthAgo = () => timeOf(filled - 30 * 48);

const enter = (branch: typeof clinic) => enterWorkplace({ userId: 'ana', ...branch, role: 'owner' });

/**
 * Rejects on an empty page, so that a lookup that finds nothing is not mistaken for a fast one. A
 * failure of the lookup itself passes through.
 */
async function expectSome(found: Promise<{ records: readonly unknown[] }>) {
  if ((await found).records.length === 0) throw new Error('Nothing found.');
}

/**
 * The names are more than labels: they make up ListWork, placeOf reads the business out of their
 * words, and read looks in them for notices. A new or renamed lookup must hold a word that leads
 * to the business its function asks for, as nothing else ties the two. The searches for 000077 and
 * 000078 need at least 79 records.
 */
const works = {
  'The newest visits of a clinic': () => expectSome(pageOfVisits(clinic)),
  'The visits of a patient': () => expectSome(pageOfVisits({ ...clinic, patientId: 'p3' })),
  'A day of a clinic': async () => {
    // Visits 48 to 95 carry this date, so the clinic needs more than 48 visits for the day to hold
    // any.
    const { visits } = await readDays(clinic, '2020-01-02');
    if (visits.length === 0) throw new Error('An empty day.');
  },
  'The patients of a clinic': () => expectSome(pageOfPatients(clinic, { after: null, limit: 50 })),
  'A patient by the name, in a clinic': () =>
    expectSome(pageOfPatients({ ...clinic, search: 'patient 000077' }, { after: null, limit: 50 })),
  'Visits to a clinic by their patient': () =>
    expectSome(pageOfVisits({ ...clinic, search: 'patient 000007' })),
  'The bills of a clinic': () => pageOfBillings(clinic),
  'What was written down in a clinic': () =>
    expectSome(pageOfRecords({ ...clinic, kind: ['form', 'file'] }, { limit: 50 })),
  'A medicine by its name, in a clinic': () =>
    expectSome(pageOfRecords({ ...clinic, kind: 'prescription', search: 'medicine 000078' }, { limit: 50 })),
  'The newest loads of a laundry': () => expectSome(laundryTickets.page(laundry)),
  'A load of a laundry by its customer': () =>
    expectSome(laundryTickets.page({ ...laundry, search: 'customer 000077' })),
  'The loads in a laundry': () => laundryTickets.listOpen(laundry),
  'The members of a gym': () => expectSome(pageFitnessEntitlements(gym)),
  'Somebody at the door of a gym': async () => {
    if ((await findGymMembers(gym, 'member 000077')).length === 0) throw new Error('Nobody found.');
  },
  'The newest expenses': () => expectSome(expenseService.page(office)),
  'An expense by its words': () => expectSome(expenseService.page(office, { search: 'trip 000077' })),
  'The bills to pay': () => expectSome(billService.page(office)),
  'A bill by its words': () => expectSome(billService.page(office, { search: 'supplier 000077' })),
  'What suppliers have sent': () => expectSome(supplierBills.search(office)),
  'A supplier’s bill by its number': () =>
    expectSome(supplierBills.search({ ...office, search: 'inv-000077' })),
  'The newest papers': () => expectSome(plenboDocumentRepository.searchDocuments(office)),
  'A paper by its number': () =>
    expectSome(plenboDocumentRepository.searchDocuments({ ...office, search: 'q-000077' })),
  'The timeline': async () => {
    if ((await pageActivities(office)).events.length === 0) throw new Error('Nothing happened.');
  },
  'A deed on the timeline': async () => {
    // After 1,000 deeds this searches for bill 000993, well inside the thirty days. The padded
    // number stands in one summary, so two hits are as wrong as none.
    const found = await pageActivities(office, { search: `bill ${no(filled - 7)}`, from: monthAgo() });
    if (found.events.length !== 1) throw new Error('Not found.');
  },
  'What never stood on the timeline': () =>
    pageActivities(office, { search: 'nobody did this', from: monthAgo() }),
  'What was paid too much': () => listOverpaid(office),
  'The notices of an office': async () => {
    const told = await notificationService.listVisible(office.businessId, office.branchId, 'owner');
    if (told.length === 0) throw new Error('No bill is late.');
  },
  'Who does a service in a salon': () => listTechnicians(salon),
  'The newest quotations': () => expectSome(plenboQuotationRepository.searchQuotes(office)),
  'A quotation by its number': () =>
    expectSome(plenboQuotationRepository.searchQuotes({ ...office, search: 'q-000077' })),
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

/** Who looks, by what they look for. */
const places = [
  ['commission', salon],
  ['salon', salon],
  ['visit', clinic],
  ['clinic', clinic],
  ['laundry', laundry],
  ['gym', gym],
] as const;
/**
 * The first word found wins, and the office takes a name that matches none. Capitals count:
 * "Visits to a clinic by their patient" is placed by clinic, not by visit.
 */
const placeOf = (name: ListWork) => places.find(([word]) => name.includes(word))?.[1] ?? office;

const trades = {
  // bill and quotation are wrapped to receive the count, which tells them where the open records
  // begin.
  async office(count: number) {
    await storeRecords(expenses, count, expense);
    await storeRecords(bills, count, (index) => bill(index, count));
    await storeRecords(documents, count, paper);
    await storeRecords(stockMovements, count, movement);
    await storeRecords(auditEvents, count, deed);
    await storeRecords(orders, count, (index) => quotation(index, count));
    await storeRecords(purchaseOrders, count, purchase);
  },
  async clinic(count: number) {
    await storeRecords(customers, count, patient);
    await storeRecords(patientRecords, count, paperOfPatient);
    await storeRecords(orders, count, visit);
  },
  laundry: (count: number) => storeRecords(orders, count, ticket),
  gym: (count: number) => storeRecords(fitnessEntitlements, count, plan),
  // Fewer releases than commissions leave the last fifty to hand out: of 1,000, commission-950 to
  // commission-999 have no release. The count must be at least 50, or the number of releases drops
  // below zero.
  async salon(count: number) {
    await storeRecords(salonCommissions, count, commission);
    await storeRecords(commissionReleases, count - OPEN, release);
  },
};

export type Trade = keyof typeof trades;

/** Has the notices worked out anew: they are kept until something changes. */
async function forgetNotices() {
  cacheAsideService.publish(noticeDomains);
  await new Promise((resolve) => setTimeout(resolve, 200));
}

const lists = {
  trades: () => Object.keys(trades) as Trade[],

  names: (trade: Trade) =>
    (Object.keys(works) as ListWork[]).filter((name) => placeOf(name).businessId === trade),

  fill(trade: Trade, count: number) {
    filled = count;
    return trades[trade](count);
  },

  // Entering the business and renewing the notices, with its pause of 200 ms, come before the
  // clock starts. The time returned covers the lookup and its check of the answer; a lookup that
  // fails rejects and gives no time.
  async read(name: ListWork) {
    await enter(placeOf(name));
    if (name.includes('notices')) await forgetNotices();
    const start = performance.now();
    await works[name]();
    return performance.now() - start;
  },
};

export type Lists = typeof lists;

Object.assign(globalThis, { lists });
