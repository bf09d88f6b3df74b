import type { Employee } from '@/apps/korvel/offline/employees/types';
import { payrollChangesOf } from './payrollChanges';

const ana: Employee = {
  id: 'ana',
  businessId: 'shop',
  branchId: 'main',
  fullName: 'Ana',
  role: 'cashier',
  status: 'active',
  payrollEnabled: true,
  salaryAmount: 610,
  assignedBranchIds: ['main'],
  createdAt: '',
  updatedAt: '',
};

test.each<[Partial<Employee>, Partial<Employee>, string[]]>([
  [{}, { phone: '0917' }, []],
  [{ payrollEnabled: false }, { payrollEnabled: false, role: 'owner' }, []],
  [{ payrollEnabled: false }, {}, ['employee_linked_to_payroll', 'salary_setup_changed']],
  [{}, { allowanceAmount: 50 }, ['salary_setup_changed']],
  [{}, { assignedBranchIds: ['main', 'market'] }, ['employment_updated']],
  [
    {},
    { payrollEnabled: false, role: 'customer_service' },
    ['payroll_disabled', 'role_changed_affecting_payroll'],
  ],
])('the payroll hears of what concerns it: %j → %j', (before, after, changes) =>
  expect(payrollChangesOf({ ...ana, ...before }, { ...ana, ...after })).toEqual(changes),
);
