import type { Employee, EmployeeStatus, LeaveStatus } from '@/apps/korvel/offline/employees/types';
import type { KitStatusTone } from '@/ui/kit/KitStatusChip';

export const EMPLOYEE_STATUS: Readonly<Record<EmployeeStatus, { label: string; tone: KitStatusTone }>> = {
  active: { label: 'Working', tone: 'success' },
  on_leave: { label: 'On leave', tone: 'info' },
  pending: { label: 'Not started yet', tone: 'neutral' },
  suspended: { label: 'Suspended', tone: 'warning' },
  inactive: { label: 'Not working here', tone: 'neutral' },
  resigned: { label: 'Resigned', tone: 'neutral' },
  terminated: { label: 'Let go', tone: 'danger' },
};

export const SALARY_TYPES: ReadonlyArray<{ key: NonNullable<Employee['salaryType']>; label: string }> = [
  { key: 'daily_rate', label: 'By the day' },
  { key: 'hourly_rate', label: 'By the hour' },
  { key: 'fixed_salary', label: 'Fixed salary' },
  { key: 'commission', label: 'Commission' },
];

export const PAY_SCHEDULES: ReadonlyArray<{ key: NonNullable<Employee['paySchedule']>; label: string }> = [
  { key: 'daily', label: 'Every day' },
  { key: 'weekly', label: 'Every week' },
  { key: 'semi_monthly', label: 'Twice a month' },
  { key: 'monthly', label: 'Every month' },
];

export const EMPLOYMENT_TYPES: ReadonlyArray<{
  key: NonNullable<Employee['employmentType']>;
  label: string;
}> = [
  { key: 'full_time', label: 'Full time' },
  { key: 'part_time', label: 'Part time' },
  { key: 'contract', label: 'Contract' },
  { key: 'seasonal', label: 'Seasonal' },
];

export const STAGES: ReadonlyArray<{ key: NonNullable<Employee['lifecycleStage']>; label: string }> = [
  { key: 'probationary', label: 'Probationary' },
  { key: 'regular', label: 'Regular' },
  { key: 'contract', label: 'Contract' },
  { key: 'seasonal', label: 'Seasonal' },
  { key: 'separated', label: 'Has left' },
];

/** The steps of clearance and of the final pay. */
export const PARTING_STEPS = [
  { key: 'not_started', label: 'Not started' },
  { key: 'in_progress', label: 'Under way' },
  { key: 'done', label: 'Done' },
] as const;

export const CERTIFICATE_STEPS = [
  { key: 'not_requested', label: 'Not asked for' },
  { key: 'requested', label: 'Asked for' },
  { key: 'issued', label: 'Issued' },
] as const;

/** The weekdays in the order of a working week. */
export const WEEKDAYS = [
  { day: 1, label: 'Monday', short: 'M' },
  { day: 2, label: 'Tuesday', short: 'Tu' },
  { day: 3, label: 'Wednesday', short: 'W' },
  { day: 4, label: 'Thursday', short: 'Th' },
  { day: 5, label: 'Friday', short: 'F' },
  { day: 6, label: 'Saturday', short: 'Sa' },
  { day: 0, label: 'Sunday', short: 'Su' },
] as const;

export const labelOf = <Key extends string>(
  options: ReadonlyArray<{ key: Key; label: string }>,
  key: Key | undefined,
): string | undefined => options.find((option) => option.key === key)?.label;

export const LEAVE_STATUS: Readonly<Record<LeaveStatus, { label: string; tone: KitStatusTone }>> = {
  pending: { label: 'Not answered yet', tone: 'warning' },
  approved: { label: 'Approved', tone: 'success' },
  rejected: { label: 'Declined', tone: 'danger' },
  cancelled: { label: 'Cancelled', tone: 'neutral' },
};
