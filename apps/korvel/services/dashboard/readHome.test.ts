import { attendanceService } from '@/apps/korvel/services/attendance/attendanceService';
import { employeeService } from '@/apps/korvel/services/employees/employeeService';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { readHome } from './readHome';

afterEach(() => jest.useRealTimers());

test('whoever forgot to clock out yesterday is not at work today', async () => {
  const branch = { businessId: 'shop', branchId: 'main' };
  const at = async (time: string) => {
    jest.useFakeTimers({ now: new Date(`2027-02-${time}:00+08:00`), advanceTimers: true });
    await enterWorkplace({ userId: 'nena', ...branch, role: 'owner' });
  };
  await at('01T09:00');
  const employee = await employeeService.createEmployee({ ...branch, fullName: 'Ana Cruz', role: 'cashier' });
  const here = async () =>
    (await readHome(branch, ['attendance.view'])).clockedIn?.map(({ timeIn }) => timeIn);
  await attendanceService.clock({ branch, employee });
  expect(await here()).toEqual(['09:00']);
  await at('02T08:00');
  expect(await here()).toEqual([]);
  await attendanceService.clock({ branch, employee });
  expect(await here()).toEqual(['08:00']);
});
