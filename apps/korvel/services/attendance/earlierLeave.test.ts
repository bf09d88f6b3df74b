import { attendanceEntries } from '@/apps/korvel/offline/attendance/attendanceEntryRecords';
import { leaveRequests } from '@/apps/korvel/offline/employees/hrRecords';
import { personnelFiles } from '@/apps/korvel/offline/employees/staffRecords';
import { employeeService } from '@/apps/korvel/services/employees/employeeService';
import { hrService } from '@/apps/korvel/services/employees/hrService';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { attendanceService } from './attendanceService';
import { keepEarlierLeave } from './earlierLeave';

const branch = { businessId: 'shop', branchId: 'main' };

afterEach(() => jest.useRealTimers());

test('an update leaves everybody the days of leave that they had, and those that were approved', async () => {
  jest.useFakeTimers({ now: new Date('2027-03-01T09:00:00+08:00'), advanceTimers: true });
  await enterWorkplace({ userId: 'nena', ...branch, role: 'owner' });
  const ana = await employeeService.createEmployee({ ...branch, fullName: 'Ana Cruz', role: 'cashier' });
  const mark = (date: string, changes: object) =>
    attendanceService.edit({ branch, employee: ana, date, changes });
  const left = async () => (await employeeService.getEmployee(ana.id))?.paidLeaveBalance;

  // Earlier versions have stored it so: five days, of which one was taken, and a leave that was approved.
  const [day] = await attendanceEntries.save([
    {
      ...branch,
      id: 'a',
      employeeId: ana.id,
      employeeName: 'Ana Cruz',
      date: '2027-03-02',
      at: '2027-03-01T01:00:00.000Z',
      createdAt: '',
      updatedAt: '',
      deviceTime: '',
      actorId: 'nena',
      action: 'edited',
      attendanceType: 'manual',
      actorName: 'Nena',
      changes: { status: 'paid_leave' },
    },
  ]);
  expect(day).toBeDefined();
  const file = { paidLeaveBalance: 5, paidLeaveTaken: { '2027-03-02': true }, salaryAmount: 645 };
  await personnelFiles.save([{ ...branch, id: ana.id, updatedAt: '2027-03-01T01:00:01.000Z', ...file }]);
  const kind = { businessId: 'shop', name: 'Sick leave', paid: true, annualAllowance: 5, active: true };
  const { id: leaveTypeId } = await hrService.saveLeaveType(kind);
  const days = { fromDate: '2027-03-05', toDate: '2027-03-08', days: 3 };
  const request = await hrService.requestLeave({ ...branch, employeeId: ana.id, leaveTypeId, ...days });
  await leaveRequests.save([{ ...request, status: 'approved', reviewedAt: '2027-03-01T01:00:00.000Z' }]);
  expect(await left()).toBe(4);
  // A device that has not got there yet rewrites the file.
  await employeeService.updateEmployee(ana.id, { salaryAmount: 650 });
  expect(await left()).toBe(4);

  for (const start of ['first', 'second']) {
    await keepEarlierLeave('shop');
    const known = await attendanceService.listByRange(branch, '2027-03-01', '2027-03-31');
    expect([start, await left(), known.map(({ date, status }) => `${date.slice(-2)} ${status}`)]).toEqual([
      start,
      4,
      ['08 paid_leave', '06 paid_leave', '05 paid_leave', '02 paid_leave'],
    ]);
  }
  jest.setSystemTime(new Date('2027-03-01T10:00:00+08:00'));
  await mark('2027-03-10', { status: 'paid_leave' });
  expect(await left()).toBe(3);
  // Another pay rewrites the file, and not the credit.
  await employeeService.updateEmployee(ana.id, { salaryAmount: 700 });
  await mark('2027-03-02', { status: 'unpaid_leave' });
  expect(await left()).toBe(4);
});
