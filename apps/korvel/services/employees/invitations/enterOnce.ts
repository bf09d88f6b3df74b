import type { Employee } from '@/apps/korvel/offline/employees/types';
import { type EmployeeInput, employeeService } from '@/apps/korvel/services/employees/employeeService';
import { searchForm } from '@/platform/values/searchForm';
import { employeeInvitationService } from './employeeInvitationService';

/**
 * Enters an employee, or finds them on file if somebody left the page in the middle: entered a second time,
 * they would be paid twice.
 */
export async function enterOnce(employee: EmployeeInput): Promise<Employee> {
  const letIn = new Set((await employeeInvitationService.listAll()).map(({ employeeId }) => employeeId));
  const known = await employeeService.listEmployees(employee.businessId, employee.branchId);
  const begun = known.find(
    ({ id, fullName }) => !letIn.has(id) && searchForm(fullName) === searchForm(employee.fullName),
  );
  return begun ?? employeeService.createEmployee(employee);
}
