import type { CartLine, CheckoutCharge } from '@/apps/korvel/offline/pos/types';
import type { NewItem } from '@/apps/korvel/offline/store/addToLists';
import { isMade } from '@/apps/korvel/offline/store/madeNames';
import type { SqlExecutor } from '@/platform/storage/sqlite';
import { roundMoney } from '@/platform/values/money';
import { type Additions, addItems, lineOfCharge } from './addItems';
import { readOrder } from './orderState';
import type { Change, KitchenStep, Order, OrderLine, OrderPayment } from './types';

// Bills, tickets and orders for another day were kinds of their own. Every device turns those that it has into orders, under ids
// that follow from the old ones, so that all devices make the same of them.

type Details = Omit<Change['set'], 'cancelled' | 'kitchen' | 'round'>;

interface EarlierLine extends Omit<OrderLine, 'seq' | 'at' | 'deviceId'> {
  status: string;
  sentRevision?: number;
  paidBy?: string;
}

/** A bill of a kitchen or a table, as earlier versions stored it. */
export interface EarlierBill extends Details {
  id: string;
  businessId: string;
  branchId: string;
  vertical?: Order['vertical'];
  orderNumber?: string;
  status?: string;
  lines?: EarlierLine[];
  additionalCharges?: CheckoutCharge[];
  subtotal?: number;
  total?: number;
  amountPaid?: number;
  transactionId?: string;
  sourceAdvanceOrderId?: string;
  createdAt?: string;
  createdBy?: string;
}

export interface EarlierAdvanceOrder extends Details {
  id: string;
  businessId: string;
  branchId: string;
  businessVertical: Order['vertical'];
  orderNumber: string;
  kitchenOrderId: string;
  notes?: string;
  lines: Array<CartLine & { id: string }>;
  additionalCharges?: CheckoutCharge[];
  total: number;
  payments: Array<OrderPayment['tenders'][number] & { transactionId: string }>;
  status: string;
  transactionId?: string | null;
  createdAt: string;
  createdBy?: string;
}

const DETAILS = [
  'orderType',
  'paymentFlow',
  'tableLabel',
  'guestCount',
  'deliveryAddress',
  'deliveryContact',
  'deliveryTime',
  'projectId',
  'projectName',
  'note',
  'customerId',
  'customerName',
  'customerPhone',
  'customerPriceTier',
  'cashierName',
  'discount',
  'fulfillmentType',
  'readyAt',
  'kitchenPrepAt',
] as const satisfies ReadonlyArray<keyof Details>;

const detailsOf = (from: Details): Change['set'] =>
  Object.fromEntries(DETAILS.flatMap((name) => (from[name] ? [[name, from[name]]] : [])));

const STEPS: Readonly<Record<string, KitchenStep>> = {
  preparing: 'preparing',
  ready: 'ready',
  served: 'completed',
};

/**
 * Makes items of an earlier order's lines. Nothing moves again: what the kitchen had has left the stock, and
 * what it was told to leave has come back.
 */
function itemsOf(lines: readonly EarlierLine[], orderId: string): Additions {
  const sends = new Map<number, string[]>();
  for (const { id, sentRevision } of lines) {
    if (sentRevision) sends.set(sentRevision, [...(sends.get(sentRevision) ?? []), id]);
  }
  const changes = lines.flatMap(({ id, status }): Array<NewItem<Change>> => {
    if (status === 'cancelled') return [{ id: `${id}:cancelled`, of: [id], set: { cancelled: true } }];
    const kitchen = STEPS[status];
    return kitchen ? [{ id: `${id}:${kitchen}`, of: [id], set: { kitchen, round: 0 } }] : [];
  });
  return {
    lines: lines.map(({ status: _, sentRevision: _sent, paidBy: _paid, ...line }) => line),
    sends: [...sends].map(([revision, lineIds]) => ({ id: `${orderId}:${revision}`, kind: 'send', lineIds })),
    turns: lines.flatMap(({ id, sentRevision, status }) =>
      (sentRevision ? (status === 'cancelled' ? [1, 2] : [1]) : []).map((turn) => ({
        id: `${id}:${turn}`,
        lineId: id,
      })),
    ),
    changes,
  };
}

const ofCart = ({
  price: unitPrice,
  qty: quantity,
  cartLineId: _,
  isSent: _sent,
  ...line
}: CartLine & { id: string }) => ({
  ...line,
  unitPrice,
  quantity,
  status: 'draft',
});

function paymentsOf({ payments, transactionId, total }: EarlierAdvanceOrder, lineIds: string[]) {
  const ahead = new Map<string, NewItem<OrderPayment>>();
  for (const { transactionId: id, ...tender } of payments) {
    const before = ahead.get(id) ?? { id, saleId: id, amount: 0, tenders: [] };
    const amount = roundMoney(before.amount + tender.amount);
    ahead.set(id, { ...before, amount, tenders: [...before.tenders, tender] });
  }
  const paid = [...ahead.values()].reduce((sum, { amount }) => sum + amount, 0);
  const rest = {
    id: transactionId ?? '',
    saleId: transactionId ?? '',
    amount: roundMoney(total - paid),
    tenders: [],
    lineIds,
  };
  return transactionId ? [...ahead.values(), rest] : [...ahead.values()];
}

/** One order of what was a bill, an order for another day, or both. */
export function orderOf(bill: EarlierBill, advance?: undefined): Order;
export function orderOf(bill: EarlierBill | undefined, advance: EarlierAdvanceOrder): Order;
export function orderOf(bill?: EarlierBill, advance?: EarlierAdvanceOrder): Order {
  const from = (advance ?? bill) as EarlierAdvanceOrder | EarlierBill;
  const lines = bill?.lines ?? advance?.lines.map(ofCart) ?? [];
  const standing = lines.filter(({ status }) => status !== 'cancelled');
  const lineIds = standing.map(({ id }) => id);
  const { id, businessId, branchId, createdAt = '', createdBy, orderNumber = '' } = from;
  const head: Order = {
    id,
    businessId,
    branchId,
    createdAt,
    createdBy,
    kind: advance ? 'advance' : 'bill',
    vertical: advance?.businessVertical ?? bill?.vertical ?? 'resto',
    number: orderNumber,
    resetEpoch: 0,
    updatedAt: '',
    deviceId: '',
    lines: [],
    sends: [],
    payments: [],
    releases: [],
    turns: [],
    changes: [],
    receipts: [],
  };
  const note = advance ? { note: advance.notes } : {};
  const items = itemsOf(lines, id);
  const fees = (from.additionalCharges ?? []).filter(({ isDeposit }) => !isDeposit).map(lineOfCharge);
  const details = { id: `${id}:details`, set: detailsOf({ ...bill, ...advance, ...note }) };
  const isGone = from.status === 'cancelled' && lineIds.length > 0;
  const gone: Array<NewItem<Change>> = isGone
    ? [{ id: `${id}:cancelled`, of: lineIds, set: { cancelled: true } }]
    : [];
  const order = addItems(
    head,
    {
      ...items,
      lines: [...(items.lines ?? []), ...fees],
      changes: [details, ...(items.changes ?? []), ...gone],
    },
    '',
  );
  // Service charge and tax were a sum: what the guests were told to pay is what they pay.
  const said =
    advance?.total ??
    roundMoney(
      (bill?.total ?? 0) +
        standing.reduce((sum, line) => sum + roundMoney(line.unitPrice * line.quantity), 0) -
        (bill?.subtotal ?? 0),
    );
  const rest = isGone || standing.length === 0 ? 0 : roundMoney(said - readOrder(order).total);
  const known = addItems(
    order,
    {
      lines:
        rest === 0
          ? []
          : [
              lineOfCharge({
                id: `${id}:rest`,
                label: rest > 0 ? 'Service Charge' : 'Discount',
                amount: rest,
              }),
            ],
    },
    '',
  );
  const all = known.lines.map((line) => line.id);
  const { transactionId: saleId, amountPaid = 0 } = bill ?? {};
  const payments = advance
    ? paymentsOf(advance, all)
    : saleId
      ? [{ id: saleId, saleId, amount: amountPaid, tenders: [], lineIds: all }]
      : [];
  return addItems(known, { payments }, '');
}

const EARLIER = [
  'operational_orders',
  'advance_orders',
  // Nothing was ever kept in these, but for tickets, which follow from their orders.
  'preparation_tickets',
  'consumption_events',
  'preparation_journals',
  'hardware_quotations',
  'laundry_orders',
  'clinic_service_orders',
];

/** The device's own tables of before, in the transaction that makes the new one. */
export async function takeEarlierOrders(
  sql: SqlExecutor,
  store: (orders: Order[]) => Promise<unknown>,
): Promise<void> {
  const wereThere = await Promise.all(EARLIER.map((name) => isMade(sql, name)));
  if (!wereThere.includes(true)) return;
  const known = await sql.all<{ name: string }>("SELECT name FROM sqlite_schema WHERE type = 'table'");
  const tables = EARLIER.filter((name) => known.some((table) => table.name === name));
  const read = async <R>(name: string): Promise<R[]> =>
    tables.includes(name)
      ? (await sql.all<{ value: string }>(`SELECT value FROM ${name}`)).map(({ value }) => JSON.parse(value))
      : [];
  const bills = new Map((await read<EarlierBill>('operational_orders')).map((bill) => [bill.id, bill]));
  const ahead = await read<EarlierAdvanceOrder>('advance_orders');
  const taken = ahead.map((order) => orderOf(bills.get(order.kitchenOrderId), order));
  for (const { kitchenOrderId } of ahead) bills.delete(kitchenOrderId);
  taken.push(...[...bills.values()].map((bill) => orderOf(bill)));
  if (taken.length > 0) await store(taken);
  for (const name of tables) {
    await sql.run(`DROP TABLE ${name}`);
    await sql.run('DELETE FROM waiting WHERE queue = ?', [name]);
  }
}
