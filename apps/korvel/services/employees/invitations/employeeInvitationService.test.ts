import { randomUUID } from 'node:crypto';
import { employeeService } from '@/apps/korvel/services/employees/employeeService';
import { cashierViewModeService } from '@/apps/korvel/services/session/rights/cashierViewModeService';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { employeeInvitationService } from './employeeInvitationService';
import { sentenceOf, withoutKeys } from './invitationCloud';

const mockInvoke = jest.fn();
jest.mock('@/platform/cloud/openCloud', () => ({
  openCloud: async () => ({ functions: { invoke: mockInvoke } }),
}));

const branch = { businessId: randomUUID(), branchId: randomUUID() };
const sent = { data: { emailDeliveryStatus: 'sent' }, error: null };
const asked = () => mockInvoke.mock.calls.map(([, { body }]) => body.action);

beforeEach(() => enterWorkplace({ userId: 'nena', ...branch, role: 'owner' }));

test('a cancelled invitation lets nobody in, also when the cloud hears of it only later', async () => {
  const ana = await employeeService.createEmployee({
    ...branch,
    fullName: 'Ana',
    role: 'cashier',
    appRoleEnabled: true,
  });
  mockInvoke.mockResolvedValue(sent);
  const { invitation } = await employeeInvitationService.invite({
    employeeId: ana.id,
    branchId: branch.branchId,
    email: ' Ana@Example.com ',
    role: 'cashier',
    assignedBranchIds: [],
  });
  expect(invitation).toMatchObject({
    email: 'ana@example.com',
    status: 'pending',
    emailDeliveryStatus: 'sent',
  });

  mockInvoke.mockRejectedValue(new Error('Failed to fetch'));
  await employeeInvitationService.cancel(invitation.id);
  const { businessId, branchId } = branch;
  expect(await employeeInvitationService.refreshStatuses(businessId, branchId)).toEqual([]);

  mockInvoke.mockReset().mockResolvedValue({ data: { cancelled: true }, error: null });
  await employeeInvitationService.refreshStatuses(businessId, branchId);
  await employeeInvitationService.refreshStatuses(businessId, branchId);
  expect(asked()).toEqual(['cancel', 'status', 'status']);
});

test('the list says of somebody who was let go that they have no access', async () => {
  const { businessId, branchId } = branch;
  const { id } = await employeeService.createEmployee({
    ...branch,
    fullName: 'Ben',
    role: 'cashier',
    appRoleEnabled: true,
  });
  await employeeInvitationService.invite({
    employeeId: id,
    branchId,
    role: 'cashier',
    assignedBranchIds: [],
  });
  const status = async () => (await employeeInvitationService.list(businessId, branchId))[0]?.status;
  expect(await status()).toBe('accepted');
  await employeeService.terminateEmployee(id);
  expect(await status()).toBe('inactive');
});

test('neither a manager invites anybody, nor counter staff to whom the owner left the roles', async () => {
  const request = {
    employeeId: 'ana',
    branchId: branch.branchId,
    role: 'owner' as const,
    assignedBranchIds: [],
  };
  const refused = () =>
    expect(employeeInvitationService.invite(request)).rejects.toThrow('Only the business owner');
  await enterWorkplace({ userId: 'ben', ...branch, role: 'branch_sales_manager' });
  await refused();
  await enterWorkplace({ userId: 'nena', ...branch, role: 'owner' });
  await cashierViewModeService.updatePolicy({ roles: true });
  await cashierViewModeService.enter();
  await refused();
  await cashierViewModeService.exit();
});

test.each([
  ['rate_limited', 'Wait two minutes'],
  ['too_many_requests', 'Wait two minutes'],
  ['could not generate the link', 'could not generate the link'],
  ['owner_membership_required', 'Owner authorization expired'],
  [undefined, 'Check the connection'],
])('%s reads "%s"', (detail, sentence) => expect(sentenceOf(detail)).toContain(sentence));

test('no key of a link is told', () =>
  expect(withoutKeys('failed: https://a.b/x?token=SECRET&type=invite')).toBe(
    'failed: https://a.b/x?token=[redacted]&type=invite',
  ));
