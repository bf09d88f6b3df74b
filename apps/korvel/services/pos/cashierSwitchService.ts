import { loadEmployeeCache } from '@/apps/korvel/offline/employees/employeeCache';
import type { Employee } from '@/apps/korvel/offline/employees/types';
import { setAssignedPosCashier } from '@/apps/korvel/offline/pos/assignedPosCashier';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import { loginActivityService } from '@/apps/korvel/services/audit/loginActivityService';
import { mutationAuditService } from '@/apps/korvel/services/audit/mutationAuditService';
import {
  type EmployeeInput,
  employeeService,
  type WhoItIs,
} from '@/apps/korvel/services/employees/employeeService';
import { isPin } from '@/apps/korvel/services/pins/quickPin';
import { matchesTypedPin } from '@/apps/korvel/services/pins/typedPin';
import { cashierViewModeService } from '@/apps/korvel/services/session/rights/cashierViewModeService';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { searchForm } from '@/platform/values/searchForm';

const GONE: ReadonlyArray<Employee['status']> = ['suspended', 'inactive', 'resigned', 'terminated'];

/** Whether the cashier has to prove that it is them. */
export const asksForQuickPin = ({ pinLoginEnabled, localPin }: Employee): boolean =>
  Boolean(pinLoginEnabled && localPin);

export interface NewCashier {
  businessId: string;
  branchId: string;
  fullName: string;
  phone?: string;
  email?: string;
}

const recordSwitch = (
  { email, fullName: name, businessId, branchId }: Employee,
  status: 'success' | 'failed',
  message: string,
): Promise<unknown> =>
  loginActivityService
    .record({ email, name, role: 'cashier', businessId, branchId, status, message })
    .catch(() => undefined);

async function staffOf(businessId: string, branchId: string): Promise<Employee[]> {
  const { employees } = await loadEmployeeCache();
  return employees
    .filter(
      (member) =>
        member.businessId === businessId &&
        (member.branchId === branchId || member.assignedBranchIds?.includes(branchId)) &&
        !GONE.includes(member.status),
    )
    .sort((a, b) => a.fullName.localeCompare(b.fullName));
}

/** Who stands at the counter while somebody else stays signed in. */
export const cashierSwitchService = {
  list: async (businessId: string, branchId: string): Promise<Employee[]> =>
    (await staffOf(businessId, branchId)).filter(
      ({ appRoleEnabled, appRole }) => appRoleEnabled === true && appRole === 'cashier',
    ),

  /** Who is employed here and has no part in the app yet. */
  listOthers: async (businessId: string, branchId: string): Promise<Employee[]> =>
    (await staffOf(businessId, branchId)).filter(
      ({ appRoleEnabled, role }) => !appRoleEnabled && role !== 'owner',
    ),

  async createCashier({ businessId, branchId, ...input }: NewCashier, who?: WhoItIs): Promise<Employee> {
    const fullName = input.fullName.trim();
    if (!fullName) throw new Error("Enter the cashier's name.");
    const { userId, email, firstName, role } = await requireRight('payroll.create');
    // Entered a second time, they would be paid twice.
    const isCalledSo = (member: Employee) => searchForm(member.fullName) === searchForm(fullName);
    const cashier = (await cashierSwitchService.list(businessId, branchId)).find(isCalledSo);
    if (cashier) return cashier;
    const known = (await cashierSwitchService.listOthers(businessId, branchId)).find(isCalledSo);
    if (known) {
      return employeeService.updateEmployee(known.id, {
        appRole: 'cashier',
        appRoleEnabled: true,
        deviceLoginEnabled: true,
        phone: known.phone || input.phone?.trim() || undefined,
      });
    }
    const today = philippineBusinessDate();
    const entered: EmployeeInput = {
      businessId,
      branchId,
      fullName,
      role: 'cashier',
      appRoleEnabled: true,
      appRole: 'cashier',
      status: 'active',
      position: 'Cashier',
      assignedBranchIds: [branchId],
      employmentType: 'full_time',
      hireDate: today,
      startDate: today,
      payrollEnabled: true,
      attendanceEnabled: true,
      pinLoginEnabled: false,
      deviceLoginEnabled: true,
      phone: input.phone?.trim() || undefined,
      email: input.email?.trim() || undefined,
      createdBy: userId,
    };
    const told = (created: Employee, together: Together) =>
      mutationAuditService.record(
        {
          eventType: 'employee.cashier_created_from_pos',
          module: 'Retail POS',
          action: 'Cashier added',
          summary: `${fullName} was added as Cashier with incomplete payroll details`,
          businessId: created.businessId,
          branchId: created.branchId,
          entityType: 'employee',
          entityId: created.id,
          relatedRoute: '/korvel/payroll?tab=employees',
          actor: { id: userId, email, name: firstName, role },
          source: 'local_offline',
          priority: 'critical',
          after: {
            appRole: 'cashier',
            payrollEnabled: true,
            payrollDetailsComplete: false,
          },
        },
        together,
      );
    return employeeService.createEmployee(entered, told, who);
  },

  /** Fails when somebody else pretends to be them. */
  async prove(cashier: Employee, pin: string): Promise<void> {
    if (!asksForQuickPin(cashier)) return;
    if (!isPin(pin)) throw new Error("Enter this cashier's 4–6 digit quick PIN.");
    if (await matchesTypedPin(cashier, pin)) return;
    await recordSwitch(cashier, 'failed', `Cashier switch PIN failed for ${cashier.fullName}.`);
    throw new Error('That cashier PIN is incorrect.');
  },

  /** Puts a cashier's name on receipts, from the next one on. */
  async assignToPos(cashier: Employee, pin: string): Promise<void> {
    await cashierSwitchService.prove(cashier, pin);
    const { id, fullName } = cashier;
    await setAssignedPosCashier({ employeeId: id, name: fullName });
    const view = cashierViewModeService.isActiveSync() ? 'in Cashier View' : 'and view';
    const message = `${fullName} assigned as the POS receipt cashier; owner session ${view} retained.`;
    void recordSwitch(cashier, 'success', message);
  },
};
