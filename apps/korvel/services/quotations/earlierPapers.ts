/*
 * Turns untyped records of customers, quotations and receivables into today's stored customers and
 * orders, without saving anything. Each conversion first checks the fields it cannot do without
 * and answers undefined where they are missing, so callers must expect gaps. A quotation becomes
 * lines and details, with an issue and an answer if it had a number. A receivable becomes one line
 * for the whole debt, with payments and adjustments that bring it down to the balance it had. The
 * events of one record share a counter, which gives them their order.
 */
import type { StoredCustomer } from '@/apps/korvel/offline/customers/types';
import type { PlenboQuotation } from '@/apps/korvel/offline/orders/quotations/quotation';
import { sharesOf } from '@/apps/korvel/offline/orders/quotations/quotedSums';
import type { Answer, Change, Issue, Order, OrderPayment } from '@/apps/korvel/offline/orders/types';
import type { Item } from '@/apps/korvel/offline/store/businessRecord';
import { roundMoney } from '@/platform/values/money';
import { detailsOf } from './plenboQuotationRepository';
import { writtenIn } from './quotationLines';
import type { PlenboLedgerEntry, PlenboReceivable } from './receivables/receivable';

// This file makes orders of what backups of earlier versions have of customers, quotations and debts. Each
// was a record of its own.

type Known = Readonly<Record<string, unknown>>;

/**
 * A missing field is undefined and fails here just as an empty text does.
 */
const isPlaced = ({ id, businessId, branchId, createdAt }: Known) =>
  [id, businessId, branchId, createdAt].every((text) => typeof text === 'string' && text !== '');

/**
 * An order with nothing in it. Callers spread it first and put their own fields after it, as the
 * later ones win.
 */
const head = ({
  id,
  businessId,
  branchId,
  createdAt,
  createdBy,
}: Pick<Order, 'id' | 'businessId' | 'branchId' | 'createdAt' | 'createdBy'>): Order => ({
  id,
  businessId,
  branchId,
  createdAt,
  createdBy,
  number: '',
  kind: 'quotation',
  vertical: 'duvozoz',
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
});

/** Numbers the events in the order in which they happened. */
function inTurn() {
  // The counter belongs to one call of `inTurn`, so each record starts again at 1. Numbers follow
  // the order of the calls and not `at`: moving a call in the functions below renumbers the
  // events.
  let seq = 0;
  return (id: string, at: string): Item => {
    seq += 1;
    return { id, seq, at, deviceId: '' };
  };
}

/**
 * A customer without a name is refused. Any status other than 'archived' becomes 'active', and the
 * cast at the end lets the remaining fields through unchecked.
 */
export function customerOfBefore(known: Known): StoredCustomer | undefined {
  const { displayName, id, businessId, branchId, createdAt, updatedAt, createdBy, status } = known;
  if (!isPlaced(known) || !displayName) return undefined;
  const { legalName, tin, email, phone, address } = known;
  return {
    id,
    businessId,
    branchId,
    createdAt,
    updatedAt,
    createdBy,
    legalName,
    tin,
    email,
    phone,
    address,
    customerName: displayName,
    status: status === 'archived' ? 'archived' : 'active',
  } as StoredCustomer;
}

/**
 * A status that is not listed, such as 'draft', gives no answer. Converted quotations count as
 * accepted, because the debt they led to is converted separately.
 */
const ANSWERS: Readonly<Record<string, ReadonlyArray<Answer['kind']>>> = {
  sent: ['sent'],
  viewed: ['viewed'],
  accepted: ['accepted'],
  partially_converted: ['accepted'],
  converted: ['accepted'],
  rejected: ['rejected'],
  cancelled: ['cancelled'],
};

/**
 * Answers a quotation with the number that is on its paper. What it made somebody owe stands in a record of
 * its own.
 */
export function quotationOfBefore(known: Known): Order | undefined {
  if (!isPlaced(known) || !Array.isArray(known.groups) || !known.quotationDate) return undefined;
  const draft = known as unknown as PlenboQuotation;
  const { quotationNumber: number, currentRevision, updatedAt = draft.createdAt, status } = draft;
  const item = inTurn();
  // The place of a line becomes its id. The shares further down are looked up by that same id, so
  // the two must stay alike.
  const lines = [...writtenIn(draft)].map(([place, line]) => ({ ...line, ...item(place, draft.createdAt) }));
  // Empty texts, zeros and missing values are left out, so they are not recorded as something that
  // was set.
  const details = Object.fromEntries(Object.entries(detailsOf(draft)).filter(([, value]) => value));
  const changes: Change[] = [{ ...item(`${draft.id}:details`, draft.createdAt), set: details }];
  const order = { ...head(draft), lines, changes };
  // Without a number it was never on paper: it stays an order with lines and details but no issue.
  if (!number) return order;
  const shares = sharesOf(draft);
  // 'manual' keeps the issue from creating a debt. Otherwise an accepted quotation would be owed
  // twice, here and in its receivable.
  const issue: Issue = {
    ...item(`${draft.id}:issue`, updatedAt),
    number,
    details,
    revision: currentRevision ?? 0,
    shares: Object.fromEntries(lines.map(({ id }) => [id, shares[id] ?? 0])),
    policy: { owedFrom: 'manual', dueDays: 0, stockAt: 'completed' },
  };
  // An answer counts for one issue, which `of` names, so the issue has to be made first.
  const answers = (ANSWERS[status] ?? []).map((kind): Answer => {
    return { ...item(`${draft.id}:${kind}`, updatedAt), of: issue.id, kind };
  });
  return { ...order, issues: [issue], answers };
}

/**
 * Makes an order of an earlier receivable. It owes what it owed, also where not every payment came down from
 * the cloud.
 */
export function receivableOfBefore(known: Known): Order | undefined {
  const receivable = known as unknown as PlenboReceivable;
  const { id, createdAt, originalAmount, remainingBalance, status, receivableNumber, dueDate } = receivable;
  // Written as negations so that undefined and NaN are refused too; `originalAmount <= 0` would
  // let both pass. A balance of 0 is fine: that debt is settled.
  if (!isPlaced(known) || !(originalAmount > 0) || !(remainingBalance >= 0)) return undefined;
  const item = inTurn();
  const { customerId, customerName, paymentTerms: note, updatedAt = createdAt } = receivable;
  const set = { customerId, customerName, note, due: dueDate ?? '' };
  const changes: Change[] = [{ ...item(`${id}:details`, createdAt), set }];
  const goods = { catalogItemId: '', productId: '', inventoryPolicy: 'none' } as const;
  const line = { ...goods, name: 'Receivable', quantity: 1, unitPrice: originalAmount };
  // Charges are dropped because the single line already carries the whole amount; with both, the
  // debt would count double.
  const ledger = (Array.isArray(receivable.ledger) ? receivable.ledger : []).filter(
    ({ entryType, amount }) => entryType !== 'charge' && Number.isFinite(amount),
  );
  const payments = ledger.map((entry: PlenboLedgerEntry): OrderPayment => {
    const { entryType: kind, amount, reference: referenceNumber, notes, effectiveAt } = entry;
    // Signs turn around here. A payment of -200 becomes an amount of 200 with a tender of 200,
    // while any other entry of -50 becomes an allowance of 50 and no money received.
    const isPayment = kind === 'payment';
    return {
      ...item(entry.id, effectiveAt),
      kind: kind === 'charge' ? 'adjustment' : kind,
      amount: isPayment ? -amount : 0,
      ...(!isPayment && { allowance: -amount }),
      tenders: isPayment ? [{ method: 'cash', amount: -amount, referenceNumber }] : [],
      note: notes,
    };
  });
  // What the ledger leaves unexplained. From 500 with a payment of -200 and a balance of 120, 180
  // remains and becomes an allowance. With a balance of 350 it is -50, which raises the debt.
  // Rounding keeps tiny remainders of decimal sums from becoming an adjustment.
  const rest = roundMoney(
    originalAmount + ledger.reduce((sum, { amount }) => sum + amount, 0) - remainingBalance,
  );
  if (rest !== 0) {
    const unknown = { ...item(`${id}:rest`, updatedAt), amount: 0, allowance: rest, tenders: [] };
    payments.push({ ...unknown, kind: 'adjustment' });
  }
  // The entries above still lead to the known balance, even for a cancelled debt; this mark is
  // what brings it to nothing.
  if (status === 'cancelled') {
    changes.push({ ...item(`${id}:waived`, updatedAt), set: { waived: 'Cancelled' } });
  }
  const lines = [{ ...line, ...item(`${id}:owed`, createdAt) }];
  return {
    ...head(receivable),
    kind: 'receivable',
    number: receivableNumber,
    lines,
    payments,
    changes,
  };
}
