import type { Employee } from './records';

export interface EmployeeCache {
  /** Of every business and branch on this device. */
  employees: Employee[];
  updatedAt: string;
}

// Stand-in: nobody can be hired on this device yet.

export const loadEmployeeCache = async (): Promise<EmployeeCache> => ({
  employees: [],
  updatedAt: new Date(0).toISOString(),
});

export const resetEmployeeCacheAfterDataReset = (): void => undefined;
