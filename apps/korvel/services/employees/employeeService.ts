import type { Employee } from '@/apps/korvel/offline/employees/records';

/** Whatever is left out gets its default. */
export type EmployeeInput = Pick<Employee, 'businessId' | 'branchId' | 'fullName' | 'role'> &
  Partial<Employee> & {
    employmentType?: 'full_time';
    hireDate?: string;
    startDate?: string;
    payrollEnabled?: boolean;
    payrollVisible?: boolean;
    attendanceEnabled?: boolean;
    createdBy?: string;
  };

// Stand-in: nobody can be hired on this device yet.
export const employeeService = {
  createEmployee: async (_input: EmployeeInput): Promise<Employee> => {
    throw new Error('Adding staff is not available yet.');
  },
};
