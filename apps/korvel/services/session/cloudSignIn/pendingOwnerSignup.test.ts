import { bootstrapOwnerAccount } from './pendingOwnerSignup';

const newest = 'ortano_create_owner_workspace_v4';
const older = 'ortano_create_owner_workspace_v3';
const withoutVertical = 'korvel_bootstrap_owner_v2';
const oldest = 'korvel_bootstrap_owner';

const mockCalls: [string, Record<string, unknown>][] = [];
/** The errors with which procedures fail; one that is not named answers. */
let mockErrors: Record<string, { code?: string; message?: string }> = {};
jest.mock('@/platform/cloud/openCloud', () => ({
  openCloud: async () => ({
    async rpc(procedure: string, given: Record<string, unknown>) {
      mockCalls.push([procedure, given]);
      const error = mockErrors[procedure];
      return error ? { data: null, error } : { data: [{ business_id: 'made', created: true }], error: null };
    },
  }),
}));

const gone = { code: 'PGRST202' };
const inCapitals = { message: 'COULD NOT FIND THE FUNCTION public.x in the schema cache' };
const inWords = (procedure: string) => ({ message: `function public.${procedure}(text) does not exist` });
const ids = { businessId: 'b', branchId: 'br', userId: 'u' };

beforeEach(() => {
  mockCalls.length = 0;
});

test.each([
  ['with the newest', ids, {}, [newest]],
  ['without the newest', ids, { [newest]: gone }, [newest, older]],
  [
    'from before the verticals',
    ids,
    { [newest]: inCapitals, [older]: inWords(older) },
    [newest, older, withoutVertical],
  ],
  [
    'with the oldest alone',
    ids,
    { [newest]: gone, [older]: gone, [withoutVertical]: gone },
    [newest, older, withoutVertical, oldest],
  ],
  ['when an id is missing', { ...ids, userId: '' }, {}, [oldest]],
])('a workspace is made by the procedures of a cloud %s', async (_, given, errors, procedures) => {
  mockErrors = errors;
  const made = await bootstrapOwnerAccount({ businessName: 'Kape', ...given });
  expect(made).toMatchObject({ businessId: 'made', created: true });
  expect(mockCalls.map(([procedure]) => procedure)).toEqual(procedures);
  const [, sent] = mockCalls.at(-1) ?? [];
  expect(sent).toMatchObject({
    p_business_name: 'Kape',
    p_branch_name: 'Main Branch',
    p_currency: 'PHP',
    p_timezone: 'Asia/Manila',
    p_full_name: null,
  });
  expect(Object.keys(sent ?? {})).toHaveLength(
    { [oldest]: 5, [withoutVertical]: 8 }[procedures.at(-1) ?? ''] ?? 10,
  );
});

test('a refusal is told and tried nowhere else', async () => {
  mockErrors = { [newest]: { code: '42501', message: 'permission denied' } };
  await expect(bootstrapOwnerAccount({ businessName: 'Kape', ...ids })).rejects.toMatchObject({
    code: '42501',
  });
  expect(mockCalls).toHaveLength(1);
});
