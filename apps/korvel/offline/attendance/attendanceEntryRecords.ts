import { declareRecords, sameFields } from '@/apps/korvel/offline/store/recordKinds';
import { readers } from '@/apps/korvel/offline/sync/readers';
import { sendEntries } from '@/apps/korvel/offline/sync/sendEntries';
import type { AttendanceEntry } from './types';

const entered = sameFields<AttendanceEntry>([
  'employee_id',
  'employee_name',
  'date',
  'action',
  'at',
  'changes',
  'attendance_type',
  'shift_start',
  'shift_end',
  'notes',
  'latitude',
  'longitude',
  'accuracy_meters',
  'location_verification',
  'device_time',
  'is_doubtful',
  'actor_id',
  'actor_name',
  'created_at',
]);

/** Whether the entry makes its day one of paid leave, or of something else. Most say neither. */
function isLeave({ action, changes }: AttendanceEntry): boolean | undefined {
  if (action === 'checked_in' || action === 'checked_out' || changes?.isRemoved) return false;
  return changes?.status && changes.status === 'paid_leave';
}

/** Hours are added and never changed: devices that were apart lose none, and every correction tells who made it. */
export const attendanceEntries = declareRecords<AttendanceEntry>({
  name: 'attendance_entries',
  columns: { date: ({ date }) => date, employee: ({ employeeId }) => employeeId, is_leave: isLeave },
  indexes: ['date', 'employee, date', 'employee, date WHERE is_leave = 1'],
  adds: ({ date, action }) => [{ on: date, part: `attendance:${action}` }],
  domains: ['attendance'],
  isWritten: 'once',
  access: {
    ...readers.employees,
    add: [
      'attendance.view',
      'attendance.manage',
      'attendance.edit',
      'payroll.edit',
      'payroll.approve',
      'payroll.manage',
    ],
    change: [],
    remove: [],
    shares: 'attendance',
  },
  cloud: {
    table: 'korvel_attendance_entries',
    order: 24,
    toRow: entered.toRow,
    fromRow: (row) => ({
      ...entered.fromRow(row),
      receivedAt: String(row.received_at),
      ...(row.arrived_late === true && { arrivedLate: true }),
      ...(typeof row.sent_by_name === 'string' && { sentByName: row.sent_by_name }),
    }),
    async upload(entries, epochs, sittings) {
      const given = {
        p_business_id: entries[0]?.businessId,
        p_entries: entries.map((entry) => ({ id: entry.id, changes: entered.toRow(entry) })),
        p_sent_at: new Date().toISOString(),
        p_epochs: epochs,
      };
      await sendEntries('korvel_record_attendance', given, { of: entries[0], sittings });
      return {};
    },
  },
});
