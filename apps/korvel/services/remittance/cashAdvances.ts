import { employeeById } from '@/apps/korvel/offline/employees/employeeCache';
import { oweByPay } from '@/apps/korvel/offline/payroll/payDebts';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { fillText } from '@/platform/values/filledText';
import { namedUuid } from '@/platform/values/namedUuid';
import { registerVarianceLedger } from './varianceLedgers';

// Cash that an employee took as an advance is deducted from their pay once the owner approves.
registerVarianceLedger('employee_cash_advance', {
  async check(items, { businessId, branchId }, together) {
    for (const { title, details } of items) {
      const employee = await employeeById(details?.employeeId ?? '', together);
      const branches = [employee?.branchId, ...(employee?.assignedBranchIds ?? [])];
      if (employee?.businessId === businessId && branches.includes(branchId)) continue;
      throw new UserActionError(
        fillText('Select a valid employee for “{title}” before approval.', { title }),
      );
    }
  },
  post({ id: itemId, amount, title: label, notes, details }, remittance, together) {
    const { businessId, branchId, approvedAt, approvedBy: createdBy } = remittance;
    const id = namedUuid('cash advance', itemId);
    const employeeId = details?.employeeId ?? '';
    const createdAt = approvedAt ?? new Date().toISOString();
    const debt = { id, businessId, branchId, employeeId, amount, label, notes, createdAt, createdBy };
    return oweByPay(debt, together);
  },
});
