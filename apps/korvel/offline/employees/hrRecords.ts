import { declareRecords, sameFields, wholeRecord } from '@/apps/korvel/offline/store/recordKinds';
import { readers } from '@/apps/korvel/offline/sync/readers';
import { personnelAccess } from './personnelAccess';
import type { HrRecord, LeaveType, StoredLeaveRequest } from './types';

const domains = ['employees'];

export const leaveTypes = declareRecords<LeaveType>({
  name: 'leave_types',
  domains,
  survivesReset: true,
  access: {
    ...readers.employees,
    add: ['payroll.edit', 'payroll.manage'],
    change: ['payroll.edit', 'payroll.manage'],
    remove: [],
    shares: 'employees',
  },
  cloud: {
    table: 'korvel_hr_leave_types',
    order: 20,
    toRow: ({ branchId, name, paid, annualAllowance, active, createdAt, updatedAt }) => ({
      branch_id: branchId ?? null,
      name,
      paid,
      allowance_days: annualAllowance,
      active,
      created_at: createdAt,
      updated_at: updatedAt,
    }),
    fromRow: (row) => ({
      id: String(row.id),
      businessId: String(row.business_id),
      ...(row.branch_id ? { branchId: String(row.branch_id) } : {}),
      name: String(row.name),
      paid: row.paid === true,
      annualAllowance: Number(row.allowance_days ?? 0),
      active: row.active !== false,
      createdAt: String(row.created_at),
      updatedAt: String(row.updated_at),
    }),
  },
});

const asked = sameFields<StoredLeaveRequest>([
  'employee_id',
  'leave_type_id',
  'reason',
  'status',
  'reviewed_by',
  'reviewed_at',
  'created_at',
]);

export const leaveRequests = declareRecords<StoredLeaveRequest>({
  name: 'leave_requests',
  columns: { created_at: ({ createdAt }) => createdAt },
  indexes: ['created_at'],
  domains,
  survivesReset: true,
  access: personnelAccess,
  cloud: {
    table: 'korvel_hr_leave_requests',
    order: 24,
    toRow: (request) => ({
      ...asked.toRow(request),
      starts_at: request.fromDate,
      ends_at: request.toDate,
      requested_days: request.days,
    }),
    fromRow: (row) => ({
      ...asked.fromRow(row),
      fromDate: String(row.starts_at),
      toDate: String(row.ends_at),
      days: Number(row.requested_days),
    }),
  },
});

/**
 * Other records about an employee: what was lent to them, what they learned, what happened, what they earned.
 */
export const hrRecords = declareRecords<HrRecord>({
  name: 'hr_records',
  columns: {
    kind: ({ kind }) => kind,
    employee: ({ employeeId }) => employeeId,
    created_at: ({ createdAt }) => createdAt,
  },
  indexes: ['employee, created_at', 'kind'],
  domains,
  survivesReset: true,
  access: personnelAccess,
  cloud: wholeRecord({ table: 'korvel_hr_records', order: 24 }),
});
