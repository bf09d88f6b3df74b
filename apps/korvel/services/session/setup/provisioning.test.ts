import { loadVerifiedKorvelSession } from '@/apps/korvel/offline/session/verifiedSession';
import { enterMembership } from '@/apps/korvel/services/session/accounts/membership';
import {
  loadPendingOwnerSignup,
  savePendingOwnerSignup,
} from '@/apps/korvel/services/session/cloudSignIn/pendingOwnerSignup';
import { resolvePostAuthDestination } from '@/apps/korvel/services/session/launch/postAuthDestination';
import { getBusinessProfile } from '@/apps/korvel/services/workspace/businessProfile';
import { getSelectedBusinessBranch } from '@/apps/korvel/services/workspace/selectedBusinessBranch';
import { provisionOwnerWorkspace } from './provisioning';

const mockCloud = {
  user: null as object | null,
  sent: [] as Record<string, string>[],
  error: null as object | null,
};
jest.mock('@/platform/cloud/cloudProject', () => ({ isSupabaseConfigured: true }));
jest.mock('@/platform/cloud/supabase', () => ({
  supabase: {
    async rpc(_procedure: string, given: Record<string, string>) {
      mockCloud.sent.push(given);
      if (mockCloud.error) return { data: null, error: mockCloud.error };
      const { p_business_id: business_id, p_branch_id: branch_id } = given;
      return { data: [{ business_id, branch_id, created: mockCloud.sent.length === 1 }], error: null };
    },
  },
}));
jest.mock('@/apps/korvel/services/session/cloudSignIn/cloudAuthService', () => ({
  getCurrentAuthSession: async () => mockCloud.user && { user: mockCloud.user },
}));
jest.mock('@/apps/korvel/services/session/accounts/membership', () => ({ enterMembership: jest.fn() }));

const signup = {
  email: 'Ana@example.ph',
  ownerName: ' Ana Cruz',
  businessName: 'Kape',
  businessType: 'Coffee shop',
  address: 'Rizal Street',
};

async function provision(wasLeft: (told: string[]) => boolean = () => false) {
  jest.useFakeTimers();
  const told: string[] = [];
  const run = provisionOwnerWorkspace(
    (step) => told.push(`${step.label} ${step.status}`),
    () => wasLeft(told),
  ).then(
    (found) => ({ found, told }),
    (error: Error) => ({ error: error.message, told }),
  );
  await jest.advanceTimersByTimeAsync(700);
  jest.useRealTimers();
  return run;
}

beforeEach(async () => {
  Object.assign(mockCloud, { user: { id: 'u', email: 'ana@example.ph' }, sent: [], error: null });
  await savePendingOwnerSignup(signup);
});

test('the owner gets the workspace they typed before they left', async () => {
  const { told } = await provision();
  expect(told.filter((line) => line.endsWith('done'))).toEqual([
    'Business created done',
    'Branch ready done',
    'Owner profile ready done',
    'Workspace ready done',
  ]);
  const [sent] = mockCloud.sent;
  const place = { businessId: sent?.p_business_id, branchId: sent?.p_branch_id, businessVertical: 'cafe' };
  expect(await getSelectedBusinessBranch()).toMatchObject(place);
  expect(await loadVerifiedKorvelSession()).toMatchObject({
    ...place,
    userId: 'u',
    firstName: 'Ana',
    businessName: 'Kape',
  });
  expect(await provision()).toEqual({ found: false, told: [] });
});

test('a second attempt asks for the same business', async () => {
  mockCloud.error = { message: 'Failed to fetch' };
  await provision();
  mockCloud.error = null;
  const { told } = await provision();
  const businessId = mockCloud.sent[0]?.p_business_id;
  expect(mockCloud.sent[1]?.p_business_id).toBe(businessId);
  expect(told).toContain('Business loaded done');
  expect(await getBusinessProfile(businessId)).toMatchObject({
    businessName: 'Kape',
    address: 'Rizal Street',
  });
});

test('an owner who signs in anew instead of waiting loses nothing that they typed', async () => {
  await provision((told) => told.includes('Branch ready done'));
  const { p_business_id: businessId = '', p_branch_id: branchId = '' } = mockCloud.sent[0] ?? {};
  const session = { userId: 'u', businessId, branchId, role: 'owner' } as const;
  jest.mocked(enterMembership).mockResolvedValue(session);
  expect(await resolvePostAuthDestination('u', 'ana@example.ph')).toEqual({ type: 'dashboard' });
  expect(await getBusinessProfile(businessId)).toMatchObject({
    businessName: 'Kape',
    address: 'Rizal Street',
  });
});

test('a page that was left during a pause has changed nothing on the device', async () => {
  await provision((told) => told.includes('Branch ready done'));
  expect(await getSelectedBusinessBranch()).toBeNull();
  expect(await loadPendingOwnerSignup()).toMatchObject(signup);
});

test.each([
  [null, 'Google login must finish before creating your business.'],
  [{ id: 'b', email: 'ben@example.ph' }, expect.stringContaining('a different Google email')],
])('signed in as %j it stops before the cloud', async (user, error) => {
  mockCloud.user = user;
  expect(await provision()).toEqual({ error, told: [] });
  expect(mockCloud.sent).toEqual([]);
});
