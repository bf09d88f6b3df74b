import type { Instalment, Order } from '@/apps/korvel/offline/orders/types';
import type { Item } from '@/apps/korvel/offline/store/businessRecord';
import { inOrder } from '@/apps/korvel/offline/sync/joinLists';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { CENTAVO_TOLERANCE, roundMoneyHalfUp } from '@/platform/values/money';
import { JOB_STEPS, type Paper } from './readPaper';

/** An amount that a customer owes from a moment on, and no longer owes where it is below zero. */
export interface Charge {
  id: string;
  seq: number;
  at: string;
  amount: number;
  /** "YYYY-MM-DD" */
  dueDate?: string;
  /** The job order by which it came. */
  jobId?: string;
}

const DAY_MS = 24 * 60 * 60 * 1000;

type Cause = Omit<Charge, 'amount'>;

/** Kitchen steps from which on a job's work is done. */
const DONE: ReadonlySet<unknown> = new Set([JOB_STEPS.completed, JOB_STEPS.closed]);

/** The reason why a line is owed: the first one alone, so that it is owed once. */
function causeOf(order: Order, { issue, acceptance, jobs }: Paper, place: string): Cause | undefined {
  if (!issue || !acceptance) return undefined;
  const { owedFrom, dueDays } = issue.policy;
  const jobId = jobs.find(({ lines }) => lines.some(({ line }) => line.id === place))?.id;
  const byRule: readonly Item[] = {
    quotation_acceptance: () => [acceptance],
    job_order_creation: () => order.sends.filter(({ id }) => id === jobId),
    job_completion: () => order.changes.filter(({ of, set }) => of?.includes(place) && DONE.has(set.kitchen)),
    invoice_creation: () => [],
    manual: () => [],
  }[owedFrom]();
  const causes = byRule.map(
    ({ id, seq, at }): Cause => ({
      id,
      seq,
      at,
      dueDate: philippineBusinessDate(Date.parse(at) + dueDays * DAY_MS),
      jobId: id === acceptance.id ? undefined : jobId,
    }),
  );
  const asked = order.changes.flatMap(({ id, seq, at, of, set: { due } }): Cause[] => {
    if (typeof due !== 'string' || (of && !of.includes(place))) return [];
    return [{ id, seq, at, dueDate: due || undefined, jobId: of && jobId }];
  });
  return [...causes, ...asked].sort(inOrder)[0];
}

/**
 * Lists what is charged, in the order in which it came. What is let go by a cancellation stands below zero,
 * on its day: no day before it changes.
 */
export function chargesOf(order: Order, paper: Paper): Charge[] {
  const { issue, cancellation, jobs } = paper;
  const charges = new Map<string, Charge>();
  const handed = new Set(jobs.flatMap(({ lines }) => lines.map(({ line }) => line.id)));
  let released = 0;
  const places = new Map(order.lines.map(({ id, place = id }) => [id, place]));
  for (const [lineId, share] of Object.entries(issue?.shares ?? {})) {
    const place = places.get(lineId) ?? lineId;
    const cause = share ? causeOf(order, paper, place) : undefined;
    if (!cause) continue;
    const known = charges.get(cause.id);
    charges.set(cause.id, { ...cause, amount: roundMoneyHalfUp((known?.amount ?? 0) + share) });
    if (cancellation && !handed.has(place)) released += share;
  }
  const all = [...charges.values()];
  if (cancellation && released > 0) {
    const { id, seq, at } = cancellation;
    all.push({ id, seq, at, amount: -roundMoneyHalfUp(released) });
  }
  return all.sort(inOrder);
}

interface Promised {
  dueDate?: string;
  amount: number;
}

/** The day by which something is due: what was paid goes to what was due first. */
export function dueDateOf(
  balance: number,
  charges: readonly Promised[],
  instalments: readonly Instalment[] = [],
): string | undefined {
  let left = balance;
  let due: string | undefined;
  const latestFirst = (promises: readonly Promised[]) =>
    promises
      .filter(({ dueDate, amount }) => dueDate && amount > 0)
      .sort((a, b) => ((a.dueDate ?? '') < (b.dueDate ?? '') ? 1 : -1));
  // A sum that is promised for a day is not due before; the rest is, as it was.
  for (const promises of [latestFirst(instalments), latestFirst(charges)]) {
    for (const { dueDate, amount } of promises) {
      if (left <= CENTAVO_TOLERANCE) return due;
      if (!due || (dueDate && dueDate < due)) due = dueDate;
      left -= amount;
    }
  }
  return due;
}

/** The agreed parts that are still to come, the next one first: what was paid went to the earliest. */
export function stillPromised<Part extends Promised>(balance: number, agreed: readonly Part[] = []): Part[] {
  let left = balance;
  return [...agreed]
    .sort((a, b) => ((a.dueDate ?? '') < (b.dueDate ?? '') ? 1 : -1))
    .flatMap((part) => {
      const amount = roundMoneyHalfUp(Math.min(part.amount, left));
      left -= part.amount;
      return amount > CENTAVO_TOLERANCE ? [{ ...part, amount }] : [];
    })
    .reverse();
}
