import { getOrCreateDeviceId } from '@/apps/korvel/offline/devices/deviceId';
import { payRecords } from '@/apps/korvel/offline/payroll/payRecords';
import { type PayStatus, payStateOf } from '@/apps/korvel/offline/payroll/payState';
import type { PayRecord, PayStep } from '@/apps/korvel/offline/payroll/types';
import type { PermissionKey } from '@/apps/korvel/offline/session/permissionKeys';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { type Together, writeTogether } from '@/apps/korvel/offline/store/businessFile';
import { refuseElsewhere } from '@/apps/korvel/services/session/rights/isOwnerHere';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { fillText } from '@/platform/values/filledText';
import { formatPeso, isSameMoney } from '@/platform/values/money';
import { newUuid } from '@/platform/values/newUuid';
import { refuseOwnPay, requirePayRight } from './payActor';
import { openPaysOf, type Payees, paysNow, readPayees } from './payees';
import { dueOf, type EmployeePay } from './paysOf';
import { clashText, type PayrollValidationWarning, warningsOf } from './payWarnings';

export interface PaymentInput {
  method: string;
  referenceNumber?: string;
  notes?: string;
}

export interface CheckedPay extends EmployeePay {
  warnings: readonly PayrollValidationWarning[];
}

type StepPart<S> = S extends PayStep
  ? Omit<S, 'id' | 'seq' | 'at' | 'deviceId' | 'revision' | 'by'> & { id?: string }
  : never;
export type NewStep = StepPart<PayStep>;

export const NOT_FOUND = 'Payroll record was not found.';

export const demand = (isRight: boolean, refusal: string) => {
  if (!isRight) throw new UserActionError(refusal);
};

export const isOneOf = (status: PayStatus, ...statuses: PayStatus[]) => statuses.includes(status);

export async function withSteps(
  record: PayRecord,
  added: readonly NewStep[],
  userId: string,
  revision: number,
): Promise<PayRecord> {
  const deviceId = await getOrCreateDeviceId();
  const at = new Date().toISOString();
  const seq = record.steps.reduce((highest, step) => Math.max(highest, step.seq), 0);
  const steps = added.map(
    (step, index) =>
      ({
        ...step,
        id: step.id ?? newUuid(),
        seq: seq + 1 + index,
        at,
        deviceId,
        revision,
        by: userId,
      }) as PayStep,
  );
  return { ...record, steps: [...record.steps, ...steps] };
}

const checked = (session: KorvelSession, payees: Payees, pay: EmployeePay): CheckedPay => {
  const { employeeId } = pay.record;
  const warnings = warningsOf(
    pay,
    payees.employees.get(employeeId),
    payees.termsOf(employeeId),
    payees.hoursOf(employeeId),
    session,
    payees.isIncomplete,
  );
  return { ...pay, warnings };
};

export async function readFor(businessId: string, records: readonly PayRecord[]): Promise<Payees> {
  const ids = [...new Set(records.map(({ employeeId }) => employeeId))];
  return readPayees(businessId, ids, [...records, ...(await openPaysOf(businessId, ids))]);
}

export async function checkedPays(
  session: KorvelSession,
  records: readonly PayRecord[],
): Promise<CheckedPay[]> {
  const payees = await readFor(session.businessId, records);
  const pays = await paysNow(payees, records);
  return records
    .flatMap(({ id }) => pays.get(id) ?? [])
    .map((pay) => checked(session, payees, pay))
    .sort((a, b) => a.record.employeeName.localeCompare(b.record.employeeName));
}

export interface Change {
  /** Answers the steps to add; without any the pay stays as it is. Fails to refuse the change. */
  plan(pay: CheckedPay): readonly NewStep[];
  /** Begins the next revision. */
  isRevision?: true;
  alongside?(pay: EmployeePay, session: KorvelSession, together: Together): Promise<unknown>;
}

/** The one way to change a pay: `plan` decides by what the pay is at that moment. */
export const changeNow = (
  session: KorvelSession,
  payees: Payees,
  id: string,
  { plan, isRevision, alongside }: Change,
): Promise<CheckedPay> =>
  writeTogether(async (together) => {
    const record = await payRecords.get(session, id, together);
    const pay = record && (await paysNow(payees, [record], together)).get(id);
    if (!pay) throw new UserActionError(NOT_FOUND);
    refuseOwnPay(session, payees.employees.get(record.employeeId));
    refuseElsewhere(session, record.branchId);
    const steps = plan(checked(session, payees, pay));
    if (steps.length === 0) return checked(session, payees, pay);
    const next = await withSteps(pay.record, steps, session.userId, pay.revision + (isRevision ? 1 : 0));
    const [saved = next] = await payRecords.save([next], together);
    const after = (await paysNow(payees, [saved], together)).get(id) ?? pay;
    await alongside?.(after, session, together);
    return checked(session, payees, after);
  });

export async function change(
  id: string,
  { rights, refusal, ...work }: Change & { rights: readonly PermissionKey[]; refusal: string },
): Promise<CheckedPay> {
  const session = await requirePayRight(refusal, ...rights);
  const found = await payRecords.get(session, id);
  if (!found) throw new UserActionError(NOT_FOUND);
  return changeNow(session, await readFor(session.businessId, [found]), id, work);
}

/**
 * The steps that are still missing until the pay is handed out; a second press adds none. `seen` is the
 * amount that somebody agreed to hand out.
 */
export function releaseOf(pay: CheckedPay, payment: PaymentInput, seen = dueOf(pay)): NewStep[] {
  const { status, payslip, warnings, clash } = pay;
  if (status === 'paid') return [];
  demand(status !== 'cancelled', 'This payroll is already cancelled.');
  const wrong = status === 'draft' && warnings.find(({ blocking }) => blocking);
  if (wrong) throw new UserActionError(wrong.message);
  if (clash) throw new UserActionError(clashText(clash));
  const amount = dueOf(pay);
  demand(
    isSameMoney(seen, amount, 0),
    fillText('This pay has changed to {amount} since you saw it. Look at it again.', {
      amount: formatPeso(amount),
    }),
  );
  const id = newUuid();
  const { payments, ...state } = payStateOf(pay.record);
  const validatedId = status === 'draft' ? id : state.validatedId;
  // A revision that hands out nothing leaves the money as it went out.
  const { method, referenceNumber } = (amount === 0 && payments.at(-1)) || payment;
  const steps: NewStep[] = [
    { kind: 'validated', payslip, id },
    { kind: 'approved', validatedId },
    { kind: 'locked' },
  ];
  const done = { draft: 0, validated: 1, ready: 1, approved: 2, locked: 3, cancelled: 0 }[status];
  return [...steps.slice(done), { kind: 'paid', payslip, amount, ...payment, method, referenceNumber }];
}
