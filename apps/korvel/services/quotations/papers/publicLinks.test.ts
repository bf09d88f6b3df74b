process.env.EXPO_PUBLIC_WEB_APP_URL = 'https://shop.example';
jest.mock('@/platform/cloud/cloudProject', () => ({ isSupabaseConfigured: true }));
const mockMails: string[] = [];
jest.mock('@/platform/device/mail', () => ({
  composeMail: async ({ body }: { body: string }) => mockMails.push(body),
}));

const { enterWorkplace } =
  require('@/apps/korvel/services/session/workplace') as typeof import('@/apps/korvel/services/session/workplace');
const { registerOwnerBusinessSnapshot } =
  require('@/apps/korvel/services/workspace/ownerBusinesses') as typeof import('@/apps/korvel/services/workspace/ownerBusinesses');
const { plenboQuotationOutputService: output } =
  require('./plenboQuotationOutputService') as typeof import('./plenboQuotationOutputService');
const { canBeRead, linkToShow } = require('./publicLinks') as typeof import('./publicLinks');

test('a shop without an account hands out no link, as nothing of it is online; with one it does', async () => {
  const branch = { businessId: 'farm-supply', branchId: 'main' };
  const register = (ownerEmail: string) =>
    registerOwnerBusinessSnapshot({
      ...branch,
      ownerUserId: 'rosa',
      ownerName: 'Rosa',
      ownerEmail,
      businessName: 'Green Valley',
      businessType: 'duvozoz',
      branchName: 'Main',
      country: 'PH',
      currency: 'PHP',
      timezone: 'Asia/Manila',
    });
  const bill = { ...branch, about: 'bill', recordId: 'LFC-1' } as const;
  await enterWorkplace({ userId: 'rosa', ...branch, role: 'owner', businessVertical: 'duvozoz' });
  // Printed before the shop had an account: there is no code on it.
  const paper = { ...branch, id: 'p1', sourceId: 'q1', type: 'quotation', number: 'Q-1', date: '2026-12-24' };
  const mail = () =>
    output.openEmailComposer({ ...paper, amount: 900, snapshot: {} } as never, 'ben@example.ph');
  await register('');
  await mail();
  expect(await canBeRead()).toBe(false);
  await expect(linkToShow(bill)).rejects.toThrow('Nobody could open the link yet');
  await register('rosa@example.ph');
  await mail();
  expect(mockMails).toEqual([
    expect.stringContaining('₱900.00'),
    expect.stringContaining('https://shop.example/korvel/plenbo/accept-quotation?token='),
  ]);
  expect((await linkToShow(bill)).url).toContain('https://shop.example/korvel/plenbo/view-bill?token=');
});
