import { employeeService } from '@/apps/korvel/services/employees/employeeService';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';

interface Person {
  id: string;
  fullName: string;
}

const isSameName = (a: string, b: string) => a.localeCompare(b, undefined, { sensitivity: 'base' }) === 0;

/** Somebody new who did a service today. Whoever is on file under that name is not added again. */
export async function addTechnician(
  { businessId, branchId }: { businessId: string; branchId: string },
  staff: readonly Person[],
  typedName: string,
): Promise<Person> {
  const fullName = typedName.trim().replace(/\s+/g, ' ');
  if (!fullName) throw new UserActionError("Enter the technician's name.");
  const known = staff.find((person) => isSameName(person.fullName, fullName));
  if (known) return known;
  return employeeService.createEmployee({
    businessId,
    branchId,
    fullName,
    role: 'cashier',
    payrollEnabled: true,
    salaryType: 'commission',
    salaryAmount: 0,
    attendanceEnabled: false,
    customDeductionsEnabled: true,
    position: 'Salon technician',
    notes: 'Quick-added from Brelis checkout. Employee profile and compensation setup are incomplete.',
  });
}
