/*
 * Checks when clocking at a till asks for a PIN, running the real attendance service against the
 * local stores. The order matters: the first clocking happens before a PIN hash is kept on the
 * device, the second after it.
 */
import type { Employee } from '@/apps/korvel/offline/employees/types';
import { keepPinHash } from '@/apps/korvel/offline/settings/sharedPinRecords';
import { newPin } from '@/apps/korvel/services/pins/quickPin';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { attendanceService } from './attendanceService';

test('nobody clocks out a colleague who has gone home and left the till open', async () => {
  const branch = { businessId: 'shop', branchId: 'main' };
  const { salt, hash } = await newPin('258036');
  const employee = { id: 'ana', ...branch, fullName: 'Ana', localPin: salt } as Employee;
  await enterWorkplace({ userId: 'ana', ...branch, role: 'cashier' });
  // On a phone on which nobody has typed her PIN, she has logged in as herself.
  await attendanceService.clock({ branch, employee });
  await keepPinHash({ holder: 'ana', salt, hash });
  // The session is still Ana's own, yet it no longer suffices once her hash is here. The refused
  // call must leave the day open, since the next one has to end it.
  await expect(attendanceService.clock({ branch, employee })).rejects.toThrow('Enter your PIN');
  const day = await attendanceService.clock({ branch, employee, proof: { pin: '258036' } });
  expect(day.timeOut).toBeTruthy();
});
