/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { openTestBusiness, until } from '@/apps/korvel/testing/openTestBusiness';

const load = () => ({
  ...(require('./employeeInvitationService') as typeof import('./employeeInvitationService')),
  ...(require('@/apps/korvel/services/employees/employeeService') as typeof import('@/apps/korvel/services/employees/employeeService')),
  ...(require('@/apps/korvel/services/session/workplace') as typeof import('@/apps/korvel/services/session/workplace')),
});

test('what became of an invitation does not depend on the line by which it was sent or cancelled', async () => {
  const business = await openTestBusiness({ load });
  const { cloud, shop, session } = business;
  const office = await business.openTill();
  const home = await business.openTill();
  for (const till of [office, home]) await till.own.enterWorkplace(session);
  const { employeeInvitationService: invitations, employeeService } = office.own;
  const statusesAt = async ({ own }: typeof office) =>
    (await own.employeeInvitationService.refreshStatuses(shop.business, shop.branch)).map(
      ({ fullName, status, emailDeliveryStatus }) => [fullName, status, emailDeliveryStatus].join(' '),
    );
  const invite = async (fullName: string) => {
    const place = { businessId: shop.business, branchId: shop.branch };
    const { id } = await employeeService.createEmployee({
      ...place,
      fullName,
      role: 'cashier',
      appRoleEnabled: true,
    });
    const { invitation } = await invitations.invite({
      employeeId: id,
      branchId: shop.branch,
      email: `${fullName}@tindahan.example`,
      role: 'cashier',
      assignedBranchIds: [],
    });
    return invitation;
  };
  const mailsOf = async (fullName: string) =>
    (await cloud.mails()).filter(({ to }) => to === `${fullName.toLowerCase()}@tindahan.example`);
  /** The employee opens the link of their mail on a phone of their own. */
  const accept = async (fullName: string) => {
    const [mail] = await mailsOf(fullName);
    const returned = (await fetch(mail?.link ?? '', { redirect: 'manual' })).headers.get('location') ?? '';
    const tokens = Object.fromEntries(new URLSearchParams(returned.split('#')[1]));
    const device = cloud.device();
    await device.auth.setSession({ access_token: '', refresh_token: '', ...tokens });
    const ask = async (body: object) =>
      (await device.functions.invoke('korvel-employee-invitations', { body })).data;
    const { invitation } = await ask({ action: 'waiting' });
    return invitation && (await ask({ action: 'accept', invitationId: invitation.id })).accepted;
  };
  // The cloud has mailed it, and its answer is lost.
  office.line.loseAnswersFrom('korvel-employee-invitations');
  const sending = invite('Ana');
  await until(async () => (await mailsOf('Ana')).length === 1);
  office.setOnline(false);
  expect(await sending).toMatchObject({ status: 'pending', emailDeliveryStatus: 'failed' });
  // Nobody has heard of this one yet.
  const ben = await invite('Ben');
  expect(ben).toMatchObject({ syncStatus: 'pending' });
  office.setOnline(true);
  await until(async () => (await mailsOf('Ben')).length === 1);
  expect((await statusesAt(office)).sort()).toEqual(['Ana pending sent', 'Ben pending sent']);
  expect(await mailsOf('Ana')).toHaveLength(1);

  office.setOnline(false);
  await invitations.cancel(ben.id);
  office.setOnline(true);
  await until(async () => !(await statusesAt(home)).includes('Ben pending sent'));
  expect(await accept('Ben')).toBeNull();

  expect(await accept('Ana')).toBe(true);
  for (const till of [office, home]) expect(await statusesAt(till)).toEqual(['Ana accepted sent']);
  await until(async () =>
    (await employeeService.listEmployees(shop.business, shop.branch)).some(
      ({ userAccountId }) => userAccountId,
    ),
  );
  // One person is one employee, whichever way they came.
  const staff = await employeeService.listEmployees(shop.business, shop.branch);
  expect(staff.map(({ fullName }) => fullName)).toEqual(['Ana', 'Ben']);
  await business.end();
});
