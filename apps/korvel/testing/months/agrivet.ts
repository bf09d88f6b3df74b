import type { PlenboJobOrder } from '@/apps/korvel/offline/orders/quotations/readPaper';
import { newUuid } from '@/platform/values/newUuid';
import { customers, type Moment, oneOf, pesos, type Thing, type Trade, units, upTo } from './month';
import { sell } from './sales';
import { add, less, type Sums } from './tally';

interface QuotedLine {
  id: string;
  /** Centavos, its discount taken off. */
  amount: number;
  stock: Sums;
}

interface Quotation extends Thing {
  kind: 'quotation';
  id: string;
  lines: QuotedLine[];
  isAccepted: boolean;
  /** The paid part, with what was let off and without what was asked on top. */
  paid: number;
  /** Lines that no job order has yet. */
  waiting: QuotedLine[];
}

interface Job extends Thing {
  kind: 'job';
  order: PlenboJobOrder;
  stock: Sums;
}

const owed = (amount: number): Sums => ({ 'owed for quotations': amount });
const sumOf = (lines: readonly QuotedLine[]) => lines.reduce((sum, { amount }) => sum + amount, 0);

async function draftOf({ own, month }: Moment, { id }: Quotation) {
  const draft = await own.plenboQuotationRepository.getDraft(month.branch, id);
  if (!draft) throw new Error('This device knew that quotation.');
  return draft;
}

/** Goods from the shelf and an hour's work, put on paper at once. */
async function quote(moment: Moment): Promise<void> {
  const { own, month, random } = moment;
  const { plenboQuotationRepository: quotes } = own;
  const groupId = newUuid();
  const goods = month.trade.shelf.filter(() => random() < 0.5);
  const chosen = [...goods, undefined].map((each) => ({ each, id: newUuid(), quantity: upTo(9, random) }));
  const lines = chosen.map(({ each, id, quantity }, sortOrder) => ({
    id,
    groupId,
    sortOrder,
    quantity,
    finalUnitPrice: pesos(each?.price ?? 45_000),
    lineType: each ? ('product' as const) : ('labor' as const),
    catalogItemId: each?.id,
    description: each?.name ?? 'Fitting',
    discount: { type: 'percent' as const, value: 10 },
  }));
  const customerId = oneOf(customers, random)?.id;
  const group = { id: groupId, type: 'equipment', name: 'Farm', discount: { value: 0 }, sortOrder: 0, lines };
  const written = { ...quotes.newDraft(month.branch, { customerId }), groups: [group] };
  const { draft } = await quotes.saveDraft(written);
  const identity = { ...month.branch, businessName: 'Green Valley', branchName: 'Main', preparedBy: 'Rosa' };
  await own.issueQuotation({ draft, before: draft, identity });
  const quoted = chosen.map(({ each, id, quantity }): QuotedLine => {
    const stock = each ? { [`stock ${each.name}`]: -units(quantity) } : {};
    return { id, amount: ((each?.price ?? 45_000) * quantity * 9) / 10, stock };
  });
  month.keep<Quotation>(moment, {
    kind: 'quotation',
    id: draft.id,
    lines: quoted,
    isAccepted: false,
    paid: 0,
    waiting: quoted,
  });
}

/** The customer accepts a quotation: from now on it is owed. */
async function accept(moment: Moment): Promise<void> {
  const { own, month } = moment;
  const quotation = month.pick<Quotation>(moment, 'quotation', ({ isAccepted }) => !isAccepted);
  if (!quotation) return quote(moment);
  const draft = await draftOf(moment, quotation);
  expect(draft.totals.grandTotal).toBe(pesos(sumOf(quotation.lines)));
  await own.plenboLifecycleRepository.acceptInternal({ draft, method: 'manual', acceptedName: 'Ben Cruz' });
  quotation.isAccepted = true;
  month.note(moment, owed(sumOf(quotation.lines)));
  month.changed(quotation, moment);
}

async function workOff(moment: Moment): Promise<void> {
  const { own, month, random } = moment;
  const quotation = month.pick<Quotation>(
    moment,
    'quotation',
    ({ isAccepted, waiting }) => isAccepted && waiting.length > 0,
  );
  if (!quotation) return accept(moment);
  const lines = quotation.waiting.slice(0, upTo(quotation.waiting.length, random));
  const { jobOrder: order } = await own.plenboLifecycleRepository.convertToJobOrder({
    draft: await draftOf(moment, quotation),
    scope: 'lines',
    selectedLineIds: lines.map(({ id }) => id),
  });
  quotation.waiting = quotation.waiting.filter((line) => !lines.includes(line));
  month.changed(quotation, moment);
  month.keep<Job>(moment, { kind: 'job', order, stock: add(...lines.map(({ stock }) => stock)) });
}

/** Finishes a job: its goods leave the stock once the work is done. */
async function finish(moment: Moment): Promise<void> {
  const { own, month } = moment;
  const job = month.pick<Job>(moment, 'job');
  if (!job) return workOff(moment);
  await own.plenboLifecycleRepository.moveJobOrder(job.order, 'completed');
  month.note(moment, job.stock);
  month.end(job);
  month.keep(moment, { ...job, kind: 'done' });
}

/** Reopens a job that was not done after all: the goods are back, and go again. */
async function reopen(moment: Moment): Promise<void> {
  const { own, month } = moment;
  const job = month.pick<Thing & Omit<Job, 'kind'>>(moment, 'done');
  if (!job) return finish(moment);
  await own.plenboLifecycleRepository.moveJobOrder(job.order, 'in_progress');
  month.note(moment, less(job.stock));
  month.end(job);
  month.keep<Job>(moment, { ...job, kind: 'job' });
}

const left = ({ lines, paid }: Quotation) => sumOf(lines) - paid;

/** Takes money for a quotation. It is none of a drawer's, and what is promised for tomorrow is no money. */
async function collect(moment: Moment): Promise<void> {
  const { own, month, random } = moment;
  const quotation = month.pick<Quotation>(moment, 'quotation', (each) => each.isAccepted && left(each) > 0);
  if (!quotation) return accept(moment);
  const amount = upTo(left(quotation), random);
  const ref = { ...month.branch, id: quotation.id };
  const isRestPromised = amount < left(quotation) && random() < 0.3;
  const paidAt = new Date(Date.now() + 86_400_000).toISOString().slice(0, 10);
  const rest = { amount: pesos(left(quotation) - amount), method: 'cash' as const, paidAt };
  const parts = [{ amount: pesos(amount), method: 'cash' as const }, ...(isRestPromised ? [rest] : [])];
  await own.plenboAccountingRepository.recordPayments(ref, parts, newUuid());
  quotation.paid += amount;
  month.note(moment, owed(-amount));
  month.changed(quotation, moment);
}

/** Something is taken off what they owe, or added to it, or they need not pay the rest. */
async function correct(moment: Moment): Promise<void> {
  const { own, month, random } = moment;
  const { plenboAccountingRepository: accounts } = own;
  const quotation = month.pick<Quotation>(moment, 'quotation', (each) => each.isAccepted && left(each) > 0);
  if (!quotation) return lend(moment);
  const ref = { ...month.branch, id: quotation.id };
  const chance = random();
  const some = upTo(Math.min(left(quotation), 100_000), random);
  const amount = chance < 0.2 ? left(quotation) : chance < 0.7 ? some : -some;
  if (chance < 0.2) await accounts.cancelReceivable(ref, 'Typhoon');
  else if (chance < 0.5)
    await accounts.recordEntry(ref, { type: 'credit', amount: pesos(some), notes: 'Loyal' });
  else await accounts.recordEntry(ref, { type: 'adjustment', amount: pesos(-amount), notes: 'Miscounted' });
  quotation.paid += amount;
  month.note(moment, owed(-amount));
  month.changed(quotation, moment);
}

/** Owed by agreement, without any paper. */
async function lend(moment: Moment): Promise<void> {
  const { own, month, random } = moment;
  const amount = upTo(500_000, random);
  const { receivable } = await own.plenboAccountingRepository.createManualReceivable({
    ...month.branch,
    customerId: oneOf(customers, random)?.id ?? '',
    amount: pesos(amount),
    dueDate: moment.day,
    reference: 'Seedlings',
  });
  month.keep<Quotation>(moment, {
    kind: 'quotation',
    id: receivable.id,
    isAccepted: true,
    paid: 0,
    waiting: [],
    lines: [{ id: receivable.id, amount, stock: {} }],
  });
  month.note(moment, owed(amount));
}

async function callOff(moment: Moment): Promise<void> {
  const { own, month } = moment;
  const quotation = month.pick<Quotation>(
    moment,
    'quotation',
    ({ paid, waiting, lines }) => paid === 0 && waiting === lines,
  );
  if (!quotation) return finish(moment);
  await own.plenboLifecycleRepository.cancel(await draftOf(moment, quotation), 'Not needed');
  if (quotation.isAccepted) month.note(moment, owed(-sumOf(quotation.lines)));
  month.end(quotation);
}

export const agrivet: Trade = {
  vertical: 'duvozoz',
  shelf: [
    { id: '5f0c2d0e-7d0c-4f6e-9d0f-1f1f6a3d9f11', name: 'Feeds', unit: 'sack', price: 145_050 },
    { id: '5f0c2d0e-7d0c-4f6e-9d0f-1f1f6a3d9f12', name: 'Vaccine', unit: 'vial', price: 32_020 },
    { id: '5f0c2d0e-7d0c-4f6e-9d0f-1f1f6a3d9f13', name: 'Pump', unit: 'pc', price: 1_250_000 },
  ],
  acts: [
    ...[quote, quote, accept, accept, workOff, workOff, finish, finish, reopen],
    ...[collect, collect, correct, lend, callOff, sell],
  ],
  async shown(own, { branch }) {
    const quotations = await own.orders.find(branch, { where: "kind IN ('quotation', 'receivable')" });
    return add(...quotations.map((each) => owed(Math.round(own.readOrder(each).balance * 100))));
  },
};
