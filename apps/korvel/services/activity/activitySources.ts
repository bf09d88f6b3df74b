import { auditEvents } from '@/apps/korvel/offline/audit/auditEventRecords';
import type { AuditEvent } from '@/apps/korvel/offline/audit/records';
import { searchForm } from '@/apps/korvel/offline/catalog/searchForm';
import { getOrCreateDeviceId } from '@/apps/korvel/offline/devices/deviceId';
import { inventoryRepository } from '@/apps/korvel/offline/inventory/inventoryRepository';
import type { InventoryMovement, MovementType } from '@/apps/korvel/offline/inventory/records';
import { stockMovements } from '@/apps/korvel/offline/inventory/stockLedger';
import type { SaleTransaction, TransactionRefund } from '@/apps/korvel/offline/sales/records';
import { findSaleEntries } from '@/apps/korvel/offline/sales/saleEntryRecords';
import { refundsLedger, salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import { placeholders } from '@/apps/korvel/offline/store/storeDatabase';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { pageCloudAuditEvents } from '@/apps/korvel/services/audit/auditCloud';
import { paymentMethodLabel } from '@/apps/korvel/services/pos/payments/paymentMethods';
import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import { fillText, joined } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { type ActivityCategory, type ActivityEvent, activityColors } from './activityEvent';

// Each source is read by the index of its times, newest first: a page of the feed costs the same after years.

export interface ActivityPage {
  /** Nothing earlier, and nothing later. */
  from: string;
  until: string;
  limit: number;
  /** In the form that searches are compared in. */
  search: string;
  toldAs: readonly string[];
  categories?: readonly ActivityCategory[];
  /** Also what other devices have told the cloud. */
  hasOthers?: boolean;
}

export interface ActivitySource {
  /** Absent: of any category. */
  tells?: ActivityCategory;
  read(branch: BranchScope, page: ActivityPage): Promise<ActivityEvent[]>;
}

const newest = ({ from, until, limit }: ActivityPage, where = '1', params: readonly string[] = []) => ({
  where: `created_at <= ? AND created_at >= ? AND ${where}`,
  params: [until, from, ...params],
  order: 'created_at DESC, id DESC',
  limit,
});

const isCalledSo = (title: string, { search, toldAs }: ActivityPage): boolean =>
  title.includes(search) || toldAs.includes(title);

/** Sales and refunds have words that they are found by. */
const newestFound = (page: ActivityPage, title: string) =>
  page.search && !isCalledSo(title, page)
    ? newest(page, 'instr(search, ?) > 0', [page.search])
    : newest(page);

const AT_ONCE = 200;
/** More than the cloud tells in one answer. */
const MOST_AT_ONCE = 1000;

const isFound = (
  { title, description, sourceId, category }: ActivityEvent,
  { search, toldAs, categories }: ActivityPage,
) => {
  if (categories && !categories.includes(category)) return false;
  const said = searchForm(title, description, sourceId);
  return [search, ...toldAs].some((words) => said.includes(words));
};

/** So many entries are read until enough of them are wanted; more each time, since what was passed over is counted again. */
async function findAmong(
  page: ActivityPage,
  read: (limit: number, offset: number) => Promise<ActivityEvent[]>,
): Promise<ActivityEvent[]> {
  if (!page.search && !page.categories) return read(page.limit, 0);
  const found: ActivityEvent[] = [];
  let offset = 0;
  for (let atOnce = AT_ONCE; found.length < page.limit; atOnce = Math.min(2 * atOnce, MOST_AT_ONCE)) {
    const events = await read(atOnce, offset);
    found.push(...events.filter((event) => isFound(event, page)));
    if (events.length < atOnce) break;
    offset += atOnce;
  }
  return found.slice(0, page.limit);
}

const paidBy = (tenders: ReadonlyArray<{ method: string }>) =>
  [...new Set(tenders.map(({ method }) => paymentMethodLabel(method)))].join('/');

const metaOf = (sale: SaleTransaction): ActivityEvent['meta'] => ({
  receiptNo: sale.receiptNumber,
  transactionNumber: sale.transactionNumber,
  amount: sale.total,
  itemCount: sale.items.length,
  paymentMethod: paidBy(sale.payments),
});

const { green, red, orange, blue, purple } = activityColors;

const activityOfSale = (sale: SaleTransaction): ActivityEvent => ({
  id: `sale_${sale.id}`,
  type: 'sale',
  category: 'sales',
  title: sale.transactionKind === 'reward_claim' ? 'Reward given' : 'Sale',
  description: joined(
    formatPeso(sale.total),
    paidBy(sale.payments),
    sale.receiptNumber,
    sale.markedDown !== undefined &&
      fillText('{amount} off the prices', { amount: formatPeso(sale.markedDown) }),
  ),
  color: sale.status === 'voided' ? red : green,
  createdAt: sale.createdAt,
  sourceId: sale.id,
  meta: metaOf(sale),
});

const activityOfRefund = (refund: TransactionRefund): ActivityEvent => ({
  id: `refund_${refund.id}`,
  type: 'refund',
  category: 'sales',
  title: 'Refund',
  description: joined(formatPeso(refund.amount), paidBy(refund.tenderAllocations), refund.reason),
  color: orange,
  createdAt: refund.createdAt,
  sourceId: refund.transactionId,
  meta: { amount: refund.amount, reason: refund.reason, authorizedBy: refund.authorizedBy },
});

/** Sales and refunds of the same moment stand behind each other in their history. */
const OF_A_MOMENT = 20;

async function salesAndRefunds(branch: BranchScope, page: ActivityPage): Promise<ActivityEvent[]> {
  const { search, from, until, limit } = page;
  // Shorter texts are in no index, and stand in most of them.
  if ([...search].length < 3 || isCalledSo('sale', page) || isCalledSo('refund', page)) {
    const [sales, refunds] = await Promise.all([
      salesLedger.find(branch, newestFound(page, 'sale')),
      refundsLedger.find(branch, newestFound(page, 'refund')),
    ]);
    return [...sales.map(activityOfSale), ...refunds.map(activityOfRefund)];
  }
  const entries = await findSaleEntries(branch, {
    words: [search],
    from: from ? Date.parse(from) : undefined,
    until: Date.parse(until) + OF_A_MOMENT,
    limit: limit + OF_A_MOMENT,
  });
  return entries
    .map(({ sale, refund }) => (refund ? activityOfRefund(refund) : activityOfSale(sale)))
    .filter(({ createdAt }) => createdAt <= until);
}

const MOVEMENTS: Readonly<Partial<Record<MovementType, [title: string, color: string]>>> = {
  initial_stock: ['Initial Stock Set', blue],
  purchase: ['Stock Received', green],
  adjustment: ['Inventory Adjusted', orange],
  damaged: ['Damaged Stock Removed', red],
  expired: ['Expired Stock Removed', red],
  supplier_return: ['Returned to Supplier', blue],
  stock_count: ['Stock Count Completed', orange],
  wastage: ['Wastage Recorded', red],
  reservation: ['Stock Reserved', purple],
  reservation_release: ['Reservation Released', blue],
  transfer_out: ['Stock Transferred Out', blue],
  transfer_in: ['Stock Transferred In', green],
};
/** What the feed calls its entries by itself: the trail's have their own words. */
export const activityTitles: readonly string[] = [
  'Sale',
  'Refund',
  ...Object.values(MOVEMENTS).map(([title]) => title),
];
/** What comes and goes with a sale, its receipt tells. */
const WITH_SALES = `type NOT IN ('sale', 'void_reversal', 'customer_return', 'ingredient_consumption', 'ingredient_reversal')`;

/** "+5 units": stands nowhere in the record as it is said. */
const isQuantity = (search: string) => /^[+-]?[\d.]* ?(m|u\w*)?$/.test(search);

/** What may be found, without reading each: by its goods, its kind, or whatever else stands in it. Letters with accents may be any. */
function mayBeFound({ businessId }: BranchScope, page: ActivityPage) {
  const { search } = page;
  if (!search || isQuantity(search)) return { where: WITH_SALES, params: [] };
  const kinds = Object.entries(MOVEMENTS).filter(([, [title]]) => isCalledSo(searchForm(title), page));
  return {
    where: `${WITH_SALES} AND (type IN (${placeholders(kinds.length)}) OR instr(lower(value), ?) > 0
      OR octet_length(value) <> length(value)
      OR item IN (SELECT id FROM catalog_items WHERE business_id = ? AND instr(name_form, ?) > 0))`,
    params: [...kinds.map(([kind]) => kind), search, businessId, search],
  };
}

const signed = (amount: number) => `${amount > 0 ? '+' : ''}${amount}`;

async function movementsOf(
  branch: BranchScope,
  page: ActivityPage,
  offset: number,
): Promise<ActivityEvent[]> {
  const { where, params } = mayBeFound(branch, page);
  const movements = await stockMovements.find(branch, { ...newest(page, where, params), offset });
  const idOf = ({ productId, variantId }: InventoryMovement) => variantId || productId;
  const rows = await inventoryRepository.getMany(branch, movements.map(idOf)).catch(() => []);
  const names = new Map(rows.map((row) => [row.variantId || row.productId, row.name]));
  const session = await getKorvelSession();
  return movements.map((movement) => {
    const { id, type, quantityDelta, meterDelta, reason, createdAt, createdBy, sentBy, sourceId } = movement;
    const [title, color] = MOVEMENTS[type] ?? ['Inventory Changed', orange];
    return {
      id: `inv_${id}`,
      type,
      category: 'inventory',
      title,
      description: joined(
        names.get(idOf(movement)) ?? movement.productId.slice(-8),
        `${signed(quantityDelta)} units`,
        meterDelta ? `${signed(meterDelta)} m` : '',
        reason,
      ),
      color,
      createdAt,
      sourceId: sourceId ?? id,
      meta: {
        reason,
        // The cloud knows everybody's name, this device that of whoever is signed in.
        authorizedBy: sentBy?.name ?? (createdBy === session?.userId ? session?.firstName : undefined),
      },
    };
  });
}

const CATEGORIES: Readonly<Partial<Record<string, ActivityCategory>>> = {
  Inventory: 'inventory',
  'Purchase Orders': 'purchase',
  Customers: 'customer',
  Appointments: 'customer',
  POS: 'sales',
  Transactions: 'sales',
  Attendance: 'user',
  Employees: 'user',
};

/** "review_remittance" is a name for programs: the summary says the same in words. */
const isWords = (action: string) => !/^[a-z]\w*$/.test(action);

export function mutationActivity(event: AuditEvent): ActivityEvent {
  const hasFailed = event.outcome !== 'success';
  return {
    id: event.id,
    type: event.eventType === 'sale.voided' ? 'void' : event.eventType,
    category: CATEGORIES[event.module] ?? 'approval',
    title: event.summary,
    description: joined(
      event.action !== event.summary && isWords(event.action) && event.action,
      event.actor?.name || event.actor?.email,
      hasFailed && event.failureReason,
    ),
    color: hasFailed ? red : event.priority === 'critical' ? orange : blue,
    createdAt: event.createdAt,
    sourceId: event.entityId,
    meta: { reason: event.failureReason },
  };
}

/** The trail also tells of refunds and stock, which have entries of their own. */
const TOLD_ELSEWHERE = `NOT (id BETWEEN 'refund:' AND 'refund:~' OR id BETWEEN 'inventory:' AND 'inventory:~')`;

/** What was done at the branch's other devices: they tell the cloud of it. */
async function trailOfOthers(branch: BranchScope, page: ActivityPage): Promise<ActivityEvent[]> {
  const { businessId, branchId } = branch;
  // A phone that only watches has no sales and no stock of its own, and the trail is all that it knows.
  const holdsLedgers = (await getKorvelSession())?.role !== 'owner_monitor';
  const ownDevice = await getOrCreateDeviceId();
  return findAmong(page, async (limit, offset) => {
    const events = await pageCloudAuditEvents(businessId, branchId, { ...page, limit, offset });
    // All sales and refunds come to this device, and of the stock's changes only its own are here.
    const isToldElsewhere = ({ id, deviceId }: AuditEvent) =>
      id.startsWith('refund:') || (id.startsWith('inventory:') && deviceId === ownDevice);
    return events.filter((event) => !holdsLedgers || !isToldElsewhere(event)).map(mutationActivity);
  });
}

export const activitySources: readonly ActivitySource[] = [
  { tells: 'sales', read: salesAndRefunds },
  {
    tells: 'inventory',
    read: (branch, page) =>
      findAmong(page, (limit, offset) => movementsOf(branch, { ...page, limit }, offset)),
  },
  {
    read: (branch, page) =>
      findAmong(page, async (limit, offset) => {
        const { search, toldAs } = page;
        const words = [search, ...toldAs];
        const query =
          toldAs.length === 0
            ? { ...newest({ ...page, limit }, TOLD_ELSEWHERE), search, offset }
            : {
                ...newest(
                  { ...page, limit },
                  `${TOLD_ELSEWHERE} AND (${words.map(() => 'instr(search, ?) > 0').join(' OR ')})`,
                  words,
                ),
                offset,
              };
        return (await auditEvents.find(branch, query)).map(mutationActivity);
      }),
  },
  { read: async (branch, page) => (page.hasOthers ? trailOfOthers(branch, page) : []) },
];
