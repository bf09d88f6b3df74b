import { tidyEmail } from '@/apps/korvel/offline/session/tidyEmail';
import type { BusinessRecord } from '@/apps/korvel/offline/store/businessRecord';
import type { CloudRow } from '@/apps/korvel/offline/store/kindOptions';
import { declareRecords, wholeRecord } from '@/apps/korvel/offline/store/recordKinds';
import { readers } from '@/apps/korvel/offline/sync/readers';
import { phoneDigits } from '@/platform/values/phoneNumbers';
import { searchForm } from '@/platform/values/searchForm';
import { isWorking, roleNameOf } from './employeeRules';
import { personnelAccess } from './personnelAccess';
import type { PersonnelFile, StaffRecord } from './types';

const COLUMNS: Readonly<Record<Exclude<keyof StaffRecord, 'id' | 'businessId' | 'sittingId'>, string>> = {
  branchId: 'branch_id',
  fullName: 'full_name',
  employeeNumber: 'employee_number',
  role: 'role_id',
  position: 'position_title',
  department: 'department',
  status: 'status',
  phone: 'phone',
  email: 'email',
  photoMetadata: 'photo_metadata',
  appRoleEnabled: 'app_access_enabled',
  appRole: 'app_role_id',
  userAccountId: 'user_account_id',
  invitationId: 'invitation_id',
  assignedBranchIds: 'assigned_branch_ids',
  deviceLoginEnabled: 'device_login_enabled',
  pinLoginEnabled: 'pin_login_enabled',
  localPin: 'pin_salt',
  attendanceEnabled: 'attendance_enabled',
  payrollEnabled: 'payroll_enabled',
  employmentType: 'employment_type',
  hireDate: 'hired_at',
  shiftStart: 'shift_start',
  shiftEnd: 'shift_end',
  workingWeekdays: 'working_weekdays',
  digitalIdHash: 'digital_id_hash',
  digitalIdIssuedAt: 'digital_id_issued_at',
  portalPinConfigured: 'portal_pin_configured',
  paidLeave: 'paid_leave',
  archivedAt: 'archived_at',
  archivedBy: 'archived_by',
  deletedAt: 'deleted_at',
  createdAt: 'created_at',
  createdBy: 'created_by',
  updatedAt: 'updated_at',
};
const pairs = Object.entries(COLUMNS) as Array<[keyof StaffRecord, string]>;

export const staffRecords = declareRecords<StaffRecord>({
  name: 'employees',
  version: 4,
  changes: { 2: ['found_by'], 3: ['found_by'], 4: ['found_by'] },
  columns: {
    name: ({ fullName }) => searchForm(fullName),
    status: ({ status }) => status,
    found_by: ({ fullName, position, phone, employeeNumber, email, ...access }) =>
      searchForm(
        fullName,
        position,
        phone,
        phoneDigits(phone),
        employeeNumber,
        email,
        // As it stands below their name.
        roleNameOf(access),
      ),
    places: ({ branchId, assignedBranchIds = [] }) => `|${[branchId, ...assignedBranchIds].join('|')}|`,
    is_gone: ({ deletedAt }) => Boolean(deletedAt),
    account: ({ userAccountId }) => userAccountId,
    email: ({ email = '' }) => tidyEmail(email),
    clocks: (record) => !record.deletedAt && record.attendanceEnabled !== false && isWorking(record),
  },
  // All that a list asks for: behind each record lies a photo, and nobody reads 2,000 of them to show 50.
  indexes: ['name, places, found_by, clocks, is_gone', 'account', 'email'],
  domains: ['employees'],
  // People stay when a branch begins anew with its figures.
  survivesReset: true,
  access: {
    ...readers.employees,
    add: ['payroll.create', 'payroll.manage'],
    change: ['payroll.edit', 'payroll.create', 'payroll.manage'],
    remove: [],
    shares: 'employees',
  },
  cloud: {
    table: 'korvel_employees',
    order: 20,
    toRow: (employee) =>
      Object.fromEntries(pairs.map(([field, column]) => [column, employee[field] ?? null])),
    fromRow: (row: CloudRow) =>
      ({
        id: row.id,
        businessId: row.business_id,
        // Stood here once: what is on the ID card of a colleague goes from the device.
        digitalIdToken: undefined,
        ...Object.fromEntries(pairs.map(([field, column]) => [field, row[column] ?? undefined])),
      }) as unknown as StaffRecord,
  },
});

/** Each file is kept under the id of its employee. */
export const personnelFiles = declareRecords<BusinessRecord & PersonnelFile>({
  name: 'personnel_files',
  domains: ['employees'],
  survivesReset: true,
  access: personnelAccess,
  cloud: wholeRecord({ table: 'korvel_personnel_files', order: 24 }),
});
