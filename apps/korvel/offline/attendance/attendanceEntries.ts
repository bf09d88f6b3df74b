import { declareRecords, sameFields } from '@/apps/korvel/offline/store/recordKinds';
import type { AttendanceEntry } from './records';

/** Hours are added and never changed: devices that were apart lose none, and every correction tells who made it. */
export const attendanceEntries = declareRecords<AttendanceEntry>({
  name: 'attendance_entries',
  columns: { date: ({ date }) => date, employee: ({ employeeId }) => employeeId },
  indexes: ['date', 'employee, date'],
  domains: ['attendance'],
  isWritten: 'once',
  cloud: {
    table: 'korvel_attendance_entries',
    dataset: 'employees',
    order: 24,
    ...sameFields<AttendanceEntry>([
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
    ]),
  },
});
