import { randomUUID } from 'node:crypto';
import { employeeService } from '@/apps/korvel/services/employees/employeeService';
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

test('a law firm invites by e-mail alone, mails nobody twice, and lets go only with the cloud', async () => {
  const request = { branchId: branch.branchId, email: ' Atty@Example.com ' };
  const invite = () => employeeInvitationService.inviteWorkspaceMember(request);
  mockInvoke.mockReset().mockResolvedValue(sent);
  const { id, ...member } = await invite();
  expect(member).toMatchObject({ email: 'atty@example.com', workspaceApp: 'tovani', status: 'pending' });
  expect((await invite()).id).toBe(id);
  expect(asked()).toEqual(['generate', 'resend']);
  await expect(employeeInvitationService.revokeWorkspaceMember(id)).rejects.toThrow('Only an active firm');

  const row = { local_id: id, email: member.email, status: 'accepted', email_delivery_status: 'delivered' };
  mockInvoke.mockResolvedValue({ data: { invitations: [row] }, error: null });
  await employeeInvitationService.refreshStatuses(branch.businessId, branch.branchId);
  const statusOf = async () =>
    (await employeeInvitationService.listAll()).find((one) => one.id === id)?.status;
  mockInvoke.mockRejectedValue(new Error('Failed to fetch'));
  await expect(employeeInvitationService.revokeWorkspaceMember(id)).rejects.toThrow();
  expect(await statusOf()).toBe('accepted');
  mockInvoke.mockResolvedValue({ data: { revoked: true }, error: null });
  await employeeInvitationService.revokeWorkspaceMember(id);
  expect(await statusOf()).toBe('inactive');
});

test('a manager invites nobody', async () => {
  await enterWorkplace({ userId: 'ben', ...branch, role: 'branch_sales_manager' });
  const request = {
    employeeId: 'ana',
    branchId: branch.branchId,
    role: 'owner' as const,
    assignedBranchIds: [],
  };
  await expect(employeeInvitationService.invite(request)).rejects.toThrow('Only the business owner');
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
