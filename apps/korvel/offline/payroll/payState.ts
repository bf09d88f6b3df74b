import type { Employee } from '@/apps/korvel/offline/employees/types';
import { inOrder } from '@/apps/korvel/offline/sync/joinLists';
import { roundMoney } from '@/platform/values/money';
import type { PayDay, PayDecisions, PayItem, PayRecord, PayStep, Payslip } from './types';

export type PayStatus = 'draft' | 'ready' | 'validated' | 'approved' | 'locked' | 'paid' | 'cancelled';

/** Whether a pay stands as it was validated, whatever changes around it. */
export const isSettled = (status: PayStatus): boolean => ['approved', 'locked', 'paid'].includes(status);

export const sumOfMoney = (amounts: readonly number[]): number =>
  roundMoney(amounts.reduce((sum, amount) => sum + amount, 0));

/** Whether half a day was missed: whoever leaves ten minutes early has worked the day. */
export const isHalfDay = ({ status, paid }: PayDay): boolean => status === 'half_day' && paid <= 0.5;

/** Stands before the id of a debt or a recurring deduction, in the place of its line. */
export const CHARGE = 'charge:';

/** What a payslip takes off each debt and recurring deduction, by its id; what it gives back counts against it. */
export function takenBy({ lines }: Payslip): Readonly<Record<string, number>> {
  const taken: Record<string, number> = {};
  for (const { place, type, amount, isLeftOut } of lines) {
    if (isLeftOut || !place.startsWith(CHARGE)) continue;
    const id = place.slice(CHARGE.length);
    taken[id] = roundMoney((taken[id] ?? 0) + (type === 'deduction' ? amount : -amount));
  }
  return taken;
}

/** By which plan a payslip took the month's contributions: the next pay may follow another. */
export function planOf({ terms }: Payslip): object | undefined {
  const { governmentDeductionsEnabled: isOn, governmentDeductionPlan: plan } = (terms ?? {}) as Employee;
  return isOn ? plan : undefined;
}

type StepOf<Kind extends PayStep['kind']> = Extract<PayStep, { kind: Kind }>;

const lastOf = <Kind extends PayStep['kind']>(steps: readonly PayStep[], ...kinds: Kind[]) =>
  steps.findLast((step): step is StepOf<Kind> => kinds.some((kind) => kind === step.kind));

/** When money of a pay was handed out or taken back last. */
export const moneyMovedAt = ({ steps }: Pick<PayRecord, 'steps'>): string | undefined =>
  steps
    .filter(({ kind }) => kind === 'paid' || kind === 'cancelled')
    .map(({ at }) => at)
    .sort()
    .at(-1);

/** The decisions that people made about a pay, in all its steps or in some of them. */
export function decisionsOf(steps: readonly PayStep[], ids: readonly string[] = steps.map(({ id }) => id)) {
  const decisions: PayDecisions = {};
  const items: Record<string, PayItem | null> = {};
  const decidedBy: string[] = [];
  for (const step of [...steps].sort(inOrder)) {
    if ((step.kind !== 'decided' && step.kind !== 'item') || !ids.includes(step.id)) continue;
    decidedBy.push(step.id);
    if (step.kind === 'decided') Object.assign(decisions, step.set);
    else if (step.isAutomatic) delete items[step.place];
    else items[step.place] = step.item;
  }
  return { decisions: { ...decisions, items }, decidedBy };
}

/**
 * Reads the state of a pay from its steps, whatever order they came in. Money that went out is never unsaid
 * by a step that did not know of it.
 */
export function payStateOf({ steps: given }: Pick<PayRecord, 'steps'>) {
  const steps = [...given].sort(inOrder);
  const revision = steps.reduce((highest, step) => Math.max(highest, step.revision), 0);
  const current = steps.filter((step) => step.revision === revision);
  // A void takes back the money that its writer knew of: what another device paid meanwhile is still with the
  // employee.
  const voids = steps.filter((step): step is StepOf<'cancelled'> => step.kind === 'cancelled');
  const isThere = (step: PayStep): step is StepOf<'paid'> =>
    step.kind === 'paid' &&
    !voids.some(({ returned, seq }) => (returned ? returned.includes(step.id) : seq > step.seq));
  const paid = current.findLast(isThere);
  const cancelled = lastOf(current, 'cancelled');
  const approved = lastOf(current, 'approved');
  const seen = lastOf(
    approved ? current.filter(({ id }) => id === approved.validatedId) : current,
    'validated',
    'ready',
  );
  const isVoided = cancelled !== undefined && !paid;
  const last = isVoided ? cancelled : (paid ?? lastOf(current, 'locked') ?? approved ?? seen);
  const status: PayStatus = last?.kind ?? 'draft';
  const payments = steps.filter(isThere);
  return {
    status,
    revision,
    at: last?.at,
    ...decisionsOf(steps),
    payslip: (paid ?? lastOf(current, 'paid') ?? seen)?.payslip,
    validatedId: seen?.id ?? '',
    payments,
    handedOut: sumOfMoney(payments.map(({ amount }) => amount)),
  };
}
