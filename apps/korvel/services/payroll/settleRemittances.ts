import { remittances } from '@/apps/korvel/offline/cash/cashLedger';
import type { Remittance } from '@/apps/korvel/offline/cash/types';
import { payCharges, payRecords } from '@/apps/korvel/offline/payroll/payRecords';
import { payStateOf, takenBy } from '@/apps/korvel/offline/payroll/payState';
import type { PayCharge } from '@/apps/korvel/offline/payroll/types';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import { mutationAuditService } from '@/apps/korvel/services/audit/mutationAuditService';
import { debtsOf } from './payees';
import { type EmployeePay, owedOf } from './paysOf';

/** What is left of these debts of one employee, once money went out or was brought back by hand. */
async function leftOf(
  { businessId, employeeId }: Pick<PayCharge, 'businessId' | 'employeeId'>,
  charges: readonly PayCharge[],
  together: Together,
): Promise<ReadonlyMap<string, number>> {
  const paid = await payRecords.select<{ id: string }>(
    'id',
    { businessId },
    { where: `employee = ? AND status = 'paid'`, params: [employeeId] },
    together,
  );
  const { settled, repaid } = (await debtsOf(businessId, [employeeId], together))(employeeId);
  return owedOf(
    { charges, repaid },
    settled.filter((pay) => paid.some(({ id }) => id === pay.id)),
  );
}

/** Marks the remittance of a shortage as paid once the employee has brought the rest of it. */
export async function settleByHand(charge: PayCharge, together: Together): Promise<void> {
  const { id, businessId, remittanceId } = charge;
  const remittance = remittanceId ? await remittances.get({ businessId }, remittanceId, together) : undefined;
  if (remittance?.reviewDecision !== 'approve_payroll_deduction') return;
  const left = (await leftOf(charge, [charge], together)).get(id) ?? 0;
  const status = left <= 0 ? 'paid' : 'pending';
  if (remittance.payrollDeductionPaymentStatus === status) return;
  await remittances.save([{ ...remittance, payrollDeductionPaymentStatus: status }], together);
}

/**
 * Marks a remittance whose shortage is deducted from pay as paid once all of it was taken, and as pending
 * again when that pay is voided.
 */
export async function settleRemittances(
  { record, payslip }: EmployeePay,
  { userId, role }: KorvelSession,
  together: Together,
): Promise<void> {
  const { businessId, employeeId, employeeName, id: payrollRecordId } = record;
  const ids = Object.keys(takenBy(payslip));
  const charges = (await payCharges.getMany({ businessId }, ids, together)).filter(
    ({ remittanceId }) => remittanceId,
  );
  if (charges.length === 0) return;
  const owed = await leftOf(record, charges, together);
  const payment = payStateOf(record).payments.at(-1);
  for (const { id, remittanceId = '' } of charges) {
    const remittance = await remittances.get({ businessId }, remittanceId, together);
    if (remittance?.reviewDecision !== 'approve_payroll_deduction') continue;
    const isPaid = (owed.get(id) ?? 0) <= 0 && payment !== undefined;
    const before = remittance.payrollDeductionPaymentStatus ?? 'pending';
    const status = isPaid ? 'paid' : 'pending';
    if (before === status) continue;
    const paidAt = payment?.at;
    const next: Remittance = {
      ...remittance,
      payrollDeductionPaymentStatus: status,
      payrollDeductionPayrollRecordId: isPaid ? payrollRecordId : undefined,
      payrollDeductionPaidAt: isPaid ? paidAt : undefined,
      payrollDeductionPaidBy: isPaid ? userId : undefined,
      payrollDeductionPaymentMethod: isPaid ? payment.method : undefined,
      payrollDeductionPaymentReference: isPaid ? payment.referenceNumber : undefined,
    };
    await remittances.save([next], together);
    if (!isPaid) continue;
    await mutationAuditService.record(
      {
        eventType: 'remittance.payroll_deduction_paid',
        module: 'Payroll',
        action: 'Pay remittance deduction',
        summary: `Linked remittance deduction paid with payroll for ${employeeName}.`,
        businessId,
        branchId: record.branchId,
        entityType: 'remittance',
        entityId: remittanceId,
        relatedRoute: `/korvel/cash?tab=remittance-history&highlight=${encodeURIComponent(remittanceId)}`,
        relatedIds: { payrollRecordId, employeeId },
        actor: { id: userId, role },
        source: 'local_offline',
        outcome: 'success',
        priority: 'critical',
        before: { payrollDeductionPaymentStatus: before },
        after: { payrollDeductionPaymentStatus: 'paid', payrollRecordId, paidAt },
        changedFields: [
          'payrollDeductionPaymentStatus',
          'payrollDeductionPayrollRecordId',
          'payrollDeductionPaidAt',
        ],
      },
      together,
    );
  }
}
