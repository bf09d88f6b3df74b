import type { Employee } from '@/apps/korvel/offline/employees/types';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { inferAttendanceStatus } from './attendanceRules';
import { attendanceService } from './attendanceService';

test.each([
  ['closes the shop after midnight', '14:00', '00:20', '14:00', '22:00', 'present'],
  ['works until the morning', '21:55', '06:00', '22:00', '06:00', 'present'],
  ['goes home before midnight', '22:00', '23:30', '22:00', '06:00', 'half_day'],
  ['goes home at three', '22:00', '03:00', '22:00', '06:00', 'half_day'],
  ['comes after midnight', '00:20', '06:00', '22:00', '06:00', 'late'],
])('whoever %s', (_who, timeIn, timeOut, shiftStart, shiftEnd, expected) => {
  expect(inferAttendanceStatus('present', { timeIn, timeOut, shiftStart, shiftEnd })).toBe(expected);
});

test('whoever comes to a night shift after midnight has come to that one, and to the next in the evening', async () => {
  const branch = { businessId: 'shop', branchId: 'main' };
  jest.useFakeTimers({ now: new Date('2027-03-02T00:10:00+08:00'), advanceTimers: true });
  await enterWorkplace({ userId: 'nena', ...branch, role: 'owner' });
  const employee = {
    id: 'ben',
    ...branch,
    fullName: 'Ben',
    shiftStart: '22:00',
    shiftEnd: '06:00',
  } as Employee;
  const clockAt = (time: string) => {
    jest.setSystemTime(new Date(`${time}:00+08:00`));
    return attendanceService.clock({ branch, employee });
  };
  await clockAt('2027-03-02T00:20');
  await clockAt('2027-03-02T06:00');
  await clockAt('2027-03-02T22:00');
  // Out for a meal at midnight.
  await clockAt('2027-03-02T23:30');
  await expect(clockAt('2027-03-03T00:15')).rejects.toThrow('already completed');
  await attendanceService.resume({ branch, employee });
  const days = await attendanceService.listByRange(branch, '2027-03-01', '2027-03-03');
  jest.useRealTimers();
  expect(
    days.map(({ date, timeIn, timeOut, status, review }) => [date, timeIn, timeOut, status, review]),
  ).toEqual([
    ['2027-03-02', '22:00', undefined, 'present', []],
    ['2027-03-01', '00:20', '06:00', 'late', []],
  ]);
});
