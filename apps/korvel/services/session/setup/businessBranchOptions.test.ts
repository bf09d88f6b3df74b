import { saveVerifiedKorvelSession } from '@/apps/korvel/offline/session/verifiedSession';
import { registerOwnerBusinessSnapshot } from '@/apps/korvel/services/workspace/ownerBusinesses';
import {
  branchNameFromId,
  listBusinessBranchOptions,
  listCachedBusinessBranchOptions,
} from './businessBranchOptions';

type Rows = Record<string, object[]>;
const mockCloud = {
  rows: {} as Rows,
  scope: null as object | null,
  silent: false,
  employees: [] as object[],
};

jest.mock('@/platform/cloud/cloudProject', () => ({ isSupabaseConfigured: true }));
jest.mock('@/platform/cloud/supabase', () => ({
  supabase: {
    from: (table: string) => {
      const answer = () =>
        mockCloud.silent
          ? new Promise(() => {})
          : Promise.resolve({ data: mockCloud.rows[table] ?? [], error: null });
      const query = { select: () => query, eq: () => query, in: () => query, returns: answer };
      return query;
    },
    rpc: () =>
      mockCloud.silent ? new Promise(() => {}) : Promise.resolve({ data: mockCloud.scope, error: null }),
  },
}));
const mockSignIn = async () => ({ user: { id: 'me', email: 'Ana@example.ph' } });
jest.mock('@/apps/korvel/services/session/cloudSignIn/cloudAuthService', () => ({
  getCurrentAuthSession: () => mockSignIn(),
}));
jest.mock('@/platform/cloud/storedAuthSession', () => ({ readStoredAuthSession: () => mockSignIn() }));
jest.mock('@/apps/korvel/offline/employees/employeeCache', () => ({
  loadEmployeeCache: async () => ({ employees: mockCloud.employees }),
}));

const membership = (branch_id: string, role_id: string) => ({ business_id: 'B', branch_id, role_id });
const shown = (options: Awaited<ReturnType<typeof listBusinessBranchOptions>>) =>
  options.flatMap((option) => option.branches.map((branch) => `${option.businessId}/${branch.branchId}`));

beforeEach(() => {
  Object.assign(mockCloud, { scope: null, silent: false, employees: [] });
  mockCloud.rows = {
    korvel_users: [membership('X', 'owner')],
    korvel_businesses: [{ id: 'B', business_name: 'Kape', business_vertical: 'cafe' }],
    korvel_branches: [
      { id: 'X', business_id: 'B', branch_name: 'Main', business_vertical: null },
      { id: 'Y', business_id: 'B', branch_name: null, business_vertical: 'resto' },
    ],
  };
});

const record = {
  businessId: 'L',
  branchId: 'main-branch',
  ownerUserId: 'u',
  ownerName: 'Ana',
  ownerEmail: '',
  businessName: '!!!',
  businessType: 'gym',
  branchName: '',
  country: 'PH',
  currency: 'PHP',
  timezone: 'Asia/Manila',
};

test('an owner sees all branches of the business, a cashier their own, whatever they ask for', async () => {
  const [option] = await listBusinessBranchOptions('owner');
  expect(option?.branches).toMatchObject([
    { branchName: 'Main', businessVertical: 'cafe', heldRoles: ['owner'] },
    { branchName: 'Y', businessVertical: 'resto', heldRoles: ['owner'] },
  ]);
  mockCloud.rows.korvel_users = [membership('Y', 'cashier')];
  expect(shown(await listBusinessBranchOptions('owner'))).toEqual(['B/Y']);
});

test('a paired cashier device sees its branch alone, or nothing', async () => {
  mockCloud.scope = { paired: true, business_id: 'B', branch_id: 'Y' };
  mockCloud.rows.korvel_users = [membership('X', 'cashier'), membership('Y', 'cashier')];
  expect(shown(await listBusinessBranchOptions('cashier'))).toEqual(['B/Y']);
  mockCloud.scope = { paired: true, business_id: 'other', branch_id: 'Y' };
  expect(await listBusinessBranchOptions('cashier')).toEqual([]);
});

test('an unpaired cashier sees what the employee records assign to them', async () => {
  mockCloud.rows.korvel_users = [membership('X', 'cashier'), membership('Y', 'cashier')];
  const employee = { role: 'cashier', email: 'ana@EXAMPLE.ph', businessId: 'B', branchId: 'X' };
  mockCloud.employees = [employee, { ...employee, status: 'suspended', branchId: 'Y' }];
  expect(shown(await listBusinessBranchOptions('cashier'))).toEqual(['B/X']);
});

test.each(['owner', 'cashier'] as const)(
  'a cloud that does not answer holds up the list of the %s for three seconds at most',
  async (role) => {
    jest.useFakeTimers();
    await registerOwnerBusinessSnapshot(record);
    mockCloud.silent = true;
    const options = listBusinessBranchOptions(role);
    await jest.advanceTimersByTimeAsync(3000);
    expect(await options).toMatchObject([
      { businessId: 'L', businessVertical: 'fitness', businessSlug: 'ortano-workspace' },
    ]);
    jest.useRealTimers();
  },
);

test("on the device alone: the signed-in owner's businesses, else the one of the session", async () => {
  await registerOwnerBusinessSnapshot(record);
  await registerOwnerBusinessSnapshot({ ...record, businessId: 'second' });
  await registerOwnerBusinessSnapshot({ ...record, businessId: 'strange', ownerUserId: 'somebody' });
  const session = { userId: 'u', businessId: 'L', branchId: 'north_hub-2', role: 'owner' } as const;
  await saveVerifiedKorvelSession(session);
  expect(shown(await listCachedBusinessBranchOptions('owner'))).toEqual([
    'second/main-branch',
    'L/main-branch',
  ]);
  await saveVerifiedKorvelSession({ ...session, userId: 'staff', businessId: 'S', role: 'cashier' });
  const [only] = await listCachedBusinessBranchOptions('cashier');
  expect(only).toMatchObject({
    businessId: 'S',
    businessName: 'Your Business',
    branches: [{ branchName: 'North Hub 2' }],
  });
});

test.each([
  ['main-branch', 'Main Branch'],
  ['north_hub-2', 'North Hub 2'],
])('the branch %s is called %s', (id, name) => {
  expect(branchNameFromId(id)).toBe(name);
});
