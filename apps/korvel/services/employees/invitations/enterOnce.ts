import { isSeparated } from '@/apps/korvel/offline/employees/employeeRules';
import type { Employee } from '@/apps/korvel/offline/employees/types';
import { type EmployeeInput, employeeService } from '@/apps/korvel/services/employees/employeeService';
import { searchForm } from '@/platform/values/searchForm';

/**
 * Enters an employee, or finds who works here by that name: their access was left in the middle, or they forgot
 * their PIN. Entered a second time, they would be paid twice.
 */
export async function enterOnce(employee: EmployeeInput): Promise<Employee> {
  const known = await employeeService.listEmployees(employee.businessId, employee.branchId);
  const same = known.find(
    (other) => !isSeparated(other) && searchForm(other.fullName) === searchForm(employee.fullName),
  );
  return same ?? employeeService.createEmployee(employee);
}
