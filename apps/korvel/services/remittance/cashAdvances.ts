import { remittances } from '@/apps/korvel/offline/cash/cashLedger';
import type { Remittance } from '@/apps/korvel/offline/cash/types';
import { employeeById } from '@/apps/korvel/offline/employees/employeeCache';
import { isSeparated } from '@/apps/korvel/offline/employees/employeeRules';
import type { Employee } from '@/apps/korvel/offline/employees/types';
import { oweByPay } from '@/apps/korvel/offline/payroll/payDebts';
import { payCharges } from '@/apps/korvel/offline/payroll/payRecords';
import type { PayCharge } from '@/apps/korvel/offline/payroll/types';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { philippineBusinessDate, startOfBusinessDay } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { isNamedUuid, namedUuid } from '@/platform/values/namedUuid';
import { registerVarianceLedger } from './varianceLedgers';

/** The words by which people note down an advance. */
const LENT = /\b(advance|bale|vale|loan|utang)\b/i;

const DAY_MS = 24 * 60 * 60 * 1000;

/**
 * Finds what was lent to staff around a hand-over, and no hand-over has explained yet. Whoever hands out an
 * advance notes it down at once, and the drawer misses it in the evening: it is one debt, and pay would take
 * it twice.
 */
export async function advancesAround(
  { businessId, branchId, shift, createdAt, varianceItems }: Remittance,
  together?: Together,
): Promise<PayCharge[]> {
  const since = startOfBusinessDay(philippineBusinessDate(shift.startedAt ?? createdAt));
  const until = new Date(Date.parse(createdAt) + DAY_MS).toISOString();
  const branch = { businessId, branchId };
  const noted = await payCharges.find(
    branch,
    { where: 'created_at BETWEEN ? AND ?', params: [since, until], order: 'created_at' },
    together,
  );
  const lent = noted.filter(
    ({ id, category, label, total }) =>
      total !== undefined && !isNamedUuid(id) && (category === 'loan' || LENT.test(label)),
  );
  if (lent.length === 0) return [];
  const handedOver = await remittances.find(branch, { where: 'created_at >= ?', params: [since] }, together);
  const explained = [...handedOver.flatMap((other) => other.varianceItems), ...varianceItems];
  return lent.filter(({ id }) => !explained.some(({ linkedLedgerId }) => linkedLedgerId === id));
}

/**
 * Somebody of the branch who gets pay from which it can be taken: nobody else's is charged, and none of whoever has left. Who was let go
 * after the cash was missing still waits for their last pay.
 */
export async function chargedEmployee(
  { businessId, branchId, createdAt }: Pick<Remittance, keyof BranchScope | 'createdAt'>,
  id = '',
  together?: Together,
): Promise<Employee | undefined> {
  const employee = await employeeById(id, together);
  if (employee?.businessId !== businessId) return undefined;
  const { separationDate: leftOn = '' } = employee;
  if (isSeparated(employee) && leftOn < philippineBusinessDate(createdAt)) return undefined;
  return [employee.branchId, ...(employee.assignedBranchIds ?? [])].includes(branchId) ? employee : undefined;
}

// Cash that an employee took as an advance is deducted from their pay once the owner approves.
registerVarianceLedger('employee_cash_advance', {
  async check(items, remittance, together) {
    for (const { title, details } of items) {
      if (await chargedEmployee(remittance, details?.employeeId, together)) continue;
      throw new UserActionError(
        fillText('Select a valid employee for “{title}” before approval.', { title }),
      );
    }
  },
  async post(item, remittance, together) {
    const { id: itemId, amount, title: label, notes, details } = item;
    const noted = (await advancesAround(remittance, together)).find(
      (charge) => charge.employeeId === details?.employeeId && charge.total === amount,
    );
    if (noted) return noted.id;
    const { businessId, branchId, approvedAt, approvedBy: createdBy } = remittance;
    const id = namedUuid('cash advance', itemId);
    const employeeId = details?.employeeId ?? '';
    const createdAt = approvedAt ?? new Date().toISOString();
    const debt = { id, businessId, branchId, employeeId, amount, label, notes, createdAt, createdBy };
    return oweByPay(debt, together);
  },
});
