/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { openTestBusiness, until } from '@/apps/korvel/testing/openTestBusiness';

const load = () => ({
  ...(require('./employeePublicPassService') as typeof import('./employeePublicPassService')),
  ...(require('./employeeService') as typeof import('./employeeService')),
  ...(require('./hrService') as typeof import('./hrService')),
  ...(require('@/apps/korvel/services/session/workplace') as typeof import('@/apps/korvel/services/session/workplace')),
});

test('an employee opens their page with their PIN, asks for leave, and nobody guesses the PIN', async () => {
  const business = await openTestBusiness({ load });
  const { session, cloud } = business;
  const branch = { businessId: session.businessId, branchId: session.branchId };
  const { own } = await business.openTill();
  await own.enterWorkplace(session);
  const { employeePublicPassService: page, employeeService, hrService } = own;
  const ana = await employeeService.createEmployee({ ...branch, fullName: 'Ana Cruz', role: 'cashier' });
  const sick = await hrService.saveLeaveType({
    ...branch,
    name: 'Sick',
    paid: true,
    annualAllowance: 5,
    active: true,
  });
  const token = await page.ensureToken(ana);
  await until(async () => (await page.lookup(token)) !== null);
  await page.setPin(ana.id, '2580');

  // With the link alone.
  const visitor = cloud.device();
  const ask = async (procedure: string, parameters: object) =>
    JSON.stringify((await visitor.rpc(procedure, { p_public_token: token, ...parameters })).data);
  expect(await ask('korvel_public_employee_pass_lookup', {})).toContain('Ana Cruz');

  // From Friday to Monday; Sunday is their day off.
  const from = '2027-01-08';
  await expect(
    page.submitLeave(token, '2580', { typeId: sick.id, from: '2027-01-10', to: '2027-01-10', reason: '' }),
  ).rejects.toThrow('You do not work on these days.');
  const view = await page.submitLeave(token, ' 2580 ', {
    typeId: sick.id,
    from,
    to: '2027-01-11',
    reason: ' Flu ',
  });
  expect(view.leave_requests).toEqual([
    expect.objectContaining({ days: 3, status: 'pending', reason: 'Flu' }),
  ]);
  const page1 = { after: null, limit: 10 };
  const asked = async () =>
    (await hrService.pageLeaveRequests(branch.businessId, branch.branchId, page1)).records;
  await until(async () => (await asked()).length === 1);
  const [request] = await asked();
  expect(request).toMatchObject({ employeeName: 'Ana Cruz', leaveTypeName: 'Sick', days: 3 });
  await hrService.reviewLeave(request?.id ?? '', 'approved');
  await until(async () => (await page.unlock(token, '2580')).leave_requests[0]?.status === 'approved');

  for (let guess = 1; guess <= 5; guess += 1) {
    expect(await ask('korvel_employee_portal_unlock', { p_pin: `000${guess}` })).toContain(
      'employee_pin_invalid',
    );
  }
  await expect(page.unlock(token, '2580')).rejects.toThrow('Too many attempts');
  await business.end();
}, 90_000);
